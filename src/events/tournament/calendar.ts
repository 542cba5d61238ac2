/*
 * Moves the tournament record through announcement, invitation, opening, competition and journey
 * home. `advanceCalendar` runs at start-up and after each month, steps over to a later edition
 * when one is due, and leaves the rest to `advanceEdition`. `refreshAvailability` also runs on
 * every read through `KunlunTournamentService.getState`, so it must be cheap to repeat and must
 * tolerate being re-entered. All functions change the edition in place; progress that needn't be
 * saved, such as errors and the refresh guard, sits in the session.
 */
import { RecordRepository } from '../../core/log/RecordRepository';
import type { GameSave } from '../../core/save/GameSave';
import { formatMonth } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { rosterIndexOf } from '../../members/whereabouts';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import { prepareCompetition } from './competition/preparation';
import { chooseOrganizer, findEnvoy, getStopReason } from './forces';
import type { KunlunEdition, KunlunTheme } from './KunlunEdition';
import {
  chooseTheme,
  findLaterEdition,
  getAnnouncementMonth,
  hasArrived,
  hasDeparted,
  isAway,
  isInvitation,
  isRegistered,
} from './KunlunRules';
import { KUNLUN_THEMES } from './KunlunTable';
import { getEligibilityReason, listRegistered, listTravellers, snapshotTeam } from './representatives';
import { settleRewards } from './rewards/settlement';
import { commit, getSession, notice, tournamentChanges } from './session';
import { advanceTravel, endLostTrip, startReturnJourney } from './travel';

/**
 * Sets both acknowledgement flags so that neither the invitation nor the arrival stays pending for
 * an edition that won't go on. The reason is shown only if an invitation was delivered; otherwise
 * the edition ends silently.
 */
function cancel(state: KunlunEdition, reason: string): void {
  state.cancelledReason = reason;
  state.arrivalNoticeAcknowledged = true;
  state.invitationNoticeAcknowledged = true;
  Object.assign(getSession(), { isPreparing: false, preparationError: '' });
  if (state.invitationDeliveredAtMonth !== undefined) notice(reason);
  tournamentChanges.notify();
}

function refreshOrganizer(save: GameSave, state: KunlunEdition): void {
  const previousId = state.organizerForceId;
  const { id, name } = chooseOrganizer(save, previousId);
  if (id === previousId) return;
  state.organizerForceId = id;
  // The first choice of an organizer is silent; only a change after the invitation is worth a
  // notice.
  if (previousId && isInvitation(state)) notice(`昆仑论道改由${name}承办`);
  tournamentChanges.notify();
}

/** Catches up with what can happen between two months: a death, a fallen host, a promotion, rewards that are due. */
export function refreshAvailability(save: GameSave, state: KunlunEdition): void {
  const session = getSession();
  // Listeners read the state, which asks for a refresh.
  if (session.isRefreshing) return;
  session.isRefreshing = true;
  try {
    endLostTrip(state);
    // A stored reason wins over a fresh check, so a cancelled edition stays cancelled even if the
    // cause goes away, and `cancel` gives its notice once.
    const reason = state.cancelledReason ?? getStopReason(save);
    if (reason) {
      if (!state.cancelledReason) cancel(state, reason);
      if (isAway(state)) startReturnJourney(state);
      return;
    }
    // Settling is tried on each refresh, and its result keeps a plain read of the state from
    // committing when nothing was paid.
    if (settleRewards(save, state)) commit('奖励已发放，保存失败，请手动保存');
    if (state.announced) refreshOrganizer(save, state);
  } finally {
    // Reset even after an exception; a guard left on would turn all later refreshes into no-ops.
    session.isRefreshing = false;
  }
}

function announce(state: KunlunEdition): void {
  state.kind = chooseTheme(state.previousKind, PeakUnlockService.isUnlocked);
  // Without a theme the edition stays unannounced, and `advanceEdition` tries again at its next
  // call.
  if (!state.kind) return;
  state.announced = true;
  state.noticeRead = false;
}

function deliverInvitation(save: GameSave, state: KunlunEdition, theme: KunlunTheme): void {
  const envoy = findEnvoy(save);
  // Nothing has been changed yet, so a sect without an envoy gets another attempt next month, up
  // to the opening month.
  if (!envoy) return;
  state.envoyMemberId = envoy.id;
  state.envoyName = envoy.name;
  state.invitationDeliveredAtMonth = GameTimeService.totalMonths;
  state.invitationNoticeAcknowledged = false;
  state.noticeRead = false;
  RecordRepository.addMajor('force', 'kunlun_tournament_announced', [
    state.edition,
    KUNLUN_THEMES[theme].name,
    formatMonth(state.heldAtMonth),
    envoy.name,
  ]);
  tournamentChanges.notify();
}

/** Drops the seats that can't be filled, and returns the outcome as the event log words it. */
function lockSeats(state: KunlunEdition, theme: KunlunTheme): string {
  // After departure the seats belong to those on the road; before it, registered members must
  // still be eligible today.
  const members = hasDeparted(state)
    ? listTravellers(state)
    : listRegistered(state).filter(member => !getEligibilityReason(member));
  // Must be counted before the list is overwritten: three seats with two members able to come give
  // one dropped seat.
  const dropped = state.rosterIndices.length - members.length;
  state.rosterIndices = members.map(rosterIndexOf);
  if (hasDeparted(state)) state.representatives = snapshotTeam(members, theme);
  if (!isRegistered(state)) return '本宗未报名';
  if (members.length === 0) return '出战代表均无法到场，本宗缺席';
  return `本宗${members.length}名代表名单已锁定${dropped > 0 ? `，${dropped}席因无法到场空缺` : ''}`;
}

function open(save: GameSave, state: KunlunEdition): void {
  state.opened = true;
  if (isInvitation(state)) {
    state.noticeRead = false;
    // An explicit false makes the opening notice pending; the service treats undefined as no
    // notice due.
    state.openingNoticeAcknowledged = false;
    state.divisionLevel = save.sect.level;
    RecordRepository.addMajor('force', 'kunlun_tournament_opened', [
      state.edition,
      KUNLUN_THEMES[state.kind].name,
      lockSeats(state, state.kind),
    ]);
  }
  tournamentChanges.notify();
}

function advanceEdition(save: GameSave, state: KunlunEdition, month: number): void {
  if (!state.announced) announce(state);
  if (!state.kind) return;
  // Has to come between announcing and inviting, because a refresh picks the organizer only for an
  // announced edition. It may also cancel the edition, hence the check below.
  refreshAvailability(save, state);
  if (state.cancelledReason) return;
  // The opening month still counts: with `heldAtMonth` 480, a call at 480 can deliver the
  // invitation and then open the edition, while at 481 an uninvited edition opens without one.
  if (!state.opened && !isInvitation(state) && month <= state.heldAtMonth) {
    deliverInvitation(save, state, state.kind);
  }
  if (!state.opened && month >= state.heldAtMonth) open(save, state);
  // A recorded error stops the monthly attempts; the service's `prepareCompetition` doesn't look
  // at it and so works as the retry.
  if (!getSession().preparationError) prepareCompetition(save, state);
  // The meeting lasts for the opening month.
  if (hasArrived(state) && month > state.heldAtMonth) startReturnJourney(state);
}

/** Works from the current month, however many have passed since the last call. */
export function advanceCalendar(save: GameSave, current: KunlunEdition): void {
  const month = GameTimeService.totalMonths;
  // Comes before the check for cancellation so that travellers of a cancelled edition keep moving.
  advanceTravel(current);
  if (current.cancelledReason) return;
  const later = findLaterEdition(current, month);
  // The journey is read from the edition, so the old record stays until everyone is back, and a
  // later call makes the switch.
  if (later && isAway(current)) {
    startReturnJourney(current);
    return;
  }
  if (later) {
    save.sect.kunlunTournament = later;
    // An old preparation error would otherwise keep the new edition from being prepared.
    Object.assign(getSession(), { preparationError: '', rewardError: '' });
    tournamentChanges.notify();
  }
  const state = later ?? current;
  if (month >= getAnnouncementMonth(state)) advanceEdition(save, state, month);
}
