/*
 * Notices of envoys are acknowledged each month, while the requests themselves are answered by
 * rarer moves.
 */
import { DiplomaticAffairService as Affairs } from '../../../src/events/trade/DiplomaticAffairService';
import { type Move, withOneOf } from '../Move';

/** A request waits for two years, so at these rates about one in six lapses unanswered. */
export const ENVOY_MOVES: readonly Move[] = [
  {
    name: 'put an envoy off',
    timesPerYear: 12,
    play: () => {
      const request = Affairs.getPendingAppearanceNotice();
      if (request) Affairs.acknowledgeAppearance(request.id);
      // A found request becomes true, and a null stays null, so it counts as no target.
      return request && true;
    },
  },
  {
    name: 'accept a request',
    timesPerYear: 0.7,
    play: random =>
      withOneOf(random, Affairs.listPendingRequests(), ({ id, merchantOfferLines }) => {
        // Each offered line is kept with a chance of 70%, so three lines may give the indices 0
        // and 2.
        const chosen = merchantOfferLines?.flatMap((_, index) => (random() < 0.7 ? index : []));
        return Affairs.acceptRequest(id, chosen).ok;
      }),
  },
  {
    name: 'decline a request',
    timesPerYear: 0.2,
    play: random =>
      withOneOf(random, Affairs.listPendingRequests(), ({ id }) => Affairs.declineRequest(id).ok),
  },
];
