import { callGuarded, reportError } from '../../base/guard';
import { ListenerSet } from '../../base/ListenerSet';
import type { CombatDefeatEvent } from '../../combat/Battle';
import type { CombatSnapshot } from '../../combat/IndividualCombatEngine';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isReached } from '../../core/time/timePoints';
import { Time } from '../../engine/Time';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { runExclusively } from '../dispatch/operations';
import { recall } from '../dispatch/recall';
import { endDesertedTask } from '../dispatch/results/endings';
import { listAttachedMembers } from '../dispatch/team';
import { advanceTasks } from '../dispatch/upkeep';
import { isUnopposedConquest } from '../expeditions/defenders';
import { type ActiveTaskEntry, awaitsRealtimeResult, getSiteArrivalMonth } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { createUnopposedVictory, resolveRealtimeIndividualCombat } from './battleResults';
import { type FrameBudget, RealtimeBattle } from './RealtimeBattle';

export interface RealtimeBattleDefeat {
  readonly taskId: string;
  readonly groupId: string;
  readonly defeat: CombatDefeatEvent;
}

const DAY_MODE_KEY = 'world-realtime-combat';
const MAX_COMBAT_SIMULATION_MS_PER_FRAME = 2;
const MAX_COMBATANT_DAY_STEPS_PER_FRAME = 1200;
const MAX_FINAL_SNAPSHOTS = 32;
/** A battle that throws is rebuilt from its stored state; after this many failures its team is sent home. */
const MAX_FAILURES = 3;

export const combatantDefeated = new ListenerSet<RealtimeBattleDefeat>('WorldRealtimeCombatService');

/** The running battles of one loaded game. They follow the active commissions, and nothing of the driver is stored. */
export class BattleDriver {
  /** By task id. */
  readonly battles = new Map<string, RealtimeBattle>();
  /** How the last battles ended, by enemy group, oldest first. */
  readonly finalSnapshots = new Map<string, CombatSnapshot>();
  /** Set when the commissions have changed since the battles were last matched with them. */
  isStale = true;
  private readonly failures = new Map<string, number>();
  private nextArrivalMonth = Number.POSITIVE_INFINITY;
  private cursor = 0;

  update(): void {
    if (isReached(this.nextArrivalMonth)) {
      advanceTasks();
      this.isStale = true;
    }
    this.refresh();
    if (this.battles.size > 0 && GameTimeService.isFlowing()) this.fightPendingDays();
  }

  /** Starts and drops battles to match the commissions. Days pass one by one only while a battle runs. */
  refresh(): void {
    // Beaten members can't be sent home before the land has loaded.
    if (!this.isStale || !WorldMapCellData.shared) return;
    this.isStale = false;
    const open = TaskRepository.listActive().filter(awaitsRealtimeResult);
    const fighting = open.filter(({ status }) => status === 'fighting');
    for (const [taskId, { task }] of this.battles) if (!fighting.includes(task)) this.battles.delete(taskId);
    for (const task of fighting) if (!this.battles.has(task.id)) this.guard(task, () => this.begin(task));
    this.nextArrivalMonth = Math.min(
      ...open.filter(({ status }) => status === 'travelling').map(getSiteArrivalMonth),
    );
    GameTimeService.setDailyModeRequest(DAY_MODE_KEY, this.battles.size > 0);
  }

  /** Ends a battle that the player has called off. */
  breakOff(battle: RealtimeBattle): TaskCombatResult {
    const result = battle.breakOff();
    this.close(battle);
    return result;
  }

  private begin(task: ActiveTaskEntry): void {
    const { id: taskId, targetId: groupId } = task;
    this.finalSnapshots.delete(groupId);
    const hasTeam = listAttachedMembers(task).length > 0;
    if (hasTeam && !task.individualCombatRuntime && isUnopposedConquest(task)) {
      resolveRealtimeIndividualCombat(task, createUnopposedVictory(task));
      return;
    }
    const battle = RealtimeBattle.create(task, defeat =>
      combatantDefeated.notify({ taskId, groupId, defeat }),
    );
    if (battle) this.battles.set(taskId, battle);
    else this.giveUp(task);
  }

  /** For a battle that can't be fought. */
  private giveUp(task: ActiveTaskEntry): void {
    if (listAttachedMembers(task).length === 0) endDesertedTask(task);
    else if (recall(task.id).ok) ToastCenter.show(`这一仗打不下去，队伍开始返宗：${task.title}`, true);
  }

  /** Each frame begins one battle further on, so that a large battle can't starve the others. */
  private fightPendingDays(): void {
    const battles = [...this.battles.values()];
    const deadline = Time.now() + MAX_COMBAT_SIMULATION_MS_PER_FRAME;
    const budget: FrameBudget = { steps: MAX_COMBATANT_DAY_STEPS_PER_FRAME, deadline };
    const first = this.cursor++ % battles.length;
    for (const battle of [...battles.slice(first), ...battles.slice(0, first)]) {
      const isFirstWork = budget.steps === MAX_COMBATANT_DAY_STEPS_PER_FRAME;
      const mayFight = battle.hasWork && (isFirstWork || (budget.steps > 0 && Time.now() < deadline));
      if (this.battles.get(battle.task.id) !== battle || !(mayFight || battle.snapshot.finished)) continue;
      this.guard(battle.task, () => {
        if (mayFight) battle.fight(budget);
        if (battle.snapshot.finished) this.handOver(battle);
      });
    }
    this.refresh();
  }

  private handOver(battle: RealtimeBattle): void {
    this.close(battle);
    resolveRealtimeIndividualCombat(battle.task, battle.engine.createTaskResult());
    advanceTasks();
  }

  private close({ task, groupId, snapshot }: RealtimeBattle): void {
    this.battles.delete(task.id);
    this.isStale = true;
    this.finalSnapshots.delete(groupId);
    this.finalSnapshots.set(groupId, snapshot);
    const [oldest] = this.finalSnapshots.keys();
    if (this.finalSnapshots.size > MAX_FINAL_SNAPSHOTS) this.finalSnapshots.delete(oldest);
  }

  private guard(task: ActiveTaskEntry, work: () => void): void {
    try {
      runExclusively(work);
    } catch (error) {
      const label = `WorldRealtimeCombatService:${task.id}`;
      reportError(label, error);
      const failures = (this.failures.get(task.id) ?? 0) + 1;
      this.failures.set(task.id, failures);
      this.battles.delete(task.id);
      this.isStale = true;
      if (failures >= MAX_FAILURES) callGuarded(label, runExclusively, () => this.giveUp(task));
    }
  }
}
