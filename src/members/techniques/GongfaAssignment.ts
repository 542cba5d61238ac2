import { once } from '../../base/once';
import {
  type GongfaDefinition,
  getGongfaDefinition,
  getGongfaRealmCap,
  resolveGongfaSwitchDuration,
  UNIVERSAL_FAN_GONGFA,
} from '../../catalogs/gongfa/GongfaCatalog';
import { canCultivateGongfaAttribute, GONGFA_GRADE_RANK } from '../../catalogs/gongfa/PeakGongfaSelector';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameSaveService } from '../../core/save/GameSaveService';
import { nextTurn } from '../../engine/Time';
import type { DiscipleRecord, SectPeakId } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { isLiving } from '../membership';
import { PeakGongfaResolver } from './PeakGongfaResolver';

export interface GongfaSwitchRequest {
  member: DiscipleRecord;
  targetId: string;
  /** How long the switch will take; 0 when the technique is practised already. */
  months: number;
}

/** Members looked at between two turns of the game loop when all of them are. */
const MEMBERS_PER_TURN = 20;

function isSwitching(member: DiscipleRecord): boolean {
  return member.pendingGongfaId !== null && member.gongfaSwitchMonthsLeft > 0;
}

function reachesRealm(gongfa: GongfaDefinition, member: DiscipleRecord): boolean {
  return getGongfaRealmCap(gongfa) >= member.realm;
}

function canPractise(member: DiscipleRecord, gongfa: GongfaDefinition): boolean {
  return reachesRealm(gongfa, member) && canCultivateGongfaAttribute(member.spiritRootId, gongfa.attribute);
}

function clearPending(member: DiscipleRecord): void {
  member.pendingGongfaId = null;
  member.gongfaSwitchMonthsLeft = 0;
}

/** The technique that a member practises: how it changes, at the player's wish or by itself. */
export class GongfaAssignment {
  /** Names the latest full refresh: an older one gives up when it sees another number. */
  private static refreshGeneration = 0;

  /** From now on members take up a newly collected technique when it suits them better. */
  static readonly ensureStarted = once(() => {
    GongfaAssignment.refresh();
    ScriptureRepository.onChanged(({ newlyCollectedIds }) => {
      const gongfaIds = newlyCollectedIds.filter(id => getGongfaDefinition(id));
      if (gongfaIds.length > 0) GongfaAssignment.refresh(gongfaIds);
    });
  });

  /** Sets the technique, or begins the switch to it; true when anything changed. Tells nobody. */
  static assignOrQueue(member: DiscipleRecord, gongfaId: string | null | undefined): boolean {
    const target = getGongfaDefinition(gongfaId);
    if (isSwitching(member) || !target || !canPractise(member, target)) return false;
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
    if (!member || !target || !canPractise(member, target) || isSwitching(member)) return null;
    if (GongfaAssignment.assignOrQueue(member, target.id)) DiscipleRepository.notifyChanged();
    const months = member.pendingGongfaId === target.id ? member.gongfaSwitchMonthsLeft : 0;
    return { member, targetId: target.id, months };
  }

  /** Lets months of a switch pass and gives back those that are left for cultivation. */
  static advanceSwitch(member: DiscipleRecord, monthsPassed: number): number {
    if (!(monthsPassed > 0)) return 0;
    if (!isSwitching(member)) return monthsPassed;
    const target = getGongfaDefinition(member.pendingGongfaId);
    if (!target || !canCultivateGongfaAttribute(member.spiritRootId, target.attribute)) {
      clearPending(member);
      DiscipleRepository.notifyChanged();
      return monthsPassed;
    }
    const used = Math.min(monthsPassed, member.gongfaSwitchMonthsLeft);
    member.gongfaSwitchMonthsLeft -= used;
    if (member.gongfaSwitchMonthsLeft <= 0) {
      member.currentGongfaId = target.id;
      clearPending(member);
      DiscipleRepository.notifyChanged();
    }
    return monthsPassed - used;
  }

  /** Of whatever grade: who changes peaks learns what is taught there. */
  static assignPeakDefault(member: DiscipleRecord, peak: SectPeakId): void {
    GongfaAssignment.assignOrQueue(member, PeakGongfaResolver.resolve(member, peak));
  }

  /**
   * Gives a member a technique when it has none of use, or one of a higher grade; never moves it sideways or down.
   * With a list of newly collected techniques only those count as a reason.
   */
  static reconcile(member: DiscipleRecord, collected: readonly GongfaDefinition[] | null = null): boolean {
    if (!isLiving(member) || isSwitching(member)) return false;
    const current = getGongfaDefinition(member.currentGongfaId);
    const isCurrentOfUse =
      current !== null &&
      current.id !== UNIVERSAL_FAN_GONGFA.id &&
      canCultivateGongfaAttribute(member.spiritRootId, current.attribute);
    const isBetter = ({ grade }: GongfaDefinition) =>
      !isCurrentOfUse || GONGFA_GRADE_RANK[grade] > GONGFA_GRADE_RANK[current.grade];
    if (
      isCurrentOfUse &&
      collected &&
      !collected.some(each => isBetter(each) && reachesRealm(each, member))
    ) {
      return false;
    }
    const proposed = getGongfaDefinition(PeakGongfaResolver.resolve(member, member.peak));
    if (!proposed || proposed.id === member.currentGongfaId || !isBetter(proposed)) return false;
    return GongfaAssignment.assignOrQueue(member, proposed.id);
  }

  /** Looks at every member, for all techniques or for newly collected ones, and counts those that changed. */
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

  /** The same for a player who has just changed the rule: a few members a turn, so that the screen stays alive. */
  static async refreshAll(): Promise<number> {
    const members = [...DiscipleRepository.getRuntimeRosterView()];
    const generation = ++GongfaAssignment.refreshGeneration;
    const save = GameSaveService.getCachedCurrentSave();
    let changed = 0;
    for (const [index, member] of members.entries()) {
      if (index % MEMBERS_PER_TURN === 0) await new Promise<void>(nextTurn);
      const isOutdated =
        generation !== GongfaAssignment.refreshGeneration || save !== GameSaveService.getCachedCurrentSave();
      if (isOutdated) return 0;
      if (GongfaAssignment.reconcile(member)) changed++;
    }
    if (changed > 0) DiscipleRepository.notifyChanged();
    return changed;
  }
}
