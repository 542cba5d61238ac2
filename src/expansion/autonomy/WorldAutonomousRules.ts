// Not built yet: a round's targets, visibility and cells within reach. It only groups the commissions by source.
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

/** How far a source reaches, in steps between neighbouring cells. */
export const AUTONOMOUS_RANGE = 15;
/** An autonomous team fights only with this multiple of the enemy's power. */
export const AUTONOMOUS_SAFETY_RATIO = 1.5;
export const AUTONOMOUS_EXPLORATION_INTERVAL_MONTHS = 6;
export const AUTONOMOUS_EXPLORATION_SOURCE_LIMIT = 3;
export const AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT = 20;

/** Names what acts on its own: a branch sect by its building id, or a deployment preset by its id. */
export function autonomousSourceKey(kind: 'branch' | 'headquarters', id: string): string {
  return `${kind}:${id}`;
}

function getSourceKey({ branchSectBuildingId, headquartersPresetId }: ActiveTaskEntry): string | null {
  if (branchSectBuildingId) return autonomousSourceKey('branch', branchSectBuildingId);
  return headquartersPresetId ? autonomousSourceKey('headquarters', headquartersPresetId) : null;
}

const isExploration = (task: ActiveTaskEntry) => task.prototypeId === 'world_exploration_v1';

/** The bookkeeping of one pass over the autonomous sources. */
export class AutonomousActionRound {
  readonly tasksBySource = new Map<string, ActiveTaskEntry[]>();
  readonly explorersBySource = new Map<string, number>();
  totalExplorers = 0;

  constructor(
    readonly world: WorldMapCellData | null,
    tasks: readonly ActiveTaskEntry[],
  ) {
    this.refreshTasks(tasks);
  }

  refreshTasks(tasks: readonly ActiveTaskEntry[]): void {
    this.tasksBySource.clear();
    this.explorersBySource.clear();
    this.totalExplorers = 0;
    for (const task of tasks) {
      const source = getSourceKey(task);
      if (!source) continue;
      this.tasksBySource.set(source, [...(this.tasksBySource.get(source) ?? []), task]);
      if (!isExploration(task)) continue;
      const explorers = Math.max(task.discipleIds.length, task.discipleRosterIndices?.length ?? 0, 1);
      this.explorersBySource.set(source, this.countExplorers(source) + explorers);
      this.totalExplorers += explorers;
    }
  }

  countExplorers(source: string): number {
    return this.explorersBySource.get(source) ?? 0;
  }

  /** The source's first commission that isn't an exploration. */
  findCombatTask(source: string): ActiveTaskEntry | null {
    return this.tasksBySource.get(source)?.find(task => !isExploration(task)) ?? null;
  }

  hasCombatTask(source: string): boolean {
    return this.findCombatTask(source) !== null;
  }

  /** Null when the source may send another explorer. */
  explorationLimitReason(source: string): string | null {
    if (this.countExplorers(source) >= AUTONOMOUS_EXPLORATION_SOURCE_LIMIT) return '本处探索名额已满';
    return this.totalExplorers >= AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT ? '全宗门探索名额已满' : null;
  }
}

export function describeExplorersOut(round: AutonomousActionRound, source: string): string {
  return `探索在外 ${round.countExplorers(source)}/${AUTONOMOUS_EXPLORATION_SOURCE_LIMIT} 人`;
}

export function describeAutonomousExploration(
  round: AutonomousActionRound,
  source: string,
  dueMonth: number,
  month: number,
  isEnabled: boolean,
): string {
  const describeState = () => {
    if (!isEnabled) return '自动探索已关闭';
    if (round.hasCombatTask(source)) return '等待战斗队伍返回';
    const schedule = dueMonth > month ? `下次派遣 ${Math.ceil(dueMonth - month)} 个月后` : '等待派遣';
    return round.explorationLimitReason(source) ?? schedule;
  };
  return `${describeExplorersOut(round, source)} · ${describeState()}`;
}
