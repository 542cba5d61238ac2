/*
 * Prepares the board's offers for the task hall. listOffers joins each visible entry with its
 * definition, and the other functions turn such a pair into a team limit or the texts of a card.
 * The pair matters because an entry can override its prototype, so neither alone gives the right
 * figures.
 */
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { type DiscipleSkill, getRealmName } from '../../../members/DiscipleTypes';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { formatNumber } from '../../../ui';
import { getSectTaskPrototype } from '../../catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../../catalog/SectTaskPrototype';
import { TaskDispatchService } from '../../TaskDispatchService';
import type { BoardTaskEntry, TaskEntry } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';

/** An entry of the board with its definition. */
export interface Offer {
  readonly entry: BoardTaskEntry;
  readonly prototype: SectTaskPrototype;
}

/**
 * Skills without an entry fall back to 成员 in getRoleName.
 */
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
      // An entry whose prototype is no longer in the catalog is skipped, so an Offer can count on
      // having both halves.
      const prototype = getSectTaskPrototype(entry.prototypeId);
      return prototype ? [{ entry, prototype }] : [];
    });
}

export function getMemberLimit({ entry, prototype }: Offer): number {
  // The entry's own limit wins over the prototype's. At least one member is allowed, whatever the
  // figures say: 0 gives 1 and 2.8 gives 2.
  return Math.max(1, Math.floor(entry.memberCountMaxOverride ?? prototype.memberCountMax));
}

export function describeRoute({ entry: { locationName, destinationName } }: Offer): string {
  return `地点：${locationName}${destinationName ? ` → ${destinationName}` : ''}`;
}

/** The months that this team would be away. Empty while the land hasn't loaded. */
export function describeTrip({ entry, prototype }: Offer, team: readonly DiscipleRecord[]): string {
  const trip = TaskDispatchService.estimateTaskRoundTripMonths(entry, team);
  if (!trip) return '';
  const months = trip.outboundMonths + trip.returnMonths;
  // Travel plus work: 2 months out, 2 back and 6 of work give 往返 4 月 · 总计 10 月.
  return `往返 ${months} 月 · 总计 ${months + TaskDispatchService.getTaskWorkMonths(entry, prototype)} 月`;
}

/** The months on the road for the first of these members who can do the work. */
export function describeUsualTrip(offer: Offer, members: readonly DiscipleRecord[]): string {
  const { skillRequirement } = offer.prototype;
  // Uses the effective skill, and the exact requirement is enough. Without a requirement everyone
  // counts as able.
  const able = skillRequirement
    ? members.filter(
        each => getEffectiveDiscipleSkill(each, skillRequirement.skill) >= skillRequirement.value,
      )
    : members;
  // If nobody is able, the first members at hand stand in, so the card can still name a travel
  // time. The slice keeps the order given, so sort the members beforehand if that matters.
  const team = (able.length > 0 ? able : members).slice(0, getMemberLimit(offer));
  const trip = TaskDispatchService.estimateTaskRoundTripMonths(offer.entry, team);
  return trip ? `往返约 ${trip.outboundMonths + trip.returnMonths} 月` : '';
}

export function getRecommendation({ entry, prototype }: Offer): { realm: string; power: string } {
  // A missing recommendation counts as 0 for both realm and power.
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
