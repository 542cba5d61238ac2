import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { LocalNegotiationApproach } from '../../tasks/TaskEntry';
import {
  getWorldLocalNegotiationApproachName,
  WORLD_LOCAL_NEGOTIATION_APPROACHES,
} from './WorldLocalNegotiationRules';

/** In percent: from here on talks are worth their price. */
export const FAIR_CHANCE = 60;

export interface TalkOffer {
  readonly envoy: DiscipleRecord;
  readonly approach: LocalNegotiationApproach;
  readonly approachName: string;
  readonly price: number;
  /** In percent. */
  readonly chance: number;
}

/** The best envoy among these members. */
export function chooseEnvoy(members: readonly DiscipleRecord[]): DiscipleRecord | undefined {
  const getSkill = (member: DiscipleRecord) => getEffectiveDiscipleSkill(member, 'waiwu');
  return members.toSorted((a, b) => getSkill(b) - getSkill(a)).at(0);
}

/** What the envoy could offer for the cell, in each of the ways. Empty if nobody there would talk. */
export function listTalkOffers(cellId: string, envoy: DiscipleRecord | undefined): TalkOffer[] {
  if (!envoy || TaskDispatchService.getWorldLocalNegotiationUnavailableReason(cellId) !== null) return [];
  return WORLD_LOCAL_NEGOTIATION_APPROACHES.flatMap(({ id: approach }) => {
    const preview = TaskDispatchService.getWorldLocalNegotiationPreview(cellId, envoy.id, approach);
    if (!preview) return [];
    const approachName = getWorldLocalNegotiationApproachName(approach);
    return { envoy, approach, approachName, price: preview.offerLingShi, chance: preview.successChance };
  });
}
