import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { type DiscipleSkill, getRealmName } from '../../../members/DiscipleTypes';
import { formatNumber } from '../../../ui';
import { getSectTaskPrototype } from '../../catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../../catalog/SectTaskPrototype';
import type { BoardTaskEntry, TaskEntry } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';

/** An entry of the board with its definition. */
export interface Offer {
  readonly entry: BoardTaskEntry;
  readonly prototype: SectTaskPrototype;
}

const ROLE_NAMES: Partial<Record<DiscipleSkill, string>> = {
  dandao: '丹师',
  lianqi: '炼器师',
  fulu: '符师',
  zhenfa: '阵师',
  wudao: '武修',
};

/** Until the main quest unlocks routine commissions, the hall shows only the quest's own. */
export function isShownInHall({ id }: TaskEntry): boolean {
  return (
    OpeningMainQuestService.areRoutineCommissionsUnlocked() ||
    OpeningMainQuestService.isOpeningAidRequestTask(id)
  );
}

export function listOffers(): Offer[] {
  return TaskRepository.listBoard()
    .filter(isShownInHall)
    .flatMap(entry => {
      const prototype = getSectTaskPrototype(entry.prototypeId);
      return prototype ? [{ entry, prototype }] : [];
    });
}

export function getMemberLimit({ entry, prototype }: Offer): number {
  return Math.max(1, Math.floor(entry.memberCountMaxOverride ?? prototype.memberCountMax));
}

export function describeRoute({ entry: { locationName, destinationName } }: Offer): string {
  return `地点：${locationName}${destinationName ? ` → ${destinationName}` : ''}`;
}

export function getRecommendation({ entry, prototype }: Offer): { realm: string; power: string } {
  return {
    realm: getRealmName(prototype.recommendedRealm ?? 0),
    power: formatNumber(entry.recommendedPower ?? 0),
  };
}

/** What a craftsman does at the site. */
export function getWorkLabel({ contentType }: SectTaskPrototype): string {
  return contentType === 'formation_survey' ? '勘验' : '驻留';
}

export function getRoleName(skill: DiscipleSkill): string {
  return ROLE_NAMES[skill] ?? '成员';
}
