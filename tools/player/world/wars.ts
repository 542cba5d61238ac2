import { getCurrentSave } from '../../../src/core/save/currentSave';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { WorldNpcWarfareService as Wars } from '../../../src/diplomacy/WorldNpcWarfareService';
import { ForceSettlementService } from '../../../src/expansion/conquest/ForceSettlementService';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { isInCombat, isTeamCommitted } from '../../../src/tasks/TaskEntry';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { getCellCenter, getSquaredDistance } from '../../../src/world/cells/cellGeometry';
import type { MapPosition, WorldCell } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { listForces } from '../../../src/world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../../src/world/forces/ForceTerritoryService';
import { type Move, type Outcome, withEach, withOneOf } from '../Move';
import { listSpareMembers } from '../teams/spareMembers';
import { canSpareExplorer } from './conquests';

const CANDIDATE_CELLS = 3;
const GARRISON_SIZE = 6;

/** The scouted cells that lie closest to the seat of a sect of about the player's level. */
function listCellsTowardRivals(): WorldCell[] {
  const { sect, world } = getCurrentSave()!;
  const seats = listForces()
    .filter(({ type, level }) => type === 'sect' && Math.abs(level - sect.level) <= 1)
    .filter(({ id }) => ForceSettlementService.isIndependent(id))
    .flatMap(({ id }) => ForceTerritoryService.getForceHeadquartersLocation(id) ?? [])
    .map(({ x, y }): MapPosition => [x, y]);
  return world.scoutedCellIds
    .flatMap(id => WorldMapCellData.shared?.getCellById(id) ?? [])
    .map(cell => ({
      cell,
      distance: Math.min(...seats.map(seat => getSquaredDistance(getCellCenter(cell), seat))),
    }))
    .sort((a, b) => a.distance - b.distance)
    .slice(0, CANDIDATE_CELLS)
    .map(({ cell }) => cell);
}

/** The armies that are still on their way to the sect's land, with the months that are left to answer them. */
function listInvasions() {
  return Wars.listActiveWars()
    .filter(({ targetKind, status }) => targetKind === 'player' && status === 'marching')
    .map(war => ({ ...war, monthsLeft: war.arrivalAtMonth - GameTimeService.totalMonths }));
}

type Invasion = ReturnType<typeof listInvasions>[number];

/** The strongest free members who are there before the army. */
function holdInvadedCell({ targetCellId, monthsLeft }: Invasion): Outcome {
  const team = Dispatch.listAvailableMembers().slice(0, GARRISON_SIZE);
  const trip = Dispatch.estimateRoundTripMonths(targetCellId, team);
  if (!trip || trip.outboundMonths > monthsLeft || Dispatch.hasActiveWorldGarrison(targetCellId)) return null;
  return Dispatch.dispatchWorldGarrison(
    targetCellId,
    team.map(({ id }) => id),
  ).ok;
}

/** Those who can be back before the army arrives, unless they already stand in its way. */
function callMembersHome({ targetCellId, monthsLeft }: Invasion): Outcome {
  const teams = TaskRepository.listActive().filter(
    task =>
      isTeamCommitted(task) &&
      !isInCombat(task) &&
      task.locationId !== targetCellId &&
      task.returnMonths <= monthsLeft,
  );
  return withEach(teams, ({ id }) => WorldRealtimeCombatService.recallTask(id).ok);
}

export const WAR_MOVES: readonly Move[] = [
  {
    name: 'hold an invaded cell',
    timesPerYear: 2,
    play: random => withOneOf(random, listInvasions(), holdInvadedCell),
  },
  {
    name: 'call members home against an invasion',
    timesPerYear: 1,
    play: random => withOneOf(random, listInvasions(), callMembersHome),
  },
  {
    // In relaxed mode the forces fight only on land that the player has revealed.
    name: 'explore toward a rival',
    timesPerYear: 0.5,
    play: random => {
      const scout = canSpareExplorer() && listSpareMembers(random).at(-1);
      if (!scout) return null;
      return withOneOf(
        random,
        listCellsTowardRivals(),
        ({ id }) => Dispatch.dispatchWorldExploration(id, scout.id).ok,
      );
    },
  },
];
