/*
 * Gathers what screens show of an envoy from one entry of the force's roster. Ids and codes become
 * names, while age, skill and power become whole numbers. The figures are worked out at the call,
 * so a profile kept for longer doesn't follow later changes.
 */
import { toWholeNumber } from '../../base/rounding';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_GENDER_NAMES, getRealmName } from '../../members/DiscipleTypes';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { getPostName } from '../../world/rosters/ForcePosts';

/** What screens say about a force's envoy. */
export interface EnvoyProfile {
  readonly member: DiscipleRecord;
  readonly name: string;
  readonly genderName: string;
  readonly age: number;
  /**
   * Needs the roster entry as well as the member, because the post is stored on the entry.
   */
  readonly identityName: string;
  readonly realmName: string;
  readonly spiritRootName: string;
  /**
   * The effective skill, the same measure by which `pickEnvoy` ranks the force's members.
   */
  readonly externalAffairs: number;
  readonly combatPower: number;
}

/** Null when the force's roster has no such member, living or dead. */
export function getEnvoyProfile(forceId: string, memberId: string): EnvoyProfile | null {
  const entry = ForceKnowledgeService.getForceMembers(forceId).find(
    ({ disciple }) => disciple.id === memberId,
  );
  if (!entry) return null;
  const member = entry.disciple;
  return {
    member,
    name: member.name,
    genderName: DISCIPLE_GENDER_NAMES[member.gender],
    age: toWholeNumber(member.age),
    identityName: getPostName(entry.positionId, member.identity),
    realmName: getRealmName(member.realm),
    spiritRootName: getSpiritRootById(member.spiritRootId)?.name ?? '灵根不详',
    externalAffairs: toWholeNumber(getEffectiveDiscipleSkill(member, 'waiwu')),
    combatPower: toWholeNumber(calculateDiscipleCombatPower(member)),
  };
}
