/*
 * Turns cave incidents into entries of the affairs list and writes the text shown for each.
 * `listOpen` pairs the caves with the sect's tasks and lets `toAffair` decide whether an entry
 * exists, how urgent it is and when it expires. `describe` gets back a source id and status, so it
 * looks up the cave and task afresh and picks one of three texts: a waiting contest, a protected
 * cave nobody was sent to, or a team at work. `watch` asks for a refresh when caves or the task
 * board change.
 */
import { clamp } from '../../base/rounding';
import { SECT_TASK_GRADE_NAMES } from '../../tasks/catalog/SectTaskPrototype';
import { isKind } from '../../tasks/kinds/isKind';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { type ActiveTaskEntry, isTaskRecalled } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import type { AffairDescription, AffairSource, OpenAffair } from '../affairs/AffairSource';
import { type CaveIncident, EXPLORATION_DAYS } from './CaveIncident';
import {
  findCave,
  findOpponent,
  findPlaceName,
  getOpponentName,
  getRemainingProtectionMonths,
  isContestPending,
  listCaves,
} from './caveRecords';
import { WorldCaveIncidentService } from './WorldCaveIncidentService';

const SEARCHING = '探索队正在洞府内搜寻机缘，事件会按天推进并在完成后自动返宗。';

const CONTEST_STAGE = '遭遇外宗，等待宗门决策';

/**
 * Keyed by task status, plus two states that the status alone doesn't tell: `recalled`, and
 * `waiting`, which depends on the cave as well.
 */
const STAGES: Readonly<
  Record<ActiveTaskEntry['status'] | 'recalled' | 'waiting', readonly [string, string]>
> = {
  recalled: ['已召回，返宗途中', '该次探索已主动取消，出征成员正在按真实大地图行程返回宗门。'],
  travelling: ['前往洞府', '探索队已经从宗门出发，正在大地图上赶往洞府所在地。'],
  waiting: ['已抵达，等待护阵消散', '探索队已经按时抵达洞府，正等待护阵消散后进入。'],
  working: ['洞府探索中', SEARCHING],
  fighting: ['机缘争夺中', '探索途中遭遇其他宗门争夺，当前结果将由真实战斗决定。'],
  returning: ['探索结束，返宗途中', '洞府探索已经结束，所得结果已结算，队伍正在返回宗门。'],
  claimable: ['队伍已经返宗', SEARCHING],
};

function listCaveTasks(): ActiveTaskEntry[] {
  return TaskRepository.listActive().filter(task => isKind(task, 'cave'));
}

/**
 * Several keys are compared because a task's target moves: `startBattle` points `targetId` at the
 * rival group during a fight, so the match must then come from one of the other two.
 */
function findTask({ id, playerTaskId }: CaveIncident, tasks: readonly ActiveTaskEntry[]) {
  return tasks.find(task => task.id === playerTaskId || task.caveIncidentId === id || task.targetId === id);
}

/**
 * The order of the tests matters. A waiting contest outranks the task that is still attached to
 * it, and a task outranks the protection deadline. Null means no entry, as for a resolved cave
 * without a task.
 */
function toAffair(cave: CaveIncident, task: ActiveTaskEntry | undefined): OpenAffair | null {
  const affair = {
    sourceId: cave.id,
    category: 'opportunity',
    createdAtMonth: cave.appearedAtMonth,
  } as const;
  if (isContestPending(cave)) return { ...affair, priority: 'urgent', status: 'pending', taskId: task?.id };
  if (task || cave.status === 'player_exploring')
    return { ...affair, priority: 'normal', status: 'active', taskId: task?.id };
  if (cave.status !== 'protected') return null;
  return { ...affair, priority: 'urgent', status: 'pending', expiresAtMonth: cave.opensAtMonth };
}

function getStage(
  cave: CaveIncident,
  task: ActiveTaskEntry | undefined,
): readonly [name: string, description: string] {
  if (!task) {
    const name = cave.status === 'player_exploring' ? '洞府探索中' : '状态同步中';
    return [name, '本宗队伍正在处理这座洞府，事务将随真实事件状态自动更新。'];
  }
  if (isTaskRecalled(task)) return STAGES.recalled;
  // A team that is `working` while the cave is still protected has arrived early, so it gets the
  // waiting text instead of the exploring one.
  return STAGES[task.status === 'working' && cave.status === 'protected' ? 'waiting' : task.status];
}

function describeProgress(cave: CaveIncident, task: ActiveTaskEntry): string | undefined {
  const percent = Math.round(100 * TaskDispatchService.getTaskMapProgress(task));
  if (isTaskRecalled(task)) return `返宗行程 ${percent}%`;
  if (task.status === 'travelling') return `去程 ${percent}%`;
  if (task.status === 'returning') return `返宗行程 ${Math.max(0, 100 - percent)}%`;
  // The day count keeps running during a battle, since `explore` freezes it just for a pending
  // contest. It can therefore pass the limit, and the clamp keeps the text from showing more days
  // than there are.
  const days = clamp(cave.explorationDays ?? 0, 0, EXPLORATION_DAYS);
  return cave.status === 'player_exploring' ? `洞府探索 ${days}/${EXPLORATION_DAYS} 日` : undefined;
}

function describeCave(cave: CaveIncident, isPending: boolean): AffairDescription<'world_cave'> {
  const task = findTask(cave, listCaveTasks());
  const common = { categoryName: '机缘', title: cave.name, incident: cave, task };
  const place = findPlaceName(cave) ?? '位置尚未载入';
  const reward = `《${cave.rewardScriptureName}》`;
  // Must come before the `isPending` test: a contest's affair is pending too, and would otherwise
  // be described as a newly appeared cave.
  if (isContestPending(cave)) {
    return {
      ...common,
      source: `探索地点：${place}`,
      description: `${getOpponentName(cave, '外来宗门')}准备夺取本宗刚刚发现的机缘。探索已经停下，宗门决定抢夺还是避让之后，队伍才会继续行动。`,
      details: [
        `当前阶段：${CONTEST_STAGE}`,
        `对方探索队：${findOpponent(cave)?.memberIds.length ?? 0} 人`,
        `争夺目标：${reward}`,
      ],
      stageText: CONTEST_STAGE,
    };
  }
  if (isPending) {
    return {
      ...common,
      source: `现世地点：${place}`,
      description: `一座${SECT_TASK_GRADE_NAMES[cave.grade]}洞府现世。护阵消散后，各宗将同时进入探索；若要参与，必须在期限内派队抵达。`,
      details: [
        `护阵剩余：约 ${Math.ceil(getRemainingProtectionMonths(cave))} 月`,
        `已知机缘：${reward}`,
        `响应宗门：${cave.npcExpeditions.length} 家`,
      ],
      stageText: '等待宗门决策',
    };
  }
  const [stageText, description] = getStage(cave, task);
  return {
    ...common,
    source: `探索地点：${place}`,
    description,
    details: [
      `当前阶段：${stageText}`,
      `出征成员：${task?.discipleIds.length ?? 0} 人`,
      `目标机缘：${reward}`,
    ],
    stageText,
    progressText: task && describeProgress(cave, task),
  };
}

export const CAVE_AFFAIRS: AffairSource<'world_cave'> = {
  kind: 'world_cave',
  watch(requestRefresh) {
    WorldCaveIncidentService.onChanged((_, kind) => {
      // Progress changes are filtered out, so the passing of exploration days alone doesn't
      // rebuild the list.
      if (kind !== 'progress') requestRefresh();
    });
    WorldCaveIncidentService.onDecisionRequired(requestRefresh);
    TaskRepository.onBoardChanged(requestRefresh);
  },
  listOpen() {
    const tasks = listCaveTasks();
    // A null from `toAffair` becomes an empty array, which `flatMap` drops.
    return listCaves().flatMap(cave => toAffair(cave, findTask(cave, tasks)) ?? []);
  },
  describe({ sourceId, status }) {
    const cave = findCave(sourceId);
    return cave && describeCave(cave, status === 'pending');
  },
};
