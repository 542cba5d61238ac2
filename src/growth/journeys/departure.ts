/*
 * Decides whether a member may go on a journey, builds the journey and sets it going.
 * `startJourney` shows the order needed: check the member, check the plan, create the journey,
 * plan its first leg, and only then set out. Until `setOut` the journey is not in the repository,
 * so a refusal on the way leaves no active journey to remove. The single steps are exported as
 * well, and a caller who uses them has to keep the same order and send the change notice itself.
 */
import { type ActionResult, type CodedRefusal, refuse, succeed } from '../../base/ActionResult';
import { isOneOf } from '../../base/fields';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen, isInjuredAt, isUnoccupied } from '../../members/membership';
import { sendOut } from '../../members/whereabouts';
import { getContinuousProductionReservation } from '../../production/ContinuousProduction';
import {
  TRAINING_DIRECTION_NAMES,
  TRAINING_DIRECTIONS,
  TRAINING_YEARS,
  type TrainingYears,
} from './DiscipleTrainingCatalog';
import { rollGrowthTarget } from './events/journeyGrowth';
import type { TrainingDirection, TrainingJourney } from './TrainingJourney';
import { TrainingRepository } from './TrainingRepository';
import { JourneyLand, type Traveller } from './travel/JourneyLand';
import { planNextLeg } from './travel/routePlanning';

export const INVALID_PLAN = '历练计划无效';
export const HOME_UNAVAILABLE = '宗门所在位置暂不可用';

const MINIMUM_AGE = 18;

export interface JourneyPlan {
  readonly direction: TrainingDirection;
  readonly years: TrainingYears;
}

export function isValidPlan({ direction, years }: JourneyPlan): boolean {
  return isOneOf(direction, TRAINING_DIRECTIONS) && isOneOf(years, TRAINING_YEARS);
}

function isQueued(memberId: string): boolean {
  const queue = TrainingRepository.state.dispatchQueue;
  // Only the part from `cursor` on counts. With a cursor of 3, the members at 0 to 2 are done
  // with, while the one at 3 is still queued.
  return queue?.memberIds.includes(memberId, queue.cursor) ?? false;
}

export type JourneyObstacle =
  | 'gone'
  | 'tooYoung'
  | 'travelling'
  | 'queued'
  | 'injured'
  | 'occupied'
  | 'working'
  | 'relearning'
  | 'noLand';

/** Why a member can't start a journey, or null. */
export function checkStart(memberId: string, ignoresQueue = false): CodedRefusal<JourneyObstacle> | null {
  const member = DiscipleRepository.getById(memberId);
  // The first obstacle found is the one reported, so a member who is both injured and working is
  // refused as injured. The later checks also rely on the member existing.
  if (!member || isFallen(member)) return refuse('成员不在现役名册中', 'gone');
  if (member.age < MINIMUM_AGE) return refuse('年满18岁才能独自历练', 'tooYoung');
  if (TrainingRepository.getJourney(memberId)) return refuse('该成员已在历练', 'travelling');
  // With `ignoresQueue` a member who still waits in the queue isn't refused for being there.
  if (!ignoresQueue && isQueued(memberId)) return refuse('该成员已在待派遣名单中', 'queued');
  if (isInjuredAt(member, GameTimeService.totalMonths)) return refuse('请先等伤势恢复再外出历练', 'injured');
  if (!isUnoccupied(member)) return refuse('请先完成当前行动或疗伤', 'occupied');
  if (member.currentTask || getContinuousProductionReservation(DiscipleRepository.getRosterIndex(memberId))) {
    return refuse('该成员正在执行任务或生产', 'working');
  }
  if (member.pendingGongfaId) return refuse('请先完成内功转修', 'relearning');
  return JourneyLand.find() ? null : refuse('大世界资料尚未就绪', 'noLand');
}

/** A journey that stands at the member's home and has not started. Null when no cell lies there. */
export function createJourney(
  member: DiscipleRecord,
  land: JourneyLand,
  { direction, years }: JourneyPlan,
  journeyNumber: number,
): TrainingJourney | null {
  const cell = land.findCellAt(land.home);
  if (!cell) return null;
  const month = GameTimeService.totalMonths;
  // The first leg has no length: it starts and ends at home in the same month. Both points are
  // copies, so changing one leaves the other and `land.home` alone. For journey number 37 created
  // in month 120, the id is `training_11`, the first action is due in 121 and the first event in
  // 120 + 4 + 1 = 125.
  const journey: TrainingJourney = {
    id: `training_${journeyNumber.toString(36)}`,
    memberId: member.id,
    rosterIndex: DiscipleRepository.getRosterIndex(member.id) ?? undefined,
    direction,
    startedAtMonth: month,
    plannedEndMonth: month + years * MONTHS_PER_YEAR,
    phase: 'studying',
    origin: { ...land.home },
    destination: { ...land.home },
    cellId: cell.id,
    targetCellId: cell.id,
    departureMonth: month,
    arrivalMonth: month,
    nextActionMonth: month + 1,
    // Staggered, so that the events of a batch don't all fall in one month.
    nextEventMonth: month + 4 + (journeyNumber % 3),
    visited: [],
    sequence: 1,
    gains: {},
    normalGains: {},
    rareGains: {},
    items: {},
    logs: [],
    currentActivity: '准备启程',
    recoveryAttempts: 0,
  };
  // The roll takes the journey itself, so the target can only be filled in once the object exists.
  journey.normalGrowthTarget = rollGrowthTarget(journey, years);
  return journey;
}

/** Starts a journey whose first leg is planned. */
export function setOut({ journey, member, land }: Traveller, { direction, years }: JourneyPlan): void {
  TrainingRepository.add(journey);
  // Called for its side effect: it creates the member's totals if there are none yet.
  TrainingRepository.getProgress(member.id);
  sendOut(member, journey.id, journey.currentActivity);
  const text = `从${land.branchName ?? '宗门'}出发，计划${years}年，方向为${TRAINING_DIRECTION_NAMES[direction]}。`;
  // This marks the change but sends no notice. That is left to the caller, so several departures
  // can share one.
  TrainingRepository.log(journey, '启程历练', text);
}

export function startJourney(memberId: string, plan: JourneyPlan): ActionResult {
  const refusal = checkStart(memberId);
  if (refusal) return refusal;
  if (!isValidPlan(plan)) return refuse(INVALID_PLAN);
  // `checkStart` has already refused an unknown id, so the member exists here.
  const member = DiscipleRepository.getById(memberId)!;
  const land = JourneyLand.find(member)!;
  // The number is used up even if the start is refused further down. Ids may therefore have gaps,
  // but a number isn't given out twice.
  const journey = createJourney(member, land, plan, TrainingRepository.state.sequence++);
  if (!journey) return refuse(HOME_UNAVAILABLE);

  const traveller = { journey, member, land };
  try {
    // Runs the whole planning within this call, since the caller expects an immediate answer.
    finishSteps(planNextLeg(traveller, journey.startedAtMonth));
  } catch (error) {
    console.error('[DiscipleTraining] 启程未完成，已恢复成员状态', error);
    return refuse('暂时无法规划历练路线，请稍后再试');
  }
  // A route that can't be found is no error: the journey simply keeps the phase `studying` that it
  // was created with.
  if (journey.phase !== 'travelling') return refuse('暂未找到能在年限内安全往返的历练地点');
  setOut(traveller, plan);
  TrainingRepository.notifyChanged();
  return succeed();
}
