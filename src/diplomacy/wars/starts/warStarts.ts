import { fnv1a32, pickByKey } from '../../../base/random';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Steps } from '../../../core/time/steps';
import { isOwnCell } from '../../../world/cells/cellLookup';
import { PLAYER_OWNER, type WorldCell } from '../../../world/cells/WorldCell';
import { type ForceDefinition, getForceDefinition, listForces } from '../../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import {
  createPlayerSideSteps,
  createSideSteps,
  isAvailable,
  listForceMembers,
  listUndeployedMembers,
  type WarSide,
} from '../sides';
import {
  type AttackObstacle,
  canStartWar,
  describeAttack,
  findAttackObstacle,
  getDefenderMultiplier,
  getRequiredAttackRatio,
  isNearSectLevel,
  PLAYER_ATTACK_RATIO,
  type WarBorderTarget,
} from '../targets';
import { isPairUnderTruce } from '../truces';
import { isAttackSensible, MAX_BORDER_TARGETS_TO_EVALUATE, unitRoll } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { hasRoomForWar, isInvolved } from '../warRecords';
import { isInclinedToDeclareWar, tryDeclareWarOnPlayer } from './declarations';
import { launchWar } from './launchWar';

const WARFARE_START_MONTH = 180;
const MONTHLY_WAR_ATTEMPT_CHANCE = 0.15;

/** What keeps a sect from starting a war for a cell. */
const OBSTACLES_AT_START: Readonly<Record<AttackObstacle, boolean>> = {
  changedHands: true,
  cutOff: true,
  playerConquest: true,
  otherWar: true,
  protectedSeat: true,
  outOfSight: true,
  levelApart: true,
  neutral: true,
  attackerFallen: true,
  defenderFallen: true,
  truce: true,
  unwilling: true,
  sheltered: true,
  // War is declared on the player only after the sect has proved weak enough.
  peace: false,
  // Only challenge mode keeps other forces away from one that the player is attacking.
  playerCampaign: false,
};

function pickAttacker(land: WarWorld): ForceDefinition | undefined {
  const candidates = listForces().filter(
    force =>
      isNearSectLevel(land, force) &&
      canStartWar(land, force) &&
      (land.hasRevealedTerritory(force.id) || land.hasTrainingContact(force.id)) &&
      listForceMembers(force.id).some(member => isAvailable(member)),
  );
  return pickByKey(`npc-war-attacker:${GameTimeService.totalMonths}:${land.save.slotId}`, candidates);
}

/** A force that has met the sect's travellers sizes up the whole sect before it looks at any cell. */
function* tryDeclarationAfterContact(land: WarWorld, forceId: string, attackers: WarSide): Steps<boolean> {
  if (!land.hasTrainingContact(forceId) || !isInclinedToDeclareWar(forceId)) return false;
  if (isInvolved(PLAYER_OWNER) || isPairUnderTruce(land.world, forceId, PLAYER_OWNER)) return false;
  const sect = yield* createPlayerSideSteps(land.playerHeadquartersCellId);
  return (
    sect !== null &&
    isAttackSensible(attackers, sect, sect.power, PLAYER_ATTACK_RATIO) &&
    tryDeclareWarOnPlayer(forceId)
  );
}

/** Wars are fought only where the player can watch, except that a force which knows the sect may come out of the fog. */
function collectBorderTargets(land: WarWorld, forceId: string): WarBorderTarget[] {
  const knowsSect = land.hasTrainingContact(forceId);
  const targets = new Map<WorldCell, WarBorderTarget>();
  for (const sourceCell of land.listOwnedCells(forceId)) {
    for (const targetCell of land.listForeignNeighbors(sourceCell)) {
      const isInView = land.isRevealed(sourceCell.id) && land.isRevealed(targetCell.id);
      const qualifies = isInView || (knowsSect && isOwnCell(targetCell));
      if (qualifies && !targets.has(targetCell)) targets.set(targetCell, { sourceCell, targetCell });
    }
  }
  return [...targets.values()];
}

/** Without those whom a force has sent against one of the player's conquests. */
function* createHomeDefendersSteps({ cells }: WarWorld, cell: WorldCell): Steps<WarSide | null> {
  if (isOwnCell(cell)) return yield* createPlayerSideSteps(cell.id);
  if (getForceDefinition(cell.owner)) return yield* createSideSteps(listUndeployedMembers(cell.owner));
  const controller = yield* WorldNpcGenerator.getOrCreateLocalControllerSteps(cells, cell);
  return yield* createSideSteps(controller?.members.map(({ disciple }) => disciple) ?? []);
}

function* tryAttack(land: WarWorld, attacker: ForceDefinition): Steps<boolean> {
  const attackers = yield* createSideSteps(listUndeployedMembers(attacker.id));
  if (!attackers || (yield* tryDeclarationAfterContact(land, attacker.id, attackers))) return false;
  const targets = collectBorderTargets(land, attacker.id);
  const first = fnv1a32(`npc-war-target:${attacker.id}:${GameTimeService.totalMonths}`);
  for (let tried = 0; tried < Math.min(targets.length, MAX_BORDER_TARGETS_TO_EVALUATE); tried++) {
    const target = targets[(first + tried) % targets.length];
    const cell = target.targetCell;
    const attack = describeAttack(land, attacker.id, target);
    const isOpen = () => findAttackObstacle(attack, OBSTACLES_AT_START) === null;
    const defenders = isOpen() ? yield* createHomeDefendersSteps(land, cell) : null;
    // The player may have made peace or sent a team to the cell between two steps.
    if (!defenders || !isOpen()) continue;
    const defenderPower = defenders.power * getDefenderMultiplier(land, cell, attacker.id);
    if (!isAttackSensible(attackers, defenders, defenderPower, getRequiredAttackRatio(cell))) continue;
    if (!isOwnCell(cell) || ForceDiplomacyService.isAtWar(attacker.id)) {
      launchWar(land, { ...target, attacker, attackers, defenders, defenderPower });
      return true;
    }
    tryDeclareWarOnPlayer(attacker.id);
  }
  return false;
}

/** The monthly attempt of relaxed mode: one sect near the player's level looks along its border. */
export function* tryStartOneWar(land: WarWorld): Steps<boolean> {
  const month = GameTimeService.totalMonths;
  if (month < WARFARE_START_MONTH || !hasRoomForWar()) return false;
  if (unitRoll(`npc-war-month:${month}:${land.save.slotId}`) > MONTHLY_WAR_ATTEMPT_CHANCE) return false;
  const attacker = pickAttacker(land);
  return attacker !== undefined && (yield* tryAttack(land, attacker));
}
