/*
 * Checks the active beast tide, if there is one: first the event as a whole, then every group in
 * it against its route, the clock and the active commissions.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { isInPlay } from '../../../src/events/beast_tides/BeastTideRules';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { type Invariant, requireAll } from '../Invariant';

export const BEAST_TIDE_INVARIANTS: readonly Invariant[] = [
  {
    name: 'every group of beasts is waiting, marching, or fighting a commission that exists',
    *check({ world: { beastTide } }) {
      const event = beastTide.activeEvent;
      if (!event) return;
      const month = GameTimeService.totalMonths;
      // The month is compared strictly: in the month the tide begins, the status must already be
      // active.
      yield* requireAll(event, {
        'a group is left': event.groups.some(isInPlay),
        'the omen ends in time': event.status === 'active' || month < event.beginsAtMonth,
      });
      for (const group of event.groups) {
        const { status, engagedTaskId = '' } = group;
        // The equality works both ways: an engaged group needs an active task that targets it, and
        // a group in another status must not name one that does.
        yield* requireAll(group, {
          'it is on its route': group.routeCellIds[group.routeIndex] === group.currentCellId,
          'it moves on in time': status !== 'marching' || month < group.nextMoveAtMonth,
          'it is engaged exactly while a commission fights it':
            (status === 'engaged') === (TaskRepository.getActiveById(engagedTaskId)?.targetId === group.id),
          'it was paid for exactly when defeated': group.rewardGranted === (status === 'defeated'),
        });
      }
    },
  },
];
