/*
 * Moves a cave through its phases as time passes. When protection ends, `advanceCave` hands the
 * cave to the sect's team if it arrived in time, and otherwise to the NPC parties, who settle it a
 * month later. A team's exploration is counted in days, finds the main reward on the way and ends
 * in a settlement, a lost contest or an abandonment. The phases are read from the record on each
 * call, so the calls can be irregular.
 */
import { GameTimeService } from '../../../core/time/GameTimeService';
import { isNotLater, isReached } from '../../../core/time/timePoints';
import { type ActiveTaskEntry, getSiteArrivalMonth } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { type CaveIncident, EXPLORATION_DAYS } from '../CaveIncident';
import { findCommittedTask, findStrongestExpedition, isContestPending } from '../caveRecords';
import { decideAutomatically, discoverReward, loseContest } from './contest';
import { advanceExpeditions, changeTask, grantPlayerReward, markResolved, sendTeamHome } from './outcomes';
import { settleExploration } from './settlement';

const DISCOVERY_DAY = 10;
const NPC_CONTEST_MONTHS = 1;

function endProtection(cave: CaveIncident): void {
  const task = findCommittedTask(cave);
  // An arrival exactly at the opening month counts as in time. A later team isn't waited for:
  // `advanceCave` sends it home in the same call.
  if (!task || !isNotLater(getSiteArrivalMonth(task), cave.opensAtMonth)) {
    cave.status = 'npc_resolving';
    cave.npcResolutionAtMonth = GameTimeService.totalMonths + NPC_CONTEST_MONTHS;
    return;
  }
  cave.status = 'player_exploring';
  // Days count from the call that opens the cave, not from the opening month, so a late call
  // doesn't use up exploration days.
  cave.explorationStartedDaySerial = GameTimeService.getElapsedDaySerial();
  cave.explorationDays = 0;
  if (task.status === 'travelling') changeTask(task, { status: 'working' });
}

function resolveAmongNpcs(cave: CaveIncident): void {
  const winner = findStrongestExpedition(cave);
  if (winner) {
    const name = getForceDefinition(winner.forceId)?.name ?? '外来势力';
    cave.winnerForceId = winner.forceId;
    cave.summary = `${name}夺得了《${cave.rewardScriptureName}》，各方已经返程。`;
  } else {
    cave.summary = '无人及时赶到，洞府将在三个月内渐渐隐没。';
  }
  markResolved(cave);
}

/** The team was recalled, sent elsewhere or wiped out. It keeps what it has found, but gets no settlement. */
function abandonExploration(cave: CaveIncident): void {
  const { encounter } = cave;
  if (encounter?.state === 'fighting') {
    loseContest(cave, encounter);
    return;
  }
  // A summary from a contest already won or avoided is kept; with none, or with a contest still
  // waiting, the withdrawal becomes the result.
  if (!cave.summary || isContestPending(cave)) {
    const isOnItsWayHome = TaskRepository.getActiveById(cave.playerTaskId) !== null;
    cave.summary = `本宗探索队已${isOnItsWayHome ? '撤回' : '结束行动'}，放弃本次洞府争夺。`;
  }
  if (encounter?.state === 'pending') encounter.state = 'avoided';
  markResolved(cave);
}

function finishExploration(cave: CaveIncident, task: ActiveTaskEntry): void {
  // An existing summary means the main reward was already decided. Granting it here regardless
  // would give the sect a reward it had avoided.
  if (!cave.summary) {
    grantPlayerReward(cave);
    cave.summary = `本宗完成洞府探索，获得《${cave.rewardScriptureName}》。`;
  }
  settleExploration(cave, task);
  markResolved(cave);
  sendTeamHome(cave, task);
}

function explore(cave: CaveIncident, task: ActiveTaskEntry): void {
  const today = GameTimeService.getElapsedDaySerial();
  cave.explorationStartedDaySerial ??= today;
  // The days stand still while a contest waits.
  const lastDay = isContestPending(cave) ? (cave.encounter!.decisionStartedDaySerial ??= today) : today;
  const days = Math.max(0, lastDay - cave.explorationStartedDaySerial);
  cave.explorationDays = days;
  // Compares with `>=` so that a jump over the tenth day still triggers the discovery; the two
  // flags keep it from happening twice.
  if (days >= DISCOVERY_DAY && !cave.rewardDiscoveryResolved && !cave.encounter) discoverReward(cave, task);
  decideAutomatically(cave);
  // Read after `decideAutomatically`, which may have just settled the contest or begun a battle.
  // Either way `days` stays valid, because `leavePending` shifts the start by the wait.
  const isContested = isContestPending(cave) || cave.encounter?.state === 'fighting';
  if (days >= EXPLORATION_DAYS && !isContested) finishExploration(cave, task);
}

/** Brings a cave up to the present, however many days have passed since the last call. */
export function advanceCave(cave: CaveIncident): void {
  if (cave.status === 'protected' && isReached(cave.opensAtMonth)) endProtection(cave);
  // Looked up after protection may have ended, so a cave that has just opened goes on to its next
  // phase in this same call.
  const task = findCommittedTask(cave);
  if (cave.status === 'player_exploring') {
    if (task) explore(cave, task);
    else abandonExploration(cave);
  } else if (cave.status !== 'protected') {
    if (task) sendTeamHome(cave, task);
    // Fills in the months that an older record lacks.
    if (cave.status === 'resolved') markResolved(cave);
    else if (isReached(cave.npcResolutionAtMonth ?? cave.opensAtMonth)) resolveAmongNpcs(cave);
  }
  // Runs in every phase. Repeating it after `markResolved` does no harm, as return months that are
  // already set are kept.
  advanceExpeditions(cave);
}
