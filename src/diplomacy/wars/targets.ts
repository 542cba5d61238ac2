import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { isKind } from '../../tasks/kinds/isKind';
import { isTeamCommitted } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { isUnincorporatedLandOwner, PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { ForceRelationService } from '../ForceRelationService';
import type { NpcWarRecord } from '../NpcWarRecord';
import { isPairUnderTruce, isRestricted } from './truces';
import { canBeWarTarget, canNpcAttackParty, TERRAIN_DEFENSE_MULTIPLIERS } from './WarRules';
import type { WarWorld } from './WarWorld';
import { getDefenderPartyId, hasActiveWarAtCell, isInvolved } from './warRecords';

export interface WarBorderTarget {
  /** The attacker's cell. */
  readonly sourceCell: WorldCell;
  readonly targetCell: WorldCell;
}

/** What each kind of cell adds to its defenders, and how many times their power an attacker wants to have. */
const SITES = {
  headquarters: { defenseMultiplier: 1.35, attackRatio: 1.5 },
  stronghold: { defenseMultiplier: 1.18, attackRatio: 1.3 },
  force: { defenseMultiplier: 1, attackRatio: 1.18 },
  player: { defenseMultiplier: 1, attackRatio: 1.3 },
  unincorporated: { defenseMultiplier: 1, attackRatio: 1.12 },
} as const;

export const PLAYER_ATTACK_RATIO = SITES.player.attackRatio;
const MAX_FAVOR_FOR_WAR = 10;
const MAX_CELLS_OF_EXPOSED_FORCE = 2;

export function getTargetKind({ owner }: WorldCell): NpcWarRecord['targetKind'] {
  if (owner === PLAYER_OWNER) return 'player';
  return isUnincorporatedLandOwner(owner) ? 'unincorporated' : 'force';
}

/** Whether the cell is the headquarters of the force that owns it. */
export function isForceHeadquarters({ id, owner }: WorldCell): boolean {
  return ForceTerritoryService.getForceHeadquartersLocation(owner)?.cellId === id;
}

function getSite(cell: WorldCell): keyof typeof SITES {
  if (isForceHeadquarters(cell)) return 'headquarters';
  const strongholds = ForceStrongholdService.getForceSecondaryStrongholds(cell.owner);
  return strongholds.some(({ cellId }) => cellId === cell.id) ? 'stronghold' : getTargetKind(cell);
}

export function getRequiredAttackRatio(cell: WorldCell): number {
  return SITES[getSite(cell)].attackRatio;
}

function getFormationMultiplier(cell: WorldCell, attackerId: string): number {
  const kind = getTargetKind(cell);
  if (kind === 'unincorporated') return 1;
  return kind === 'player'
    ? WorldFixedFormationService.getCombatPowerMultiplier(cell.id, 'player', attackerId)
    : WorldFixedFormationService.getCombatPowerMultiplier(cell.id, 'enemy', cell.owner);
}

/** What terrain, walls and formations make of the power of the cell's present owner. */
export function getDefenderMultiplier({ cells }: WarWorld, cell: WorldCell, attackerId: string): number {
  return (
    TERRAIN_DEFENSE_MULTIPLIERS[cells.getTerrainCategory(cell)] *
    SITES[getSite(cell)].defenseMultiplier *
    getFormationMultiplier(cell, attackerId)
  );
}

export function getDirectedPairKey(attackerId: string, defenderId: string): string {
  return `${attackerId}->${defenderId}`;
}

/** A headquarters is safe until the force is down to its last cells and has lost one to this attacker. */
export function canAttackForceCell(land: WarWorld, attackerId: string, cell: WorldCell): boolean {
  if (!isForceHeadquarters(cell)) return true;
  const hasStronghold = ForceStrongholdService.getForceSecondaryStrongholds(cell.owner).some(
    ({ cellId }) => land.cells.getCellById(cellId)?.owner === cell.owner,
  );
  return (
    !hasStronghold &&
    land.listOwnedCells(cell.owner).length <= MAX_CELLS_OF_EXPOSED_FORCE &&
    land.world.npcWarCapturedCellsByDirectedPair[getDirectedPairKey(attackerId, cell.owner)] > 0
  );
}

export function listPlayerConquestCellIds(): string[] {
  return TaskRepository.getActiveRuntimeView()
    .filter(task => isKind(task, 'conquest') && isTeamCommitted(task))
    .map(({ locationId }) => locationId);
}

export function hasActivePlayerConquestAtCell(cellId: string): boolean {
  return listPlayerConquestCellIds().includes(cellId);
}

export function isContested({ id }: WorldCell): boolean {
  return hasActiveWarAtCell(id) || hasActivePlayerConquestAtCell(id);
}

/** The war's target, unless it has changed hands or the player is conquering it. */
export function findOpenTarget({ cells }: WarWorld, war: NpcWarRecord): WorldCell | null {
  const cell = cells.getCellById(war.targetCellId);
  if (!cell || hasActivePlayerConquestAtCell(cell.id)) return null;
  const isCurrent =
    war.targetKind === 'unincorporated'
      ? isUnincorporatedLandOwner(cell.owner)
      : cell.owner === getDefenderPartyId(war);
  return isCurrent ? cell : null;
}

/** Whether the army still has an independent force and its base on the border behind it. */
export function hasFoothold({ cells }: WarWorld, { attackerForceId, sourceCellId }: NpcWarRecord): boolean {
  return (
    cells.getCellById(sourceCellId)?.owner === attackerForceId &&
    ForceSettlementService.isIndependent(attackerForceId)
  );
}

function isFreeForWar(forceId: string): boolean {
  return ForceSettlementService.isIndependent(forceId) && !isInvolved(forceId);
}

/** An independent sect that has no war and has recovered from its last battle and annexation. */
export function canStartWar({ world }: WarWorld, { id, type }: ForceDefinition): boolean {
  return (
    type === 'sect' &&
    !isRestricted(world.npcWarRecoveryUntilMonthByForceId, id) &&
    !isRestricted(world.npcWarIntegrationUntilMonthByForceId, id) &&
    isFreeForWar(id)
  );
}

export function isOpenToAttack(defender: ForceDefinition): boolean {
  return canBeWarTarget(defender) && isFreeForWar(defender.id);
}

/** The conditions for a new war on the force that owns the cell, in both modes. */
export function canOpenWarOnForce(
  land: WarWorld,
  attackerId: string,
  defender: ForceDefinition,
  cell: WorldCell,
): boolean {
  return (
    canNpcAttackParty(attackerId, defender.id) &&
    isOpenToAttack(defender) &&
    !isPairUnderTruce(land.world, attackerId, defender.id) &&
    ForceRelationService.getFavorBetween(attackerId, defender.id) <= MAX_FAVOR_FOR_WAR &&
    canAttackForceCell(land, attackerId, cell)
  );
}

export function isPlayerOpenToAttack({ world }: WarWorld, attackerId: string): boolean {
  return !isInvolved(PLAYER_OWNER) && !isPairUnderTruce(world, attackerId, PLAYER_OWNER);
}
