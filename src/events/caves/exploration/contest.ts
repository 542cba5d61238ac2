/*
 * Runs the dispute over a cave's main reward, from its discovery to the last message.
 * `discoverReward` either hands the reward over or opens an encounter in state `pending`, which a
 * much weaker rival leaves at once by yielding. Otherwise `decideContest` ends the wait, called
 * for the player or through `decideAutomatically`, and the state becomes `avoided`, `fighting` or
 * `opponent_yielded`. A fight is carried on by the sect's task, and `finishBattle` turns its
 * outcome into `won` or `lost`. The cave's encounter and summary are the shared state, and later
 * steps read both, so they must be set before anything is logged.
 */
import { type ActionResult, refuse, succeed } from '../../../base/ActionResult';
import { fnv1a32, xorshift32 } from '../../../base/random';
import type { TaskCombatResult } from '../../../combat/task/TaskCombatResult';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { ForceRelationService } from '../../../diplomacy/ForceRelationService';
import { listForceMembers, restrictTo } from '../../../diplomacy/wars/sides';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { isCombatReady } from '../../../members/membership';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { listAttachedMembers } from '../../../tasks/dispatch/team';
import { type ActiveTaskEntry, clearFight } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { CaveDecision, CaveEncounter, CaveIncident } from '../CaveIncident';
import { shouldTriggerRewardConflict } from '../CaveRewardRules';
import {
  findCommittedTask,
  findOpponent,
  findStrongestExpedition,
  getOpponentName,
  isContestPending,
} from '../caveRecords';
import { publishChange } from '../caveSignals';
import { changeTask, grantPlayerReward, markResolved } from './outcomes';

/** A rival gives way to a team that is this many times as strong. */
const YIELD_POWER_RATIO = 2;

/** Answers a pending contest, or leaves it to the player by returning null. */
export type CaveDecisionResolver = (cave: CaveIncident, task: ActiveTaskEntry) => CaveDecision | null;

/** The contest's state after a decision. It is `opponent_yielded` when the rival has nobody left to fight. */
export type CaveDecisionResult = ActionResult<CaveEncounter['state']>;

/**
 * While this is null, `decideAutomatically` returns false and pending contests stay with the
 * player.
 */
let automaticResolver: CaveDecisionResolver | null = null;

export function setAutomaticResolver(resolver: CaveDecisionResolver): void {
  automaticResolver = resolver;
}

/** Empty when the contest has cost no favour. */
export function describeFavorLoss(cave: CaveIncident): string {
  const delta = cave.encounter?.relationDelta;
  if (delta === undefined) return '';
  // A delta of 0 means that a loss was rolled but favour couldn't fall any further, so the text
  // says that the limit is reached instead of giving a number.
  return `与${getOpponentName(cave, '对方宗门')}关系${delta < 0 ? delta : '已达下限'}。`;
}

function loseFavor(cave: CaveIncident, encounter: CaveEncounter, cause: 'fight' | 'opponent_yielded'): void {
  const force = getForceDefinition(encounter.opponentForceId);
  // A recorded `relationDelta`, even 0, marks the loss as paid, so one encounter can't cost favour
  // twice.
  if (!force || encounter.relationDelta !== undefined) return;
  // Seeding from the cave and force ids makes the random sequence the same for this pair, so
  // reloading and deciding again doesn't bring a new one.
  const random = xorshift32(fnv1a32(`${cave.id}:${force.id}:cave-relation`));
  const before = ForceRelationService.getPlayerFavor(force.id);
  const favor = ForceRelationService.changePlayerFavor(
    force.id,
    -ForceRelationService.rollEncounterFavorMagnitude(random),
  );
  // Stores the real change, not the roll: if favour can drop by just 5 when 8 was rolled, the
  // delta is -5.
  encounter.relationDelta = favor - before;
  encounter.relationChangedAtMonth = GameTimeService.totalMonths;
  RecordRepository.addRecent('affair', 'world_cave_relation_changed', [
    cave.name,
    force.name,
    cause,
    encounter.relationDelta,
    favor,
  ]);
}

/**
 * Members of the opposing party who still belong to the force and can fight. Empty also when there
 * is no opposing party, so callers treat both cases as nobody left to contest the reward.
 */
function listFitRivals(cave: CaveIncident): DiscipleRecord[] {
  const party = findOpponent(cave);
  return party ? restrictTo(listForceMembers(party.forceId), party.memberIds).filter(isCombatReady) : [];
}

/** Ends the wait for a decision, which doesn't count as exploration. */
function leavePending(cave: CaveIncident, encounter: CaveEncounter, state: CaveEncounter['state']): void {
  const { decisionStartedDaySerial: waitStart } = encounter;
  // Moves the start forward by the length of the wait. With a start on day 100 and a contest open
  // from day 110 to 113, the start becomes 103, so day 113 still counts as exploration day 10.
  // Battle days aren't taken out this way.
  if (waitStart !== undefined && cave.explorationStartedDaySerial !== undefined)
    cave.explorationStartedDaySerial += Math.max(0, GameTimeService.getElapsedDaySerial() - waitStart);
  delete encounter.decisionStartedDaySerial;
  encounter.state = state;
}

/**
 * Reads the summary from the cave, so callers write it first.
 */
function logContestEnd({ name, summary = '' }: CaveIncident): void {
  RecordRepository.addMajor('affair', 'contest_ended', [`洞府「${name}」：${summary}`]);
}

/**
 * The end of a contest that was fought out. Takes the place of the message about the battle, which says less. But a
 * commission that ends with the battle has a last message of its own, and then both are shown.
 */
function announceContestEnd(cave: CaveIncident): void {
  logContestEnd(cave);
  const task = TaskRepository.getActiveById(cave.playerTaskId);
  const goesOn = task !== null && task.status !== 'claimable';
  ToastCenter.show(cave.summary!, true, { topic: goesOn ? task.id : undefined });
}

function yieldReward(cave: CaveIncident, encounter: CaveEncounter): void {
  const name = getOpponentName(cave, '外来宗门');
  // Closes the wait before the reward is granted and the texts are written. Any favour loss must
  // already be recorded by now, as both texts quote it.
  leavePending(cave, encounter, 'opponent_yielded');
  grantPlayerReward(cave);
  cave.summary = `${name}见本宗探索队实力悬殊，放弃争夺；本宗获得《${cave.rewardScriptureName}》。${describeFavorLoss(cave)}`;
  logContestEnd(cave);
  ToastCenter.show(`${name}放弃争夺。${describeFavorLoss(cave)}`, true);
}

/** The team finds the main reward. It keeps it, unless the strongest other party contests it and stands firm. */
export function discoverReward(cave: CaveIncident, task: ActiveTaskEntry): void {
  // Set before the outcome is known, so `explore` doesn't come here again on later days.
  cave.rewardDiscoveryResolved = true;
  const rival = findStrongestExpedition(cave);
  if (!rival || !shouldTriggerRewardConflict(cave)) {
    const reward = `《${cave.rewardScriptureName}》`;
    grantPlayerReward(cave);
    cave.summary = `本宗探索队发现${reward}，${rival ? '此物未引起各宗争夺' : '附近无人争夺'}，已直接收入藏经阁。`;
    ToastCenter.show(`洞府探索获得${reward}，未触发争夺`, true);
    return;
  }
  const encounter: CaveEncounter = {
    opponentForceId: rival.forceId,
    state: 'pending',
    decisionStartedDaySerial: GameTimeService.getElapsedDaySerial(),
  };
  // The encounter has to be on the cave before `listFitRivals` runs, because `findOpponent`
  // identifies the party through it.
  cave.encounter = encounter;
  const rivals = listFitRivals(cave);
  // With a team power of 5000, rivals of 2400 yield (5000 against 4800), while rivals of 2600
  // stand firm (5000 against 5200) and the contest stays pending.
  if (sumPower(listAttachedMembers(task)) < YIELD_POWER_RATIO * sumPower(rivals)) return;
  // Favour is lost when fit rivals back down. A party with nobody able to fight gives way without
  // any cost.
  if (rivals.length > 0) loseFavor(cave, encounter, 'opponent_yielded');
  yieldReward(cave, encounter);
}

/**
 * Both refusals come before the first change to the cave, encounter or task, so a refused battle
 * leaves the contest pending and it can be decided again.
 */
function startBattle(cave: CaveIncident, encounter: CaveEncounter, task: ActiveTaskEntry): ActionResult {
  const party = findOpponent(cave);
  const cells = WorldMapCellData.shared;
  const cell = cells?.getCellById(cave.cellId);
  if (!party || !cells || !cell) return refuse('对方探索队数据尚未就绪');
  const group = WorldNpcGenerator.getOrCreateForceCaveGroup(
    cells,
    cell,
    party.forceId,
    cave.id,
    party.memberIds,
  );
  if (!group) return refuse('对方已经没有能够争夺机缘的成员');
  // The wait ends first, then favour is lost, then the summary is written, since the summary
  // quotes the loss.
  leavePending(cave, encounter, 'fighting');
  encounter.opponentGroupId = group.id;
  loseFavor(cave, encounter, 'fight');
  cave.summary = `本宗接受了${getOpponentName(cave, '外来宗门')}的机缘争夺战。${describeFavorLoss(cave)}`;
  clearFight(task);
  // The task now targets the rival group instead of the cave; `finishBattle` points it back after
  // a victory. Enemy power is floored but kept at 1 or more, so 0.6 becomes 1.
  changeTask(task, {
    status: 'fighting',
    targetId: group.id,
    targetName: getOpponentName(cave, '洞府争夺者'),
    combatMode: 'realtime_individual',
    combatEnemyPower: Math.max(1, Math.floor(WorldNpcGenerator.getGroupCombatPower(group))),
  });
  return succeed();
}

/**
 * The task that may answer the contest: the cave is being explored, the contest is pending, and
 * the committed team is `working`. Anything else gives null, which makes a late or repeated
 * decision fail.
 */
function findDecidingTask(cave: CaveIncident): ActiveTaskEntry | null {
  const task = cave.status === 'player_exploring' && isContestPending(cave) ? findCommittedTask(cave) : null;
  return task?.status === 'working' ? task : null;
}

export function decideContest(cave: CaveIncident | null, decision: CaveDecision): CaveDecisionResult {
  const task = cave && findDecidingTask(cave);
  if (!cave?.encounter || !task) return refuse('洞府中的局势已经发生变化');
  const { encounter } = cave;
  // Checked before the decision is looked at: if the rivals can no longer fight, the sect gets the
  // reward even when it chose to avoid them.
  if (listFitRivals(cave).length === 0) {
    yieldReward(cave, encounter);
  } else if (decision === 'avoid') {
    leavePending(cave, encounter, 'avoided');
    // This summary also tells `finishExploration` that the main reward is dealt with, so an
    // avoided reward isn't granted at the end.
    cave.summary = `本宗避让了${getOpponentName(cave, '另一势力')}对《${cave.rewardScriptureName}》的争夺。`;
    logContestEnd(cave);
  } else {
    const battle = startBattle(cave, encounter, task);
    // Returns without publishing, as nothing has changed.
    if (!battle.ok) return battle;
  }
  publishChange(cave, 'decision');
  return succeed(encounter.state);
}

/**
 * True when a decision was made and carried out. False covers no resolver, a resolver that leaves
 * the choice to the player, and a refused battle.
 */
export function decideAutomatically(cave: CaveIncident): boolean {
  const task = findDecidingTask(cave);
  const decision = task && automaticResolver?.(cave, task);
  const result = decision ? decideContest(cave, decision) : null;
  if (!result?.ok) return false;
  // No message for `opponent_yielded` is needed here, since `yieldReward` has already shown one.
  if (result.value === 'fighting') ToastCenter.show(`奇遇队自动应战。${describeFavorLoss(cave)}`);
  if (result.value === 'avoided') ToastCenter.show('奇遇队战力不足，自动避让主机缘，继续探索');
  return true;
}

/**
 * Resolves the cave but doesn't publish the change; `finishBattle` does that itself after the
 * call.
 */
export function loseContest(cave: CaveIncident, encounter: CaveEncounter): void {
  encounter.state = 'lost';
  cave.summary = `本宗争夺《${cave.rewardScriptureName}》失利，幸存成员正在返宗。${describeFavorLoss(cave)}`;
  announceContestEnd(cave);
  markResolved(cave);
}

/** The commission system has already recorded the result, and sent the team home unless it has won. */
export function finishBattle(cave: CaveIncident, { outcome }: TaskCombatResult): void {
  const { encounter } = cave;
  // Ignores a result that comes after the contest was closed another way, for instance by
  // `abandonExploration`.
  if (encounter?.state !== 'fighting') return;
  // Any outcome other than a victory loses the reward and ends the exploration.
  if (outcome !== 'victory') {
    loseContest(cave, encounter);
    publishChange(cave, 'resolved');
    return;
  }
  encounter.state = 'won';
  grantPlayerReward(cave);
  cave.summary = `本宗击退争夺者，获得《${cave.rewardScriptureName}》。${describeFavorLoss(cave)}`;
  announceContestEnd(cave);
  // Winning doesn't resolve the cave: a team that is still committed goes back to work there and
  // explores the remaining days.
  const task = findCommittedTask(cave);
  if (task) {
    clearFight(task);
    changeTask(task, { status: 'working', targetId: cave.id, targetName: cave.name });
  }
  publishChange(cave, 'phase');
}
