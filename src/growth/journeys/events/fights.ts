/*
 * Runs a journey's fight in small pieces until the traveller turns home. `beginFight` stores the
 * fight in the journey and marks the enemies; each `advanceFight` then plays a few turns, carries
 * health and defeats over to the records and saves the engine's state. When the fight is decided,
 * or the member has reason to leave, it is reported, released and followed by the way home. The
 * saved `combat` object is what counts, while the engine is only a cache that can be rebuilt from
 * it. Enemies stay marked with the journey's id until they are released or an injury clears the
 * mark.
 */
import type { CombatDefeatEvent } from '../../../combat/Battle';
import type { CombatantStatus } from '../../../combat/Combatant';
import { type CombatEnemyGroup, IndividualCombatEngine } from '../../../combat/IndividualCombatEngine';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { setDiscipleCurrentHp } from '../../../members/DiscipleTypes';
import { isFallen, isInjuredAt } from '../../../members/membership';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { TrainingCombatState, TrainingJourney, TrainingReturnReason } from '../TrainingJourney';
import { TrainingRepository } from '../TrainingRepository';
import type { Traveller } from '../travel/JourneyLand';
import { getPosition, returnHome, stopAt } from '../travel/legs';
import { publishEncounter } from './publishEncounter';

const ACTOR_STEPS_PER_CHUNK = 4;
const RETREAT_HEALTH_RATIO = 0.55;
const LONGEST_FIGHT_DAYS = 30;

interface Fight extends Traveller {
  readonly combat: TrainingCombatState;
  readonly engine: IndividualCombatEngine;
  readonly enemies: readonly DiscipleRecord[];
}

/** A loaded fight has no engine yet; it is rebuilt from the saved `runtime`. */
const engines = new WeakMap<TrainingCombatState, IndividualCombatEngine>();

/** The opponent from a force is a group of one, which exists only for the fight. */
function findGroup({ groupId, forceId, memberId }: TrainingCombatState): CombatEnemyGroup | null {
  if (!forceId) return WorldNpcGenerator.getExistingGroup(groupId);
  const entry = ForceKnowledgeService.getForceMembers(forceId).find(
    ({ disciple }) => disciple.id === memberId,
  );
  // The opponent is looked up afresh each time. If the force no longer lists them there is no
  // group, and the fight can't go on.
  return entry ? { id: groupId, sourceForceId: forceId, members: [entry] } : null;
}

function findFight(traveller: Traveller): Fight | null {
  const { journey, member } = traveller;
  const { combat } = journey;
  const group = combat && findGroup(combat);
  if (!combat || !group) return null;
  // The key is the `combat` object itself, so it must be changed in place. A copy put in its stead
  // would get a new engine built from the last saved runtime.
  let engine = engines.get(combat);
  if (!engine) {
    const task = {
      id: journey.id,
      startMonth: journey.startedAtMonth,
      outboundMonths: 0,
      locationId: journey.cellId,
    };
    // A rebuilt engine gets only enemies who still carry this journey's mark. That leaves out
    // those who were unfit at the start and those whose task an injury has cleared, though
    // `enemies` below still lists the whole group.
    const members = group.members.filter(({ disciple }) => disciple.currentTask === journey.id);
    engine = new IndividualCombatEngine(task, [member], { ...group, members }, combat.runtime);
    engines.set(combat, engine);
  }
  return { ...traveller, combat, engine, enemies: group.members.map(({ disciple }) => disciple) };
}

function describeOpponent({ combat, enemies }: Fight): string {
  // A fight with a force has a group of one, so the first enemy is the opponent.
  return `${getForceDefinition(combat.forceId)?.name ?? '对方宗门'}的${enemies[0].name}`;
}

const getOpponentIds = ({ combat }: Fight) => ({ personId: combat.memberId, forceId: combat.forceId });

/** The enemies carry the journey's id as their task, which keeps commissions and other journeys from using them. */
export function beginFight(
  journey: TrainingJourney,
  cell: WorldCell,
  enemies: readonly DiscipleRecord[],
  combat: Omit<TrainingCombatState, 'elapsedDays'>,
): void {
  const month = GameTimeService.totalMonths;
  // The position is worked out from the leg as it was, before `stopAt` changes the journey.
  stopAt(journey, getPosition(journey, month), 'fighting');
  journey.cellId = cell.id;
  journey.currentActivity = combat.forceId ? '宗门冲突' : '遇敌应战';
  journey.combat = { ...combat, elapsedDays: 0 };
  // Makes the journey due at once, in the month in which the fight begins.
  journey.nextActionMonth = month;
  for (const enemy of enemies) enemy.currentTask = journey.id;
}

export function releaseCombat(journey: TrainingJourney): void {
  const { combat } = journey;
  if (!combat) return;
  // If the group can't be found there is nobody to release, but the fight is still deleted from
  // the journey below.
  for (const { disciple } of findGroup(combat)?.members ?? []) {
    // An injury has already cleared the task of a beaten opponent.
    if ((disciple.currentTask ?? journey.id) !== journey.id) continue;
    disciple.currentTask = null;
    // A missing task counts as this journey's own, so a beaten opponent from a force is also put
    // back in place. Wild enemies have no previous location and keep the current one.
    disciple.location = combat.previousLocation ?? disciple.location;
  }
  // Comes last, since the group is found through it. A second call then finds no fight and does
  // nothing.
  delete journey.combat;
}

function applyMemberDefeat(fight: Fight, { fallen, recoveryMonths }: CombatDefeatEvent): void {
  const { journey, member, combat } = fight;
  if (fallen) {
    const context = combat.forceId ? `历练中与${describeOpponent(fight)}冲突交战` : '历练战斗';
    // Logged before the member is marked as fallen, because that ends the journey.
    TrainingRepository.log(journey, '战斗陨落', `${member.name}在${context}中遭受致命伤势。`);
    // This ends the journey, through the service's listener.
    DiscipleRepository.markFallen(member.id, `${context}陨落`);
    return;
  }
  // An injury lasts at least one month, even if the fight reports 0. With 3 months from month 100
  // the member is injured until 103.
  const months = Math.max(1, recoveryMonths);
  member.injuryStartedAtMonth = GameTimeService.totalMonths;
  member.injuryRecoveryMonths = months;
  member.injuredUntilMonth = GameTimeService.totalMonths + months;
  TrainingRepository.log(journey, '战斗重伤', `${member.name}重伤退场，预计需${months}个月恢复。`);
}

function applyEnemyDefeat(fight: Fight, { combatantId, fallen, recoveryMonths }: CombatDefeatEvent): void {
  const enemy = fight.enemies.find(({ id }) => id === combatantId);
  const { forceId } = fight.combat;
  if (!enemy) return;
  if (fallen) {
    enemy.status = 'fallen';
    enemy.fallenAtMonth = GameTimeService.totalMonths;
    enemy.injuredUntilMonth = null;
  } else if (forceId) {
    // Only injuries of a force's opponent get a log entry of their own. Those of wild enemies are
    // just applied to the record.
    WorldNpcGenerator.markForceMemberInjured(forceId, enemy.id, recoveryMonths);
    TrainingRepository.log(
      fight.journey,
      '对方重伤',
      `${describeOpponent(fight)}重伤退场。`,
      getOpponentIds(fight),
    );
  } else {
    WorldNpcGenerator.applyExistingInjuryState(enemy, recoveryMonths);
  }
}

function storeHealth(person: DiscipleRecord, status: CombatantStatus | null): void {
  // Without a status the engine has nothing to report on this person, and the stored health stays
  // as it is.
  if (status) setDiscipleCurrentHp(person, status.hp, status.maxHp);
}

function applyCombatDefeats(fight: Fight): void {
  const { member, engine, enemies } = fight;
  // Health is stored first, so that whatever a defeat then does to a record isn't overwritten by
  // the engine's figures.
  storeHealth(member, engine.getPlayerCombatantStatus(member.id));
  for (const enemy of enemies) storeHealth(enemy, engine.getEnemyCombatantStatus(enemy.id));
  for (const defeat of engine.drainDefeats()) {
    if (defeat.side === 'player') applyMemberDefeat(fight, defeat);
    else applyEnemyDefeat(fight, defeat);
  }
}

/** Ends the fight, as a retreat unless it is decided already, and returns the reason that it gives for going home. */
function concludeFight(fight: Fight): TrainingReturnReason {
  const { journey, member, combat, engine, enemies } = fight;
  const isVictory = engine.createRecallResult().outcome === 'victory';
  const text = `${isVictory ? '击退敌人' : '结束交战并撤离'}；实际丹药、符箓消耗与伤亡已记录。`;
  if (combat.forceId) {
    publishEncounter(fight, '冲突结束', text, getOpponentIds(fight));
  } else {
    // Asks for the whole group, including those who were unfit to fight. One survivor is enough to
    // keep it from counting as defeated, even after a victory.
    if (enemies.every(isFallen))
      WorldNpcGenerator.getExistingGroup(combat.groupId)!.defeatedAtMonth = GameTimeService.totalMonths;
    TrainingRepository.log(journey, '战斗结束', text);
  }
  releaseCombat(journey);
  // A victory comes before an injury: a member who is hurt but wins goes home with the reason
  // `combat_victory`.
  if (isVictory) return 'combat_victory';
  return isInjuredAt(member, GameTimeService.totalMonths) ? 'injured' : 'combat_retreat';
}

function findReasonToLeave({ member, combat, engine }: Fight): TrainingReturnReason | null {
  const status = engine.getPlayerCombatantStatus(member.id);
  // With a maximum of 400, the member leaves below 220. Low health is named even when the fight
  // has also reached its 30 days.
  if (status && status.hp < RETREAT_HEALTH_RATIO * status.maxHp) return 'low_health';
  return combat.elapsedDays >= LONGEST_FIGHT_DAYS ? 'long_battle' : null;
}

/** Fights a few turns. The journey stays due until the fight is over, and then it turns home. */
export function advanceFight(traveller: Traveller): void {
  const { journey } = traveller;
  const fight = findFight(traveller);
  if (!fight) {
    releaseCombat(journey);
    returnHome(traveller, 'battle_unclear');
    return;
  }
  const { combat, engine } = fight;
  const { snapshot, dayCompleted } = engine.advanceDayChunk(ACTOR_STEPS_PER_CHUNK);
  applyCombatDefeats(fight);
  // If the member fell in this chunk, the journey is already over. Going on would save a fight and
  // plan a way home for someone who has left the active list.
  if (!TrainingRepository.isActive(journey)) return;
  // Saved before the day is counted up, so the state is stored with the day on which these turns
  // were played.
  combat.runtime = engine.syncRuntimeState(combat.runtime, combat.elapsedDays);
  if (dayCompleted) combat.elapsedDays++;

  // A decided fight needs no reason to leave, and its outcome gives the reason for the way home.
  const reasonToLeave = snapshot.finished ? null : findReasonToLeave(fight);
  if (!snapshot.finished && !reasonToLeave) return;
  const reason = concludeFight(fight);
  // The reason for breaking off wins over the one from the conclusion, so a retreat at low health
  // is recorded as `low_health` and not as `combat_retreat`.
  returnHome(traveller, reasonToLeave ?? reason);
}

/** Ends a running fight as a retreat. Every chunk has applied its defeats, so nobody can fall here. */
export function breakOffFight(traveller: Traveller): void {
  // Doesn't turn the traveller home, which is left to the caller. If the fight can't be found, it
  // is still removed from the journey, without a report.
  const fight = findFight(traveller);
  if (fight) concludeFight(fight);
  else releaseCombat(traveller.journey);
}
