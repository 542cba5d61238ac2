import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { fnv1a32 } from '../base/random';
import { NEUTRAL_FORMATION_SIDE } from '../expansion/formations/FixedFormationRules';
import { WorldFixedFormationService } from '../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import type { FinalCombatStats } from '../members/stats/FinalCombatStatsService';
import { type CombatSide, resolveActiveTeamFormation } from '../members/stats/TeamFormationService';
import { Battle, type CombatDefeatEvent } from './Battle';
import { BattleSide } from './BattleSide';
import {
  type BattleConditions,
  type CombatantStatus,
  createCombatant,
  createCombatantStatus,
} from './Combatant';
import { CombatDay } from './CombatDay';
import type { CombatVisibleEvent } from './CombatLog';
import { createCombatResult } from './CombatResult';
import {
  type CombatantRow,
  createRuntimeState,
  type IndividualCombatRuntimeState,
  isRestorable,
  type RestoredSide,
  readCount,
  restoreProgress,
  restoreSide,
  updateCombatantRow,
  updateProgress,
} from './IndividualCombatRuntimeState';
import type { TaskCombatOutcome, TaskCombatResult } from './task/TaskCombatResult';

/** The fields that a battle needs from its commission, journey or match. */
export interface IndividualCombatTask {
  readonly id: string;
  readonly startMonth: number;
  readonly outboundMonths: number;
  /** The cell fought on. */
  readonly locationId: string;
  readonly teamFormationTemplateId?: string | null;
}

export interface CombatEnemyGroup {
  readonly id: string;
  readonly members: readonly { readonly disciple: DiscipleRecord }[];
  readonly sourceForceId?: string | null;
  readonly sourceLocalControllerCellId?: string | null;
}

export interface IndividualCombatOptions {
  /**
   * A contest without formations, log and casualties. Pills and talismans are still taken out of the records that the
   * engine is given: callers pass copies with slot lists of their own.
   */
  readonly evaluationOnly?: boolean;
  /** Precomputed stats by member id, used instead of deriving them. */
  readonly preparedStats?: ReadonlyMap<string, FinalCombatStats>;
}

/** A summary of the battle's current state. */
export interface CombatSnapshot {
  elapsedSeconds: number;
  playerAlive: number;
  enemyAlive: number;
  /** The sides' sizes at the beginning. */
  playerCount: number;
  enemyCount: number;
  playerPower: number;
  enemyPower: number;
  latestEvents: CombatVisibleEvent[];
  finished: boolean;
  outcome?: TaskCombatOutcome;
}

export interface CombatDayChunk {
  snapshot: CombatSnapshot;
  dayCompleted: boolean;
  actorSteps: number;
}

export type CombatWithdrawal = ActionResult<{ currentHp: number }>;

/** Whether the group's people come from the roster of a force or of a local controller, and return to it. */
export function isPersistentRosterCombatGroup(
  group: Pick<CombatEnemyGroup, 'sourceForceId' | 'sourceLocalControllerCellId'>,
): boolean {
  return Boolean(group.sourceForceId || group.sourceLocalControllerCellId);
}

function gatherSide(
  side: CombatSide,
  members: readonly DiscipleRecord[],
  conditions: BattleConditions,
  rows: readonly CombatantRow[] = [],
): RestoredSide {
  const fresh = members.map((member, index) => createCombatant(member, side, index, conditions));
  return restoreSide(fresh, rows, side);
}

/**
 * One battle between a team and an enemy group, fought day by day. All randomness comes from hashes of fixed keys, so
 * the same task, fighters and cell always give the same battle, even if it is run in chunks or saved and reloaded.
 */
export class IndividualCombatEngine {
  readonly seed: number;
  readonly usesWarfareDeathRules: boolean;
  private readonly battle: Battle;
  private readonly day: CombatDay;
  /** The record written last, which can be updated incrementally. */
  private boundRuntimeState: IndividualCombatRuntimeState | null = null;
  private readonly withdrawingPlayerIds = new Set<string>();

  constructor(
    private readonly task: IndividualCombatTask,
    playerMembers: readonly DiscipleRecord[],
    enemyGroup: CombatEnemyGroup,
    savedState?: IndividualCombatRuntimeState | null,
    { evaluationOnly = false, preparedStats }: IndividualCombatOptions = {},
  ) {
    this.seed = fnv1a32(`${task.id}:${task.startMonth}:${enemyGroup.id}:individual-v1`);
    this.usesWarfareDeathRules = isPersistentRosterCombatGroup(enemyGroup);
    const conditions: BattleConditions = {
      seed: this.seed,
      evaluationOnly,
      preparedStats,
      teamFormation: evaluationOnly
        ? null
        : resolveActiveTeamFormation(task.teamFormationTemplateId, playerMembers.length),
      fixedFormationCombat: evaluationOnly
        ? { player: NEUTRAL_FORMATION_SIDE, enemy: NEUTRAL_FORMATION_SIDE }
        : WorldFixedFormationService.createCombatSnapshot(task.locationId, enemyGroup.sourceForceId || null),
    };
    const saved = isRestorable(savedState) ? savedState : null;
    const enemyMembers = enemyGroup.members.map(({ disciple }) => disciple);
    const players = gatherSide('player', playerMembers, conditions, saved?.playerCombatants);
    const enemies = gatherSide('enemy', enemyMembers, conditions, saved?.enemyCombatants);
    const { player: playerFormations, enemy: enemyFormations } = conditions.fixedFormationCombat;
    this.battle = new Battle({
      ...conditions,
      usesWarfareDeathRules: this.usesWarfareDeathRules,
      player: new BattleSide(players.combatants, playerFormations, readCount(saved?.initialPlayerCount)),
      enemy: new BattleSide(enemies.combatants, enemyFormations, readCount(saved?.initialEnemyCount)),
    });
    this.day = new CombatDay(this.battle);
    if (saved) restoreProgress(saved, this.battle, this.day, players, enemies);
    else this.battle.takeOpeningPills();
    this.battle.removeDead();
  }

  getSnapshot(): CombatSnapshot {
    const { finished, outcome, log, setup } = this.battle;
    const { player, enemy } = setup;
    return {
      elapsedSeconds: this.battle.day,
      playerAlive: player.alive,
      enemyAlive: enemy.alive,
      playerCount: player.initialCount,
      enemyCount: enemy.initialCount,
      playerPower: Math.floor(player.power),
      enemyPower: Math.floor(enemy.power),
      latestEvents: log.read(this.day.inProgress),
      finished,
      outcome,
    };
  }

  getPlayerCombatantStatus(memberId: string): CombatantStatus | null {
    return this.getStatus('player', memberId);
  }

  getEnemyCombatantStatus(memberId: string): CombatantStatus | null {
    return this.getStatus('enemy', memberId);
  }

  private getStatus(side: CombatSide, memberId: string): CombatantStatus | null {
    const combatant = this.battle.setup[side].byId.get(memberId);
    return combatant ? createCombatantStatus(combatant) : null;
  }

  /** The average over everybody who began the battle, the downed included. */
  getRemainingHealthRatio(side: CombatSide): number {
    const { combatants } = this.battle.setup[side];
    const sum = combatants.reduce((total, { hp, maxHp }) => total + Math.max(0, hp) / Math.max(1, maxHp), 0);
    return sum / Math.max(1, combatants.length);
  }

  /** The computing cost of one day of this battle, measured in fighters. */
  getSimulationWeight(): number {
    return Math.max(1, this.battle.combatants.length);
  }

  isDayInProgress(): boolean {
    return this.day.inProgress;
  }

  /**
   * Continues the current day or begins one, up to a number of turns or a deadline in milliseconds of `Time.now()`. How
   * a day is split into chunks doesn't affect its outcome.
   */
  advanceDayChunk(maximumActorSteps: number, deadline = Number.POSITIVE_INFINITY): CombatDayChunk {
    const actorSteps = this.day.advance(maximumActorSteps, deadline);
    return { snapshot: this.getSnapshot(), dayCompleted: !this.day.inProgress, actorSteps };
  }

  /** One whole day, or the rest of the one in progress. */
  tick(): CombatSnapshot {
    return this.advanceDayChunk(Number.POSITIVE_INFINITY).snapshot;
  }

  /** Heals every standing fighter by a fraction of maximum health. Returns whether any regained health. */
  recoverLivingCombatants(ratio: number): boolean {
    return this.battle.recover(ratio);
  }

  /** Serializes the whole battle. The owner stores the record, and `syncRuntimeState` keeps it up to date. */
  exportRuntimeState(daySerial: number): IndividualCombatRuntimeState {
    return this.bind(createRuntimeState(this.battle, this.day, daySerial));
  }

  /** Updates a record if it belongs to this battle. The owner stores the returned record. */
  syncRuntimeState(
    state: IndividualCombatRuntimeState | null | undefined,
    daySerial: number,
  ): IndividualCombatRuntimeState {
    const isBound = state === this.boundRuntimeState;
    if (!isRestorable(state) || !this.fits(state, isBound)) return this.exportRuntimeState(daySerial);
    const { changed, combatants } = this.battle;
    for (const combatant of isBound ? changed : combatants) {
      const rows = combatant.side === 'player' ? state.playerCombatants : state.enemyCombatants;
      updateCombatantRow(rows[combatant.sourceIndex], combatant);
    }
    updateProgress(state, this.battle, this.day, daySerial);
    return this.bind(state);
  }

  private fits(state: IndividualCombatRuntimeState, isBound: boolean): boolean {
    const { player, enemy } = this.battle.setup;
    const matches = ({ combatants }: BattleSide, rows: readonly CombatantRow[]) =>
      rows.length === combatants.length &&
      (isBound ||
        combatants.every(({ id, rosterIndex }, index) => {
          const row = rows[index];
          return row.combatantId === id || (rosterIndex !== null && row.rosterIndex === rosterIndex);
        }));
    return matches(player, state.playerCombatants) && matches(enemy, state.enemyCombatants);
  }

  private bind(state: IndividualCombatRuntimeState): IndividualCombatRuntimeState {
    this.boundRuntimeState = state;
    this.battle.changed.clear();
    return state;
  }

  /** The defeats since the last call, the oldest first. */
  drainDefeats(): CombatDefeatEvent[] {
    return this.battle.pendingDefeats.splice(0);
  }

  /** Reports that a fighter of either side has died outside the battle. Returns whether that changed anything. */
  markExternalDeath(memberId: string): boolean {
    const { player, enemy } = this.battle.setup;
    const combatant = enemy.byId.get(memberId) ?? player.byId.get(memberId);
    if (!combatant || combatant.fallen) return false;
    this.battle.markDead(combatant);
    return true;
  }

  /**
   * Takes one member out of the running battle. The owner then tries to recall it, and commits the withdrawal or rolls
   * it back.
   */
  withdrawPlayerCombatant(memberId: string): CombatWithdrawal {
    const { player } = this.battle.setup;
    const combatant = player.byId.get(memberId);
    if (this.battle.finished) return refuse('本场战斗已经结束');
    if (!combatant || combatant.downed) return refuse('该成员已经失去战力或离开战场');
    if (player.alive <= 1) return refuse('队伍仅剩一名可战成员，请撤离整支队伍');
    player.leave(combatant);
    this.battle.leaveField(combatant);
    this.withdrawingPlayerIds.add(memberId);
    return succeed({ currentHp: Math.max(0, combatant.hp) });
  }

  commitPlayerCombatantWithdrawal(memberId: string): void {
    this.withdrawingPlayerIds.delete(memberId);
  }

  rollbackPlayerCombatantWithdrawal(memberId: string): void {
    const { player } = this.battle.setup;
    const combatant = player.byId.get(memberId);
    if (!this.withdrawingPlayerIds.delete(memberId) || !combatant?.downed || combatant.fallen) return;
    player.rejoin(combatant);
    this.battle.changed.add(combatant);
  }

  createTaskResult(): TaskCombatResult {
    return createCombatResult(this.battle, this.task.startMonth + this.task.outboundMonths);
  }

  /** Ends a battle that the player has called off. Losses so far are kept. */
  createRecallResult(): TaskCombatResult {
    const { battle } = this;
    if (!battle.finished) {
      battle.finished = true;
      battle.outcome = battle.setup.player.alive > 0 ? 'retreat' : 'defeat';
    }
    const result = { ...this.createTaskResult(), rewardMultiplier: 0 };
    if (result.outcome === 'victory') return result;
    return { ...result, summary: `玩家于战斗第${battle.day}秒主动召回；已发生的消耗与伤亡照常生效` };
  }
}
