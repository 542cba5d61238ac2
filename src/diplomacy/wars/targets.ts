import { findObstacle } from '../../base/findObstacle';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { isKind } from '../../tasks/kinds/isKind';
import { isTeamCommitted } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { isUnincorporatedLandOwner, PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { ForceDiplomacyService } from '../ForceDiplomacyService';
import { ForceRelationService } from '../ForceRelationService';
import type { NpcWarRecord } from '../NpcWarRecord';
import { isInclinedToDeclareWar } from './starts/declarations';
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

/** An attack that is under way, or one that a force considers. */
export interface Attack extends WarBorderTarget {
  readonly land: WarWorld;
  readonly attackerId: string;
  /** Who held the cell when the attack was decided on: the player, a force, or nobody. */
  readonly defenderId: string | null;
  /** Set if it is a force. */
  readonly defender: ForceDefinition | null;
}

function getHolderId({ owner }: WorldCell): string | null {
  return isUnincorporatedLandOwner(owner) ? null : owner;
}

export function describeAttack(
  land: WarWorld,
  attackerId: string,
  target: WarBorderTarget,
  defenderId = getHolderId(target.targetCell),
): Attack {
  return { ...target, land, attackerId, defenderId, defender: getForceDefinition(defenderId) };
}

/** Null when the map no longer has one of the war's cells. */
export function findAttack(land: WarWorld, war: NpcWarRecord): Attack | null {
  const sourceCell = land.cells.getCellById(war.sourceCellId);
  const targetCell = land.cells.getCellById(war.targetCellId);
  if (!sourceCell || !targetCell) return null;
  return describeAttack(
    land,
    war.attackerForceId,
    { sourceCell, targetCell },
    getDefenderPartyId(war) ?? null,
  );
}

function listPlayerTargets({ cells }: WarWorld): WorldCell[] {
  return TaskRepository.getActiveRuntimeView()
    .filter(task => isKind(task, 'conquest') && isTeamCommitted(task))
    .flatMap(({ locationId }) => cells.getCellById(locationId) ?? []);
}

/** A headquarters is safe until the force is down to its last cells and has lost one to this attacker. */
function isSheltered({ land, attackerId, targetCell: cell }: Attack): boolean {
  if (!isForceHeadquarters(cell)) return false;
  const hasStronghold = ForceStrongholdService.getForceSecondaryStrongholds(cell.owner).some(
    ({ cellId }) => land.cells.getCellById(cellId)?.owner === cell.owner,
  );
  const losses = land.world.npcWarCapturedCellsByDirectedPair[getDirectedPairKey(attackerId, cell.owner)];
  return (
    hasStronghold || land.listOwnedCells(cell.owner).length > MAX_CELLS_OF_EXPOSED_FORCE || !(losses > 0)
  );
}

/** Whether the attacker has no wish for a new war with the defender. */
function isUnwilling({ attackerId, defenderId, defender }: Attack): boolean {
  if (defender) return ForceRelationService.getFavorBetween(attackerId, defender.id) > MAX_FAVOR_FOR_WAR;
  if (defenderId !== PLAYER_OWNER) return false;
  const isHostile = ForceDiplomacyService.isAtWar(attackerId) || isInclinedToDeclareWar(attackerId);
  return !isHostile || ForceDiplomacyService.isPlayerOverlord(attackerId);
}

export function isNearSectLevel({ sectLevel }: WarWorld, { level }: ForceDefinition): boolean {
  return Math.abs(level - sectLevel) <= 1;
}

const OBSTACLES = {
  changedHands: ({ targetCell, defenderId }) => getHolderId(targetCell) !== defenderId,
  /** The army has lost the cell behind it. */
  cutOff: ({ sourceCell, attackerId }) => sourceCell.owner !== attackerId,
  playerConquest: ({ land, targetCell }) => listPlayerTargets(land).includes(targetCell),
  /** The player is taking any cell of the defender's. */
  playerCampaign: ({ land, defender }) =>
    defender !== null && listPlayerTargets(land).some(({ owner }) => owner === defender.id),
  otherWar: ({ targetCell, defenderId }) =>
    hasActiveWarAtCell(targetCell.id) || (defenderId !== null && isInvolved(defenderId)),
  neutral: ({ attackerId, defender }) =>
    !canNpcAttackParty(attackerId, defender?.id) || (defender !== null && !canBeWarTarget(defender)),
  attackerFallen: ({ attackerId }) => !ForceSettlementService.isIndependent(attackerId),
  defenderFallen: ({ defender }) => defender !== null && !ForceSettlementService.isIndependent(defender.id),
  truce: ({ land, attackerId, defenderId }) =>
    defenderId !== null && isPairUnderTruce(land.world, attackerId, defenderId),
  unwilling: isUnwilling,
  /** The player's war with the attacker is over. */
  peace: ({ attackerId, defenderId }) =>
    defenderId === PLAYER_OWNER &&
    !(ForceDiplomacyService.isAtWar(attackerId) && ForceSettlementService.isIndependent(attackerId)),
  sheltered: isSheltered,
  /** Relaxed mode keeps the player's headquarters safe. */
  protectedSeat: ({ land, targetCell, defenderId }) =>
    !land.isChallenge && defenderId === PLAYER_OWNER && targetCell.id === land.playerHeadquartersCellId,
  /** Outside the sect, the player must be able to watch. */
  outOfSight: ({ land, sourceCell, targetCell, defenderId }) =>
    defenderId !== PLAYER_OWNER && !(land.isRevealed(sourceCell.id) && land.isRevealed(targetCell.id)),
  levelApart: ({ land, defender }) => defender !== null && !isNearSectLevel(land, defender),
} satisfies Record<string, (attack: Attack) => boolean>;

export type AttackObstacle = keyof typeof OBSTACLES;

/**
 * The first of the obstacles asked about that keeps another force's army from a cell, or null. Every rule about it is
 * here, and each moment of a war says for every one whether it matters then.
 */
export function findAttackObstacle(
  attack: Attack,
  asked: Readonly<Record<AttackObstacle, boolean | string | null>>,
): AttackObstacle | null {
  return findObstacle(OBSTACLES, asked, attack);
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
