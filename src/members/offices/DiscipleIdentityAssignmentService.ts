/*
 * Runs the periodic ranking of disciples as a chain of callbacks that hold the month's settlement
 * open. When a month passes and a review is due, `startDueReview` captures the scope,
 * `runReviewSlice` advances the ranking generator a little per frame, and `commitReview` applies
 * the result one frame after it is complete. All of them share `pendingReview`, which is dropped
 * as soon as the save or the month is no longer the one it began with. The due month in the save
 * moves on only after a successful commit, so a review that is dropped or fails is tried again in
 * the next month.
 */
import { once } from '../../base/once';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import { DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS } from '../../sect/SectSection';
import { DiscipleRepository } from '../DiscipleRepository';
import type { SectPeakId } from '../DiscipleTypes';
import { getRankingBasis, type IdentityReviewScope, prepareReview } from './IdentityReview';
import { listPeakReports, summarizeReview } from './identityReviewReports';
import type { IdentityReviewChange } from './RegularIdentities';

interface IdentityReviewContext extends IdentityReviewScope {
  save: GameSave;
  month: number;
}

interface PendingReview {
  context: IdentityReviewContext;
  /**
   * The running generator. A restart replaces it but keeps the context.
   */
  work: ReturnType<typeof prepareReview>;
  restarts: number;
}

const OWNER = 'DiscipleIdentityAssignmentService';
/**
 * A slice ends at whichever limit is reached first, steps or time. Twenty candidates on one peak
 * need 20 steps to collect, 100 to sort, 20 to rank and 20 to check, so they take at least six
 * slices.
 */
const STEPS_PER_SLICE = 32;
const SLICE_MS = 1;
/** Limits restarts, so that a repeatedly failing review can't keep the month open for ever. */
const MAX_RESTARTS = 20;

/** Re-ranks the disciples without an office every ten years, one slice per frame during the month's settlement. */
export class DiscipleIdentityAssignmentService {
  private static pendingReview: PendingReview | null = null;

  static ensureStarted(): void {
    DiscipleIdentityAssignmentService.dropOutdatedReview();
    DiscipleIdentityAssignmentService.listenToMonths();
    // Called for its side effect: it replaces an unusable due month in the save.
    DiscipleIdentityAssignmentService.getNextReviewAtMonth();
  }

  /**
   * Runs its body once, however often the service is started, so a month does not trigger several
   * listeners. `startDueReview` is read when this is called, by which time that later field has
   * been initialised.
   */
  private static readonly listenToMonths = once(() => {
    GameTimeService.onMonthPassed(DiscipleIdentityAssignmentService.startDueReview, OWNER);
  });

  static getNextReviewAtMonth(): number {
    const sect = getCurrentSave()?.sect;
    const fromNow = GameTimeService.totalMonths + DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS;
    if (!sect) return fromNow;
    const stored = sect.nextDiscipleIdentityReviewAtMonth;
    // A missing, fractional or negative value would make the due check meaningless. It is replaced
    // by a full interval from now, so such a save does not get a review at once.
    if (!Number.isSafeInteger(stored) || stored < 0) sect.nextDiscipleIdentityReviewAtMonth = fromNow;
    return sect.nextDiscipleIdentityReviewAtMonth;
  }

  static getRankingBasis(peak: SectPeakId): string {
    return getRankingBasis(peak);
  }

  private static readonly startDueReview = (): void => {
    const save = getCurrentSave();
    if (!save) return;
    DiscipleIdentityAssignmentService.dropOutdatedReview();
    const month = GameTimeService.totalMonths;
    // Also true when the due month was passed long ago; one review then covers all the missed
    // ones.
    const isDue = month >= DiscipleIdentityAssignmentService.getNextReviewAtMonth();
    if (DiscipleIdentityAssignmentService.pendingReview || !isDue) return;

    const roster = DiscipleRepository.getRuntimeRosterView();
    // Captured here and not in the first slice, so that an identity the player sets before that
    // slice already counts as set during the review.
    const managementRevision = DiscipleRepository.getIdentityManagementRevision();
    const context = { save, month, roster, rosterLength: roster.length, managementRevision };
    // Creating the generator runs none of its code. Its first step, and with it the reading of the
    // change revision, happens in the first slice.
    DiscipleIdentityAssignmentService.pendingReview = { context, work: prepareReview(context), restarts: 0 };
    DiscipleIdentityAssignmentService.continueReview();
  };

  private static readonly runReviewSlice = (): void => {
    DiscipleIdentityAssignmentService.dropOutdatedReview();
    const review = DiscipleIdentityAssignmentService.pendingReview;
    if (!review) return;
    try {
      // The time is checked after a step, so even a slow step moves the review forward and a slice
      // cannot end empty-handed.
      const startedAt = Time.now();
      for (let steps = 0; steps < STEPS_PER_SLICE; steps++) {
        const step = review.work.next();
        if (step.done) {
          DiscipleIdentityAssignmentService.finishWork(review, step.value);
          return;
        }
        if (Time.now() - startedAt >= SLICE_MS) break;
      }
      DiscipleIdentityAssignmentService.continueReview();
    } catch (error) {
      // Clears the pending review, so that an error in the ranking ends this attempt instead of
      // leaving it half done.
      DiscipleIdentityAssignmentService.abandonReview(error);
    }
  };

  private static finishWork(review: PendingReview, changes: IdentityReviewChange[] | null): void {
    // Null means that the roster no longer matches what was ranked, so there is nothing to apply.
    if (!changes) {
      DiscipleIdentityAssignmentService.restartReview(review);
      return;
    }
    // The commit waits for another frame, in which the roster can change again. No other code runs
    // between the generator's own last check and this line, so the number still belongs to the
    // ranked state.
    const revision = DiscipleRepository.getChangeRevision();
    DiscipleIdentityAssignmentService.continueWith(
      () => DiscipleIdentityAssignmentService.commitReview(review, changes, revision),
      'DiscipleIdentityReviewCommit',
    );
  }

  private static commitReview(
    review: PendingReview,
    changes: IdentityReviewChange[],
    revision: number,
  ): void {
    DiscipleIdentityAssignmentService.dropOutdatedReview();
    // Compares the object itself, because the review may have been dropped since the commit was
    // scheduled.
    if (DiscipleIdentityAssignmentService.pendingReview !== review) return;
    if (revision !== DiscipleRepository.getChangeRevision()) {
      DiscipleIdentityAssignmentService.restartReview(review);
      return;
    }
    // Cleared before the changes are applied, so an error below cannot leave a finished review
    // pending.
    DiscipleIdentityAssignmentService.pendingReview = null;
    const { save, month } = review.context;
    try {
      const applied = DiscipleRepository.applyAutomaticDiscipleIdentities(changes, true);
      // Reached only if applying did not throw; otherwise the old due month stays and the next
      // month starts a new review. Counting from the review's month means that a late review also
      // shifts the later ones.
      save.sect.nextDiscipleIdentityReviewAtMonth = month + DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS;
      // Reports the changes that the repository returned as applied, not the ones proposed.
      if (applied.length > 0) DiscipleIdentityAssignmentService.announce(save, month, applied);
    } catch (error) {
      console.error(`[${OWNER}] 身份评定提交未完成`, error);
    }
  }

  /** Restarts the review with the same scope after the roster changed during it. */
  private static restartReview(review: PendingReview): void {
    // Allows 20 restarts after the first attempt, so 21 attempts in all.
    if (review.restarts >= MAX_RESTARTS) {
      DiscipleIdentityAssignmentService.abandonReview(new Error('the roster keeps changing'));
      return;
    }
    review.restarts++;
    // The new generator reads the roster and its revision afresh, but the context keeps members
    // who joined or were set manually since the start out of the review.
    review.work = prepareReview(review.context);
    DiscipleIdentityAssignmentService.continueReview();
  }

  private static abandonReview(error: unknown): void {
    DiscipleIdentityAssignmentService.pendingReview = null;
    console.error(`[${OWNER}] 身份评定未完成，将在下一月重试`, error);
  }

  /** A review belongs to one month of one game. */
  private static dropOutdatedReview(): void {
    const context = DiscipleIdentityAssignmentService.pendingReview?.context;
    // Loading another save or entering another month makes the comparison fail. Without a pending
    // review, the assignment below changes nothing.
    const isCurrent = context?.save === getCurrentSave() && context?.month === GameTimeService.totalMonths;
    if (!isCurrent) DiscipleIdentityAssignmentService.pendingReview = null;
  }

  private static continueReview(): void {
    DiscipleIdentityAssignmentService.continueWith(
      DiscipleIdentityAssignmentService.runReviewSlice,
      'DiscipleIdentityReview',
    );
  }

  private static continueWith(callback: () => void, label: string): void {
    const isOpen = GameTimeService.continueMonthSettlementNextFrame(callback, label);
    // A false result is taken to mean that the callback will not run. Keeping the review would
    // then block `startDueReview` for as long as it counts as current.
    if (!isOpen) DiscipleIdentityAssignmentService.pendingReview = null;
  }

  private static announce(save: GameSave, month: number, changes: readonly IdentityReviewChange[]): void {
    for (const { peakName, names } of listPeakReports(changes)) {
      RecordRepository.addRecent('disciple', 'disciple_identities_reviewed', [peakName, names], month);
    }
    GameTimeService.deferMonthUiTask(() => {
      const hasPromotion = changes.some(({ promoted }) => promoted);
      // The toast is shown later, when another save may have been loaded. The log entries above
      // are written at once and need no such check.
      if (save === getCurrentSave()) ToastCenter.show(summarizeReview(changes), hasPromotion);
    }, 'DiscipleIdentityReviewNotices');
  }
}
