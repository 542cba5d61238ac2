import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { shanmenSection } from '../../sect/gate/ShanmenSection';
import type { DiscipleRecord } from '../DiscipleRecord';
import type { DiscipleProgressState } from '../DiscipleSection';
import { raiseToNaturalLifespan } from '../generation/DiscipleLifespan';
import { returnLoadout } from '../loadout/returnLoadout';
import { isDeparted, isLiving } from '../membership';
import { markDeparted } from '../offices/Departures';
import { reconcileLivingOffices } from '../offices/OfficeReconciliation';
import { GongfaAssignment } from '../techniques/GongfaAssignment';
import { freezeFallenAge, writeProgressEntry } from './DiscipleProgressEntry';
import { buildFoundingMembers } from './FoundingMembers';
import { buildRecruitedMember } from './RecruitedMembers';
import { Roster } from './Roster';
import { createProgressContext, restoreProgress } from './restoreProgress';
import { ensureTalents } from './TalentSlots';

/** The roster of the loaded game: rebuilt when another game is loaded, and written back before each save. */
export class CurrentRoster {
  /** It may belong to another game than the loaded one; `get` rebuilds it first when needed. */
  static lastBuilt = new Roster();
  /** Whether the roster was built for `boundSave`, which may be null. */
  private static isBound = false;
  private static boundSave: GameSave | null = null;

  static ensureInitialized(): void {
    const save = getCurrentSave();
    if (CurrentRoster.isBound && CurrentRoster.boundSave === save) return;
    // Set first, so that re-entrant calls see the roster under construction instead of starting another rebuild.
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

  /** Whether the roster was built for this save and the save is still the running game. */
  static isBoundTo(save: GameSave | null): boolean {
    const { isBound, boundSave } = CurrentRoster;
    return isBound && boundSave === save && getCurrentSave() === save;
  }

  static get(): Roster {
    CurrentRoster.ensureInitialized();
    return CurrentRoster.lastBuilt;
  }

  /**
   * Iterates across frames: yields each member who is alive when reached, and stops if the roster is replaced. Members
   * beyond the limit, who joined meanwhile, are skipped.
   */
  static *iterateNonFallenRoster(
    view: readonly DiscipleRecord[],
    limit = view.length,
    includesDeparted = false,
  ): Generator<DiscipleRecord, void, void> {
    for (let position = 0; ; ) {
      const roster = CurrentRoster.lastBuilt;
      if (roster.members !== view || position >= Math.min(limit, view.length)) return;
      const list = includesDeparted ? roster.nonFallen : roster.living;
      const member = list[roster.search(list, position)];
      const found = member && roster.getPosition(member);
      if (found === undefined || found === null || found >= limit) return;
      yield member;
      position = found + 1;
    }
  }

  /** The members' progress for the save; null unless the roster belongs to the running game. */
  static collectProgressState(): DiscipleProgressState | null {
    const { lastBuilt: roster, boundSave } = CurrentRoster;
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
    const save = getCurrentSave();
    return GameTimeService.isClockOf(save)
      ? GameTimeService.totalMonths
      : (save?.time?.totalMonths ?? GameTimeService.totalMonths);
  }

  private static rebuild(save: GameSave | null): void {
    const roster = new Roster();
    CurrentRoster.lastBuilt = roster;
    const names = new Set<string>();
    const currentMonth = CurrentRoster.getCurrentMonth();
    for (const founder of buildFoundingMembers(save, names)) roster.append(founder);
    const placeholders = new Set<DiscipleRecord>();
    for (const entry of shanmenSection.state.recruits) {
      const member = buildRecruitedMember(entry, currentMonth, names);
      roster.append(member);
      if (entry.lost) placeholders.add(member);
    }

    const entries = save?.disciples;
    const context = save && createProgressContext(save, currentMonth);
    for (const member of roster.members) {
      const index = roster.getStableIndex(member)!;
      const entry = entries?.[index];
      member.hasAcceptedDisciple ||= entry?.hasAcceptedDisciple === true || context?.mentors.has(index);
      if (entry && context) restoreProgress(member, entry, context);
      if (placeholders.has(member) && !isDeparted(member)) {
        markDeparted(member, currentMonth);
        roster.changedArchived.add(member);
      }
      freezeFallenAge(member);
      ensureTalents(member);
      if (isLiving(member)) raiseToNaturalLifespan(member);
      else if (!entry) roster.changedArchived.add(member);
      roster.admit(member);
    }
    // Last, because the stores' listeners may read the roster.
    for (const member of placeholders) returnLoadout(member);
  }
}
