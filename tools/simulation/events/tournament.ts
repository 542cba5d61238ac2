/*
 * Splits the journey to the tournament into stages, from invitation to return. The states are
 * worked out from the invitation record by the tournament's rules, and none of them holds once the
 * affair is finished.
 */
import {
  hasArrived,
  hasDeparted,
  isAffairFinished,
  isPlaybackFinished,
  isReturning,
  type KunlunInvitation,
} from '../../../src/events/tournament/KunlunRules';
import { KunlunTournamentService } from '../../../src/events/tournament/KunlunTournamentService';
import type { EventRow } from '../EventRow';

/**
 * A list of none or one lets the callers use map and some without a check for null.
 */
function findRunning(): KunlunInvitation[] {
  const state = KunlunTournamentService.getInvitation();
  return state && !isAffairFinished(state) ? [state] : [];
}

/**
 * Gives false when no tournament is running, because some finds nothing in an empty list.
 */
const when = (isMet: (state: KunlunInvitation) => boolean) => () => findRunning().some(isMet);

export const TOURNAMENT_EVENTS: EventRow = {
  name: 'tournament',
  listRunning: () => findRunning().map(({ edition }) => String(edition)),
  states: {
    'kunlun-invited': when(state => !hasDeparted(state)),
    'kunlun-travelling': when(state => hasDeparted(state) && !hasArrived(state)),
    'kunlun-waiting': when(state => hasArrived(state) && !state.opened),
    'kunlun-opened': when(state => !!state.competition && !isPlaybackFinished(state)),
    'kunlun-returning': when(isReturning),
  },
};
