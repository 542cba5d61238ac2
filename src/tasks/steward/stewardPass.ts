/*
 * Carries out one round of automatic work on the task board, as a generator that pauses between
 * small steps so its caller can spread the work. Deliveries come first and need only the stock;
 * after them teams are planned for the remaining dispatch offers and then sent. Changes to the
 * game go through the caller's commit, whose answer decides what is counted. Both kinds of work
 * take offers in the same order of urgency, and a single toast sums up the result.
 */
import { compareIds } from '../../base/collation';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { Steps } from '../../core/time/steps';
import { countStoredGoods } from '../../events/trade/tradeGoods';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { listSectTaskPrototypes } from '../catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../catalog/SectTaskPrototype';
import { MAX_AUTO_DISPATCH_ROUND_TRIP_MONTHS } from '../dispatch/departure';
import { TaskDispatchService } from '../TaskDispatchService';
import type { BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { canSend, isAvailable, listCandidatesSteps } from './candidates';
import { type TeamNeeds, TeamPlanner } from './TeamPlanner';

/** New stock can only make a delivery possible, so it needs no look at the members. */
export type PassScope = 'deliveries' | 'everything';

/** Makes a change to the game on the steward's behalf and returns whether it was accepted. An exception is logged. */
export type Commit = (action: () => { readonly ok: boolean }, failureText: string) => boolean;

/**
 * An offer on the board together with the catalog entry that it was made from.
 */
interface Job {
  readonly offer: BoardTaskEntry;
  readonly prototype: SectTaskPrototype;
}

/**
 * The first difference that is not zero decides: earlier expiry, then offers that need a skill,
 * then the longer time on the board, then the id, which keeps ties in a fixed order. If only a
 * needs a skill, the second term is 0 - 1 = -1 and a comes first.
 */
function byUrgency(a: Job, b: Job): number {
  const needsSkill = ({ prototype }: Job) => Number(prototype.skillRequirement !== undefined);
  return (
    a.offer.expiresAtMonth - b.offer.expiresAtMonth ||
    needsSkill(b) - needsSkill(a) ||
    a.offer.appearsAtMonth - b.offer.appearsAtMonth ||
    compareIds(a.offer.id, b.offer.id)
  );
}

/** The main quest's request is left to the player. */
function listJobs(mode: SectTaskPrototype['completionMode']): Job[] {
  // The flatMap makes a new array, so sorting it leaves the repository's view in its own order.
  return TaskRepository.getBoardRuntimeView()
    .flatMap(offer => {
      const prototype = listSectTaskPrototypes().find(({ id }) => id === offer.prototypeId);
      // An offer whose prototype is not in the catalog yields undefined here and is dropped.
      const isJob =
        prototype?.completionMode === mode && !OpeningMainQuestService.isOpeningAidRequestTask(offer.id);
      return isJob ? { offer, prototype } : [];
    })
    .sort(byUrgency);
}

/**
 * Asks for at least one stored unit, not for the required quantity. Whether a delivery is accepted
 * is left to the submission.
 */
function isInStock({ offer }: Job): boolean {
  return countStoredGoods(offer.requiredProductId ?? '') > 0;
}

/**
 * An override on the offer replaces the prototype's member limit. Without a recommended power any
 * team is strong enough, and without a skill requirement isSkilled stays undefined.
 */
function describeNeeds({ offer, prototype }: Job): TeamNeeds {
  const { skillRequirement: required } = prototype;
  return {
    memberLimit: offer.memberCountMaxOverride ?? prototype.memberCountMax,
    minPower: offer.recommendedPower ?? 0,
    isSkilled: required && (member => getEffectiveDiscipleSkill(member, required.skill) >= required.value),
    canTravel: members => {
      // The estimate depends on who travels, so it is made for each proposed team. Null counts as
      // unreachable; a round trip of exactly the maximum is still allowed.
      const trip = TaskDispatchService.estimateTaskRoundTripMonths(offer, members);
      return trip !== null && trip.outboundMonths + trip.returnMonths <= MAX_AUTO_DISPATCH_ROUND_TRIP_MONTHS;
    },
  };
}

function* planTeams(): Steps<Map<BoardTaskEntry, DiscipleRecord[]>> {
  const plans = new Map<BoardTaskEntry, DiscipleRecord[]>();
  const jobs = listJobs('dispatch');
  // Returns before the candidates are gathered, which would be wasted work without an offer.
  if (jobs.length === 0) return plans;
  // One planner serves all jobs, so a member reserved for an urgent offer is not offered to a
  // later one. The Map keeps the order of insertion, and dispatching therefore follows urgency
  // too.
  const planner = new TeamPlanner(yield* listCandidatesSteps(), isAvailable);
  for (const job of jobs) {
    yield;
    const team = yield* planner.reserveTeam(describeNeeds(job));
    if (team) plans.set(job.offer, team);
  }
  return plans;
}

/**
 * A count of zero leaves its part out, and two zeros show no toast. With 1 and 0 the text is
 * 任务堂已自动提交 1 项委托.
 */
function report(submitted: number, dispatched: number): void {
  const parts = [submitted > 0 && `提交 ${submitted} 项`, dispatched > 0 && `派遣 ${dispatched} 项`].filter(
    Boolean,
  );
  if (parts.length > 0)
    ToastCenter.show(`任务堂已自动${parts.join('、')}委托`, false, { routine: 'dispatch' });
}

/** One round of the steward's work on the board. What was done is reported even when the pass is broken off. */
export function* runStewardPass(scope: PassScope, commit: Commit): Steps<void> {
  let submitted = 0;
  let dispatched = 0;
  try {
    // The stock is checked for the whole list before the first submission. With one pill and two
    // orders both are tried, and only the accepted one is counted.
    for (const { offer } of listJobs('item_delivery').filter(isInStock)) {
      yield;
      const submit = () => TaskDispatchService.submitItemDelivery(offer.id, true);
      if (commit(submit, '自动提交失败')) submitted++;
    }
    if (scope === 'deliveries') return;
    for (const [offer, team] of yield* planTeams()) {
      yield;
      // The player may have given a member other work since the team was planned.
      if (!canSend(team)) continue;
      const memberIds = team.map(({ id }) => id);
      const dispatch = () => TaskDispatchService.dispatch(offer.id, memberIds, { automatic: true });
      if (commit(dispatch, '自动派遣失败')) dispatched++;
    }
  } finally {
    // In a finally block, so it also runs after the early return for deliveries and when the
    // caller ends the generator midway.
    report(submitted, dispatched);
  }
}
