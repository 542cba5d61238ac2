/*
 * Turns a decided attack into a stored war. The record is first drawn up with the short dates of
 * relaxed mode, then changed in place if the game is in challenge mode, and after that entered in
 * the world under its id. The loss of favour and the notice to the player are both worked out from
 * that record, so they come last.
 */
import { rollBetweenByKey } from '../../../base/random';
import { toWholeNumber } from '../../../base/rounding';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceRelationService } from '../../ForceRelationService';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { getArmyHomeCellId } from '../marches';
import { findArmyLeader, type WarSide } from '../sides';
import { getTargetKind, type WarBorderTarget } from '../targets';
import type { MonthRange } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { publishPlayerThreat } from '../warNotices';
import { getDefenderPartyId } from '../warRecords';

/** An attack that a force has decided on. */
export interface WarPlan extends WarBorderTarget {
  readonly attacker: ForceDefinition;
  readonly attackers: WarSide;
  /** Null when a challenge-mode army finds the cell undefended. */
  readonly defenders: WarSide | null;
  /** With the cell's multiplier. */
  readonly defenderPower: number;
}

/**
 * Taken off the favour between attacker and defender, and skipped when the war has no defending
 * party.
 */
const WAR_FAVOR_LOSS = 25;
/** In challenge mode the player is given time to answer an invasion. */
const CHALLENGE_INVASION_MONTHS: MonthRange = [6, 12];

function buildWar({ save, world, cells }: WarWorld, plan: WarPlan): NpcWarRecord {
  const { attackers, defenders, targetCell } = plan;
  const now = GameTimeService.totalMonths;
  const targetKind = getTargetKind(targetCell);
  // The number becomes part of the id, and the counter moves on at once so that the next war gets
  // another key: 7 gives an id ending in 7 and leaves 8 behind.
  const number = toWholeNumber(world.npcWarSequence, 1);
  world.npcWarSequence = number + 1;
  return {
    id: `npc-war:${save.slotId}:${number}`,
    attackerForceId: plan.attacker.id,
    ...(targetKind === 'force' && { defenderForceId: targetCell.owner }),
    ...(targetKind === 'unincorporated' && { localControllerCellId: targetCell.id }),
    targetKind,
    sourceCellId: plan.sourceCell.id,
    targetCellId: targetCell.id,
    targetCellName: cells.getDisplayName(targetCell),
    attackerMemberIds: [...attackers.memberIds],
    defenderMemberIds: [...(defenders?.memberIds ?? [])],
    attackerLeaderId: attackers.leaderId,
    defenderLeaderId: defenders?.leaderId ?? '',
    attackerPower: attackers.power,
    defenderPower: plan.defenderPower,
    startedAtMonth: now,
    arrivalAtMonth: now + 1,
    resolveAtMonth: now + 2,
    status: 'marching',
  };
}

/** The army marches from its headquarters and back. Only the player's cells are fought for in a battle. */
function applyChallengeRules(war: NpcWarRecord): void {
  // Expects the record from buildWar, since the id, the target kind and the starting month must
  // already be set.
  war.returnAfterBattle = true;
  war.armyHomeCellId = getArmyHomeCellId(war);
  // These wars keep the dates from buildWar: one begun in month 200 arrives in 201 and is resolved
  // in 202.
  if (war.targetKind !== 'player') {
    war.powerComparisonOnly = true;
    return;
  }
  // Replaces both dates. With a start in month 200 and a roll of 9, the army arrives in 209 and
  // the battle falls in 210.
  war.arrivalAtMonth = war.startedAtMonth + rollBetweenByKey(`${war.id}:prepare`, CHALLENGE_INVASION_MONTHS);
  war.resolveAtMonth = war.arrivalAtMonth + 1;
}

/**
 * The id contains the war's id, so each invasion has a notice of its own. The leader's name is
 * looked up among the force's present members and stays undefined if the leader isn't found.
 */
function publishInvasionThreat(war: NpcWarRecord, attackerName: string): void {
  publishPlayerThreat({
    id: `player-threat:invasion:${war.id}`,
    kind: 'invasion',
    attackerForceId: war.attackerForceId,
    attackerName,
    occurredAtMonth: war.startedAtMonth,
    warId: war.id,
    targetCellId: war.targetCellId,
    targetCellName: war.targetCellName,
    attackerLeaderId: war.attackerLeaderId,
    attackerLeaderName: findArmyLeader(war, 'attacker')?.name,
    attackerMemberCount: war.attackerMemberIds.length,
    attackerPower: war.attackerPower,
  });
}

/** Stores the war, sours the two parties' relations and warns the player of an invasion. */
export function launchWar(land: WarWorld, plan: WarPlan): NpcWarRecord {
  const war = buildWar(land, plan);
  if (land.isChallenge) applyChallengeRules(war);
  land.world.npcWars[war.id] = war;
  const defenderId = getDefenderPartyId(war);
  if (defenderId) ForceRelationService.changeFavorBetween(war.attackerForceId, defenderId, -WAR_FAVOR_LOSS);
  if (war.targetKind === 'player') publishInvasionThreat(war, plan.attacker.name);
  return war;
}
