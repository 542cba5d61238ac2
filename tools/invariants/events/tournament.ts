/*
 * Compares the tournament's saved state with the clock and with the living members who carry its
 * task. The rules on the calendar, the competition and the rewards are waived once it is
 * cancelled; those on the travellers apply either way.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import {
  areRewardsSettled,
  hasArrived,
  isAway,
  isPlaybackFinished,
  isReturning,
} from '../../../src/events/tournament/KunlunRules';
import { KUNLUN_INTERVAL_MONTHS } from '../../../src/events/tournament/KunlunTable';
import { KunlunTournamentService as Tournament } from '../../../src/events/tournament/KunlunTournamentService';
import { listTravellers } from '../../../src/events/tournament/representatives';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { getTripKind } from '../../../src/members/whereabouts';
import { type Invariant, requireAll } from '../Invariant';

export const TOURNAMENT_INVARIANTS: readonly Invariant[] = [
  {
    name: 'tournament',
    *check({ sect }) {
      const state = sect.kunlunTournament;
      if (!state) return;
      const month = GameTimeService.totalMonths;
      const isOn = !state.cancelledReason;
      // With no party away the list is empty, so even one member still marked for the tournament
      // breaks the count below.
      const travellers = isAway(state) ? listTravellers(state) : [];
      const marked = DiscipleRepository.listLiving().filter(member => getTripKind(member) === 'tournament');
      // A party is on the road before it arrives and again on its way back, but not while it stays
      // at the meeting.
      const isOnRoad = isAway(state) && (isReturning(state) || !hasArrived(state));
      // The conditions are computed before requireAll runs, so each has to guard itself: the
      // journey is read only when isOnRoad holds. For a meeting held in month 100, a party that
      // has not turned back is accepted in 100 and reported in 101.
      yield* requireAll(state, {
        'the calendar keeps up': !isOn || month < state.heldAtMonth + KUNLUN_INTERVAL_MONTHS,
        'only the travellers carry its task': marked.length === travellers.length,
        'a party without survivors is given up': !isAway(state) || travellers.length > 0,
        'the travellers are out': travellers.every(({ status }) => status === 'out'),
        'no arrival is overdue': !isOnRoad || Tournament.getCurrentJourney(state)!.arrivalAtMonth > month,
        'nobody stays after the meeting': !isAway(state) || isReturning(state) || month <= state.heldAtMonth,
        'an attended opening has a competition':
          !isOn || !state.opened || !hasArrived(state) || !!state.competition || Tournament.isPreparing(),
        'a finished playback is rewarded': !isOn || isPlaybackFinished(state) === areRewardsSettled(state),
      });
    },
  },
];
