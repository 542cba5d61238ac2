import { type ActionResult, refuse } from '../../base/ActionResult';
import type { MapPoint } from '../../base/MapPoint';
import { once } from '../../base/once';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getSectLevelDefinition } from '../../sect/SectLevelConfig';
import { advanceCalendar, refreshAvailability } from './calendar';
import { prepareCompetition } from './competition/preparation';
import { countEligibleSects } from './forces';
import type { KunlunEdition, KunlunJourney } from './KunlunEdition';
import {
  areRewardsSettled,
  hasArrived,
  hasDeparted,
  isHome,
  isInvitation,
  isPlaybackFinished,
  isRegistered,
  type KunlunInvitation,
  normalizeEdition,
} from './KunlunRules';
import { register } from './representatives';
import { settleRewards } from './rewards/settlement';
import { commit, getSession, tournamentChanges } from './session';
import {
  advanceTravel,
  depart,
  getCurrentJourney,
  getRemainingTravelMonths,
  getTravelPlan,
  getTravelPosition,
  type KunlunTravelPlan,
  startReturnJourney,
} from './travel';

const popupBlockers = new Set<() => boolean>();

const listenToMonths = once(() => {
  GameTimeService.onMonthPassed(() => withState(advanceCalendar), 'KunlunTournamentCalendar');
});

function withState(act: (save: GameSave, state: KunlunEdition) => void): void {
  const state = KunlunTournamentService.getState();
  if (state) act(getCurrentSave()!, state);
}

/** Null if another edition has taken its place since the screen was built. */
function findEdition(edition: number): KunlunEdition | null {
  const state = KunlunTournamentService.getState();
  return state?.edition === edition ? state : null;
}

/**
 * The tournament that Kunlun holds every forty years. Questions that need only the record are functions of
 * `KunlunRules`, and questions about members are in `representatives`.
 */
export class KunlunTournamentService {
  static ensureStarted(): void {
    listenToMonths();
    const save = getCurrentSave();
    const session = getSession();
    if (!save || session.isBound) return;
    session.isBound = true;
    save.sect.kunlunTournament = normalizeEdition(save.sect.kunlunTournament, GameTimeService.totalMonths);
    withState(advanceCalendar);
  }

  static onChanged(listener: () => void): () => void {
    return tournamentChanges.add(listener);
  }

  /** The current edition, brought up to date. Null without a game. */
  static getState(): KunlunEdition | null {
    KunlunTournamentService.ensureStarted();
    const save = getCurrentSave();
    const state = save?.sect.kunlunTournament;
    if (!save || !state) return null;
    refreshAvailability(save, state);
    return state;
  }

  static getInvitation(): KunlunInvitation | null {
    const state = KunlunTournamentService.getState();
    return isInvitation(state) ? state : null;
  }

  static getMonthsToOpening({ heldAtMonth }: KunlunEdition): number {
    return Math.max(0, heldAtMonth - GameTimeService.totalMonths);
  }

  static getDivisionName(level = getCurrentSave()?.sect.level): string {
    return `${getSectLevelDefinition(level).title}组`;
  }

  static getEligibleSectCount(divisionLevel?: number): number {
    const save = getCurrentSave();
    return save ? countEligibleSects(save, divisionLevel ?? save.sect.level) : 1;
  }

  static getPendingInvitationNotice(): KunlunInvitation | null {
    const state = KunlunTournamentService.getInvitation();
    if (!state || state.opened || isRegistered(state)) return null;
    return state.invitationNoticeAcknowledged || state.noticeRead ? null : state;
  }

  static getPendingOpeningNotice(): KunlunInvitation | null {
    const state = KunlunTournamentService.getInvitation();
    if (!state?.opened || state.openingNoticeAcknowledged !== false) return null;
    return isHome(state) || state.resultsViewedAtMonth !== undefined ? null : state;
  }

  static getPendingArrivalNotice(): KunlunInvitation | null {
    const state = KunlunTournamentService.getInvitation();
    return state && hasArrived(state) && !state.arrivalNoticeAcknowledged ? state : null;
  }

  static acknowledgeInvitation(edition: number): void {
    const state = findEdition(edition);
    if (!isInvitation(state) || state.invitationNoticeAcknowledged) return;
    state.invitationNoticeAcknowledged = true;
    commit('来访处理进度尚未写入，请手动保存');
  }

  /** The opening notice also stands for the arrival. */
  static acknowledgeOpening(edition: number): void {
    const state = findEdition(edition);
    if (!isInvitation(state) || state.openingNoticeAcknowledged !== false) return;
    state.openingNoticeAcknowledged = true;
    if (hasArrived(state)) state.arrivalNoticeAcknowledged = true;
    commit('开赛提醒进度尚未写入，请手动保存');
  }

  static acknowledgeArrival(): void {
    const state = KunlunTournamentService.getPendingArrivalNotice();
    if (!state) return;
    state.arrivalNoticeAcknowledged = true;
    state.noticeRead = true;
    commit('会场查看进度尚未写入，请手动保存');
  }

  /** The player has opened the tournament's panel. */
  static markRead(): void {
    withState((_save, state) => {
      if (!state.noticeRead) {
        state.noticeRead = true;
        tournamentChanges.notify();
      }
      KunlunTournamentService.acknowledgeInvitation(state.edition);
      KunlunTournamentService.acknowledgeArrival();
    });
  }

  /** The tournament's popups wait while `isBlocking` holds. Returns an unsubscribe function. */
  static registerArrivalPopupBlocker(isBlocking: () => boolean): () => void {
    popupBlockers.add(isBlocking);
    return () => {
      popupBlockers.delete(isBlocking);
    };
  }

  static isArrivalPopupBlocked(): boolean {
    return [...popupBlockers].some(isBlocking => isBlocking());
  }

  /** Saves the representatives, in seat order. The list can be changed until they depart. */
  static register(edition: number, rosterIndices: readonly number[]): ActionResult {
    return register(findEdition(edition), rosterIndices);
  }

  static getTravelPlan(): ActionResult<KunlunTravelPlan> {
    return getTravelPlan(KunlunTournamentService.getState());
  }

  static depart(edition: number): ActionResult {
    return depart(findEdition(edition));
  }

  static getCurrentJourney(state: KunlunEdition): KunlunJourney | null {
    return getCurrentJourney(state);
  }

  static getTravelPosition(state: KunlunEdition, month = GameTimeService.getExactMonth()): MapPoint | null {
    return getTravelPosition(state, month);
  }

  static getRemainingTravelMonths(state: KunlunEdition): number {
    return getRemainingTravelMonths(state);
  }

  /** Journeys end in the middle of a month, so the hub calls this between settlements too. */
  static advanceTravel(): void {
    withState((_save, state) => advanceTravel(state));
  }

  /** Starts home before the meeting is over. */
  static returnHome(): ActionResult {
    const state = KunlunTournamentService.getState();
    if (!state || !hasDeparted(state)) return refuse('本宗尚未赴会');
    return isPlaybackFinished(state) ? startReturnJourney(state) : refuse('请先结束本宗比赛');
  }

  /** The calendar does this at the opening; the venue offers it as a retry. `onChanged` reports the end. */
  static prepareCompetition(): void {
    withState(prepareCompetition);
  }

  static isPreparing(): boolean {
    return getSession().isPreparing;
  }

  /** Empty when there is none. */
  static getPreparationError(): string {
    return getSession().preparationError;
  }

  /** The sect's matches have been watched or skipped, which makes the rewards due. */
  static finishPlayback(): void {
    withState((save, state) => {
      if (state.cancelledReason || !state.competition || isPlaybackFinished(state)) return;
      state.competition.cursor.finished = true;
      settleRewards(save, state);
      commit('本届结果已揭晓，请手动保存进度');
    });
  }

  /** Empty when there is none. */
  static getRewardError(): string {
    return getSession().rewardError;
  }

  static retryRewards(): void {
    withState((save, state) => {
      if (state.cancelledReason) return;
      getSession().rewardError = '';
      settleRewards(save, state);
      commit('奖励进度保存失败，请手动保存');
    });
  }

  /** Counts only once the rewards are settled. */
  static markResultsViewed(edition: number): void {
    const state = findEdition(edition);
    if (!isInvitation(state) || !areRewardsSettled(state) || state.resultsViewedAtMonth !== undefined) return;
    state.resultsViewedAtMonth = GameTimeService.totalMonths;
    commit('赛果查看进度尚未写入，请手动保存');
  }
}
