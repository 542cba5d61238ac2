import { GRADES, type Grade } from '../../base/Grade';
import { once } from '../../base/once';
import {
  getGongfaDefinition,
  resolveGongfaSwitchDuration,
  UNIVERSAL_FAN_GONGFA,
} from '../../catalogs/gongfa/GongfaCatalog';
import { getGongfaRealmCap } from '../../catalogs/gongfa/GongfaRules';
import type { GongfaDefinition } from '../../catalogs/gongfa/GongfaTypes';
import { GONGFA_GRADE_RANK, PEAK_GONGFA_PREFERENCES } from '../../catalogs/gongfa/PeakGongfaSelector';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import type { Steps } from '../../core/time/steps';
import { nextTurn } from '../../engine/Time';
import { NO_PENDING_GONGFA } from '../clearedFields';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { isFallen, isLiving } from '../membership';
import { PeakGongfaResolver } from './PeakGongfaResolver';

export interface GongfaSwitchRequest {
  member: DiscipleRecord;
  targetId: string;
  /** How long the switch will take; 0 when the technique is practised already. */
  months: number;
}

/** A full refresh yields to the game loop after this many members. */
const MEMBERS_PER_TURN = 20;

export function isSwitchingGongfa(member: DiscipleRecord): boolean {
  return member.pendingGongfaId !== null && member.gongfaSwitchMonthsLeft > 0;
}

function reachesRealm(gongfa: GongfaDefinition, member: DiscipleRecord): boolean {
  return getGongfaRealmCap(gongfa) >= member.realm;
}

function canPractise(member: DiscipleRecord, gongfa: GongfaDefinition): boolean {
  return (
    reachesRealm(gongfa, member) &&
    isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, gongfa.attribute)
  );
}

/** The highest grade among this technique and those in the library that the member could practise instead. */
function getHighestGrade(member: DiscipleRecord, chosen: GongfaDefinition): Grade {
  const others = ScriptureRepository.listGongfa().filter(gongfa => canPractise(member, gongfa));
  return GRADES[Math.max(...[chosen, ...others].map(({ grade }) => GONGFA_GRADE_RANK[grade]))];
}

function clearPending(member: DiscipleRecord): void {
  Object.assign(member, NO_PENDING_GONGFA);
}

/** `refresh` with one step for each member, since choosing a technique rates the whole library. */
function* reviewMembers(collected: readonly GongfaDefinition[]): Steps<void> {
  let hasChanged = false;
  for (const member of [...DiscipleRepository.getRuntimeRosterView()]) {
    yield;
    if (GongfaAssignment.reconcile(member, collected)) hasChanged = true;
  }
  if (hasChanged) DiscipleRepository.notifyChanged();
}

/** Changes a member's technique, manually or automatically. */
export class GongfaAssignment {
  /** Identifies the latest full refresh; an older one aborts when this changes. */
  private static refreshGeneration = 0;

  /** Starts switching members to newly collected techniques that suit them better. */
  static readonly ensureStarted = once(() => {
    GongfaAssignment.refresh();
    ScriptureRepository.onChanged(({ newlyCollectedIds }) => {
      const collected = newlyCollectedIds.flatMap(id => getGongfaDefinition(id) ?? []);
      if (collected.length === 0) return;
      if (GameTimeService.isMonthSettlementInProgress()) {
        runStepsInSettlement(reviewMembers(collected), 'GongfaAssignment');
      } else {
        GongfaAssignment.refresh(newlyCollectedIds);
      }
    });
  });

  /** Sets the technique or begins the switch to it, without notifying. Returns true when anything changed. */
  static assignOrQueue(member: DiscipleRecord, gongfaId: string | null | undefined): boolean {
    const target = getGongfaDefinition(gongfaId);
    if (isSwitchingGongfa(member) || !target || !canPractise(member, target)) return false;
    if (member.currentGongfaId === target.id) {
      const wasPending = member.pendingGongfaId !== null;
      clearPending(member);
      return wasPending;
    }
    const { months } = resolveGongfaSwitchDuration(member, target);
    if (!member.currentGongfaId || months === 0) {
      member.currentGongfaId = target.id;
      clearPending(member);
    } else {
      member.pendingGongfaId = target.id;
      member.gongfaSwitchMonthsLeft = months;
    }
    return true;
  }

  static requestSwitch(memberId: string, gongfaId: string): GongfaSwitchRequest | null {
    const member = DiscipleRepository.getById(memberId);
    const target = getGongfaDefinition(gongfaId);
    if (!member || isFallen(member) || !target) return null;
    if (!canPractise(member, target) || isSwitchingGongfa(member)) return null;
    if (GongfaAssignment.assignOrQueue(member, target.id)) {
      member.chosenGongfaGrade = getHighestGrade(member, target);
      DiscipleRepository.notifyChanged();
    }
    const months = member.pendingGongfaId === target.id ? member.gongfaSwitchMonthsLeft : 0;
    return { member, targetId: target.id, months };
  }

  /** A choice of the player's that never took effect must not keep the old technique from being replaced. */
  static cancelSwitch(member: DiscipleRecord): void {
    if (isSwitchingGongfa(member)) member.chosenGongfaGrade = null;
    clearPending(member);
  }

  /** Ends a switch to a technique that the member's root no longer allows. Returns true when it did. */
  static cancelUnfitSwitch(member: DiscipleRecord): boolean {
    if (!isSwitchingGongfa(member)) return false;
    const target = getGongfaDefinition(member.pendingGongfaId);
    if (target && isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, target.attribute))
      return false;
    GongfaAssignment.cancelSwitch(member);
    return true;
  }

  /** Advances a technique switch and returns the months left over for cultivation. */
  static advanceSwitch(member: DiscipleRecord, monthsPassed: number): number {
    if (!(monthsPassed > 0)) return 0;
    if (!isSwitchingGongfa(member)) return monthsPassed;
    if (GongfaAssignment.cancelUnfitSwitch(member)) {
      DiscipleRepository.notifyChanged();
      return monthsPassed;
    }
    const used = Math.min(monthsPassed, member.gongfaSwitchMonthsLeft);
    member.gongfaSwitchMonthsLeft -= used;
    if (member.gongfaSwitchMonthsLeft <= 0) {
      member.currentGongfaId = member.pendingGongfaId;
      clearPending(member);
      DiscipleRepository.notifyChanged();
    }
    return monthsPassed - used;
  }

  /**
   * Assigns the technique that suits the member's peak when the member has no usable one or a higher grade is
   * available; never one of equal or lower grade, nor what the player has passed over. If `collected` is given, only
   * those techniques can trigger a change.
   */
  static reconcile(member: DiscipleRecord, collected: readonly GongfaDefinition[] | null = null): boolean {
    if (!isLiving(member) || isSwitchingGongfa(member)) return false;
    const current = getGongfaDefinition(member.currentGongfaId);
    const { chosenGongfaGrade } = member;
    const isCurrentOfUse =
      current !== null &&
      (current.id !== UNIVERSAL_FAN_GONGFA.id || Boolean(chosenGongfaGrade)) &&
      isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, current.attribute);
    const isBetter = ({ grade }: GongfaDefinition) =>
      !isCurrentOfUse || GONGFA_GRADE_RANK[grade] > GONGFA_GRADE_RANK[chosenGongfaGrade ?? current.grade];
    if (
      isCurrentOfUse &&
      collected &&
      !collected.some(each => isBetter(each) && reachesRealm(each, member))
    ) {
      return false;
    }
    const proposed = getGongfaDefinition(PeakGongfaResolver.resolve(member, member.peak));
    if (!proposed || proposed.id === member.currentGongfaId || !isBetter(proposed)) return false;
    if (!GongfaAssignment.assignOrQueue(member, proposed.id)) return false;
    member.chosenGongfaGrade = null;
    return true;
  }

  /**
   * For a member with a new peak or office, who also exchanges a technique of equal grade for one of the peak's craft:
   * only that one earns proficiency in the workshops. A technique that the player chose stays, and so does every one
   * while the player's rule compares only grades.
   */
  static reconcileAtNewPost(member: DiscipleRecord): void {
    if (GongfaAssignment.reconcile(member) || !isLiving(member) || member.chosenGongfaGrade) return;
    if (PeakGongfaResolver.getPriority() !== 'suitability') return;
    const current = getGongfaDefinition(member.currentGongfaId);
    const proposed = getGongfaDefinition(PeakGongfaResolver.resolve(member, member.peak));
    const craft = PEAK_GONGFA_PREFERENCES[member.peak]?.focus;
    if (!current || !proposed || current.focus === craft || proposed.focus !== craft) return;
    if (proposed.grade === current.grade) GongfaAssignment.assignOrQueue(member, proposed.id);
  }

  /** Reconciles every member against all techniques or the given new ones, and returns how many changed. */
  static reconcileAll(gongfaIds?: readonly string[]): number {
    const collected = gongfaIds?.flatMap(id => getGongfaDefinition(id) ?? []) ?? null;
    if (collected?.length === 0) return 0;
    let changed = 0;
    for (const member of DiscipleRepository.getRuntimeRosterView()) {
      if (GongfaAssignment.reconcile(member, collected)) changed++;
    }
    return changed;
  }

  static refresh(gongfaIds?: readonly string[]): number {
    DiscipleRepository.ensureInitialized();
    const changed = GongfaAssignment.reconcileAll(gongfaIds);
    if (changed > 0) DiscipleRepository.notifyChanged();
    return changed;
  }

  /** Like `reconcileAll`, but spread over several turns to keep the UI responsive after the player changes the rule. */
  static async refreshAll(): Promise<number> {
    const members = [...DiscipleRepository.getRuntimeRosterView()];
    const generation = ++GongfaAssignment.refreshGeneration;
    const save = getCurrentSave();
    let changed = 0;
    for (const [index, member] of members.entries()) {
      if (index % MEMBERS_PER_TURN === 0) await new Promise<void>(nextTurn);
      const isOutdated = generation !== GongfaAssignment.refreshGeneration || save !== getCurrentSave();
      if (isOutdated) return 0;
      if (GongfaAssignment.reconcile(member)) changed++;
    }
    if (changed > 0) DiscipleRepository.notifyChanged();
    return changed;
  }
}
