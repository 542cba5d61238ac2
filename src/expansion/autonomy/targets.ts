import type { Steps } from '../../core/time/steps';
import { isUnincorporatedLandOwner, type WorldCell } from '../../world/cells/WorldCell';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { checkConquest } from '../conquest/checkConquest';
import { isSafeFight, measureGroup, type Strength } from './strength';
import type { AutonomousActionRound } from './WorldAutonomousRules';

export interface ConquestTarget {
  readonly cell: WorldCell;
  readonly enemy: Strength;
}

/**
 * The local controllers in range that the sect may attack: the weakest first, then the nearest. One step for each,
 * since combat power is costly.
 */
export function* listConquestTargets(
  round: AutonomousActionRound,
  home: WorldCell,
  isReachable: (cell: WorldCell) => boolean,
): Steps<ConquestTarget[]> {
  const { world: cells } = round;
  if (!cells) return [];
  const targets: ConquestTarget[] = [];
  for (const cell of round.cells(home).keys()) {
    if (!isUnincorporatedLandOwner(cell.owner)) continue;
    const isRevealed = round.revealedCells.has(cell.id);
    if (checkConquest({ cells, cell, isRevealed, isReachable })) continue;
    yield;
    const members = WorldNpcGenerator.getExistingLocalController(cell.id)?.members ?? [];
    const fighters = members.filter(WorldNpcGenerator.isLocalControllerMemberCombatReady);
    if (fighters.length > 0)
      targets.push({ cell, enemy: measureGroup(fighters.map(({ disciple }) => disciple)) });
  }
  // The sort is stable, and the cells came nearest first.
  return targets.sort((a, b) => a.enemy.total - b.enemy.total);
}

export function selectTarget(targets: readonly ConquestTarget[], team: Strength): ConquestTarget | null {
  return targets.find(({ enemy }) => isSafeFight(team, enemy)) ?? null;
}

/** The nearest scouted land in range that nobody is exploring. */
export function findExplorationTarget(round: AutonomousActionRound, home: WorldCell): WorldCell | null {
  for (const cell of round.cells(home).keys()) {
    if (cell.isWater || !round.scoutedCells.has(cell.id)) continue;
    if (!round.revealedCells.has(cell.id) && !round.explorationTargets.has(cell.id)) return cell;
  }
  return null;
}
