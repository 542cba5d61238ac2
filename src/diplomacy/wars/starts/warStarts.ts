import { fnv1a32, pickByKey } from '../../../base/random';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Steps } from '../../../core/time/steps';
import { isOwnCell } from '../../../world/cells/cellLookup';
import type { WorldCell } from '../../../world/cells/WorldCell';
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
  canOpenWarOnForce,
  canStartWar,
  getDefenderMultiplier,
  getRequiredAttackRatio,
  isContested,
  isPlayerOpenToAttack,
  PLAYER_ATTACK_RATIO,
  type WarBorderTarget,
} from '../targets';
import { isAttackSensible, MAX_BORDER_TARGETS_TO_EVALUATE, unitRoll } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { hasRoomForWar } from '../warRecords';
import { isInclinedToDeclareWar, tryDeclareWarOnPlayer } from './declarations';
import { launchWar } from './launchWar';

const WARFARE_START_MONTH = 180;
const MONTHLY_WAR_ATTEMPT_CHANCE = 0.15;

function isNearSectLevel({ sectLevel }: WarWorld, { level }: ForceDefinition): boolean {
  return Math.abs(level - sectLevel) <= 1;
}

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
  if (!land.hasTrainingContact(forceId) || !isPlayerOpenToAttack(land, forceId)) return false;
  if (!isInclinedToDeclareWar(forceId)) return false;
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

function canAttack(land: WarWorld, attackerId: string, cell: WorldCell): boolean {
  if (isContested(cell)) return false;
  if (isOwnCell(cell))
    return cell.id !== land.playerHeadquartersCellId && isPlayerOpenToAttack(land, attackerId);
  const defender = getForceDefinition(cell.owner);
  return (
    !defender || (isNearSectLevel(land, defender) && canOpenWarOnForce(land, attackerId, defender, cell))
  );
}

function* createDefenderSideSteps({ cells }: WarWorld, cell: WorldCell): Steps<WarSide | null> {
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
    if (!canAttack(land, attacker.id, cell)) continue;
    const defenders = yield* createDefenderSideSteps(land, cell);
    // The player may have made peace or sent a team to the cell between two steps.
    if (!defenders || !canAttack(land, attacker.id, cell)) continue;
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
