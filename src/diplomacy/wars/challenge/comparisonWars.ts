import { rollBetweenByKey } from '../../../base/random';
import type { Steps } from '../../../core/time/steps';
import type { WorldCell } from '../../../world/cells/WorldCell';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { recordOutcome, takeTarget } from '../battles/captures';
import { endWar } from '../marches';
import { createSideSteps, listArmyMembers, listDefendingParty } from '../sides';
import { type AttackObstacle, findAttack, findAttackObstacle, getDefenderMultiplier } from '../targets';
import { getUnorderedPairKey, restrictFor } from '../truces';
import { TRUCE_MONTHS } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { createWarChange, publishWarChange } from '../warNotices';

/** What makes an army turn back from a comparison. */
const OBSTACLES_TO_COMPARISON: Readonly<Record<AttackObstacle, boolean>> = {
  playerConquest: true,
  changedHands: true,
  neutral: true,
  cutOff: true,
  attackerFallen: true,
  defenderFallen: true,
  truce: true,
  sheltered: true,
  playerCampaign: true,
  // Settled when the war began.
  otherWar: false,
  unwilling: false,
  // An attack on the player is never a mere comparison.
  peace: false,
  // Rules of relaxed mode.
  protectedSeat: false,
  outOfSight: false,
  levelApart: false,
};

/** The cell of a comparison war, as long as the army may still take it. */
export function findComparisonTarget(land: WarWorld, war: NpcWarRecord): WorldCell | null {
  const attack = findAttack(land, war);
  return attack && !findAttackObstacle(attack, OBSTACLES_TO_COMPARISON) ? attack.targetCell : null;
}

export function recallArmy(war: NpcWarRecord, summary: string): void {
  if (war.status !== 'fighting') return;
  endWar(war, 'cancelled', summary);
  publishWarChange();
}

/** The stronger side wins, without a roll or injuries. The player may act between two steps. */
export function* settleComparisonWar(land: WarWorld, war: NpcWarRecord): Steps<void> {
  if (!findComparisonTarget(land, war)) return recallArmy(war, '目标局势已经变化，军团回宗');
  const attackers = yield* createSideSteps(listArmyMembers(war));
  const defenders = yield* createSideSteps(listDefendingParty(war));
  if (war.status !== 'fighting') return;
  const cell = findComparisonTarget(land, war);
  if (!attackers || !cell) return recallArmy(war, '人员或目标局势变化，军团回宗');

  const { attackerForceId, defenderForceId } = war;
  war.attackerPower = attackers.power;
  war.defenderPower = (defenders?.power ?? 0) * getDefenderMultiplier(land, cell, attackerForceId);
  war.attackerMemberIds = attackers.memberIds;
  war.defenderMemberIds = defenders?.memberIds ?? [];
  war.attackerLeaderId = attackers.leaderId;
  war.defenderLeaderId = defenders?.leaderId ?? '';
  recordOutcome(war, war.attackerPower > war.defenderPower);

  const change = createWarChange();
  if (war.captured) takeTarget(land, attackerForceId, cell, change);
  if (defenderForceId) {
    const months = rollBetweenByKey(`${war.id}:comparison-truce`, TRUCE_MONTHS);
    restrictFor(
      land.world.npcWarTruceUntilMonthByPair,
      getUnorderedPairKey(attackerForceId, defenderForceId),
      months,
    );
  }
  endWar(
    war,
    'resolved',
    war.captured ? `已攻占${war.targetCellName}，军团回宗` : '守方实力更强或相当，军团回宗',
  );
  // These wars are also fought in the fog.
  publishWarChange({ ...change, changedCellIds: change.changedCellIds.filter(id => land.isRevealed(id)) });
}
