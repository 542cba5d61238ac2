import { compareIds } from '../../base/collation';
import { isNumber } from '../../base/fields';
import { rollBetweenByKey } from '../../base/random';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { type ForceDefinition, getForceDefinition, listForces } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { defeatForce } from './battles/captures';
import { canStartWar } from './targets';
import { isPairUnderTruce } from './truces';
import { canBeWarTarget, canNpcAttackParty, type MonthRange } from './WarRules';
import type { WarWorld } from './WarWorld';
import { isInvolved } from './warRecords';

const UNREVEALED_MERGE_MONTHS: MonthRange = [360, 600];

/** Orders forces by level, then by territory, the weaker first. */
function compareStrength(land: WarWorld, a: ForceDefinition, b: ForceDefinition): number {
  return a.level - b.level || land.listOwnedCells(a.id).length - land.listOwnedCells(b.id).length;
}

function listVictims(land: WarWorld): ForceDefinition[] {
  return listForces()
    .filter(
      force =>
        canBeWarTarget(force) &&
        ForceSettlementService.isIndependent(force.id) &&
        !isInvolved(force.id) &&
        ForceTerritoryService.getForceHeadquartersLocation(force.id) !== null &&
        land.listOwnedCells(force.id).length > 0 &&
        !land.hasRevealedTerritory(force.id),
    )
    .sort((a, b) => compareStrength(land, a, b) || compareIds(a.id, b.id));
}

/** The strongest neighbour in the fog that has a higher level, or the same level and twice the land. */
function findConqueror(land: WarWorld, victim: ForceDefinition): ForceDefinition | undefined {
  const territory = land.listOwnedCells(victim.id);
  const border = territory
    .flatMap(cell => land.listForeignNeighbors(cell))
    .filter(({ id }) => !land.isRevealed(id));
  const isStronger = ({ id, level }: ForceDefinition) =>
    level > victim.level ||
    (level === victim.level && land.listOwnedCells(id).length >= 2 * territory.length);
  return [...new Set(border.flatMap(({ owner }) => getForceDefinition(owner) ?? []))]
    .filter(
      force =>
        isStronger(force) &&
        canStartWar(land, force) &&
        canNpcAttackParty(force.id, victim.id) &&
        !isPairUnderTruce(land.world, force.id, victim.id),
    )
    .sort((a, b) => compareStrength(land, b, a) || compareIds(a.id, b.id))[0];
}

/**
 * In relaxed mode, every few decades a small force that the player has never seen is swallowed without a war. The news
 * of its fall is all that is told, since the rest happens in the fog.
 */
export function tryResolveUnrevealedForceMerge(land: WarWorld): void {
  const { save, world } = land;
  const month = GameTimeService.totalMonths;
  const isScheduled = isNumber(world.nextUnrevealedForceMergeMonth);
  if (isScheduled && month < world.nextUnrevealedForceMergeMonth) return;
  const key = `npc-hidden-merge-${isScheduled ? 'next' : 'initial'}:${save.slotId}:${month}`;
  world.nextUnrevealedForceMergeMonth = month + rollBetweenByKey(key, UNREVEALED_MERGE_MONTHS);
  if (!isScheduled) return;

  for (const victim of listVictims(land)) {
    const conqueror = findConqueror(land, victim);
    if (!conqueror) continue;
    defeatForce(land, conqueror.id, victim.id);
    return;
  }
}
