/*
 * Visible groups of beasts are met on the march, awaited on the sect's own cells along their
 * route, or left in the middle of a fight. The first two share one way of choosing the team, which
 * measures the free members against the highest leader in sight, not against the group that was
 * drawn.
 */
import { WorldBeastTideService as Tides } from '../../../src/events/beast_tides/WorldBeastTideService';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { PLAYER_OWNER } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { type Move, withOneOf } from '../Move';

const TEAM_SIZE = 12;

/** Against a leader that outranks all of the sect's members, the weakest one is sent alone. */
function chooseTeam(): string[] {
  const leaderRealm = Math.max(...Tides.listVisibleGroups().map(group => group.leaderRealm));
  const free = Dispatch.listAvailableMembers();
  // With a leader of realm 20, free members of realms 25, 22 and 18 send the first two. If all are
  // below 20, only the last of the list goes, and with nobody free the team is empty.
  const equals = free.filter(({ realm }) => realm >= leaderRealm);
  return (equals.length > 0 ? equals.slice(0, TEAM_SIZE) : free.slice(-1)).map(({ id }) => id);
}

/** Rare enough that some groups meet nobody. */
export const BEAST_TIDE_MOVES: readonly Move[] = [
  {
    name: 'intercept beasts',
    timesPerYear: 0.4,
    play: random =>
      withOneOf(
        random,
        Tides.listVisibleGroups().filter(({ status }) => status === 'marching'),
        ({ id }) => Dispatch.dispatchWorldBeastTideIntercept(id, chooseTeam()).ok,
      ),
  },
  {
    name: 'garrison the route of beasts',
    timesPerYear: 0.4,
    // The route is cut after the group's current position: on a route of four cells with index 1,
    // only the last two remain.
    play: random =>
      withOneOf(
        random,
        Tides.listVisibleGroups()
          .flatMap(({ routeCellIds, routeIndex }) => routeCellIds.slice(routeIndex + 1))
          .filter(id => WorldMapCellData.shared?.getCellById(id)?.owner === PLAYER_OWNER),
        cellId => Dispatch.dispatchWorldGarrison(cellId, chooseTeam()).ok,
      ),
  },
  {
    name: 'abandon a fight with beasts',
    timesPerYear: 1,
    play: random =>
      withOneOf(
        random,
        Tides.listVisibleGroups().flatMap(({ engagedTaskId }) => engagedTaskId ?? []),
        taskId => WorldRealtimeCombatService.recallTask(taskId).ok,
      ),
  },
];
