import { ListenerSet } from '../base/ListenerSet';
import type { GameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import type { ProfessionalPeakId } from '../core/save/GameSaveTypes';
import type { StartSetupRecord } from '../core/save/StartSetupData';
import { GameTimeService } from '../core/time/GameTimeService';
import type { RecruitEntry } from '../sect/gate/RecruitEntry';
import type { AssignmentMode, DiscipleIdentity, DiscipleRecord, SectPeakId } from './DiscipleRecord';
import {
  DEACON_POSITION,
  DISCIPLE_IDENTITY_NAMES,
  HOLY_SON_POSITION,
  isRegularDiscipleIdentity,
  REGULAR_DISCIPLE_IDENTITIES,
} from './DiscipleTypes';
import { generateLifespan, getDiscipleSurname } from './generation/DiscipleGenerator';
import type { NameReservation } from './generation/DiscipleNames';
import { isDeparted, isFallen, isLiving } from './membership';
import { Departures } from './offices/Departures';
import { OfficeMarkers } from './offices/OfficeMarkers';
import { reconcileLivingOffices, reconcileRevivedOffice } from './offices/OfficeReconciliation';
import { type MainPeakRecall, PeakMoves } from './offices/PeakMoves';
import { type IdentityReviewChange, RegularIdentities } from './offices/RegularIdentities';
import {
  canAssignRegularDiscipleIdentity,
  isLivingHolySon,
  listSupremeElders,
  type SectMasterTransfer,
  SectOffices,
} from './offices/SectOffices';
import {
  type DiscipleProgressEntry,
  freezeFallenAge,
  writeProgressEntry,
} from './roster/DiscipleProgressEntry';
import { buildFoundingMembers, buildSectMaster } from './roster/FoundingMembers';
import { buildRecruitedMember, repairRecruitEntry } from './roster/RecruitedMembers';
import { Roster, toRuntimeRosterIndex, toStableRosterIndex } from './roster/Roster';
import { createProgressContext, restoreProgress } from './roster/restoreProgress';
import { ensureTalents } from './roster/TalentSlots';
import { clampDiscipleAttributes } from './stats/DiscipleAttributeRules';
import {
  GongfaAssignment,
  type GongfaSwitchRequest,
  type PeakGongfaResolver,
} from './techniques/GongfaAssignment';

export { PROFESSIONAL_PEAK_IDS as PEAK_MASTER_PEAKS } from '../sect/peaks/PeakUnlockRules';
export type { MainPeakRecall } from './offices/PeakMoves';
export type { IdentityReviewChange } from './offices/RegularIdentities';
export {
  PEAK_ELDER_SLOT_LIMIT,
  type SectMasterTransfer,
  SUPREME_ELDER_SLOT_LIMIT,
} from './offices/SectOffices';
export type { GongfaSwitchRequest, PeakGongfaResolver } from './techniques/GongfaAssignment';

export const MEMBER_CATEGORY_LIST = Object.freeze(['starred', 'high_level', 'disciple', 'fallen'] as const);
export type MemberCategory = (typeof MEMBER_CATEGORY_LIST)[number];
export const MEMBER_CATEGORY_NAMES: Readonly<Record<MemberCategory, string>> = Object.freeze({
  starred: '关注',
  high_level: '高层',
  disciple: '弟子',
  fallen: '陨落',
});

const HIGH_LEVEL_IDENTITIES: readonly DiscipleIdentity[] = [
  'supreme_elder',
  'sect_master',
  'elder',
  'peak_master',
];
const toTitles = (identities: readonly DiscipleIdentity[]) =>
  identities.map((identity): string => DISCIPLE_IDENTITY_NAMES[identity]);
const HIGH_LEVEL_TITLES = [...toTitles(HIGH_LEVEL_IDENTITIES), HOLY_SON_POSITION, DEACON_POSITION];
const DISCIPLE_TITLES = toTitles(REGULAR_DISCIPLE_IDENTITIES);
const LONGEST_NAME = 4;

/** The screen category of a living member: by the title it bears, else by its identity. */
function getRankCategory({ position, identity }: DiscipleRecord): MemberCategory | null {
  if (position && HIGH_LEVEL_TITLES.includes(position)) return 'high_level';
  if (position && DISCIPLE_TITLES.includes(position)) return 'disciple';
  if (HIGH_LEVEL_IDENTITIES.includes(identity)) return 'high_level';
  return isRegularDiscipleIdentity(identity) ? 'disciple' : null;
}

/** Nobody lives shorter than the realm and the bones at least allow, but for what failed tribulations have taken. */
function raiseToNaturalLifespan(member: DiscipleRecord): void {
  const least = generateLifespan(member.realm, member.boneRoot, () => 0);
  member.lifespan = Math.max(member.lifespan, least - (member.tribulationLifespanLoss ?? 0));
}

/** Changes of members that were reported while somebody was changing many. */
interface ChangeBatch {
  save: GameSave | null;
  ids: Set<string>;
  isFullRefresh: boolean;
}

function createBatch(save: GameSave | null): ChangeBatch {
  return { save, ids: new Set(), isFullRefresh: false };
}

/**
 * The people of the sect. The roster is rebuilt from the founding seed and the recruit list whenever another game is
 * loaded, and what play has changed is laid over it. Other services change the records themselves and report it here.
 */
export class DiscipleRepository {
  private static roster = new Roster();
  /** Whether the roster was built for `boundSave`, which may be no game at all. */
  private static isBound = false;
  private static boundSave: GameSave | null = null;
  private static changeRevision = 0;
  private static batchDepth = 0;
  private static batch = createBatch(null);

  /** Ids of the changed members; nothing when any may have changed. */
  private static readonly changed = new ListenerSet<readonly string[] | undefined>('DiscipleRepository');
  private static readonly starredChanged = new ListenerSet<DiscipleRecord>('DiscipleRepository');
  private static readonly fallen = new ListenerSet<DiscipleRecord>('DiscipleRepository');
  private static readonly eligibilityChanged = new ListenerSet<readonly string[]>('DiscipleRepository');
  private static readonly membershipChanged = new ListenerSet<{
    member: DiscipleRecord;
    rosterIndex: number;
  }>('DiscipleRepository');

  // Binding

  static ensureInitialized(): void {
    const save = GameSaveService.getCachedCurrentSave();
    if (DiscipleRepository.isBound && DiscipleRepository.boundSave === save) return;
    // First, so that questions asked on the way see the roster under construction and start no other.
    DiscipleRepository.isBound = true;
    DiscipleRepository.boundSave = save;
    try {
      DiscipleRepository.rebuild(save);
      reconcileLivingOffices();
      GongfaAssignment.reconcileAll();
    } catch (error) {
      DiscipleRepository.isBound = false;
      DiscipleRepository.boundSave = null;
      throw error;
    }
  }

  /** Whether this game's people are the ones at hand and it is still the one that runs. */
  static isBoundTo(save: GameSave | null): boolean {
    const { isBound, boundSave } = DiscipleRepository;
    return isBound && boundSave === save && GameSaveService.getCachedCurrentSave() === save;
  }

  // Lookup

  /** Fallen members included, departed ones not. */
  static getById(id: string): DiscipleRecord | null {
    const member = DiscipleRepository.getRoster().findById(id);
    return member && !isDeparted(member) ? member : null;
  }

  /** Departed members included. Asks the roster at hand, whatever game is loaded. */
  static findByIdIncludingArchived(id: string): DiscipleRecord | null {
    return DiscipleRepository.roster.findById(id);
  }

  /** The stable roster index, by which saves name a member. */
  static getRosterIndex(id: string): number | null {
    const member = DiscipleRepository.getById(id);
    return member && DiscipleRepository.roster.getStableIndex(member);
  }

  static getByRosterIndex(rosterIndex: number | null | undefined): DiscipleRecord | null {
    const member = DiscipleRepository.getMemberByStableRosterIndex(rosterIndex);
    return member && !isDeparted(member) ? member : null;
  }

  /** Departed members included. */
  static getMemberByStableRosterIndex(rosterIndex: number | null | undefined): DiscipleRecord | null {
    return DiscipleRepository.getRoster().findByStableIndex(rosterIndex);
  }

  /** The stable index of this very record, also of a departed member; null for a record of another roster. */
  static getStableIndexOf(member: DiscipleRecord): number | null {
    return DiscipleRepository.getRoster().getStableIndex(member);
  }

  static readonly toStableRosterIndex = toStableRosterIndex;
  static readonly toRuntimeRosterIndex = toRuntimeRosterIndex;

  /** Everybody but the departed, in roster order. */
  static listAll(): DiscipleRecord[] {
    return DiscipleRepository.getRoster().members.filter(member => !isDeparted(member));
  }

  static listLiving(): DiscipleRecord[] {
    return [...DiscipleRepository.getRoster().living];
  }

  /** Shared, not to be changed. Members may fall while it is walked, so their status is to be asked. */
  static getLivingGrowthSnapshot(): readonly DiscipleRecord[] {
    return DiscipleRepository.getRoster().getLivingSnapshot();
  }

  /** The roster itself, everybody included; not to be changed. Another game has another list. */
  static getRuntimeRosterView(): readonly DiscipleRecord[] {
    return DiscipleRepository.getRoster().members;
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
      const { roster } = DiscipleRepository;
      if (roster.members !== view || position >= Math.min(limit, view.length)) return;
      const list = includesDeparted ? roster.nonFallen : roster.living;
      const member = list[roster.search(list, position)];
      const found = member && roster.getPosition(member);
      if (found === undefined || found === null || found >= limit) return;
      yield member;
      position = found + 1;
    }
  }

  static listByCategory(category: MemberCategory): DiscipleRecord[] {
    if (category === 'fallen') return DiscipleRepository.listAll().filter(isFallen);
    const living = DiscipleRepository.listLiving();
    if (category !== 'starred') return living.filter(member => getRankCategory(member) === category);
    const isMaster = (member: DiscipleRecord) => Number(member.identity === 'sect_master');
    return living.filter(({ starred }) => starred).sort((a, b) => isMaster(b) - isMaster(a));
  }

  static isExpelled(member: DiscipleRecord): boolean {
    return isDeparted(member);
  }

  static getPeakAssignmentMode(member: DiscipleRecord): AssignmentMode {
    return member.peakAssignmentMode === 'manual' ? 'manual' : 'auto';
  }

  static getIdentityAssignmentMode(member: DiscipleRecord): AssignmentMode {
    return member.identityAssignmentMode === 'manual' ? 'manual' : 'auto';
  }

  /** Raised by every change that is told. */
  static getChangeRevision(): number {
    return DiscipleRepository.changeRevision;
  }

  /** For naming newcomers: knows the names of all members and remembers those that are added. */
  static createNameReservation(extraNames: Iterable<string> = []): NameReservation {
    const roster = DiscipleRepository.getRoster();
    const added = new Set(extraNames);
    return {
      has: name => added.has(name) || roster.isNameTaken(name),
      add: name => added.add(name),
    };
  }

  // Joining, falling, returning

  /** Without a reservation, the names of everybody who was ever in the roster are avoided. */
  static buildRecruitedMember(entry: RecruitEntry, reservedNames?: NameReservation): DiscipleRecord {
    const names = reservedNames ?? new Set(DiscipleRepository.getRuntimeRosterView().map(({ name }) => name));
    return buildRecruitedMember(entry, DiscipleRepository.getCurrentMonth(), names);
  }

  /** The caller adds the recruit entry in the same step, so that the next rebuild gives the member the same place. */
  static addRecruitedMember(member: DiscipleRecord): void {
    const roster = DiscipleRepository.getRoster();
    clampDiscipleAttributes(member);
    if (!member.currentGongfaId) GongfaAssignment.assignPeakDefault(member, 'main');
    roster.append(member);
    roster.admit(member);
    DiscipleRepository.notifyMembershipChanged(member);
    DiscipleRepository.notifyLoadoutEligibilityChanged([member.id]);
    DiscipleRepository.notifyChanged();
  }

  static renameMember(id: string, newName: string | null | undefined): DiscipleRecord | null {
    const member = DiscipleRepository.getById(id);
    const name = (newName ?? '').trim().normalize('NFC');
    const length = [...name].length;
    if (!member || isFallen(member) || length < 1 || length > LONGEST_NAME) return null;
    const { roster } = DiscipleRepository;
    if (name === member.name || roster.isNameTaken(name)) return null;
    roster.releaseName(member.name);
    member.name = name;
    roster.reserveName(name);
    member.surname = getDiscipleSurname(name);
    DiscipleRepository.notifyChanged();
    return member;
  }

  static toggleStarred(id: string): DiscipleRecord | null {
    const member = DiscipleRepository.getById(id);
    if (!member) return null;
    member.starred = !member.starred;
    DiscipleRepository.notifyChanged();
    DiscipleRepository.starredChanged.notify(member);
    return member;
  }

  /** Identity, peak and position stay, so that a revival can give the office back. */
  static markFallen(id: string, reason = '寿元耗尽'): DiscipleRecord | null {
    const member = DiscipleRepository.getById(id);
    if (!member || isFallen(member)) return null;
    Object.assign(member, {
      status: 'fallen',
      fallenAtMonth: GameTimeService.totalMonths,
      fallenAge: member.age,
      fallenReason: reason,
      currentTask: null,
      starred: false,
      pendingGongfaId: null,
      gongfaSwitchMonthsLeft: 0,
      injuredUntilMonth: null,
      injuryStartedAtMonth: null,
      injuryRecoveryMonths: null,
      currentHp: 0,
      cultivationPillProductId: null,
      cultivationPillSpeedBonus: 0,
      cultivationPillUntilMonth: null,
      cultivationSpeedPercent: 0,
    } satisfies Partial<DiscipleRecord>);
    if (member.identity === 'sect_master') OfficeMarkers.clearSectMaster(member);
    if (member.identity === 'peak_master') OfficeMarkers.clearPeakMaster(member.peak, member);
    DiscipleRepository.archive(member);
    DiscipleRepository.notifyChanged();
    DiscipleRepository.fallen.notify(member);
    return member;
  }

  /** The revival has already given the member back its life; this gives it back its place. */
  static notifyMemberRevived(id: string): void {
    const member = DiscipleRepository.getById(id);
    if (!member || isFallen(member)) return;
    reconcileRevivedOffice(member);
    DiscipleRepository.archive(member);
    DiscipleRepository.notifyLoadoutEligibilityChanged([id]);
    DiscipleRepository.notifyChanged();
  }

  /** The books of a departure; the member's own fields are set before. */
  static archiveDeparted(member: DiscipleRecord): void {
    DiscipleRepository.roster.releaseName(member.name);
    DiscipleRepository.archive(member);
    DiscipleRepository.notifyChanged();
  }

  // Telling of changes

  /** Another service has changed one member, or any of them. */
  static notifyRuntimeChanged(member?: DiscipleRecord | null): void {
    const roster = DiscipleRepository.getRoster();
    for (const each of member ? [member] : roster.members) DiscipleRepository.acceptChange(each);
    DiscipleRepository.emitRuntimeChange(member ? [member.id] : undefined);
  }

  static notifyRuntimeChangedForRosterIndices(
    rosterIndices: Iterable<number | null | undefined>,
    isFullRefresh = false,
  ): void {
    const members = [...new Set(rosterIndices)].flatMap(
      index => DiscipleRepository.getByRosterIndex(index) ?? [],
    );
    members.forEach(DiscipleRepository.acceptChange);
    DiscipleRepository.emitRuntimeChange(isFullRefresh ? undefined : members.map(({ id }) => id));
  }

  /** Collects what is reported while the work runs; `flushDeferredRuntimeNotifications` tells it in one go. */
  static deferRuntimeNotifications<Result>(work: () => Result): Result {
    DiscipleRepository.batchDepth++;
    try {
      return work();
    } finally {
      DiscipleRepository.batchDepth--;
    }
  }

  static flushDeferredRuntimeNotifications(): void {
    const { save, ids, isFullRefresh } = DiscipleRepository.batch;
    DiscipleRepository.batch = createBatch(null);
    if (save !== GameSaveService.getCachedCurrentSave()) return;
    if (isFullRefresh) DiscipleRepository.notifyChanged();
    else if (ids.size > 0) DiscipleRepository.notifyChanged([...ids]);
  }

  static notifyChanged(ids?: readonly string[]): void {
    DiscipleRepository.changeRevision++;
    DiscipleRepository.changed.notify(ids);
  }

  /** These members may take up equipment or work again. */
  static notifyLoadoutEligibilityChanged(ids: readonly (string | null | undefined)[]): void {
    const known = [...new Set(ids)].filter((id): id is string => typeof id === 'string' && id !== '');
    if (known.length > 0) DiscipleRepository.eligibilityChanged.notify(known);
  }

  static onChanged(listener: (ids?: readonly string[]) => void): () => void {
    return DiscipleRepository.changed.add(listener);
  }

  static onStarredChanged(listener: (member: DiscipleRecord) => void): () => void {
    return DiscipleRepository.starredChanged.add(listener);
  }

  static onFallen(listener: (member: DiscipleRecord) => void): () => void {
    return DiscipleRepository.fallen.add(listener);
  }

  static onMembershipChanged(listener: (member: DiscipleRecord, rosterIndex: number) => void): () => void {
    return DiscipleRepository.membershipChanged.add(({ member, rosterIndex }) =>
      listener(member, rosterIndex),
    );
  }

  static onLoadoutEligibilityChanged(listener: (ids: readonly string[]) => void): () => void {
    return DiscipleRepository.eligibilityChanged.add(listener);
  }

  // Saving

  /** What play has changed about the members, for the save; null unless this is the running game. */
  static collectProgressState(): Record<string, unknown> | null {
    const { roster, boundSave } = DiscipleRepository;
    if (!boundSave || !DiscipleRepository.isBoundTo(boundSave)) return null;
    const entries = (boundSave.disciples ?? {}) as Record<string, DiscipleProgressEntry>;
    delete entries['1'];
    for (const member of [...roster.living, ...roster.changedArchived]) {
      const index = roster.getStableIndex(member)!;
      entries[index] = writeProgressEntry(entries[index], member);
    }
    roster.changedArchived.clear();
    return entries;
  }

  // Techniques

  static assignOrQueueGongfa(member: DiscipleRecord, gongfaId: string): boolean {
    return GongfaAssignment.assignOrQueue(member, gongfaId);
  }

  static requestGongfaSwitch(memberId: string, gongfaId: string): GongfaSwitchRequest | null {
    return GongfaAssignment.requestSwitch(memberId, gongfaId);
  }

  static advanceGongfaSwitch(member: DiscipleRecord, monthsPassed: number): number {
    return GongfaAssignment.advanceSwitch(member, monthsPassed);
  }

  static assignDefaultPeakGongfa(member: DiscipleRecord, peak: SectPeakId): void {
    GongfaAssignment.assignPeakDefault(member, peak);
  }

  static refreshAutomaticGongfaAssignments(gongfaIds?: readonly string[]): number {
    return GongfaAssignment.refresh(gongfaIds);
  }

  static refreshAllAutomaticGongfaAssignments(): Promise<number> {
    return GongfaAssignment.refreshAll();
  }

  static configurePeakGongfaResolver(resolver: PeakGongfaResolver): void {
    GongfaAssignment.configureResolver(resolver);
  }

  // Offices

  static buildSectMaster(
    setup: StartSetupRecord | null,
    seed: number,
    reservedNames: NameReservation,
  ): DiscipleRecord {
    return buildSectMaster(setup, seed, reservedNames);
  }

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

  static isLivingHolySon(member: DiscipleRecord): boolean {
    return isLivingHolySon(member);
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
    return PeakMoves.getPinnedCandidates();
  }

  static getExpelBlockReason(memberId: string): string | null {
    return Departures.getExpelBlockReason(memberId);
  }

  static expelDisciple(memberId: string): DiscipleRecord | null {
    return Departures.expel(memberId);
  }

  static markDefected(
    memberId: string,
    forceName: string,
    month = GameTimeService.totalMonths,
  ): DiscipleRecord | null {
    return Departures.defect(memberId, forceName, month);
  }

  // Inside

  private static getRoster(): Roster {
    DiscipleRepository.ensureInitialized();
    return DiscipleRepository.roster;
  }

  /** The save's own month is out of date as soon as its clock runs. */
  private static getCurrentMonth(): number {
    const save = GameSaveService.getCachedCurrentSave();
    return GameTimeService.isClockOf(save)
      ? GameTimeService.totalMonths
      : (save?.time?.totalMonths ?? GameTimeService.totalMonths);
  }

  private static rebuild(save: GameSave | null): void {
    const roster = new Roster();
    DiscipleRepository.roster = roster;
    const names = new Set<string>();
    const currentMonth = DiscipleRepository.getCurrentMonth();
    for (const founder of buildFoundingMembers(save, names)) roster.append(founder);
    for (const [position, entry] of (save?.shanmen?.recruits ?? []).entries()) {
      roster.append(buildRecruitedMember(repairRecruitEntry(entry, position), currentMonth, names));
    }

    const entries = save?.disciples as Record<string, DiscipleProgressEntry | undefined> | undefined;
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

  /** Brings lists and save up to date with a member's new state, then tells; nobody is told of half a change. */
  private static archive(member: DiscipleRecord): void {
    const { roster } = DiscipleRepository;
    roster.changedArchived.add(member);
    roster.syncMembership(member);
    DiscipleRepository.notifyMembershipChanged(member);
  }

  private static notifyMembershipChanged(member: DiscipleRecord): void {
    const rosterIndex = DiscipleRepository.roster.getStableIndex(member);
    if (rosterIndex !== null) DiscipleRepository.membershipChanged.notify({ member, rosterIndex });
  }

  private static readonly acceptChange = (member: DiscipleRecord): void => {
    const { roster } = DiscipleRepository;
    clampDiscipleAttributes(member);
    if (!isLiving(member) && roster.getPosition(member) !== null) roster.changedArchived.add(member);
  };

  private static emitRuntimeChange(ids: readonly string[] | undefined): void {
    if (DiscipleRepository.batchDepth === 0) {
      DiscipleRepository.notifyChanged(ids);
      return;
    }
    const save = GameSaveService.getCachedCurrentSave();
    if (DiscipleRepository.batch.save !== save) DiscipleRepository.batch = createBatch(save);
    const { batch } = DiscipleRepository;
    if (ids) for (const id of ids) batch.ids.add(id);
    else batch.isFullRefresh = true;
  }
}
