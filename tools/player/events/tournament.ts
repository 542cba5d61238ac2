/*
 * An edition of the tournament is taken as far as a fixed interest allows: not at all, to
 * registration, to departure, or through to the results and the way home. The two moves share no
 * state except the invitation, from which each derives that interest again.
 */
import { rollByKey } from '../../../src/base/random';
import { finishSteps } from '../../../src/core/time/steps';
import { rankCandidates, recommendSeats } from '../../../src/events/tournament/candidates';
import { isAffairFinished, type KunlunInvitation } from '../../../src/events/tournament/KunlunRules';
import { KunlunTournamentService as Tournament } from '../../../src/events/tournament/KunlunTournamentService';
import { canRegister } from '../../../src/events/tournament/representatives';
import { currentSave } from '../../../src/testing/saves';
import type { Move, Outcome } from '../Move';

/** How far the player goes with an edition; fixed by the seed, so that each way of giving up lasts. */
const INTERESTS = ['ignore', 'watch', 'register', 'depart', 'watch', 'watch', 'watch'] as const;

function getInterest({ edition }: KunlunInvitation): (typeof INTERESTS)[number] {
  // A roll of 0.5 gives 3.5 and so index 3, 'depart'. Four of the seven entries are 'watch'.
  return INTERESTS[
    Math.floor(rollByKey(`${currentSave().setup?.seed}:tournament:${edition}`) * INTERESTS.length)
  ];
}

function enter(): Outcome {
  const state = Tournament.getInvitation();
  if (!canRegister(state) || getInterest(state) === 'ignore') return null;
  Tournament.markRead();
  const registration = Tournament.register(
    state.edition,
    recommendSeats(finishSteps(rankCandidates(state.kind))),
  );
  // Both 'depart' and 'watch' set out at once, and then the departure decides the outcome, not the
  // registration.
  return (getInterest(state) === 'register' ? registration : Tournament.depart(state.edition)).ok;
}

function watch(): Outcome {
  const state = Tournament.getInvitation();
  if (!state?.competition || isAffairFinished(state) || getInterest(state) !== 'watch') return null;
  // The playback is finished and the results are marked as viewed before the party is sent home.
  Tournament.finishPlayback();
  Tournament.markResultsViewed(state.edition);
  return Tournament.returnHome().ok;
}

export const TOURNAMENT_MOVES: readonly Move[] = [
  { name: 'enter the tournament', timesPerYear: 4, play: enter },
  { name: 'watch the tournament', timesPerYear: 4, play: watch },
];
