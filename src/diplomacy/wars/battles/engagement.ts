import { GameTimeService } from '../../../core/time/GameTimeService';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { endWar, withdrawInvasions } from '../marches';
import {
  createPlayerSide,
  createSide,
  listArmyMembers,
  listDefendingParty,
  restrictTo,
  type WarSide,
} from '../sides';
import {
  type AttackObstacle,
  findAttack,
  findAttackObstacle,
  getDefenderMultiplier,
  getRequiredAttackRatio,
} from '../targets';
import { getWinChance, isAttackSensible, unitRoll } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { type NpcWarChange, publishPlayerThreat } from '../warNotices';
import { applyAftermath } from './aftermath';
import { recordOutcome, takeTarget } from './captures';
import { isAimedAtPlayerHeadquarters, isHeldByGuardArray } from './sieges';

interface Engagement {
  readonly cell: WorldCell;
  readonly attackers: WarSide;
  readonly defenders: WarSide;
}

/** The sect can send and recall members while the army marches, so whoever can defend the cell by now does. */
function createDefenderSide(war: NpcWarRecord): WarSide | null {
  return war.targetKind === 'player'
    ? createPlayerSide(war.targetCellId)
    : createSide(restrictTo(listDefendingParty(war), war.defenderMemberIds));
}

/** What makes an army turn back when it arrives. */
const OBSTACLES_AT_ARRIVAL: Readonly<Record<AttackObstacle, boolean>> = {
  playerConquest: true,
  changedHands: true,
  neutral: true,
  cutOff: true,
  attackerFallen: true,
  outOfSight: true,
  peace: true,
  truce: true,
  sheltered: true,
  // The war goes on although the player, too, is taking the defender's land or has its headquarters.
  defenderFallen: false,
  playerCampaign: false,
  // Named when the battle is due.
  protectedSeat: false,
  // Settled when the war began.
  otherWar: false,
  unwilling: false,
  levelApart: false,
};

const TARGET_CHANGED = '目标地块归属或战局已经变化，原定战争中止';

/** What calls off a battle that is due, and the reports of it. */
const CANCELLATIONS: Readonly<Record<AttackObstacle, string | null>> = {
  neutral: '商会、镖局不主动参战，亦不接受非魔教NPC的攻伐，军团撤回',
  protectedSeat: '养老模式总驻地受保护，敌军撤回',
  playerConquest: TARGET_CHANGED,
  changedHands: TARGET_CHANGED,
  peace: '双方已经议和或停战，敌军撤回',
  attackerFallen: TARGET_CHANGED,
  outOfSight: '该区域尚未探明，转入后台势力演变，不再进行逐格战争',
  sheltered: '尚未扫清外围领地与据点，无法直接进攻宗门总部',
  // An army that fights no longer needs the land behind it.
  cutOff: null,
  // Other forces make a truce only after their battle.
  truce: null,
  defenderFallen: null,
  playerCampaign: null,
  otherWar: null,
  unwilling: null,
  levelApart: null,
};

/** Records the sides as they stand and returns true if the army engages. */
export function revalidateAtArrival(land: WarWorld, war: NpcWarRecord): boolean {
  const attack = findAttack(land, war);
  if (!attack || findAttackObstacle(attack, OBSTACLES_AT_ARRIVAL)) return false;
  const cell = attack.targetCell;
  const attackers = createSide(listArmyMembers(war));
  const defenders = attackers && createDefenderSide(war);
  if (!attackers || !defenders) return false;
  const defenderPower = defenders.power * getDefenderMultiplier(land, cell, war.attackerForceId);
  if (!isAttackSensible(attackers, defenders, defenderPower, getRequiredAttackRatio(cell))) return false;
  war.attackerMemberIds = attackers.memberIds;
  war.defenderMemberIds = defenders.memberIds;
  war.attackerLeaderId = attackers.leaderId;
  war.defenderLeaderId = defenders.leaderId;
  war.attackerPower = attackers.power;
  war.defenderPower = defenderPower;
  return true;
}

/** The engagement, or the text that says why the battle is called off. */
function prepareBattle(land: WarWorld, war: NpcWarRecord): Engagement | string {
  const attack = findAttack(land, war);
  const obstacle = attack && findAttackObstacle(attack, CANCELLATIONS);
  // The only obstacle that counts more than a missing army.
  if (obstacle === 'neutral') return CANCELLATIONS.neutral!;
  const attackers = createSide(listArmyMembers(war));
  const defenders = createDefenderSide(war);
  if (!attackers || !defenders) return '参战人员已无法继续作战，战争中止';
  if (!attack) return '';
  return obstacle ? CANCELLATIONS[obstacle]! : { cell: attack.targetCell, attackers, defenders };
}

/** The sect keeps its headquarters and pays tribute from now on. */
function subjugatePlayer(war: NpcWarRecord): void {
  const { attackerForceId } = war;
  if (!ForceDiplomacyService.establishPlayerVassalage(attackerForceId)) {
    war.captured = false;
    endWar(war, 'resolved', '对方势力状态已变，未能确立附庸关系');
    return;
  }
  const attackerName = getForceDefinition(attackerForceId)?.name ?? '敌宗';
  endWar(war, 'resolved', `总驻地失守，本宗成为${attackerName}的附庸，每月上供三成灵石收入`);
  withdrawInvasions(attackerForceId);
  publishPlayerThreat({
    id: `player-threat:subjugation:${war.id}`,
    kind: 'subjugation',
    attackerForceId,
    attackerName,
    occurredAtMonth: GameTimeService.totalMonths,
    warId: war.id,
    targetCellId: war.targetCellId,
    targetCellName: war.targetCellName,
  });
}

/**
 * Decides the battle by one roll, weighted by the sides' powers, unless the guard array has kept the army away from the
 * defenders. Returns whether the attacker has won.
 */
function fightBattle(land: WarWorld, war: NpcWarRecord, { cell, attackers, defenders }: Engagement): boolean {
  war.attackerPower = attackers.power;
  war.defenderPower = defenders.power * getDefenderMultiplier(land, cell, war.attackerForceId);
  const roll = unitRoll(`${war.id}:resolve:${GameTimeService.totalMonths}`);
  const isHeld = isHeldByGuardArray(land, war);
  const hasAttackerWon = !isHeld && roll < getWinChance(war.attackerPower, Math.max(1, war.defenderPower));
  const engaged = isHeld ? { ...defenders, memberIds: [] } : defenders;
  applyAftermath(land.world, { war, attackers, defenders: engaged, hasAttackerWon });
  recordOutcome(war, hasAttackerWon);
  return hasAttackerWon;
}

/** Fights the battle that is due and ends the war. Captures are added to `change`. */
export function resolveWar(land: WarWorld, war: NpcWarRecord, change: NpcWarChange): void {
  const engagement = prepareBattle(land, war);
  if (typeof engagement === 'string') {
    endWar(war, 'cancelled', engagement);
    return;
  }
  const attackerName = getForceDefinition(war.attackerForceId)?.name ?? '进攻方';
  if (!fightBattle(land, war, engagement)) {
    endWar(war, 'resolved', `${attackerName}进攻受挫，撤离${war.targetCellName}`);
  } else if (isAimedAtPlayerHeadquarters(land, war)) {
    subjugatePlayer(war);
  } else {
    takeTarget(land, war.attackerForceId, engagement.cell, change);
    endWar(war, 'resolved', `${attackerName}攻占${war.targetCellName}`);
  }
}
