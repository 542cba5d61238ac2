import { isOneOf } from '../../base/fields';
import type { Steps } from '../../core/time/steps';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { REGULAR_DISCIPLE_IDENTITIES } from '../../members/DiscipleTypes';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import { getWorldRealmTravelSpeed } from '../../world/terrain/WorldTravelRules';
import { getDispatchUnavailableReason } from '../dispatch/availability';
import { TaskRepository } from '../TaskRepository';
import type { Candidate } from './TeamPlanner';

const CANDIDATES_PER_STEP = 16;
/** A position with any other ending is an office. */
const PLAIN_POSITION = /(真传|内门|外门)弟子$/;

function isOrdinaryDisciple({ starred, identity, position }: DiscipleRecord): boolean {
  const title = position?.trim();
  return !starred && isOneOf(identity, REGULAR_DISCIPLE_IDENTITIES) && (!title || PLAIN_POSITION.test(title));
}

/** The members of deployment presets. With the player's leave, only those of presets that have duties of their own. */
function listPresetMemberIds(): string[] {
  const mayUseIdlePresets = TaskRepository.doesAutoDispatchIncludeDianjiangMembers();
  return DianjiangPlatformRepository.listPresets().flatMap(({ autonomy: duty, memberIds }) => {
    const hasDuty = duty?.enabled && (duty.explore || duty.conquer || duty.defend || duty.adventure);
    return hasDuty || !mayUseIdlePresets ? memberIds : [];
  });
}

/** Those of the members whom the steward may send when they have no other work. */
function filterEligible(members: readonly DiscipleRecord[]): DiscipleRecord[] {
  const excluded = new Set(listPresetMemberIds());
  return members.filter(member => isOrdinaryDisciple(member) && !excluded.has(member.id));
}

export function isAvailable(member: DiscipleRecord): boolean {
  return getDispatchUnavailableReason(member, true) === null;
}

export function canSend(team: readonly DiscipleRecord[]): boolean {
  return filterEligible(team).length === team.length && team.every(isAvailable);
}

/** Leaves out only those who are away. The planner asks `isAvailable` about the few whom it wants. */
export function* listCandidatesSteps(): Steps<Candidate[]> {
  const candidates: Candidate[] = [];
  for (const member of filterEligible(DiscipleRepository.listLiving())) {
    if (member.currentTask) continue;
    if (candidates.length % CANDIDATES_PER_STEP === 0) yield;
    const power = calculateDiscipleCombatPower(member);
    candidates.push({ member, power, speed: getWorldRealmTravelSpeed(member.realm) });
  }
  return candidates;
}
