/*
 * Sends a batch of members on journeys, working through a queue held in the training state while
 * route searches are spread over many calls. `enqueue` fills the queue, and each `step` advances
 * the member at its cursor until that member has set out or is skipped. The queue holds the
 * progress and the counts; the dispatcher holds only the search in progress, which can be rebuilt
 * from the queue. When the cursor reaches the end, or on `cancel`, the counts become the last
 * report and the queue is removed.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runUntil, type Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isMemberAutonomyPaused } from '../../members/memberAutonomy';
import {
  checkStart,
  createJourney,
  HOME_UNAVAILABLE,
  INVALID_PLAN,
  isValidPlan,
  type JourneyPlan,
  setOut,
} from './departure';
import type { TrainingJourney } from './TrainingJourney';
import { TrainingRepository } from './TrainingRepository';
import type { TrainingDispatchQueue, TrainingDispatchReport } from './TrainingSection';
import { JourneyLand, type Traveller } from './travel/JourneyLand';
import { planNextLeg } from './travel/routePlanning';

const FRAME_BUDGET_MS = 1;
const STEPS_PER_FRAME = 8;
const NOTICE_INTERVAL_MS = 1000;

const MONTH_FIELDS = [
  'startedAtMonth',
  'plannedEndMonth',
  'departureMonth',
  'arrivalMonth',
  'nextActionMonth',
  'nextEventMonth',
  'returnStartMonth',
] as const;

/** The route search of the member at the queue's cursor. */
interface Planning extends Traveller {
  /**
   * The realm when planning began; a change makes the route stale.
   */
  readonly realm: number;
  readonly steps: Steps<unknown>;
}

/** What became of the member at the cursor; null while the search goes on. */
type Turn = ActionResult | null;

/**
 * A search is only good for the realm, cell data and home position it began with, so a change in
 * any of them makes `takeTurn` plan again.
 */
function isStillValid(planning: Planning, { cells, home }: JourneyLand): boolean {
  const { member, realm, land } = planning;
  return member.realm === realm && land.cells === cells && land.home.x === home.x && land.home.y === home.y;
}

/** Months may pass while a route is planned. */
function moveToCurrentMonth(journey: TrainingJourney): void {
  // Taken before the loop, which also shifts `startedAtMonth`. A journey planned in month 100 to
  // end in 124 and ready in month 102 gets a delay of 2 and runs from 102 to 126.
  const delay = GameTimeService.totalMonths - journey.startedAtMonth;
  for (const field of MONTH_FIELDS) journey[field] = journey[field]! + delay;
}

function formatReport({ started, skipped, cancelled, reasons }: TrainingDispatchReport): string {
  // Keys keep their order of insertion, so this is the reason met first, not the most frequent
  // one.
  const [firstReason] = Object.keys(reasons);
  const cancelledNote = cancelled > 0 ? `，取消${cancelled}人` : '';
  return `批量历练：已出发${started}人，跳过${skipped}人${cancelledNote}${firstReason ? `；${firstReason}` : ''}`;
}

/** Starts the members of a saved queue one by one, with a little route planning in each frame. One for each game. */
export class JourneyDispatcher {
  private planning: Planning | null = null;
  private hasChanged = false;
  private nextNoticeAt = 0;

  enqueue(ids: readonly string[], plan: JourneyPlan): ActionResult {
    const { state } = TrainingRepository;
    if (state.dispatchQueue) return refuse('已有待派遣名单，请等待完成或取消剩余安排');
    if (!isValidPlan(plan)) return refuse(INVALID_PLAN);
    // Duplicates are dropped and the order is kept: a, b, a becomes a, b with a total of 2.
    const memberIds = [...new Set(ids)];
    if (memberIds.length === 0) return refuse('请先选择弟子');
    state.dispatchQueue = {
      memberIds,
      rosterIndices: memberIds.map(id => DiscipleRepository.getRosterIndex(id)),
      cursor: 0,
      ...plan,
      total: memberIds.length,
      started: 0,
      skipped: 0,
      cancelled: 0,
      reasons: {},
    };
    this.hasChanged = true;
    return succeed();
  }

  /** Returns how many members were still waiting. */
  cancel(): number {
    const queue = TrainingRepository.state.dispatchQueue;
    if (!queue) return 0;
    // Includes a member whose route is still being planned: with 10 members and the cursor at 4, 6
    // are cancelled. At the end, started, skipped and cancelled add up to the total.
    const waiting = queue.memberIds.length - queue.cursor;
    queue.cancelled += waiting;
    this.finish(queue);
    return waiting;
  }

  step(queue: TrainingDispatchQueue): void {
    // Without land the queue stays as it is and nobody is skipped.
    if (!JourneyLand.find()) return;
    if (queue.cursor < queue.memberIds.length) this.serveNextMember(queue);
    if (queue.cursor >= queue.memberIds.length) this.finish(queue);
  }

  /** Throttled, so that an open member screen isn't rebuilt for every departure. */
  notifyIfDue(): void {
    // A change inside the interval stays flagged and is announced by a later call.
    if (!this.hasChanged || Time.now() < this.nextNoticeAt) return;
    this.hasChanged = false;
    this.nextNoticeAt = Time.now() + NOTICE_INTERVAL_MS;
    TrainingRepository.notifyChanged();
  }

  private serveNextMember(queue: TrainingDispatchQueue): void {
    const memberId = queue.memberIds[queue.cursor];
    let turn: Turn;
    try {
      turn = this.takeTurn(memberId, queue);
    } catch (error) {
      console.error('[DiscipleTraining] 批量派遣已跳过异常成员', memberId, error);
      // The error may have come after the journey was stored; such a member counts as started.
      turn = TrainingRepository.getJourney(memberId) ? succeed() : refuse('路线暂时无法规划');
    }
    // The cursor and the planning stay, so the next step resumes the same search.
    if (!turn) return;
    if (turn.ok) {
      queue.started++;
    } else {
      queue.skipped++;
      queue.reasons[turn.reason] = (queue.reasons[turn.reason] ?? 0) + 1;
    }
    queue.cursor++;
    delete queue.planningSequence;
    this.planning = null;
    this.hasChanged = true;
  }

  private takeTurn(memberId: string, queue: TrainingDispatchQueue): Turn {
    const member = DiscipleRepository.getById(memberId);
    if (!member) return refuse('成员已不在名册中');
    if (isMemberAutonomyPaused(DiscipleRepository.getRosterIndex(memberId))) {
      return refuse('已停止工作，等待玩家恢复自主');
    }
    // Checked again on every step, since the member's situation can change during a long search.
    const refusal = checkStart(memberId, true);
    if (refusal) return refusal;

    const land = JourneyLand.find(member)!;
    if (!this.planning || !isStillValid(this.planning, land)) this.planning = this.plan(member, queue, land);
    if (!this.planning) return refuse(HOME_UNAVAILABLE);
    const { journey, steps } = this.planning;
    if (!runUntil(steps, Time.now() + FRAME_BUDGET_MS, STEPS_PER_FRAME)) return null;
    if (journey.phase !== 'travelling') return refuse('未找到年限内可往返的路线');
    moveToCurrentMonth(journey);
    setOut(this.planning, queue);
    return succeed();
  }

  private plan(member: DiscipleRecord, queue: TrainingDispatchQueue, land: JourneyLand): Planning | null {
    // Kept in the queue until the turn ends, so that planning the same member again uses the same
    // number instead of taking a new one.
    queue.planningSequence ??= TrainingRepository.state.sequence++;
    const journey = createJourney(member, land, queue, queue.planningSequence);
    if (!journey) return null;
    const traveller = { journey, member, land };
    return { ...traveller, realm: member.realm, steps: planNextLeg(traveller, journey.startedAtMonth) };
  }

  private finish({ total, started, skipped, cancelled, reasons }: TrainingDispatchQueue): void {
    const { state } = TrainingRepository;
    state.lastDispatchReport = { total, started, skipped, cancelled, reasons };
    delete state.dispatchQueue;
    this.planning = null;
    this.hasChanged = true;
    ToastCenter.show(formatReport(state.lastDispatchReport), true);
  }
}
