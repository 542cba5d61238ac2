/*
 * Sets up attacks on land that a force owns, and can win one without playing it. The first
 * function makes the target attackable and dispatches the team; the second uses it against a
 * headquarters, then moves the commission straight into battle and settles it as an unopposed
 * victory.
 */
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { createUnopposedVictory, resolveRealtimeIndividualCombat } from '../../tasks/battles/battleResults';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { CellNet } from '../../world/cells/CellNet';
import { isOwnCell } from '../../world/cells/cellLookup';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { addCultivator } from '../growth';
import { sendToConquer } from '../teams';
import { getForceSeat, giveCell } from '../wars';

/** Declares war on the cell's owner, gives the sect a foothold next to the cell and sends a team against it. */
export function sendAgainstForce(members: readonly DiscipleRecord[], cell: WorldCell): ActiveTaskEntry {
  const seatId = ForceTerritoryService.getForceHeadquartersLocation(cell.owner)?.cellId;
  const neighbors = CellNet.of(WorldMapCellData.shared!.getCells()).neighborsOf(cell);
  if (!neighbors.some(isOwnCell)) {
    // The foothold must be dry land and not the headquarters, which would otherwise be given away
    // before the attack. The cell therefore needs such a neighbour when the sect owns none beside
    // it.
    const foothold = neighbors.find(({ id, isWater }) => !isWater && id !== seatId)!;
    giveCell(foothold, PLAYER_OWNER);
    WorldExplorationCenter.complete(foothold.id);
  }
  ForceDiplomacyService.declareWar(cell.owner);
  return sendToConquer(members, cell);
}

/** A new member takes the force's headquarters at once. Returns the commission. */
export function captureSeat(forceId: string): ActiveTaskEntry {
  const { id } = sendAgainstForce([addCultivator()], getForceSeat(forceId));
  // Changes the repository's entry in place, skipping the outbound journey, so that the battle
  // result is applied to a commission that is already fighting.
  const task = Object.assign(TaskRepository.getActiveById(id)!, {
    status: 'fighting' as const,
    outboundMonths: 0,
  });
  resolveRealtimeIndividualCombat(task, createUnopposedVictory(task));
  return task;
}
