// The disciple whom the main quest follows, and the peak on which that disciple belongs.

import { getCurrentSave } from '../../../core/save/currentSave';
import { BreakthroughService } from '../../../growth/cultivation/BreakthroughService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { type DiscipleSkill, SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import { isLiving } from '../../../members/membership';
import { DISCIPLE_SPECIALTY_NAMES } from '../../../members/offices/DiscipleSpecialtyRecommendation';
import { PEAK_BY_SKILL } from '../../../members/peaks';
import { getPrimaryEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { getOpeningTargetSkill } from '../../../sect/gate/CandidateRules';
import { ShanmenRepository } from '../../../sect/gate/ShanmenRepository';
import { PeakUnlockService } from '../../../sect/peaks/PeakUnlockService';
import { hasReached, openingMainQuestSection } from '../OpeningMainQuestSection';

const FOUNDATION_REALM = 10;

const getPursuit = () => getCurrentSave()?.setup?.pursuit ?? 'recruitment';

export function getTargetMember(): DiscipleRecord | null {
  return DiscipleRepository.getByRosterIndex(openingMainQuestSection.state.targetMemberRosterIndex);
}

export function setTargetMember(member: DiscipleRecord): void {
  openingMainQuestSection.state.targetMemberRosterIndex = DiscipleRepository.getRosterIndex(member.id);
}

export function getTargetPeakName(): string {
  const { targetPeak } = openingMainQuestSection.state;
  return targetPeak ? SECT_PEAK_NAMES[targetPeak] : '对应山峰';
}

/** The pursuit's skill. A pursuit without one goes by the target member, or before that by the candidate. */
export function getTargetSkill(): DiscipleSkill | null {
  const pursued = getOpeningTargetSkill(getPursuit());
  if (pursued) return pursued;
  const { targetCandidateId } = openingMainQuestSection.state;
  const person =
    getTargetMember() ?? ShanmenRepository.getCandidates().find(({ id }) => id === targetCandidateId);
  return person ? getPrimaryEffectiveDiscipleSkill(person) : null;
}

export function getTargetSkillName(): string {
  const skill = getTargetSkill();
  return skill ? DISCIPLE_SPECIALTY_NAMES[skill] : '鲜明专长';
}

/** Whether the gate has lost the candidate whom the quest waits for, as it can in the repair of a damaged save. */
export function isCandidateLost(): boolean {
  const { step, readyToClaim, targetCandidateId } = openingMainQuestSection.state;
  if (step !== 'recruit_first_disciple' || readyToClaim) return false;
  return ShanmenRepository.getCandidates().every(({ id }) => id !== targetCandidateId);
}

/** Has the gate present a fitting candidate and goes to the recruiting step. False when there is none. */
export function beginRecruiting(): boolean {
  const pursuit = getPursuit();
  const candidate = ShanmenRepository.ensureOpeningCandidateForPursuit(pursuit);
  const skill = candidate && (getOpeningTargetSkill(pursuit) ?? getPrimaryEffectiveDiscipleSkill(candidate));
  const peak = skill && PEAK_BY_SKILL[skill];
  if (!candidate || !peak) return false;
  const { state } = openingMainQuestSection;
  state.step = 'recruit_first_disciple';
  state.targetCandidateId = candidate.id;
  state.targetMemberRosterIndex = null;
  state.targetPeak = peak;
  state.readyToClaim = false;
  state.rewardClaimed = false;
  return true;
}

/** The recruit's strongest skill decides the peak, unless that peak is still closed. */
export function adoptRecruit(member: DiscipleRecord): void {
  const { state } = openingMainQuestSection;
  const peak = PEAK_BY_SKILL[getPrimaryEffectiveDiscipleSkill(member)];
  state.targetCandidateId = null;
  if (peak && PeakUnlockService.isUnlocked(peak)) state.targetPeak = peak;
  setTargetMember(member);
}

/**
 * Replaces a target who has died or left, or who has taken an office before joining the peak. Without another
 * disciple for the peak, the gate presents a new one. Returns whether anything changed.
 */
export function replaceLostTarget(): boolean {
  const { step, targetPeak } = openingMainQuestSection.state;
  if (!hasReached(step, 'inspect_first_disciple')) return false;
  const hasJoinedPeak = hasReached(step, 'enable_peak_steward');
  const target = getTargetMember();
  const canJoin = DiscipleRepository.canAssignRegularDiscipleIdentity;
  if (target && isLiving(target) && (hasJoinedPeak || target.peak === targetPeak || canJoin(target)))
    return false;

  const members = DiscipleRepository.listLiving();
  const disciples = members.filter(canJoin);
  const heir =
    disciples.find(member => PEAK_BY_SKILL[getPrimaryEffectiveDiscipleSkill(member)] === targetPeak) ??
    (hasJoinedPeak ? members[0] : undefined);
  if (!heir) return !hasJoinedPeak && beginRecruiting();
  setTargetMember(heir);
  return true;
}

/** The first living member at Foundation or above. */
export function findFoundationMember(): DiscipleRecord | null {
  return DiscipleRepository.getLivingGrowthSnapshot().find(({ realm }) => realm >= FOUNDATION_REALM) ?? null;
}

export function findBreakthroughMember(): DiscipleRecord | null {
  return (
    DiscipleRepository.getLivingGrowthSnapshot().find(member =>
      BreakthroughService.canBreakthrough(member),
    ) ?? null
  );
}
