/*
 * Times the work of routine commissions, explorations and formation deployments. All three go
 * through advanceRoutine, which can interrupt the work for a fight and resume it, send the team
 * back or end the commission. Exploration and deployment first do their own one-time steps and
 * then hand over to it. Markers stored on the task keep those steps from running twice.
 */
import { fnv1a32 } from '../../base/random';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import { getLegShare, isRetreatingFromEncounter } from '../dispatch/mapPosition';
import { rollFight } from '../dispatch/results/consequences';
import { isWipedOut, listAttachedMembers } from '../dispatch/team';
import {
  type ActiveTaskEntry,
  getTaskPlaceName,
  isRoutedEscort,
  type TaskEntry,
  type TaskRoutineEncounter,
  type TaskStatus,
} from '../TaskEntry';
import type { PassEvents, TaskClock, TaskKind } from './TaskKind';

/** The month of work in which an escort, search or guard meets its enemies. Undefined for other commissions. */
export function planRoutineEncounter(
  task: TaskEntry,
  workMonths: number,
  startMonth: number,
): number | undefined {
  if (!task.objectiveKind || workMonths <= 0) return undefined;
  // The hash depends on nothing but the task, its target and the start month, so the same
  // departure gets the same month again.
  const hash = fnv1a32(`${task.id}:${task.targetId}:${startMonth}:routine-encounter`);
  // The share is below 1, so with whole months the result lies between 0 and workMonths - 1: a
  // remainder of 7,500 with 4 months of work gives 3.
  return Math.floor((((hash >>> 8) % 10_000) / 10_000) * workMonths);
}

function startEncounter(task: ActiveTaskEntry, { now, elapsed }: TaskClock): TaskStatus {
  task.routineEncounter = {
    startedAtMonth: now,
    resumeElapsedMonths: elapsed,
    mapProgress: isRoutedEscort(task) ? getLegShare(elapsed - task.outboundMonths, task.workMonths) : 1,
    enemyPower: task.routineEncounterEnemyPower ?? 1,
  };
  return 'fighting';
}

function resolveEncounter(
  task: ActiveTaskEntry,
  encounter: TaskRoutineEncounter,
  now: number,
  events: PassEvents,
): TaskStatus {
  const { enemyPower, startedAtMonth } = encounter;
  const result = rollFight(task, { enemyPower, resolvedAtMonth: now, seedSalt: `routine:${startedAtMonth}` });
  encounter.result = result;
  events.addFight(task, result);
  // A wiped-out team has no journey home, so the commission is claimable at once.
  if (isWipedOut(task, result)) return 'claimable';
  if (result.outcome !== 'victory') {
    task.returnStartedAtMonth = now;
    return 'returning';
  }
  // Moving the start resumes the work where the fight interrupted it.
  task.startMonth = now - encounter.resumeElapsedMonths;
  // A fight begun in month 14 after 4 months and decided in month 15 moves the start to 11, so 4
  // months have elapsed again.
  task.startMonthProgress = 0;
  return 'working';
}

function advanceRoutine(task: ActiveTaskEntry, clock: TaskClock, events: PassEvents): TaskStatus {
  const { now, elapsed } = clock;
  const {
    status,
    outboundMonths,
    routineEncounter: encounter,
    routineEncounterAtWorkMonth: plannedMonth,
  } = task;
  if (status === 'fighting' && encounter && !encounter.result) {
    // The fight lasts until a pass in a later month than the one it began in.
    return now > encounter.startedAtMonth ? resolveEncounter(task, encounter, now, events) : status;
  }
  if (isRetreatingFromEncounter(task) && task.returnStartedAtMonth !== undefined) {
    return now - task.returnStartedAtMonth >= task.returnMonths ? 'claimable' : status;
  }
  // A task that has an encounter, even a finished one, gets no second. The status must already be
  // working, so the pass that brings the arrival can't start the fight.
  if (
    status === 'working' &&
    !encounter &&
    plannedMonth !== undefined &&
    elapsed >= outboundMonths + plannedMonth
  ) {
    return startEncounter(task, clock);
  }
  // Tested from the latest stage back, so a pass that skips months lands on the right one.
  if (elapsed >= task.durationMonths) return 'claimable';
  if (elapsed >= outboundMonths + task.workMonths) return 'returning';
  return elapsed >= outboundMonths ? 'working' : status;
}

const isWorkDone = (task: ActiveTaskEntry, { elapsed }: TaskClock) =>
  elapsed >= task.outboundMonths + task.workMonths;

/** Escorts, searches, guards, residencies and surveys. */
export const ROUTINE_KIND: TaskKind = {
  getWorkLocation: task => `${task.objectiveKind === 'escort' ? '护送前往' : ''}${getTaskPlaceName(task)}`,
  advance: advanceRoutine,
  report: 'homecoming',
  pay: 'logged',
};

function spendExplorationTalisman(task: ActiveTaskEntry, productId: string): void {
  const [explorer] = listAttachedMembers(task);
  const slots = explorer.equippedTalismanProductIds;
  const plannedSlot = task.explorationTalismanSlotIndex ?? -1;
  // The talisman may have moved: the planned slot is used if it still holds it, otherwise the
  // first slot that does. A missing plan gives -1, which matches no slot.
  const slot = slots[plannedSlot] === productId ? plannedSlot : slots.indexOf(productId);
  if (slot >= 0) slots[slot] = null;
  MemberLoadoutService.notifyBatchLoadoutChanged([explorer.id]);
}

export const EXPLORATION_KIND: TaskKind = {
  getTitle: ({ locationName }) => `探索·${locationName}`,
  advance(task, clock, events) {
    const talismanId = task.explorationTalismanProductId;
    const isDone = isWorkDone(task, clock);
    const hasArrived = isDone || clock.hasReached(task.outboundMonths);
    if (talismanId && hasArrived && task.explorationTalismanConsumedAtMonth === undefined) {
      task.explorationTalismanConsumedAtMonth = clock.now;
      spendExplorationTalisman(task, talismanId);
      events.markChanged(task);
    }
    if (isDone && task.worldExplorationCompletedAtMonth === undefined) {
      task.worldExplorationCompletedAtMonth = clock.now;
      events.addExploredCell(task);
    }
    return advanceRoutine(task, clock, events);
  },
  report: 'homecoming',
  pay: 'logged',
  describeHomecoming: ({ title }) => ({ text: `探索弟子已返宗：${title}` }),
};

export const FIXED_FORMATION_KIND: TaskKind = {
  getTitle: ({ locationName }) => `布阵·${locationName}`,
  getWorkLocation: task => `布阵·${getTaskPlaceName(task)}`,
  advance(task, clock, events) {
    // A stored reason for failure closes the deployment just as success does, so it isn't tried
    // again in the next pass.
    const isOpen = task.fixedFormationCompletedAtMonth === undefined && !task.fixedFormationFailedReason;
    if (isOpen && isWorkDone(task, clock)) {
      const deployment = WorldFixedFormationService.completeDeployment(task);
      if (deployment.ok) task.fixedFormationCompletedAtMonth = clock.now;
      else task.fixedFormationFailedReason = deployment.reason;
      events.markChanged(task);
    }
    return advanceRoutine(task, clock, events);
  },
  report: 'homecoming',
  pay: 'logged',
  unload(task, ending) {
    // The plate is lost when a settled commission has nobody left attached; a recall restores it
    // regardless.
    const isBroughtHome = ending === 'recalled' || listAttachedMembers(task).length > 0;
    if (isBroughtHome) WorldFixedFormationService.restoreDeploymentPlate(task);
    else WorldFixedFormationService.loseDeploymentPlate(task);
    return {};
  },
  describeHomecoming: ({ title }) => ({ text: `布阵队伍已返宗：${title}` }),
};
