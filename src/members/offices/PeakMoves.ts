/*
 * Moves members between the main peak and the professional peaks, and records whether the
 * placement is manual or left to the steward. `assign` and `remove` check the request and pass it
 * to the private `move`; `recallToMainPeak` writes the record itself because it may also end an
 * office. The checks come before the first change, so a refusal leaves the record as it was. A
 * change ends by notifying the repository, after rank, peak and technique agree with each other.
 */
import { UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import {
  getContinuousProductionReservation,
  releaseContinuousProductionForTransfer,
} from '../../production/ContinuousProduction';
import type { AssignmentMode, DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import {
  type DiscipleIdentity,
  isRegularDiscipleIdentity,
  type RegularDiscipleIdentity,
  type SectPeakId,
} from '../DiscipleTypes';
import { isFallen } from '../membership';
import { GongfaAssignment } from '../techniques/GongfaAssignment';
import { OfficeMarkers } from './OfficeMarkers';
import {
  getRankOutOfOffice,
  hasNoOfficePosition,
  isProfessionalPeak,
  resolveHolySonSeat,
} from './SectOffices';

export interface MainPeakRecall {
  member: DiscipleRecord;
  fromPeak: SectPeakId;
  previousIdentity: DiscipleIdentity;
  restoredIdentity: RegularDiscipleIdentity;
  /**
   * Null when a member of regular rank was recalled; `previousIdentity` and `restoredIdentity` are
   * then equal.
   */
  officeVacated: 'peak_master' | 'elder' | null;
}

/**
 * Elders and peak masters qualify whatever their position says, since the recall ends their
 * office. A regular member with another post, such as a deacon, does not.
 */
function canBeRecalled(member: DiscipleRecord): boolean {
  if (member.peak === 'main' || isFallen(member)) return false;
  if (member.identity === 'elder' || member.identity === 'peak_master') return true;
  return isRegularDiscipleIdentity(member.identity) && hasNoOfficePosition(member);
}

function isPinnedToMainPeak(member: DiscipleRecord): boolean {
  return (
    !isFallen(member) &&
    member.peak === 'main' &&
    member.peakAssignmentMode === 'manual' &&
    isRegularDiscipleIdentity(member.identity) &&
    hasNoOfficePosition(member)
  );
}

/** Continuous production blocks a steward's transfer of its worker, but not a manual one. */
function isHeldByWorkplace(member: DiscipleRecord, mode: AssignmentMode): boolean {
  const rosterIndex = DiscipleRepository.getStableIndexOf(member);
  return mode === 'auto' && getContinuousProductionReservation(rosterIndex) !== null;
}

/** Transfers of members between peaks. Methods return null when refused. */
export class PeakMoves {
  static assign(memberId: string, peak: SectPeakId, mode: AssignmentMode = 'manual'): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (!member || isFallen(member) || !isProfessionalPeak(peak)) return null;
    if (!isRegularDiscipleIdentity(member.identity) || !hasNoOfficePosition(member)) return null;
    if (isHeldByWorkplace(member, mode)) return null;
    if (member.peak !== peak) return PeakMoves.move(member, peak, mode);

    // The member is already at this peak, so only the mode changes, and running production is not
    // released even in manual mode.
    member.peakAssignmentMode = mode;
    const { currentGongfaId } = member;
    // A technique other than the universal one is kept; the choice is made anew only for a member
    // who has none or just that one.
    if (!currentGongfaId || currentGongfaId === UNIVERSAL_FAN_GONGFA.id) GongfaAssignment.reconcile(member);
    DiscipleRepository.notifyChanged();
    return member;
  }

  static remove(memberId: string, peak: SectPeakId, mode: AssignmentMode = 'manual'): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (!member || !isRegularDiscipleIdentity(member.identity) || member.peak !== peak) return null;
    return isHeldByWorkplace(member, mode) ? null : PeakMoves.move(member, 'main', mode);
  }

  static recallToMainPeak(memberId: string): MainPeakRecall | null {
    const member = DiscipleRepository.getById(memberId);
    if (!member || !canBeRecalled(member)) return null;
    // A recall does not ask whether production holds the member; it releases the work in every
    // case.
    releaseContinuousProductionForTransfer(DiscipleRepository.getStableIndexOf(member));
    const { identity, peak: fromPeak } = member;
    const officeVacated = identity === 'peak_master' || identity === 'elder' ? identity : null;
    // Must run before the identity fields are overwritten. A peak master with `previousIdentity`
    // 'elder' and `rankBeforeOffices` 'true_disciple' gets 'true_disciple' back.
    const restoredIdentity = getRankOutOfOffice(member);
    if (identity === 'peak_master') OfficeMarkers.clearPeakMaster(fromPeak, member);
    member.identity = restoredIdentity;
    member.peak = 'main';
    member.peakAssignmentMode = 'manual';
    member.previousIdentity = null;
    member.previousPeak = null;
    // A holy son loses the title here even if the main peak has no other, whereas `move` lets the
    // title travel along.
    member.position = null;
    GongfaAssignment.reconcileAtNewPost(member);
    DiscipleRepository.notifyChanged();
    return { member, fromPeak, previousIdentity: identity, restoredIdentity, officeVacated };
  }

  static releaseToSteward(memberId: string): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (!member || !isPinnedToMainPeak(member)) return null;
    member.peakAssignmentMode = 'auto';
    DiscipleRepository.notifyChanged();
    return member;
  }

  static getRecallCandidates(): DiscipleRecord[] {
    return DiscipleRepository.listLiving().filter(canBeRecalled);
  }

  static getPinnedCandidates(): DiscipleRecord[] {
    return DiscipleRepository.listLiving().filter(isPinnedToMainPeak);
  }

  private static move(member: DiscipleRecord, peak: SectPeakId, mode: AssignmentMode): DiscipleRecord {
    // An auto move gets this far only if no reservation was found, so just a manual one may have
    // work to release.
    if (mode === 'manual') {
      releaseContinuousProductionForTransfer(DiscipleRepository.getStableIndexOf(member));
    }
    member.peak = peak;
    member.peakAssignmentMode = mode;
    // The seat is contested at the new peak, so the peak must already be set. A holy son who
    // arrives where another sits loses the title.
    resolveHolySonSeat(member);
    GongfaAssignment.reconcileAtNewPost(member);
    DiscipleRepository.notifyChanged();
    return member;
  }
}
