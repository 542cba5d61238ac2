import { compareIds } from '../../../base/collation';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { runUntil, type Steps } from '../../../core/time/steps';
import { Time } from '../../../engine/Time';
import { ForceRelationService } from '../../ForceRelationService';
import type { ChallengeExpansionState, NpcWarRecord } from '../../NpcWarRecord';
import { WarWorld } from '../WarWorld';
import { listActiveWars } from '../warRecords';
import { recallArmy, settleComparisonWar } from './comparisonWars';
import { expandChallengeForce, queueChallengeExpansion } from './expansions';

const MAX_STEPS_PER_FRAME = 16;
const FRAME_BUDGET_MS = 1;

/** The jobs are not saved: the war or the queue entry that a job works on stays stored until the job ends. */
const jobsByLand = new WeakMap<WarWorld, Record<'comparison' | 'expansion', Steps<void> | null>>();

/** Creates the queue of a game in challenge mode. */
export function prepareChallengeExpansion({ world }: WarWorld): void {
  world.challengeExpansion ??= { lastEvaluatedMonth: GameTimeService.totalMonths, pendingByForceId: {} };
}

function* settleWar(land: WarWorld, war: NpcWarRecord): Steps<void> {
  try {
    yield* settleComparisonWar(land, war);
  } catch (error) {
    console.error('[WorldNpcWarfareService] 战力比较结算已中止', error);
    recallArmy(war, '本次攻伐未能继续，军团回宗');
  }
}

function findDueComparison(): NpcWarRecord | undefined {
  return listActiveWars().find(
    war =>
      war.powerComparisonOnly &&
      war.status === 'fighting' &&
      GameTimeService.totalMonths >= war.resolveAtMonth,
  );
}

/** Gives the longest waiting sect its one attempt. */
function* expandNextForce(land: WarWorld, queue: ChallengeExpansionState): Steps<void> {
  const [next] = Object.entries(queue.pendingByForceId).sort(
    ([idA, monthA], [idB, monthB]) => monthA - monthB || compareIds(idA, idB),
  );
  if (!next) return;
  const [forceId, month] = next;
  try {
    if (month <= GameTimeService.totalMonths) yield* expandChallengeForce(land, forceId, month);
  } catch (error) {
    console.error('[WorldNpcWarfareService] 本次挑战扩张已跳过', error);
  }
  delete queue.pendingByForceId[forceId];
}

/** Returns the job if it has more to do. */
function runSlice(job: Steps<void>): Steps<void> | null {
  return runUntil(job, Time.now() + FRAME_BUDGET_MS, MAX_STEPS_PER_FRAME) ? null : job;
}

/** One background frame's share of challenge mode. Armies that wait for their result come before new expansions. */
export function pumpChallengeExpansion(): void {
  const land = WarWorld.find();
  const queue = land?.world.challengeExpansion;
  if (!land?.isChallenge || !queue) return;
  const jobs = jobsByLand.get(land) ?? { comparison: null, expansion: null };
  jobsByLand.set(land, jobs);
  const dueWar = findDueComparison();
  if (dueWar) jobs.comparison ??= settleWar(land, dueWar);
  if (jobs.comparison) {
    jobs.comparison = runSlice(jobs.comparison);
  } else if (ForceRelationService.isNearbyCacheReady()) {
    queueChallengeExpansion(land, queue);
    jobs.expansion = runSlice(jobs.expansion ?? expandNextForce(land, queue));
  }
}
