import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../DiscipleRecord';
import type { DiscipleProgressState } from '../DiscipleSection';
import { generateLifespan } from '../generation/DiscipleGenerator';
import { isLiving } from '../membership';
import { reconcileLivingOffices } from '../offices/OfficeReconciliation';
import { GongfaAssignment } from '../techniques/GongfaAssignment';
import { freezeFallenAge, writeProgressEntry } from './DiscipleProgressEntry';
import { buildFoundingMembers } from './FoundingMembers';
import { buildRecruitedMember, repairRecruitEntry } from './RecruitedMembers';
import { Roster } from './Roster';
import { createProgressContext, restoreProgress } from './restoreProgress';
import { ensureTalents } from './TalentSlots';

/** Nobody lives shorter than the realm and the bones at least allow, but for what failed tribulations have taken. */
function raiseToNaturalLifespan(member: DiscipleRecord): void {
  const least = generateLifespan(member.realm, member.boneRoot, () => 0);
  member.lifespan = Math.max(member.lifespan, least - (member.tribulationLifespanLoss ?? 0));
}

/** The roster of the loaded game: rebuilt when another game is loaded, and written back before each save. */
export class CurrentRoster {
  /** The roster that was built last, whatever game is loaded now; `get` rebuilds it first when needed. */
  static roster = new Roster();
  /** Whether the roster was built for `boundSave`, which may be no game at all. */
  private static isBound = false;
  private static boundSave: GameSave | null = null;

  static ensureInitialized(): void {
    const save = GameSaveService.getCachedCurrentSave();
    if (CurrentRoster.isBound && CurrentRoster.boundSave === save) return;
    // First, so that questions asked on the way see the roster under construction and start no other.
    CurrentRoster.isBound = true;
    CurrentRoster.boundSave = save;
    try {
      CurrentRoster.rebuild(save);
      reconcileLivingOffices();
      GongfaAssignment.reconcileAll();
    } catch (error) {
      CurrentRoster.isBound = false;
      CurrentRoster.boundSave = null;
      throw error;
    }
  }

  /** Whether this game's people are the ones at hand and it is still the one that runs. */
  static isBoundTo(save: GameSave | null): boolean {
    const { isBound, boundSave } = CurrentRoster;
    return isBound && boundSave === save && GameSaveService.getCachedCurrentSave() === save;
  }

  static get(): Roster {
    CurrentRoster.ensureInitialized();
    return CurrentRoster.roster;
  }

  /**
   * For work that takes several frames: every member that lives when its turn comes, until the roster is replaced.
   * Members beyond the limit, which joined meanwhile, are left out.
   */
  static *iterateNonFallenRoster(
    view: readonly DiscipleRecord[],
    limit = view.length,
    includesDeparted = false,
  ): Generator<DiscipleRecord, void, void> {
    for (let position = 0; ; ) {
      const { roster } = CurrentRoster;
      if (roster.members !== view || position >= Math.min(limit, view.length)) return;
      const list = includesDeparted ? roster.nonFallen : roster.living;
      const member = list[roster.search(list, position)];
      const found = member && roster.getPosition(member);
      if (found === undefined || found === null || found >= limit) return;
      yield member;
      position = found + 1;
    }
  }

  /** What play has changed about the members, for the save; null unless this is the running game. */
  static collectProgressState(): DiscipleProgressState | null {
    const { roster, boundSave } = CurrentRoster;
    if (!boundSave || !CurrentRoster.isBoundTo(boundSave)) return null;
    const entries = boundSave.disciples ?? {};
    delete entries['1'];
    for (const member of [...roster.living, ...roster.changedArchived]) {
      const index = roster.getStableIndex(member)!;
      entries[index] = writeProgressEntry(entries[index], member);
    }
    roster.changedArchived.clear();
    return entries;
  }

  /** The save's own month is out of date as soon as its clock runs. */
  static getCurrentMonth(): number {
    const save = GameSaveService.getCachedCurrentSave();
    return GameTimeService.isClockOf(save)
      ? GameTimeService.totalMonths
      : (save?.time?.totalMonths ?? GameTimeService.totalMonths);
  }

  private static rebuild(save: GameSave | null): void {
    const roster = new Roster();
    CurrentRoster.roster = roster;
    const names = new Set<string>();
    const currentMonth = CurrentRoster.getCurrentMonth();
    for (const founder of buildFoundingMembers(save, names)) roster.append(founder);
    for (const [position, entry] of (save?.shanmen?.recruits ?? []).entries()) {
      roster.append(buildRecruitedMember(repairRecruitEntry(entry, position), currentMonth, names));
    }

    const entries = save?.disciples;
    const context = save && createProgressContext(save, currentMonth);
    for (const member of roster.members) {
      const index = roster.getStableIndex(member)!;
      const entry = entries?.[index];
      member.hasAcceptedDisciple ||= entry?.hasAcceptedDisciple === true || context?.mentors.has(index);
      if (entry && context) restoreProgress(member, entry, context);
      freezeFallenAge(member);
      ensureTalents(member);
      if (isLiving(member)) raiseToNaturalLifespan(member);
      else if (!entry) roster.changedArchived.add(member);
      roster.admit(member);
    }
  }
}
