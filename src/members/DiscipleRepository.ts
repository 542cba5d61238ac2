/*
 * Gives the rest of the program one static entry point for reading and changing the members. The
 * class has no fields; apart from a few filters and defaults, its methods hand the call to the
 * module that does the work. Lookups mostly ask CurrentRoster for the roster of the loaded game,
 * while joining, death, offices, ranks, techniques and departures go to their own modules. A
 * member is addressed by string id or by stable roster index. Departed members stay in the roster,
 * so some lookups filter them out here and others return them on purpose. Reported changes and
 * listener registrations both go to MemberChanges.
 */
import type { GameSave } from '../core/save/GameSave';
import { GameTimeService } from '../core/time/GameTimeService';
import type { RecruitEntry } from '../sect/gate/RecruitEntry';
import type { AssignmentMode, DiscipleRecord } from './DiscipleRecord';
import type { DiscipleProgressState } from './DiscipleSection';
import type { DiscipleIdentity, SectPeakId } from './DiscipleTypes';
import type { NameReservation } from './generation/DiscipleNames';
import { listMembersByCategory, type MemberCategory } from './MemberCategories';
import { isDeparted } from './membership';
import { Departures } from './offices/Departures';
import { type MainPeakRecall, PeakMoves } from './offices/PeakMoves';
import { type IdentityReviewChange, RegularIdentities } from './offices/RegularIdentities';
import {
  canAssignRegularDiscipleIdentity,
  listSupremeElders,
  type SectMasterTransfer,
  SectOffices,
} from './offices/SectOffices';
import type { ProfessionalPeakId } from './peaks';
import { CurrentRoster } from './roster/CurrentRoster';
import { MemberChanges } from './roster/MemberChanges';
import { MemberLifecycle } from './roster/MemberLifecycle';
import { buildRecruitedMember } from './roster/RecruitedMembers';
import { GongfaAssignment, type GongfaSwitchRequest } from './techniques/GongfaAssignment';

/**
 * The sect's members. Whenever another game is loaded, the roster is rebuilt from the founding seed and the recruit
 * list, and the saved progress is applied to it. Other services mutate the records directly and report changes here.
 */
export class DiscipleRepository {
  // Binding

  static ensureInitialized(): void {
    CurrentRoster.ensureInitialized();
  }

  static isBoundTo(save: GameSave | null): boolean {
    return CurrentRoster.isBoundTo(save);
  }

  // Lookup

  /** Fallen members included, departed ones not. */
  static getById(id: string): DiscipleRecord | null {
    const member = CurrentRoster.get().findById(id);
    // The departed are still found by id, so they have to be filtered out here. An unknown id and
    // a departed member both give null; findByIdIncludingArchived can tell them apart.
    return member && !isDeparted(member) ? member : null;
  }

  /** Includes departed members. Searches the roster that was built last, without rebinding it to the loaded game. */
  static findByIdIncludingArchived(id: string): DiscipleRecord | null {
    // After another game is loaded, this may still answer from the previous game's roster until
    // something has it rebuilt.
    return CurrentRoster.lastBuilt.findById(id);
  }

  /** The stable roster index, by which saves refer to a member. */
  static getRosterIndex(id: string): number | null {
    const member = DiscipleRepository.getById(id);
    // The left side is a record or null, so an index of 0 comes through as 0 and not as null.
    // Callers should compare the result with null instead of testing whether it is truthy.
    return member && CurrentRoster.get().getStableIndex(member);
  }

  static getByRosterIndex(rosterIndex: number | null | undefined): DiscipleRecord | null {
    const member = DiscipleRepository.getMemberByStableRosterIndex(rosterIndex);
    // An index that belongs to a departed member gives null here, while
    // getMemberByStableRosterIndex returns the record. Code that resolves references to former
    // members needs the latter.
    return member && !isDeparted(member) ? member : null;
  }

  /** Departed members included. */
  static getMemberByStableRosterIndex(rosterIndex: number | null | undefined): DiscipleRecord | null {
    return CurrentRoster.get().findByStableIndex(rosterIndex);
  }

  /** The stable index of this record object, even if departed; null for a record of another roster. */
  static getStableIndexOf(member: DiscipleRecord): number | null {
    return CurrentRoster.get().getStableIndex(member);
  }

  /** All members except the departed, in roster order. */
  static listAll(): DiscipleRecord[] {
    // The filter builds a new array on each call, so callers may sort or cut it. The records in it
    // are the live ones, however, and changing them changes the member.
    return CurrentRoster.get().members.filter(member => !isDeparted(member));
  }

  static listLiving(): DiscipleRecord[] {
    // Copied so that callers can reorder the list without disturbing the roster's own collection,
    // and so that a death during a loop doesn't shift the entries. Loops that run often can use
    // getLivingGrowthSnapshot instead.
    return [...CurrentRoster.get().living];
  }

  /** A shared, read-only list. Members may fall during iteration, so check their status. */
  static getLivingGrowthSnapshot(): readonly DiscipleRecord[] {
    return CurrentRoster.get().getLivingSnapshot();
  }

  /** The live roster including fallen and departed members; read-only. Each loaded game has its own array. */
  static getRuntimeRosterView(): readonly DiscipleRecord[] {
    return CurrentRoster.get().members;
  }

  /**
   * Walks the list it is given, which need not be the current roster. The default limit is the
   * list's length at the moment of the call: with 40 members it stays 40, even if a newcomer is
   * appended to a live view while the loop runs.
   */
  static iterateNonFallenRoster(
    view: readonly DiscipleRecord[],
    limit = view.length,
    includesDeparted = false,
  ): Generator<DiscipleRecord, void, void> {
    return CurrentRoster.iterateNonFallenRoster(view, limit, includesDeparted);
  }

  static listByCategory(category: MemberCategory): DiscipleRecord[] {
    return listMembersByCategory(category);
  }

  static getPeakAssignmentMode(member: DiscipleRecord): AssignmentMode {
    // Any value other than 'manual' counts as 'auto', so a record where the field is missing is
    // treated as automatically assigned.
    return member.peakAssignmentMode === 'manual' ? 'manual' : 'auto';
  }

  static getIdentityAssignmentMode(member: DiscipleRecord): AssignmentMode {
    // Read from a separate field with the same fallback, so a member can be 'manual' for the peak
    // and still 'auto' for the rank.
    return member.identityAssignmentMode === 'manual' ? 'manual' : 'auto';
  }

  /** Incremented by every reported change. */
  static getChangeRevision(): number {
    // Since records are mutated directly, a change that nobody has reported leaves this number as
    // it was. Anything cached against it stays stale until the report is made.
    return MemberChanges.changeRevision;
  }

  /** A name reservation for newcomers, which covers all members' names plus those added to it. */
  static createNameReservation(extraNames: Iterable<string> = []): NameReservation {
    // The roster is fetched once and kept by the closures below. A reservation therefore stays
    // tied to the game that was loaded when it was created and shouldn't be kept across a load.
    const roster = CurrentRoster.get();
    const added = new Set(extraNames);
    return {
      // Added names live only in this reservation's set and never reach the roster. After
      // add('A'), has('A') is true here, but another reservation doesn't learn of 'A' from it.
      has: name => added.has(name) || roster.isNameTaken(name),
      add: name => added.add(name),
    };
  }

  // Joining, death and revival

  /** Without a reservation, avoids the names of all past and present members. */
  static buildRecruitedMember(entry: RecruitEntry, reservedNames?: NameReservation): DiscipleRecord {
    // Uses the full roster view because listAll would leave out the departed and free their names.
    // The set is made anew for each call, so two newcomers built before either has joined could
    // get the same name; pass one shared reservation when building several.
    const names = reservedNames ?? new Set(DiscipleRepository.getRuntimeRosterView().map(({ name }) => name));
    // The bare name refers to the imported function, not to this static method, so there is no
    // recursion.
    return buildRecruitedMember(entry, CurrentRoster.getCurrentMonth(), names);
  }

  /**
   * The second step of joining: buildRecruitedMember above doesn't call this itself, so the record
   * it returns has to be passed on here.
   */
  static addRecruitedMember(member: DiscipleRecord): void {
    MemberLifecycle.addRecruitedMember(member);
  }

  static renameMember(id: string, newName: string | null | undefined): DiscipleRecord | null {
    return MemberLifecycle.renameMember(id, newName);
  }

  static toggleStarred(id: string): DiscipleRecord | null {
    return MemberLifecycle.toggleStarred(id);
  }

  /**
   * The default reason means that the lifespan has run out. It applies only when the argument is
   * omitted or undefined; an empty string is passed on as it is.
   */
  static markFallen(id: string, reason = '寿元耗尽'): DiscipleRecord | null {
    return MemberLifecycle.markFallen(id, reason);
  }

  static notifyMemberRevived(id: string): void {
    MemberLifecycle.notifyMemberRevived(id);
  }

  static archiveDeparted(member: DiscipleRecord): void {
    MemberLifecycle.archiveDeparted(member);
  }

  // Change notifications

  static notifyRuntimeChanged(member?: DiscipleRecord | null): void {
    MemberChanges.notifyRuntimeChanged(member);
  }

  static notifyRuntimeChangedForRosterIndices(
    rosterIndices: Iterable<number | null | undefined>,
    isFullRefresh = false,
  ): void {
    MemberChanges.notifyRuntimeChangedForRosterIndices(rosterIndices, isFullRefresh);
  }

  static deferRuntimeNotifications<Result>(work: () => Result): Result {
    // The callback's result is returned directly. With an async callback that is a promise, and
    // whatever follows its first real wait runs after this method has returned.
    return MemberChanges.deferRuntimeNotifications(work);
  }

  static flushDeferredRuntimeNotifications(): void {
    MemberChanges.flushDeferredRuntimeNotifications();
  }

  static notifyChanged(ids?: readonly string[]): void {
    MemberChanges.notifyChanged(ids);
  }

  /**
   * Accepts null and undefined entries, so callers can pass optional ids without filtering them
   * first; the listeners' type promises plain strings.
   */
  static notifyLoadoutEligibilityChanged(ids: readonly (string | null | undefined)[]): void {
    MemberChanges.notifyLoadoutEligibilityChanged(ids);
  }

  /**
   * Listeners must cope with a missing id list, as notifyChanged can be called without one.
   */
  static onChanged(listener: (ids?: readonly string[]) => void): () => void {
    return MemberChanges.changed.add(listener);
  }

  static onStarredChanged(listener: (member: DiscipleRecord) => void): () => void {
    return MemberChanges.starredChanged.add(listener);
  }

  static onFallen(listener: (member: DiscipleRecord) => void): () => void {
    return MemberChanges.fallen.add(listener);
  }

  static onMembershipChanged(listener: (member: DiscipleRecord, rosterIndex: number) => void): () => void {
    // The signal delivers a single object, which the wrapper unpacks into two arguments. The
    // signal thus never sees the listener itself, so callers should keep the returned function.
    return MemberChanges.membershipChanged.add(({ member, rosterIndex }) => listener(member, rosterIndex));
  }

  static onLoadoutEligibilityChanged(listener: (ids: readonly string[]) => void): () => void {
    return MemberChanges.eligibilityChanged.add(listener);
  }

  // Saving

  static collectProgressState(): DiscipleProgressState | null {
    return CurrentRoster.collectProgressState();
  }

  // Techniques

  static requestGongfaSwitch(memberId: string, gongfaId: string): GongfaSwitchRequest | null {
    return GongfaAssignment.requestSwitch(memberId, gongfaId);
  }

  static advanceGongfaSwitch(member: DiscipleRecord, monthsPassed: number): number {
    return GongfaAssignment.advanceSwitch(member, monthsPassed);
  }

  static refreshAllAutomaticGongfaAssignments(): Promise<number> {
    // Asynchronous, unlike the other technique methods: members may change, or another game may be
    // loaded, before the promise resolves.
    return GongfaAssignment.refreshAll();
  }

  // Offices

  static getSectMaster(): DiscipleRecord | null {
    return SectOffices.getSectMaster();
  }

  static getPeakMaster(peak: SectPeakId): DiscipleRecord | null {
    return SectOffices.getPeakMaster(peak);
  }

  static listPeakMasters(): DiscipleRecord[] {
    return SectOffices.listPeakMasters();
  }

  static getSupremeElders(): DiscipleRecord[] {
    return listSupremeElders();
  }

  static getSectMasterCandidates(): DiscipleRecord[] {
    return SectOffices.getSectMasterCandidates();
  }

  static getSupremeElderCandidates(): DiscipleRecord[] {
    return SectOffices.getSupremeElderCandidates();
  }

  static getPeakMasterCandidates(peak: SectPeakId): DiscipleRecord[] {
    return SectOffices.getPeakMasterCandidates(peak);
  }

  static getAppointableCandidates(peak?: SectPeakId): DiscipleRecord[] {
    return SectOffices.getAppointableCandidates(peak);
  }

  /**
   * Like the other appointment methods, this can return null, so callers must check the result
   * before they use it.
   */
  static transferSectMaster(heirId: string): SectMasterTransfer | null {
    return SectOffices.transferSectMaster(heirId);
  }

  static appointSupremeElder(memberId: string): DiscipleRecord | null {
    return SectOffices.appointSupremeElder(memberId);
  }

  static removeSupremeElder(memberId: string): DiscipleRecord | null {
    return SectOffices.removeSupremeElder(memberId);
  }

  static appointPeakMaster(memberId: string, peak: SectPeakId): DiscipleRecord | null {
    return SectOffices.appointPeakMaster(memberId, peak);
  }

  static removePeakMaster(memberId: string): DiscipleRecord | null {
    return SectOffices.removePeakMaster(memberId);
  }

  static appointPeakElder(memberId: string, peak: SectPeakId): DiscipleRecord | null {
    return SectOffices.appointPeakElder(memberId, peak);
  }

  static removePeakElder(memberId: string): DiscipleRecord | null {
    return SectOffices.removePeakElder(memberId);
  }

  // Ranks of members without an office

  static canAssignRegularDiscipleIdentity(member: DiscipleRecord): boolean {
    return canAssignRegularDiscipleIdentity(member);
  }

  static getRegularDiscipleAdjustmentBlockReason(
    memberId: string,
    identity: DiscipleIdentity,
    peak: SectPeakId,
  ): string | null {
    return RegularIdentities.getAdjustmentBlockReason(memberId, identity, peak);
  }

  static setRegularDiscipleIdentity(
    memberId: string,
    identity: DiscipleIdentity,
    peak?: SectPeakId,
    mode?: AssignmentMode,
    holySon?: boolean,
  ): DiscipleRecord | null {
    // Omitted arguments are forwarded as undefined with no default filled in here, which keeps an
    // omitted holySon distinct from false.
    return RegularIdentities.set(memberId, identity, peak, mode, holySon);
  }

  static applyAutomaticDiscipleIdentities(
    changes: readonly IdentityReviewChange[],
    notifyAfterSettlement = false,
  ): IdentityReviewChange[] {
    return RegularIdentities.applyReview(changes, notifyAfterSettlement);
  }

  static getIdentityManagementRevision(member?: DiscipleRecord): number {
    return RegularIdentities.getManagementRevision(member);
  }

  // Peaks and departures

  static assignDiscipleToPeak(
    memberId: string,
    peak: ProfessionalPeakId,
    mode?: AssignmentMode,
  ): DiscipleRecord | null {
    // Assignment takes a ProfessionalPeakId, whereas removal takes a SectPeakId. Moves to and from
    // the main peak have their own methods below.
    return PeakMoves.assign(memberId, peak, mode);
  }

  static removeDiscipleFromPeak(
    memberId: string,
    peak: SectPeakId,
    mode?: AssignmentMode,
  ): DiscipleRecord | null {
    return PeakMoves.remove(memberId, peak, mode);
  }

  static recallMemberToMainPeak(memberId: string): MainPeakRecall | null {
    return PeakMoves.recallToMainPeak(memberId);
  }

  static releaseMainPeakMemberToSteward(memberId: string): DiscipleRecord | null {
    return PeakMoves.releaseToSteward(memberId);
  }

  static getMainPeakRecallCandidates(): DiscipleRecord[] {
    return PeakMoves.getRecallCandidates();
  }

  static getManualMainPeakCandidates(): DiscipleRecord[] {
    // What is called manual here is called pinned in PeakMoves.
    return PeakMoves.getPinnedCandidates();
  }

  static getExpelBlockReason(memberId: string): string | null {
    return Departures.getExpelBlockReason(memberId);
  }

  static expelDisciple(memberId: string): DiscipleRecord | null {
    return Departures.expel(memberId);
  }

  /**
   * The default month is read from the game clock at each call, and only if the argument is
   * omitted; an explicit 0 stays 0. Code that settles an earlier month has to pass that month
   * itself.
   */
  static markDefected(
    memberId: string,
    forceName: string,
    month = GameTimeService.totalMonths,
  ): DiscipleRecord | null {
    return Departures.defect(memberId, forceName, month);
  }
}
