import { getCurrentSave } from '../../../src/core/save/currentSave';
import { ForceSettlementService } from '../../../src/expansion/conquest/ForceSettlementService';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { getCellCenter, getSquaredDistance } from '../../../src/world/cells/cellGeometry';
import type { MapPosition, WorldCell } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { listForces } from '../../../src/world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../../src/world/forces/ForceTerritoryService';
import { type Move, withOneOf } from '../Move';
import { listSpareMembers } from '../teams/spareMembers';
import { canSpareExplorer } from './conquests';

const CANDIDATE_CELLS = 3;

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

export const WAR_MOVES: readonly Move[] = [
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
