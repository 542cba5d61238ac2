/*
 * Decides who may hold the offices of sect master, supreme elder, peak master and peak elder, and
 * carries out appointments and removals on the member records. The record's identity is what
 * counts; `OfficeMarkers` only points to the current master and is checked, and if need be
 * rewritten, on reading. Taking an office stores the former rank and peak, and leaving it reads
 * them back before they are cleared, so the order of those steps matters. The class methods that
 * change offices notify the repository, while the standalone functions leave that to their caller.
 */
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import {
  DISCIPLE_IDENTITY_NAMES,
  HOLY_SON_POSITION,
  isDiscipleIdentity,
  isRegularDiscipleIdentity,
  isSectPeakId,
  REGULAR_DISCIPLE_IDENTITIES,
  type RegularDiscipleIdentity,
  type SectPeakId,
} from '../DiscipleTypes';
import { isFallen, isLiving, isUnoccupied } from '../membership';
import { PROFESSIONAL_PEAK_IDS, type ProfessionalPeakId } from '../peaks';
import { GongfaAssignment } from '../techniques/GongfaAssignment';
import { OfficeMarkers } from './OfficeMarkers';

/**
 * Elders allowed at each peak, not in the whole sect.
 */
export const PEAK_ELDER_SLOT_LIMIT = 3;
export const SUPREME_ELDER_SLOT_LIMIT = 3;

const REGULAR_TITLES = REGULAR_DISCIPLE_IDENTITIES.map(identity => DISCIPLE_IDENTITY_NAMES[identity]);

export interface SectMasterTransfer {
  previousMaster: DiscipleRecord | null;
  newMaster: DiscipleRecord;
}

export function isProfessionalPeak(peak: unknown): peak is ProfessionalPeakId {
  return PROFESSIONAL_PEAK_IDS.includes(peak as ProfessionalPeakId);
}

/** Whether the member is free for an appointment; a deacon, for example, is not. */
export function hasNoOfficePosition({ position }: Pick<DiscipleRecord, 'position'>): boolean {
  // A missing position counts as empty. '丹峰内门弟子' passes because it ends in a regular rank's name,
  // while '执事' matches nothing and marks the member as taken.
  const title = position?.trim() ?? '';
  return title === '' || title === HOLY_SON_POSITION || REGULAR_TITLES.some(each => title.endsWith(each));
}

export function holdsHolySonPosition({ position }: Pick<DiscipleRecord, 'position'>): boolean {
  return position?.trim() === HOLY_SON_POSITION;
}

/**
 * The title alone is not enough: a fallen member or one of another rank may still carry it and
 * must not block the seat.
 */
export function isLivingHolySon(member: DiscipleRecord): boolean {
  return isLiving(member) && member.identity === 'true_disciple' && holdsHolySonPosition(member);
}

export function canAssignRegularDiscipleIdentity(member: DiscipleRecord): boolean {
  return isLiving(member) && isRegularDiscipleIdentity(member.identity) && hasNoOfficePosition(member);
}

/** Living supreme elders, in roster order. */
export function listSupremeElders(): DiscipleRecord[] {
  return DiscipleRepository.listLiving().filter(member => member.identity === 'supreme_elder');
}

export function listPeakHolders(identity: 'peak_master' | 'elder', peak: SectPeakId): DiscipleRecord[] {
  return DiscipleRepository.listLiving().filter(
    member => member.identity === identity && member.peak === peak,
  );
}

/**
 * The member's own seat is not counted. With a limit of 3, a member who is one of three seated
 * gets 2 < 3 and may stay; facing three others, 3 < 3 fails.
 */
function hasSeatBeside(member: DiscipleRecord, seated: readonly DiscipleRecord[], limit: number): boolean {
  return seated.filter(other => other !== member).length < limit;
}

/** Clears all office state except the identity, which the caller sets. Restores loyalty, which a sect master lacks. */
function settleOutOfOffice(member: DiscipleRecord): void {
  member.previousIdentity = null;
  member.previousPeak = null;
  member.position = null;
  // Fills in only a missing value; an existing loyalty, even 0, is kept.
  member.loyalty ??= 100;
}

/**
 * Without a regular rank on record the member becomes 'true_disciple', not 'inner_disciple' as
 * after a peak office. That is the case for a retired sect master, whose `previousIdentity` was
 * cleared on retirement.
 */
export function restoreSupremeElderToMainPeakDisciple(member: DiscipleRecord): void {
  const { previousIdentity } = member;
  member.identity = isRegularDiscipleIdentity(previousIdentity) ? previousIdentity : 'true_disciple';
  member.peak = 'main';
  settleOutOfOffice(member);
}

function becomeSupremeElder(member: DiscipleRecord): void {
  member.identity = 'supreme_elder';
  member.peak = 'main';
  settleOutOfOffice(member);
  // Set outright, so the new supreme elder has 100 whatever the value was before.
  member.loyalty = 100;
}

/** A former sect master becomes a supreme elder if a seat is free. */
export function retireFormerSectMaster(member: DiscipleRecord): void {
  if (hasSeatBeside(member, listSupremeElders(), SUPREME_ELDER_SLOT_LIMIT)) becomeSupremeElder(member);
  else restoreSupremeElderToMainPeakDisciple(member);
}

/** The regular rank to which the holder of a peak office returns. */
export function getRankOutOfOffice(member: DiscipleRecord): RegularDiscipleIdentity {
  const { identity, previousIdentity, rankBeforeOffices } = member;
  // The first regular rank wins, from the present back to the oldest record. A peak master who was
  // an elder and before that a true disciple has 'peak_master', 'elder' and 'true_disciple' here,
  // and gets the last. Call this before overwriting any of the three fields.
  return [identity, previousIdentity, rankBeforeOffices].find(isRegularDiscipleIdentity) ?? 'inner_disciple';
}

/** Restores a peak master or elder to the identity held before the office. */
export function restorePeakOfficeHolder(member: DiscipleRecord): void {
  const { previousIdentity, previousPeak } = member;
  // The peak is settled first because the elder seats are counted there, which need not be the
  // peak whose office ends.
  const peak = isSectPeakId(previousPeak) ? previousPeak : member.peak;
  // A former elder returns to the elders only if a seat is free; the main peak has none to offer.
  const returnsToElders =
    previousIdentity === 'elder' &&
    peak !== 'main' &&
    hasSeatBeside(member, listPeakHolders('elder', peak), PEAK_ELDER_SLOT_LIMIT);
  member.identity = returnsToElders ? 'elder' : getRankOutOfOffice(member);
  member.peak = peak;
  settleOutOfOffice(member);
}

/** Each peak has one holy son. The incumbent stays unless `isPreferred` is set. */
export function resolveHolySonSeat(member: DiscipleRecord, isPreferred = false): void {
  // Call this once rank, title and peak are final; a member who is not a living holy son has no
  // claim, and nothing happens.
  if (!isLivingHolySon(member)) return;
  for (const other of DiscipleRepository.listLiving()) {
    if (other === member || other.peak !== member.peak || !isLivingHolySon(other)) continue;
    // One incumbent is enough to turn the member away. A preferred member instead goes through the
    // whole list and takes the title from every rival at the peak.
    if (!isPreferred) {
      member.position = null;
      return;
    }
    other.position = null;
  }
}

/** The sect's offices: holders, eligibility and appointments. Methods return null when refused. */
export class SectOffices {
  static getSectMaster(): DiscipleRecord | null {
    const isHolder = (member: DiscipleRecord) => isLiving(member) && member.identity === 'sect_master';
    const marked = OfficeMarkers.getSectMaster();
    // The marker is trusted only while its member is alive and still has the identity. Otherwise
    // the first living holder in the roster is taken and marked, so this getter may write, even a
    // null.
    if (marked && isHolder(marked)) return marked;
    const holder = DiscipleRepository.listLiving().find(isHolder) ?? null;
    OfficeMarkers.setSectMaster(holder);
    return holder;
  }

  static getPeakMaster(peak: SectPeakId): DiscipleRecord | null {
    if (!isProfessionalPeak(peak)) return null;
    const marked = OfficeMarkers.getPeakMaster(peak);
    // The peak is compared too, so a marker left behind by a master who now belongs to another
    // peak does not count.
    if (marked && isLiving(marked) && marked.identity === 'peak_master' && marked.peak === peak)
      return marked;
    const holder = listPeakHolders('peak_master', peak)[0] ?? null;
    OfficeMarkers.setPeakMaster(peak, holder);
    return holder;
  }

  static listPeakMasters(): DiscipleRecord[] {
    return DiscipleRepository.listLiving().filter(member => member.identity === 'peak_master');
  }

  // Candidates, in roster order

  static getSectMasterCandidates(): DiscipleRecord[] {
    // Only the succession also demands a member who is unoccupied and has no task; the other lists
    // do not look at that.
    const eligible = ['supreme_elder', 'elder', 'peak_master'];
    return DiscipleRepository.listLiving().filter(
      member =>
        (eligible.includes(member.identity) || isRegularDiscipleIdentity(member.identity)) &&
        isUnoccupied(member) &&
        !member.currentTask &&
        hasNoOfficePosition(member),
    );
  }

  static getSupremeElderCandidates(): DiscipleRecord[] {
    if (listSupremeElders().length >= SUPREME_ELDER_SLOT_LIMIT) return [];
    return DiscipleRepository.listLiving().filter(
      member => member.peak === 'main' && canAssignRegularDiscipleIdentity(member),
    );
  }

  static getPeakMasterCandidates(peak: SectPeakId): DiscipleRecord[] {
    if (!isProfessionalPeak(peak)) return [];
    // A sitting elder may rise to master, but no peak master can be chosen, not even the one
    // already seated here.
    const excluded = ['sect_master', 'supreme_elder', 'peak_master'];
    return DiscipleRepository.listLiving().filter(
      member =>
        !excluded.includes(member.identity) &&
        (member.peak === peak || member.peak === 'main') &&
        hasNoOfficePosition(member),
    );
  }

  /**
   * Without a peak the whole sect is searched.
   */
  static getAppointableCandidates(peak?: SectPeakId): DiscipleRecord[] {
    const offices = ['sect_master', 'supreme_elder', 'peak_master', 'elder'];
    return DiscipleRepository.listLiving().filter(
      member =>
        !offices.includes(member.identity) && (!peak || member.peak === peak) && hasNoOfficePosition(member),
    );
  }

  // Changes

  static transferSectMaster(heirId: string): SectMasterTransfer | null {
    const previousMaster = SectOffices.getSectMaster();
    const heir = SectOffices.getSectMasterCandidates().find(member => member.id === heirId);
    if (!heir || heir === previousMaster) return null;
    // A supreme elder who succeeds frees the very seat that the old master takes, and without an
    // old master no seat is needed.
    const needsSeat = previousMaster !== null && heir.identity !== 'supreme_elder';
    if (needsSeat && listSupremeElders().length >= SUPREME_ELDER_SLOT_LIMIT) return null;

    // The refusals lie behind this point, so the transfer can no longer stop halfway.
    if (previousMaster) becomeSupremeElder(previousMaster);
    // Read before the heir's identity and peak are overwritten; afterwards the vacated peak could
    // not be told.
    const vacatedPeak = heir.identity === 'peak_master' ? heir.peak : null;
    heir.identity = 'sect_master';
    heir.peak = 'main';
    settleOutOfOffice(heir);
    // Must follow `settleOutOfOffice`, which would turn the null into 100.
    heir.loyalty = null;
    if (vacatedPeak) OfficeMarkers.setPeakMaster(vacatedPeak, null);
    OfficeMarkers.setSectMaster(heir);
    DiscipleRepository.notifyChanged();
    return { previousMaster, newMaster: heir };
  }

  static appointSupremeElder(memberId: string): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (member?.peak !== 'main' || !canAssignRegularDiscipleIdentity(member)) return null;
    if (listSupremeElders().length >= SUPREME_ELDER_SLOT_LIMIT) return null;
    // Kept for `removeSupremeElder`, which gives this rank back.
    member.previousIdentity = member.identity;
    member.previousPeak = 'main';
    member.identity = 'supreme_elder';
    member.position = null;
    DiscipleRepository.notifyChanged();
    return member;
  }

  static removeSupremeElder(memberId: string): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (member?.identity !== 'supreme_elder' || isFallen(member)) return null;
    restoreSupremeElderToMainPeakDisciple(member);
    DiscipleRepository.notifyChanged();
    return member;
  }

  static appointPeakMaster(memberId: string, peak: SectPeakId): DiscipleRecord | null {
    // Looked up before the seated master is touched, so an unsuitable choice costs nobody the
    // office.
    const member = SectOffices.getPeakMasterCandidates(peak).find(({ id }) => id === memberId);
    if (!member) return null;
    const seated = SectOffices.getPeakMaster(peak);
    // The seated master leaves first, which also clears the old marker; the new one is set only
    // after the successor holds the office.
    if (seated) SectOffices.removePeakMaster(seated.id);
    SectOffices.takePeakOffice(member, 'peak_master', peak);
    OfficeMarkers.setPeakMaster(peak, member);
    DiscipleRepository.notifyChanged();
    return member;
  }

  static removePeakMaster(memberId: string): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (member?.identity !== 'peak_master') return null;
    // The restoration may change the peak. A master of 'wu' who came from 'main' is back at 'main'
    // afterwards, yet the marker to clear is that of 'wu'.
    const { peak } = member;
    restorePeakOfficeHolder(member);
    GongfaAssignment.reconcile(member);
    OfficeMarkers.clearPeakMaster(peak, member);
    DiscipleRepository.notifyChanged();
    return member;
  }

  static appointPeakElder(memberId: string, peak: SectPeakId): DiscipleRecord | null {
    // Elders come only from the peak itself, whereas a master may also come from the main peak.
    const member = isProfessionalPeak(peak)
      ? SectOffices.getAppointableCandidates(peak).find(({ id }) => id === memberId)
      : null;
    if (!member || listPeakHolders('elder', peak).length >= PEAK_ELDER_SLOT_LIMIT) return null;
    SectOffices.takePeakOffice(member, 'elder', peak);
    DiscipleRepository.notifyChanged();
    return member;
  }

  static removePeakElder(memberId: string): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (member?.identity !== 'elder') return null;
    const { previousIdentity, previousPeak } = member;
    // After a spell as peak master `previousIdentity` is null, and the rank then comes from
    // `getRankOutOfOffice`. 'elder' is not accepted, as the removal would have no effect.
    const isKnown = isDiscipleIdentity(previousIdentity) && previousIdentity !== 'elder';
    member.identity = isKnown ? previousIdentity : getRankOutOfOffice(member);
    if (isSectPeakId(previousPeak)) member.peak = previousPeak;
    member.previousIdentity = null;
    member.previousPeak = null;
    GongfaAssignment.reconcile(member);
    DiscipleRepository.notifyChanged();
    return member;
  }

  private static takePeakOffice(
    member: DiscipleRecord,
    identity: 'peak_master' | 'elder',
    peak: SectPeakId,
  ): void {
    // Must come before the identity fields change. When a true disciple becomes elder and then
    // master, the second call still finds 'true_disciple' in `previousIdentity`, just before the
    // next line replaces it with 'elder'.
    member.rankBeforeOffices = getRankOutOfOffice(member);
    member.previousIdentity = member.identity;
    member.previousPeak = member.peak;
    member.identity = identity;
    // An office holder cannot keep the holy son title, but a plain title stays.
    if (holdsHolySonPosition(member)) member.position = null;
    member.peak = peak;
    // The technique is reconciled last, when the record already shows the new office and peak.
    GongfaAssignment.reconcileAtNewPost(member);
  }
}
