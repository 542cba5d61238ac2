import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Steps } from '../../../core/time/steps';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { isOwnCell } from '../../../world/cells/cellLookup';
import { isUnincorporatedLandOwner, type WorldCell } from '../../../world/cells/WorldCell';
import { type ForceDefinition, getForceDefinition, listForces } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { ForceRelationService } from '../../ForceRelationService';
import type { ChallengeExpansionState } from '../../NpcWarRecord';
import {
  createPlayerSideSteps,
  createSideSteps,
  listControllerMembers,
  listForceMembers,
  listUndeployedMembers,
  type WarSide,
} from '../sides';
import { tryDeclareWarOnPlayer } from '../starts/declarations';
import { launchWar, type WarPlan } from '../starts/launchWar';
import {
  type Attack,
  type AttackObstacle,
  canStartWar,
  describeAttack,
  findAttackObstacle,
  getDefenderMultiplier,
  PLAYER_ATTACK_RATIO,
  type WarBorderTarget,
} from '../targets';
import { isAttackSensible, MAX_BORDER_TARGETS_TO_EVALUATE, unitRoll } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { publishWarChange } from '../warNotices';
import { hasRoomForWar } from '../warRecords';

const CHALLENGE_START_MONTH = 60;
/** The monthly chance, by how many levels a sect is above the player's. */
const CHALLENGE_EXPANSION_CHANCES = [0.15, 0.03, 0.01];
const MAX_BORDER_DISTANCE = 15;
const DIRECTION_WEIGHTS = { toward: 3, along: 1, away: 0.5 } as const;
const MIN_TARGET_ROLL = 0.000001;

/** Zero unless the force is a rival: a sect nearby, of the player's level or known and slightly above it. */
function getExpansionChance({ sectLevel }: WarWorld, { id, type, level }: ForceDefinition): number {
  const chance = CHALLENGE_EXPANSION_CHANCES[level - sectLevel] ?? 0;
  const isRival =
    chance > 0 &&
    type === 'sect' &&
    GameTimeService.totalMonths >= CHALLENGE_START_MONTH &&
    (level === sectLevel || ForceKnowledgeService.isForceKnown(id)) &&
    ForceSettlementService.isIndependent(id) &&
    ForceRelationService.getForcePlayerBorderDistance(id) <= MAX_BORDER_DISTANCE;
  return isRival ? chance : 0;
}

/** Rolls once a month which sects will try to expand. */
export function queueChallengeExpansion(land: WarWorld, queue: ChallengeExpansionState): void {
  const month = GameTimeService.totalMonths;
  if (queue.lastEvaluatedMonth >= month) return;
  queue.lastEvaluatedMonth = month;
  const { slotId, setup } = land.save;
  for (const force of listForces()) {
    const chance = getExpansionChance(land, force);
    if (
      chance > 0 &&
      unitRoll(`challenge-expand:${slotId}:${setup?.seed ?? 1}:${force.id}:${month}`) < chance
    )
      queue.pendingByForceId[force.id] ??= month;
  }
}

function canChallengeExpand(land: WarWorld, force: ForceDefinition): boolean {
  return (
    ForceRelationService.isNearbyCacheReady() &&
    getExpansionChance(land, force) > 0 &&
    hasRoomForWar() &&
    canStartWar(land, force)
  );
}

/** What keeps a sect from expanding to a cell. */
const OBSTACLES_TO_EXPANSION: Readonly<Record<AttackObstacle, boolean>> = {
  changedHands: true,
  cutOff: true,
  otherWar: true,
  playerConquest: true,
  neutral: true,
  attackerFallen: true,
  defenderFallen: true,
  truce: true,
  unwilling: true,
  sheltered: true,
  playerCampaign: true,
  // War is declared on the player only after the sect has proved weak enough.
  peace: false,
  // Rules of relaxed mode.
  protectedSeat: false,
  outOfSight: false,
  levelApart: false,
};

const canExpandTo = (attack: Attack) => findAttackObstacle(attack, OBSTACLES_TO_EXPANSION) === null;

/** Cells that are close to the player, and that bring the force closer, weigh most. */
function getTargetWeight({ sourceCell, targetCell }: WarBorderTarget): number {
  const from = ForceRelationService.getPlayerBorderDistance(sourceCell.id);
  const to = ForceRelationService.getPlayerBorderDistance(targetCell.id);
  if (to === from) return DIRECTION_WEIGHTS.along / (1 + to);
  return (to < from ? DIRECTION_WEIGHTS.toward : DIRECTION_WEIGHTS.away) / (1 + to);
}

/** A weighted sample of the border: each cell draws an exponential key, and the lowest keys win. */
function* chooseTargets(land: WarWorld, forceId: string, queueMonth: number): Steps<WarBorderTarget[]> {
  const seen = new Set<WorldCell>();
  const ranked: { target: WarBorderTarget; priority: number }[] = [];
  for (const sourceCell of land.listOwnedCells(forceId)) {
    yield;
    if (sourceCell.owner !== forceId) continue;
    for (const targetCell of land.listForeignNeighbors(sourceCell)) {
      const target = { sourceCell, targetCell };
      if (seen.has(targetCell)) continue;
      seen.add(targetCell);
      if (!canExpandTo(describeAttack(land, forceId, target))) continue;
      const roll = unitRoll(`challenge-target:${land.save.slotId}:${forceId}:${queueMonth}:${targetCell.id}`);
      ranked.push({ target, priority: -Math.log(Math.max(MIN_TARGET_ROLL, roll)) / getTargetWeight(target) });
    }
  }
  return ranked
    .sort((a, b) => a.priority - b.priority)
    .slice(0, MAX_BORDER_TARGETS_TO_EVALUATE)
    .map(({ target }) => target);
}

/**
 * With everybody who belongs to a force, wherever they are. Null when the cell is undefended, and undefined when nothing
 * is known of who holds it.
 */
function* createAllDefendersSteps(
  { world, cells }: WarWorld,
  cell: WorldCell,
): Steps<WarSide | null | undefined> {
  if (isOwnCell(cell)) return yield* createPlayerSideSteps(cell.id);
  if (!isUnincorporatedLandOwner(cell.owner))
    return world.forceRosters?.[cell.owner] && (yield* createSideSteps(listForceMembers(cell.owner)));
  yield* WorldNpcGenerator.getOrCreateLocalControllerSteps(cells, cell);
  return world.localControllers[cell.id] && (yield* createSideSteps(listControllerMembers(cell.id)));
}

function isWorthwhile({ targetCell, attackers, defenders, defenderPower }: WarPlan): boolean {
  if (!isOwnCell(targetCell)) return attackers.power > defenderPower;
  return defenders !== null && isAttackSensible(attackers, defenders, defenderPower, PLAYER_ATTACK_RATIO);
}

/** One attempt of a queued sect. It ends in a declaration of war on the player, in a war or in nothing. */
export function* expandChallengeForce(land: WarWorld, forceId: string, queueMonth: number): Steps<void> {
  const attacker = getForceDefinition(forceId);
  if (!attacker || !canChallengeExpand(land, attacker)) return;
  const targets = yield* chooseTargets(land, forceId, queueMonth);
  const attackers = targets.length > 0 && (yield* createSideSteps(listUndeployedMembers(forceId)));
  if (!attackers) return;

  for (const target of targets) {
    yield;
    const cell = target.targetCell;
    const attack = describeAttack(land, forceId, target);
    // Months may pass and the player may act between two steps.
    const isStillOpen = () => canChallengeExpand(land, attacker) && canExpandTo(attack);
    const defenders = isStillOpen() ? yield* createAllDefendersSteps(land, cell) : undefined;
    if (defenders === undefined) continue;
    const defenderPower = (defenders?.power ?? 0) * getDefenderMultiplier(land, cell, forceId);
    const plan = { ...target, attacker, attackers, defenders, defenderPower };
    if (!isStillOpen() || !isWorthwhile(plan)) continue;
    if (isOwnCell(cell) && !ForceDiplomacyService.isAtWar(forceId)) {
      tryDeclareWarOnPlayer(forceId);
    } else {
      launchWar(land, plan);
      publishWarChange();
    }
    return;
  }
}
