/*
 * Applies what a decided battle costs both sides: wounds, months of recovery and truce, and wear
 * on the formation at the target cell. The battle brings the sides as they fought, and its result
 * picks the shares of wounded and the outcome for the formation. Choices and durations are rolled
 * from keys that begin with the war's id, so the same battle gives the same aftermath. The
 * restrictions are written into the world's own records.
 */
import { rollBetweenByKey } from '../../../base/random';
import { WorldFixedFormationService } from '../../../expansion/formations/WorldFixedFormationService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { FIELD_WOUND_LOCATION } from '../../../tasks/kinds/garrisons';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { WorldState } from '../../../world/WorldState';
import type { NpcWarRecord } from '../../NpcWarRecord';
import type { WarSide } from '../sides';
import { getUnorderedPairKey, restrictFor } from '../truces';
import { type MonthRange, selectInjuredIds, TRUCE_MONTHS } from '../WarRules';
import { getDefenderPartyId } from '../warRecords';

export interface Battle {
  readonly war: NpcWarRecord;
  readonly attackers: WarSide;
  readonly defenders: WarSide;
  readonly hasAttackerWon: boolean;
}

/**
 * The loser's share is the larger one in both cases. With 50 members on each side and a winning
 * attacker, 1.25 rounds up to 2 wounded attackers, and 50 × 0.12 gives 6 wounded defenders.
 */
const INJURED_SHARES = {
  attackerWon: { attacker: 0.025, defender: 0.12 },
  attackerLost: { attacker: 0.1, defender: 0.035 },
} as const;
const INJURY_MONTHS: MonthRange = [3, 12];
const RECOVERY_MONTHS: MonthRange = [24, 36];

/** A member of the garrison stays with it on the field. Nobody else who fights is on a commission. */
function markPlayerMemberInjured(memberId: string, months: number): void {
  const member = DiscipleRepository.getById(memberId);
  if (!member || member.status === 'fallen') return;
  // Kept aside and put back after the injury is applied, so that the wound can't take a member off
  // the garrison. Without a task the member is placed at the sect to heal.
  const garrisonId = member.currentTask;
  WorldNpcGenerator.applyExistingInjuryState(member, months);
  member.currentTask = garrisonId;
  member.location = garrisonId ? FIELD_WOUND_LOCATION : '宗门驻地·疗伤';
}

/**
 * The wound is recorded where the defender belongs: with the player's disciples, in a force's
 * roster, or with the local controllers of a cell that no force holds.
 */
function injureDefender(war: NpcWarRecord, memberId: string, months: number): void {
  if (war.targetKind === 'player') markPlayerMemberInjured(memberId, months);
  else if (war.defenderForceId)
    WorldNpcGenerator.markForceMemberInjured(war.defenderForceId, memberId, months);
  else WorldNpcGenerator.markLocalControllerMemberInjured(war.localControllerCellId ?? '', memberId, months);
}

function applyInjuries({ war, attackers, defenders, hasAttackerWon }: Battle): void {
  const shares = hasAttackerWon ? INJURED_SHARES.attackerWon : INJURED_SHARES.attackerLost;
  // The role is part of the salt, so the two sides are drawn separately. Months are rolled by
  // place in the selection, which gives each wounded member a term of their own.
  const listInjuries = (role: keyof typeof shares, { memberIds }: WarSide) =>
    selectInjuredIds(memberIds, shares[role], `${war.id}:${role}`).map((id, index) => ({
      id,
      months: rollBetweenByKey(`${war.id}:${role}-heal:${index}`, INJURY_MONTHS),
    }));
  for (const { id, months } of listInjuries('attacker', attackers))
    WorldNpcGenerator.markForceMemberInjured(war.attackerForceId, id, months);
  for (const { id, months } of listInjuries('defender', defenders)) injureDefender(war, id, months);
  // One notice after all the wounds, and only if the player's own members were among the
  // defenders.
  if (war.targetKind === 'player') DiscipleRepository.notifyRuntimeChanged();
}

function applyPostWarRestrictions(world: WorldState, war: NpcWarRecord): void {
  for (const forceId of [war.attackerForceId, war.defenderForceId]) {
    if (!forceId) continue;
    // The force's id is in the key, so attacker and defender recover for separately rolled terms.
    const months = rollBetweenByKey(`${war.id}:recovery:${forceId}`, RECOVERY_MONTHS);
    restrictFor(world.npcWarRecoveryUntilMonthByForceId, forceId, months);
  }
  const defenderId = getDefenderPartyId(war);
  // Without a defending party there is nobody to have a truce with, but the attacker's recovery
  // has already been set.
  if (!defenderId) return;
  // The key ignores the order of the two, so the truce holds whichever of them would attack next.
  const pairKey = getUnorderedPairKey(war.attackerForceId, defenderId);
  const months = rollBetweenByKey(`${war.id}:truce:${pairKey}`, TRUCE_MONTHS);
  restrictFor(world.npcWarTruceUntilMonthByPair, pairKey, months);
}

/** Formations count wear from the player's side. In a war without the player, the attacker takes that side. */
function applyFormationWear({ war, hasAttackerWon }: Battle): void {
  const isInvasion = war.targetKind === 'player';
  // The outcome is that of the side treated as the player's. A won invasion and a lost attack on
  // others both make the two flags equal, which means defeat.
  WorldFixedFormationService.applyBattleWearAfterCombat(war.targetCellId, {
    enemyForceId: isInvasion ? war.attackerForceId : (war.defenderForceId ?? null),
    playerPower: isInvasion ? war.defenderPower : war.attackerPower,
    enemyPower: isInvasion ? war.attackerPower : war.defenderPower,
    outcome: isInvasion === hasAttackerWon ? 'defeat' : 'victory',
  });
}

/** What every battle leaves behind, whoever won it. */
export function applyAftermath(world: WorldState, battle: Battle): void {
  applyInjuries(battle);
  applyPostWarRestrictions(world, battle.war);
  applyFormationWear(battle);
}
