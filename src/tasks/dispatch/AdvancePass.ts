/*
 * Carries the active commissions forward in one pass. Desertions and recalls are dealt with first,
 * so that advance finds the tasks that have turned back and leaves them alone. Every other
 * unfinished task is handed to its kind, which announces changes, fights and explored cells
 * through the PassEvents methods; these only collect. Once all tasks have moved, run works through
 * the collections: the consequences of fights, explorations, reports, branch teams and locations,
 * and at the end the settling of finished and returned tasks.
 */
import { callGuarded } from '../../base/guard';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater, TIME_TOLERANCE } from '../../core/time/timePoints';
import { hasLostTarget } from '../../expansion/conquest/checkConquest';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import { isFallen } from '../../members/membership';
import { isOwnCell } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { isActiveGarrison } from '../kinds/garrisons';
import { getTaskKind } from '../kinds/getTaskKind';
import { isKind } from '../kinds/isKind';
import type { PassEvents, TaskClock } from '../kinds/TaskKind';
import { type ActiveTaskEntry, awaitsRealtimeResult, isTaskRecalled } from '../TaskEntry';
import { TaskRefreshService } from '../TaskRefreshService';
import { TaskRepository } from '../TaskRepository';
import { mergeGarrisonIntoBranch, rejoinBranch } from './branches/branchTeams';
import { updateTeamLocation } from './locations';
import { getTaskMapProgress } from './mapPosition';
import { recall } from './recall';
import { applyCombatConsequences } from './results/consequences';
import { endDesertedTask, finishRecalledTask, settleCompletedTask } from './results/endings';
import { isUnattended } from './results/isUnattended';
import { publishCombatResult, publishFallenNotice, publishRoutineResult } from './results/reports';
import { COMPLETING_VICTORY, CONTINUING_VICTORY } from './results/victoryTexts';
import { listAttachedMembers, listOriginalTeam, markDeparted } from './team';

/**
 * elapsed counts from the start month in totalMonths, while hasReached uses the exact time and
 * also takes off the part of the month that had passed at the start. For a task begun in month 10
 * at progress 0.5, with totalMonths at 12 and the exact month at 12.25, elapsed is 2, but
 * hasReached compares with 1.75.
 */
function readClock({ startMonth, startMonthProgress = 0 }: ActiveTaskEntry): TaskClock {
  const now = GameTimeService.totalMonths;
  const exactElapsed = GameTimeService.getExactMonth() - startMonth - startMonthProgress;
  return { now, elapsed: now - startMonth, hasReached: months => isNotLater(months, exactElapsed) };
}

/** One commission that fails is logged and doesn't hold up the others. */
function forEachTask(tasks: Iterable<ActiveTaskEntry>, act: (task: ActiveTaskEntry) => void): void {
  // Walks a copy, since act may end tasks or change the collection they came from.
  for (const task of [...tasks]) callGuarded(`TaskDispatchService:${task.id}`, act, task);
}

/** Takes the dead off their teams, and ends the commissions that have nobody left. A running battle ends by itself. */
export function endDesertedTasks(): void {
  forEachTask(TaskRepository.getActiveRuntimeView(), task => {
    for (const member of listOriginalTeam(task).filter(isFallen)) markDeparted(task, member);
    const isInBattle = awaitsRealtimeResult(task) && task.individualCombatRuntime;
    if (task.status !== 'claimable' && !isInBattle && listAttachedMembers(task).length === 0)
      endDesertedTask(task);
  });
}

/** A garrison would otherwise stand in another force's land for ever. */
function recallFromLostCells(): void {
  forEachTask(TaskRepository.getActiveRuntimeView().filter(isActiveGarrison), task => {
    const cell = WorldMapCellData.shared?.getCellById(task.locationId);
    // The recall is the last operand, so it is attempted only for a known cell that is no longer
    // the player's. A cell that can't be found leaves the garrison where it is, and a refused
    // recall shows no message.
    if (!cell || isOwnCell(cell) || !recall(task.id).ok) return;
    // The team's branch sect may have stood on the same cell.
    const home = (isOwnCell(task.branchReturnCellId ?? '') && task.branchReturnName) || '宗门';
    ToastCenter.show(`${task.locationName}已经失守，驻守队伍撤返${home}`, true);
  });
}

/** Armies that are still on their way. A battle that has begun is fought to its end. */
function recallFromLostTargets(): void {
  const armies = TaskRepository.getActiveRuntimeView().filter(
    task => task.status === 'travelling' && isKind(task, 'conquest'),
  );
  forEachTask(armies.filter(hasLostTarget), ({ id, locationName }) => {
    if (recall(id).ok) ToastCenter.show(`${locationName}局势有变，征服队伍不战而返`, true);
  });
}

/** Brings every commission up to the present, then applies, reports and settles what has happened. */
export class AdvancePass implements PassEvents {
  private readonly changed = new Set<ActiveTaskEntry>();
  /**
   * Keyed by task, so a second fight of the same task within one pass would replace the first.
   */
  private readonly fights = new Map<ActiveTaskEntry, TaskCombatResult>();
  private readonly explorations: ActiveTaskEntry[] = [];
  private readonly reports: ActiveTaskEntry[] = [];

  static run(): void {
    if (TaskRepository.getActiveRuntimeView().length === 0) return;
    // Each pass gets a new instance, so nothing collected in an earlier one is applied again.
    TaskRefreshService.batchCombatGroupCleanup(() => new AdvancePass().run());
  }

  markChanged(task: ActiveTaskEntry): void {
    this.changed.add(task);
  }

  addFight(task: ActiveTaskEntry, result: TaskCombatResult): void {
    this.markChanged(task);
    this.fights.set(task, result);
  }

  addExploredCell(task: ActiveTaskEntry): void {
    this.markChanged(task);
    this.explorations.push(task);
  }

  private run(): void {
    endDesertedTasks();
    recallFromLostCells();
    recallFromLostTargets();
    forEachTask(TaskRepository.getActiveRuntimeView(), task => this.advance(task));
    // One notice covers all the tasks that were advanced, and none is sent when nothing changed.
    if (this.changed.size > 0) TaskRepository.notifyChanged();

    // Fights come before the reports, so that a report is published after the losses have been
    // applied.
    forEachTask(this.fights.keys(), task => this.applyFight(task));
    forEachTask(this.explorations, task =>
      WorldExplorationCenter.complete(task.locationId, task.locationName, isUnattended(task)),
    );
    forEachTask(this.reports, task => this.publishResult(task));
    forEachTask(TaskRepository.getActiveRuntimeView(), mergeGarrisonIntoBranch);
    forEachTask(this.changed, updateTeamLocation);
    // rejoinBranch has the first say: a team it accepts isn't settled here. Recalled tasks are
    // left out because the next loop ends them in their own way.
    forEachTask(TaskRepository.listActive(), task => {
      if (task.status === 'claimable' && !isTaskRecalled(task) && !rejoinBranch(task))
        settleCompletedTask(task);
    });
    forEachTask(TaskRepository.getActiveRuntimeView().filter(isTaskRecalled), task => {
      // A progress of 1 means arrival. The tolerance lets a value just short of 1 count as well,
      // so that a rounding error doesn't keep the team on the road for another pass.
      const isHome = task.status === 'claimable' || getTaskMapProgress(task) + TIME_TOLERANCE >= 1;
      if (!isHome) return;
      const routine = isUnattended(task) ? 'homecoming' : 'ownHomecoming';
      ToastCenter.show(finishRecalledTask(task), true, { routine });
    });
  }

  private advance(task: ActiveTaskEntry): void {
    // The last loop of run finishes these once they are home.
    if (isTaskRecalled(task)) return;
    const kind = getTaskKind(task);
    const clock = readClock(task);
    // A claimable task keeps its status without its kind being asked again. The new status is held
    // back from the task until it has been compared with the old one.
    const status = task.status === 'claimable' ? task.status : kind.advance(task, clock, this);
    if (status !== task.status) this.markChanged(task);
    task.status = status;

    // A recorded month means the report has been queued before, which keeps a task from being
    // reported in every later pass. The test is for undefined because 0 would be a month like any
    // other.
    if (task.resultRecordedAtMonth !== undefined) return;
    // A fight is recorded under the month in which it was resolved, a homecoming under the present
    // month. With neither, the task stays unrecorded and is looked at again in the next pass.
    if (kind.report === 'fight' && task.combatResult)
      task.resultRecordedAtMonth = task.combatResult.resolvedAtMonth;
    else if (kind.report === 'homecoming' && status === 'claimable') task.resultRecordedAtMonth = clock.now;
    else return;
    this.reports.push(task);
  }

  private applyFight(task: ActiveTaskEntry): void {
    const result = this.fights.get(task)!;
    applyCombatConsequences(task, result);
    publishFallenNotice(task, result);
    // The task's own combatResult is what publishResult reports, so announcing it here too would
    // show it twice. Only other battles, such as one fought along the way, go on from here, and
    // they aren't logged.
    if (result === task.combatResult) return;
    const victoryText = task.status === 'working' ? CONTINUING_VICTORY : COMPLETING_VICTORY;
    publishCombatResult(task, result, { victoryText, isLogged: false });
  }

  private publishResult(task: ActiveTaskEntry): void {
    if (!task.combatResult) publishRoutineResult(task);
    else publishCombatResult(task, task.combatResult, { victoryText: COMPLETING_VICTORY, isLogged: true });
  }
}
