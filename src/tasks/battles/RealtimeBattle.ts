/*
 * Carries one commission's battle from its start or reload to its end, with
 * `IndividualCombatEngine` doing the fighting. `BattleDriver` creates the battle, calls `fight`
 * with a budget that the battles of a frame share, and takes the result once the snapshot is
 * finished. Defeats go out to the team, the enemy group and the listener as they happen. The
 * engine's state is written back to the commission after fighting, deaths and withdrawals, which
 * is what lets `create` resume it.
 */
import type { ActionResult } from '../../base/ActionResult';
import { readNumber } from '../../base/fields';
import type { MapPoint } from '../../base/MapPoint';
import { clamp } from '../../base/rounding';
import type { CombatDefeatEvent } from '../../combat/Battle';
import {
  type CombatEnemyGroup,
  type CombatSnapshot,
  IndividualCombatEngine,
} from '../../combat/IndividualCombatEngine';
import { isRestorable } from '../../combat/IndividualCombatRuntimeState';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { DAYS_PER_MONTH } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import { findTideGroup, listGroupBeasts } from '../../events/beast_tides/tideGroups';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { WORLD_MONTHLY_HP_RECOVERY_RATIO } from '../../members/DiscipleTypes';
import { rosterIndexOf } from '../../members/whereabouts';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { type RecallOutcome, recallMember } from '../dispatch/recall';
import { listAttachedMembers, listOriginalTeam } from '../dispatch/team';
import { findStoredGroup } from '../expeditions/defenders';
import type { ActiveTaskEntry } from '../TaskEntry';
import { registerRealtimeCombatDefeat } from './battleResults';

/** What one frame may still spend on battles. One fighter acting on one day is a step. */
export interface FrameBudget {
  /**
   * Can fall below zero, because a smaller battle pays for a whole day at once.
   */
  steps: number;
  readonly deadline: number;
}

/**
 * Holds for battles fought in whole days: one that is five days behind needs three calls, for 2, 2
 * and 1 days.
 */
const MAX_CATCH_UP_DAYS_PER_FRAME = 2;
/** Above this many fighters a day is fought in slices, over several frames. */
const CHUNKED_BATTLE_COMBATANT_THRESHOLD = 200;
/**
 * Above this weight the slices shrink from 100 steps to 50.
 */
const LARGE_BATTLE_COMBATANT_THRESHOLD = 600;
const MEDIUM_BATTLE_ACTOR_STEPS_PER_SLICE = 100;
const LARGE_BATTLE_ACTOR_STEPS_PER_SLICE = 50;

/**
 * Tries an existing group first, then a beast tide, which is put into the shape of a group. Null
 * makes the driver give the battle up.
 */
function findEnemies({ targetId, individualCombatRuntime }: ActiveTaskEntry): CombatEnemyGroup | null {
  const group = WorldNpcGenerator.getExistingGroup(targetId);
  if (group) return group;
  const beasts = findTideGroup(targetId);
  if (beasts) return { id: beasts.id, members: listGroupBeasts(beasts) };
  // A group that was emptied during the battle still has to finish it.
  return individualCombatRuntime ? findStoredGroup(targetId) : null;
}

/** A stored battle goes on with those who began it, whatever has become of them. */
function listFighters(task: ActiveTaskEntry): DiscipleRecord[] {
  if (!isRestorable(task.individualCombatRuntime)) return listAttachedMembers(task);
  const rows = task.individualCombatRuntime.playerCombatants;
  // A member whose `currentTask` has changed still counts if a stored row has his roster index.
  return listOriginalTeam(task).filter(
    member => member.currentTask === task.id || rows.some(row => row.rosterIndex === rosterIndexOf(member)),
  );
}

function removeFallenWildEnemy(groupId: string, combatantId: string): void {
  const group = findStoredGroup(groupId);
  // The id may be that of the group member or of the disciple inside it. A missing group gives -1,
  // like a missing member.
  const index =
    group?.members.findIndex(({ id, disciple }) => id === combatantId || disciple.id === combatantId) ?? -1;
  if (!group || index < 0) return;
  group.members.splice(index, 1);
  // The emptied group is marked, not deleted here, so `findEnemies` can still fall back on it.
  if (group.members.length === 0) group.defeatedAtMonth = GameTimeService.totalMonths;
}

/** The battle of one commission. It fights one day for each game day and keeps its state in the commission. */
export class RealtimeBattle {
  readonly groupId: string;
  /**
   * The driver reads `finished` from this copy, so it has to be renewed after the engine has
   * changed.
   */
  snapshot: CombatSnapshot;
  /**
   * The last day fought to its end. A day in progress doesn't count yet.
   */
  private lastProcessedDay: number;

  private constructor(
    readonly task: ActiveTaskEntry,
    readonly engine: IndividualCombatEngine,
    private readonly onDefeat: (defeat: CombatDefeatEvent) => void,
  ) {
    const today = GameTimeService.getElapsedDaySerial();
    // A new battle has no stored day and starts from today, without days to catch up.
    const storedDay = readNumber(task.individualCombatRuntime?.lastProcessedDaySerial, today);
    this.groupId = task.targetId;
    // With today at 95, a stored 92.7 becomes 92 and leaves three days to fight; a stored 120
    // becomes 95, so the pending days don't start out negative.
    this.lastProcessedDay = clamp(Math.floor(storedDay), 0, today);
    this.snapshot = engine.getSnapshot();
    // Written at once, so that the driver sees a battle already begun and no longer considers an
    // unopposed victory.
    task.individualCombatRuntime = engine.exportRuntimeState(this.lastProcessedDay);
  }

  /** Begins or resumes a commission's battle. Null when one of the sides doesn't exist. */
  static create(task: ActiveTaskEntry, onDefeat: (defeat: CombatDefeatEvent) => void): RealtimeBattle | null {
    const enemies = findEnemies(task);
    const fighters = listFighters(task);
    if (!enemies || fighters.length === 0) return null;
    const engine = new IndividualCombatEngine(task, fighters, enemies, task.individualCombatRuntime);
    return new RealtimeBattle(task, engine, onDefeat);
  }

  /**
   * A finished battle has no work, even with days pending; the driver then hands it over.
   */
  get hasWork(): boolean {
    return !this.snapshot.finished && (this.pendingDays > 0 || this.engine.isDayInProgress());
  }

  private get pendingDays(): number {
    return GameTimeService.getElapsedDaySerial() - this.lastProcessedDay;
  }

  /** Catches up as far as the budget allows, but always by at least one step. */
  fight(budget: FrameBudget): void {
    const weight = this.engine.getSimulationWeight();
    // A day begun in slices goes on in slices, even if the weight has meanwhile dropped to the
    // threshold.
    if (this.engine.isDayInProgress() || weight > CHUNKED_BATTLE_COMBATANT_THRESHOLD) {
      const isLarge = weight > LARGE_BATTLE_COMBATANT_THRESHOLD;
      const slice = isLarge ? LARGE_BATTLE_ACTOR_STEPS_PER_SLICE : MEDIUM_BATTLE_ACTOR_STEPS_PER_SLICE;
      // With 30 steps left the slice is 30; with none left it is still 1.
      budget.steps -= this.advance(clamp(budget.steps, 1, slice), budget.deadline);
    } else {
      for (let days = 0; days < MAX_CATCH_UP_DAYS_PER_FRAME && this.hasWork; days++) {
        // The first day is fought whatever the budget. At weight 150, a budget of 200 falls to 50
        // after it, which is too little for a second day.
        if (days > 0 && (budget.steps < weight || Time.now() >= budget.deadline)) break;
        this.advance(Number.POSITIVE_INFINITY);
        budget.steps -= weight;
      }
    }
    this.store();
  }

  /** For a member or an enemy who has died outside the battle. */
  markDeath(personId: string): void {
    // Deaths are announced to every running battle, so one that the person has no part in stores
    // nothing.
    if (this.engine.markExternalDeath(personId)) this.store();
  }

  /**
   * Works in two stages: the engine takes the member out provisionally, and only when
   * `recallMember` has accepted him is that made final. A refusal puts him back, so he is never
   * lost to both sides.
   */
  withdraw(memberId: string, headquarters?: MapPoint): ActionResult<RecallOutcome> {
    const withdrawal = this.engine.withdrawPlayerCombatant(memberId);
    if (!withdrawal.ok) return withdrawal;
    // The health he has in the battle goes home with him.
    const { currentHp } = withdrawal.value;
    const result = recallMember(this.task.id, memberId, { currentHp, headquarters });
    if (result.ok) this.engine.commitPlayerCombatantWithdrawal(memberId);
    else this.engine.rollbackPlayerCombatantWithdrawal(memberId);
    this.store();
    return result;
  }

  breakOff(): TaskCombatResult {
    const result = this.engine.createRecallResult();
    // The driver files this snapshot as the group's final one when it closes the battle.
    this.snapshot = this.engine.getSnapshot();
    return result;
  }

  /** Returns the number of steps taken. */
  private advance(maximumSteps: number, deadline?: number): number {
    const { snapshot, dayCompleted, actorSteps } = this.engine.advanceDayChunk(maximumSteps, deadline);
    this.snapshot = snapshot;
    for (const defeat of this.engine.drainDefeats()) this.applyDefeat(defeat);
    // The day is counted only when it is complete, so the order of the two conditions matters.
    // Survivors recover when the new count is a multiple of the month's length.
    if (dayCompleted && ++this.lastProcessedDay % DAYS_PER_MONTH === 0) {
      this.engine.recoverLivingCombatants(WORLD_MONTHLY_HP_RECOVERY_RATIO);
    }
    // At least 1 is charged, because the driver takes an untouched budget to mean that no battle
    // has worked in this frame.
    return Math.max(1, actorSteps);
  }

  /**
   * Under warfare rules a beaten enemy is only marked injured, even if `fallen` is set. Otherwise
   * one who has fallen leaves the group and one merely beaten stays in it. The listener is told
   * last, when the records are up to date.
   */
  private applyDefeat(defeat: CombatDefeatEvent): void {
    const { side, rosterIndex, combatantId, fallen, recoveryMonths } = defeat;
    if (side === 'player') {
      if (rosterIndex !== null)
        registerRealtimeCombatDefeat(this.task, { rosterIndex, fallen, recoveryMonths });
    } else if (this.engine.usesWarfareDeathRules) {
      WorldNpcGenerator.markConquestMemberInjured(this.groupId, combatantId, recoveryMonths);
    } else if (fallen) {
      removeFallenWildEnemy(this.groupId, combatantId);
    }
    this.onDefeat(defeat);
  }

  private store(): void {
    const { task, engine } = this;
    this.snapshot = engine.getSnapshot();
    task.individualCombatRuntime = engine.syncRuntimeState(
      task.individualCombatRuntime,
      this.lastProcessedDay,
    );
  }
}
