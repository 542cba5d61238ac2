/*
 * Checks that the list of affairs agrees with the matters it stands for, and that envoys and
 * requests agree with each other and with the clock. Affairs are compared source by source with
 * what that source says is open. Envoys are checked from both sides, from the request to its envoy
 * and from the expedition to its request.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { AFFAIR_SOURCES } from '../../../src/events/affairs/affairSources';
import { type Invariant, requireAll, requireUnique } from '../Invariant';

export const AFFAIR_INVARIANTS: readonly Invariant[] = [
  {
    name: 'affairs',
    *check({ affairs: { entries } }) {
      yield* requireUnique(entries, 'affair', ({ id }) => id);
      for (const source of AFFAIR_SOURCES) {
        const listed = entries.filter(({ sourceType }) => sourceType === source.kind);
        const open = source.listOpen();
        // Equal lengths rule out affairs left over from closed matters, and the search rules out
        // missing ones. A matter listed under an outdated status counts as missing.
        yield* requireAll(
          { listed, open },
          {
            'the list mirrors the open matters':
              listed.length === open.length &&
              open.every(({ sourceId, status }) =>
                listed.some(each => each.sourceId === sourceId && each.status === status),
              ),
            'every affair has a card': listed.every(entry => source.describe(entry) !== null),
          },
        );
      }
    },
  },
  {
    name: 'envoys',
    *check({ diplomaticAffairs: { requests, expeditions } }) {
      const now = GameTimeService.totalMonths;
      const envoys = expeditions.filter(({ purpose }) => purpose === 'incoming_request');
      // As each request below needs a waiting envoy of its own, this also limits the requests to
      // one at a time.
      yield* requireAll(envoys, { 'one envoy at a time': envoys.length <= 1 });
      for (const request of requests) {
        // The month of expiry still counts: a request that expires in month 30 is valid in month
        // 30 and wrong in month 31.
        yield* requireAll(request, {
          'the request has not lapsed': now <= request.expiresAtMonth,
          'its envoy waits': envoys.some(
            ({ status, requestId }) => status === 'waiting' && requestId === request.id,
          ),
        });
      }
      for (const expedition of expeditions) {
        // The default of 0 makes a returning expedition without an arrival month fail the check
        // below.
        const { status, arrivalAtMonth, returnArrivalAtMonth = 0, requestId } = expedition;
        // The two limits differ: in the month of arrival an expedition may still be travelling
        // out, but one on its way home must already be done.
        yield* requireAll(expedition, {
          'the way out ends on time': status !== 'travelling' || now <= arrivalAtMonth,
          'the way home ends on time': status !== 'returning' || now < returnArrivalAtMonth,
          'nobody waits without a request':
            status !== 'waiting' || requests.some(({ id }) => id === requestId),
        });
      }
    },
  },
];
