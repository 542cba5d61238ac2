import { isIndex, isOneOf, readList } from '../../base/fields';
import type { GameSave } from '../../core/save/GameSave';
import type { TripId } from '../../members/tripTable';
import type { KunlunEdition, KunlunTheme } from './KunlunEdition';
import {
  KUNLUN_FIRST_MONTH,
  KUNLUN_INTERVAL_MONTHS,
  KUNLUN_MAX_REPRESENTATIVES,
  KUNLUN_NOTICE_MONTHS,
  KUNLUN_THEME_ROTATION,
} from './KunlunTable';

/** An edition whose invitation has reached the sect. */
export type KunlunInvitation = KunlunEdition & { kind: KunlunTheme; invitationDeliveredAtMonth: number };

function createEdition(edition: number, heldAtMonth: number, previousKind?: KunlunTheme): KunlunEdition {
  return {
    edition,
    heldAtMonth,
    ...(previousKind && { previousKind }),
    kind: null,
    announced: false,
    opened: false,
    rosterIndices: [],
    noticeRead: true,
  };
}

/** Repairs a stored record in place. A missing or broken one is replaced by the next edition to open. */
export function normalizeEdition(state: KunlunEdition | undefined, month: number): KunlunEdition {
  const isFrom = (minimum: number, value: unknown) => isIndex(value) && value >= minimum;
  if (!state || !isFrom(1, state.edition) || !isFrom(KUNLUN_FIRST_MONTH, state.heldAtMonth)) {
    const missed = Math.max(0, Math.ceil((month - KUNLUN_FIRST_MONTH) / KUNLUN_INTERVAL_MONTHS));
    return createEdition(missed + 1, KUNLUN_FIRST_MONTH + missed * KUNLUN_INTERVAL_MONTHS);
  }
  if (hasDeparted(state) && !state.journey && !hasArrived(state)) {
    state.arrivedAtMonth = state.departedAtMonth;
    state.arrivalNoticeAcknowledged = true;
  }
  const indices = readList(state.rosterIndices, index => (isIndex(index) ? index : null));
  state.rosterIndices = [...new Set(indices)].slice(0, KUNLUN_MAX_REPRESENTATIVES);
  if (!isOneOf(state.kind, KUNLUN_THEME_ROTATION)) Object.assign(state, { kind: null, announced: false });
  if (state.opened && isRegistered(state)) state.invitationDeliveredAtMonth ??= state.registeredAtMonth;
  return state;
}

export function getAnnouncementMonth({ heldAtMonth }: KunlunEdition): number {
  return heldAtMonth - KUNLUN_NOTICE_MONTHS;
}

/** The latest edition whose announcement is due, or null while that is still `state`. */
export function findLaterEdition(state: KunlunEdition, month: number): KunlunEdition | null {
  const steps = Math.floor((month - getAnnouncementMonth(state)) / KUNLUN_INTERVAL_MONTHS);
  if (steps < 1) return null;
  const heldAtMonth = state.heldAtMonth + steps * KUNLUN_INTERVAL_MONTHS;
  return createEdition(state.edition + steps, heldAtMonth, state.kind ?? state.previousKind);
}

/** The next theme of the rotation whose peak the sect has opened. */
export function chooseTheme(
  previous: KunlunTheme | undefined,
  isUnlocked: (theme: KunlunTheme) => boolean,
): KunlunTheme | null {
  const start = previous ? KUNLUN_THEME_ROTATION.indexOf(previous) + 1 : 0;
  return [...KUNLUN_THEME_ROTATION.slice(start), ...KUNLUN_THEME_ROTATION].find(isUnlocked) ?? null;
}

/** The representatives' `currentTask`, and the key of their marker on the map. */
export function getKunlunTaskId({ edition }: KunlunEdition): TripId {
  return `kunlun:${edition}`;
}

export function isInvitation(state: KunlunEdition | null): state is KunlunInvitation {
  return !!state?.kind && !state.cancelledReason && state.invitationDeliveredAtMonth !== undefined;
}

export function isRegistered(state: KunlunEdition): boolean {
  return state.registeredAtMonth !== undefined;
}

export function hasDeparted(state: KunlunEdition): boolean {
  return state.departedAtMonth !== undefined;
}

export function hasArrived(state: KunlunEdition): boolean {
  return state.arrivedAtMonth !== undefined;
}

/** Registered, but still at home before the opening. */
export function isAwaitingDeparture(state: KunlunEdition): boolean {
  return isRegistered(state) && !hasDeparted(state) && !state.opened;
}

export function isHome(state: KunlunEdition): boolean {
  return state.returnedAtMonth !== undefined;
}

export function isAway(state: KunlunEdition): boolean {
  return hasDeparted(state) && !isHome(state);
}

export function listTournamentTripIds({ sect: { kunlunTournament: state } }: GameSave): string[] {
  return state && isAway(state) ? [getKunlunTaskId(state)] : [];
}

export function isReturning(state: KunlunEdition): boolean {
  return state.returnStartedAtMonth !== undefined && !isHome(state);
}

export function isPlaybackFinished(state: KunlunEdition): boolean {
  return state.competition?.cursor.finished === true;
}

export function areRewardsSettled(state: KunlunEdition): boolean {
  return state.rewards?.settledAtMonth !== undefined;
}

/** A sect that stayed at home has nothing left to do once the edition has opened, nor has one whose party never competed. */
export function isAffairFinished(state: KunlunEdition): boolean {
  if (!hasDeparted(state)) return state.opened;
  if (state.competition ? state.competition.placement === 0 : state.isPartyLost) return true;
  const areResultsViewed = state.resultsViewedAtMonth !== undefined;
  return isPlaybackFinished(state) && areRewardsSettled(state) && areResultsViewed && isHome(state);
}

/** Whether these are the registered representatives, in the same seats. */
export function isRegisteredList(state: KunlunEdition, rosterIndices: readonly number[]): boolean {
  return isRegistered(state) && state.rosterIndices.join() === rosterIndices.join();
}
