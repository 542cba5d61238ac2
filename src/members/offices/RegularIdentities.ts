/*
 * Sets the rank, and with it the holy son title, of members who hold no office. `set` handles one
 * member and may also change the peak, while `applyReview` takes a batch of decisions and touches
 * only members whose rank is in auto mode. Both check the live record again before writing,
 * because a request may be older than the member's present state. `set` also advances a revision
 * counter, by which a caller can tell that a rank changed after some earlier moment.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getContinuousProductionReservation } from '../../production/ContinuousProduction';
import { createInitialUnlockedPeaks } from '../../sect/peaks/PeakUnlockRules';
import type { AssignmentMode, DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import {
  DISCIPLE_STATUS_NAMES,
  type DiscipleIdentity,
  HOLY_SON_POSITION,
  isRegularDiscipleIdentity,
  isSectPeakId,
  type RegularDiscipleIdentity,
  type SectPeakId,
} from '../DiscipleTypes';
import { isFallen, isUnoccupied } from '../membership';
import { GongfaAssignment } from '../techniques/GongfaAssignment';
import {
  canAssignRegularDiscipleIdentity,
  hasNoOfficePosition,
  holdsHolySonPosition,
  resolveHolySonSeat,
} from './SectOffices';

/** What the periodic review decides about one member. */
export interface IdentityReviewChange {
  memberId: string;
  memberName: string;
  peak: SectPeakId;
  identity: RegularDiscipleIdentity;
  holySon: boolean;
  promoted: boolean;
  /** What the member was called before and is called now, such as "外门". */
  titles: readonly [before: string, after: string];
}

/**
 * A peak is open if the sect's pursuit grants it from the start or the save lists it as unlocked.
 * Without a save, none is open.
 */
function isPeakOpen(peak: SectPeakId): boolean {
  const save = getCurrentSave();
  if (!save || !isSectPeakId(peak)) return false;
  const fromTheStart = createInitialUnlockedPeaks(save.setup?.pursuit);
  return fromTheStart.includes(peak) || Boolean(save.sect?.unlockedPeaks?.includes(peak));
}

function canAdjust(member: DiscipleRecord | null, identity: DiscipleIdentity): member is DiscipleRecord {
  return (
    member !== null &&
    !isFallen(member) &&
    isRegularDiscipleIdentity(member.identity) &&
    isRegularDiscipleIdentity(identity) &&
    hasNoOfficePosition(member)
  );
}

/** The ranks of members without an office, set by the player or by the periodic review. */
export class RegularIdentities {
  /**
   * Goes up with each `set` that changes something, in auto mode too; `applyReview` leaves it
   * alone.
   */
  private static revision = 0;
  /** The revision at which each member was last set manually; a review that began earlier skips that member. */
  private static readonly revisions = new WeakMap<DiscipleRecord, number>();

  /**
   * Without a member this gives the overall counter. A member not yet recorded gives 0, and so
   * does a record rebuilt by a reload, since the map is keyed by object.
   */
  static getManagementRevision(member?: DiscipleRecord): number {
    return member ? (RegularIdentities.revisions.get(member) ?? 0) : RegularIdentities.revision;
  }

  static getAdjustmentBlockReason(
    memberId: string,
    identity: DiscipleIdentity,
    peak: SectPeakId,
  ): string | null {
    const member = DiscipleRepository.getById(memberId);
    if (!canAdjust(member, identity)) return '该成员不能在此调整身份与所属峰';
    // A change of rank alone needs no open peak and no idle member, so the checks below are
    // skipped.
    if (peak === member.peak) return null;
    if (!isPeakOpen(peak)) return '目标峰尚未开通';
    if (member.currentTask || member.status === 'out') return '成员正在外出执行任务，返宗后方可调峰';
    if (!isUnoccupied(member)) {
      return `成员当前${DISCIPLE_STATUS_NAMES[member.status]}，请先结束当前活动后再调峰`;
    }
    // The last possible obstacle is a production reservation, whose text serves as the reason;
    // null means that the change may go ahead.
    return getContinuousProductionReservation(DiscipleRepository.getRosterIndex(memberId));
  }

  static set(
    memberId: string,
    identity: DiscipleIdentity,
    peak?: SectPeakId,
    mode: AssignmentMode = 'manual',
    holySon = false,
  ): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (!canAdjust(member, identity)) return null;
    if (peak && RegularIdentities.getAdjustmentBlockReason(memberId, identity, peak) !== null) return null;

    const target = peak ?? member.peak;
    const movesPeak = target !== member.peak;
    // The title belongs to true disciples only: a request with `holySon` true and 'inner_disciple'
    // sets the rank and leaves the position empty.
    const becomesHolySon = holySon && identity === 'true_disciple';
    const staysTheSame =
      identity === member.identity &&
      !movesPeak &&
      mode === DiscipleRepository.getIdentityAssignmentMode(member) &&
      becomesHolySon === holdsHolySonPosition(member);
    // Nothing changes, so the revision stays and nobody is notified, yet the caller gets the
    // member and not a refusal.
    if (staysTheSame) return member;

    member.identity = identity;
    member.identityAssignmentMode = mode;
    RegularIdentities.revisions.set(member, ++RegularIdentities.revision);
    // Plain titles are cleared here as well. A real post cannot be lost this way, since
    // `canAdjust` has refused its holder.
    member.position = becomesHolySon ? HOLY_SON_POSITION : null;
    if (movesPeak) {
      member.peak = target;
      member.peakAssignmentMode = 'manual';
      GongfaAssignment.reconcileAtNewPost(member);
    }
    // Comes after rank, title and peak are final, because all three decide who competes. A manual
    // choice unseats the incumbent; an auto one yields.
    resolveHolySonSeat(member, mode === 'manual');
    DiscipleRepository.notifyChanged();
    return member;
  }

  /** Applies the review's changes that are still valid, and returns them. */
  static applyReview(
    changes: readonly IdentityReviewChange[],
    notifyAfterSettlement = false,
  ): IdentityReviewChange[] {
    let movesHolySon = false;
    // The filter callback also writes to the members, so a second identical change for the same
    // member finds nothing left to do and is dropped.
    const applied = changes.filter(({ memberId, identity, holySon }) => {
      const member = DiscipleRepository.getById(memberId);
      if (!member || !canAssignRegularDiscipleIdentity(member) || !isRegularDiscipleIdentity(identity)) {
        return false;
      }
      // A rank set manually since the review was drawn up wins over the review.
      if (DiscipleRepository.getIdentityAssignmentMode(member) !== 'auto') return false;
      const becomesHolySon = holySon && identity === 'true_disciple';
      const changesSeat = becomesHolySon !== holdsHolySonPosition(member);
      if (identity === member.identity && !changesSeat) return false;
      member.identity = identity;
      member.identityAssignmentMode = 'auto';
      member.position = becomesHolySon ? HOLY_SON_POSITION : null;
      movesHolySon ||= changesSeat;
      return true;
    });
    if (applied.length === 0) return applied;

    // A change of holy son is announced without a list of ids; otherwise only the changed members
    // are named.
    const ids = movesHolySon ? undefined : applied.map(({ memberId }) => memberId);
    if (notifyAfterSettlement) {
      const save = getCurrentSave();
      // The records have already changed; only the notification waits. The save is captured now
      // and compared when the task runs, so that ids from this save are not announced after
      // another one has been loaded.
      GameTimeService.deferMonthUiTask(() => {
        if (DiscipleRepository.isBoundTo(save)) DiscipleRepository.notifyChanged(ids);
      }, 'DiscipleIdentityAssignmentChanged');
    } else {
      DiscipleRepository.notifyChanged(ids);
    }
    return applied;
  }
}
