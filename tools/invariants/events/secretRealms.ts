/*
 * Checks the secret realm openings that have been notified, the parties in them and the
 * commissions tied to them. The walk over the parties also collects the task ids of those not yet
 * home. The last loop compares active commissions with that set, so it has to run after all rounds
 * are read.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { listPresentMembers } from '../../../src/events/secret_realms/parties';
import { listRounds } from '../../../src/events/secret_realms/realmState';
import {
  getOpeningEnd,
  hasLeft,
  SECRET_REALM_MEMBER_LIMIT,
} from '../../../src/events/secret_realms/WorldSecretRealmRules';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { type Invariant, requireAll } from '../Invariant';

/** What falls due within a month is noticed when it ends, and a commission may need one more. */
const LONGEST_DELAY_MONTHS = 2;

export const SECRET_REALM_INVARIANTS: readonly Invariant[] = [
  {
    name: 'secret realms',
    *check() {
      // The month may have a fraction: at 30.5 the limit is 28.5, and whatever was due at 28.5 or
      // earlier must be done.
      const overdue = GameTimeService.getExactMonth() - LONGEST_DELAY_MONTHS;
      const taskIds = new Set<string | undefined>();
      for (const round of listRounds().filter(({ opening }) => opening.notified)) {
        const { opening } = round;
        yield* requireAll(opening, {
          'an opening ends': opening.closed === true || getOpeningEnd(round) > overdue,
          'the ranking does not fail': !opening.evaluationError,
          'a closed opening has sent everybody home': !opening.closed || opening.parties.every(hasLeft),
        });
        for (const party of opening.parties) {
          // A party that has not started back gets Infinity and cannot be late; one without slots
          // may have no entrants.
          const { state, returnStartedAt = Infinity, entrantIds = [], slots = 0 } = party;
          if (state !== 'returned') taskIds.add(party.taskId);
          yield* requireAll(party, {
            'a party has at most five members': party.memberIds.length <= SECRET_REALM_MEMBER_LIMIT,
            'only as many enter as there are slots': entrantIds.length <= slots,
            'a party comes home': state === 'returned' || returnStartedAt + party.travelMonths > overdue,
            'nobody stays with a party that is home':
              state !== 'returned' || listPresentMembers(party).length === 0,
          });
        }
      }
      for (const task of TaskRepository.getActiveRuntimeView()) {
        // A claimable task may outlast its party's trip, so it is exempt.
        if (!task.secretRealmId || task.status === 'claimable') continue;
        yield* requireAll(task, { "a realm's commission has its party": taskIds.has(task.id) });
      }
    },
  },
];
