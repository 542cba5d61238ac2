import { isKind } from '../../tasks/kinds/isKind';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { CellNet } from '../../world/cells/CellNet';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

/** How far a source reaches, in steps between neighbouring cells. */
export const AUTONOMOUS_RANGE = 15;
/** An autonomous team fights only with this multiple of the enemy's power. */
export const AUTONOMOUS_SAFETY_RATIO = 1.5;
export const AUTONOMOUS_EXPLORATION_INTERVAL_MONTHS = 6;
export const AUTONOMOUS_EXPLORATION_SOURCE_LIMIT = 3;
export const AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT = 20;

export const NO_EXPLORER_READY = '等待探索成员就绪';
export const EXPLORATION_HELD_BY_THREAT = '领地受威胁，暂停探索';

/** Names what acts on its own: a branch sect by its building id, or a deployment preset by its id. */
export function autonomousSourceKey(kind: 'branch' | 'headquarters', id: string): string {
  return `${kind}:${id}`;
}

function getSourceKey({ branchSectBuildingId, headquartersPresetId }: ActiveTaskEntry): string | null {
  if (branchSectBuildingId) return autonomousSourceKey('branch', branchSectBuildingId);
  return headquartersPresetId ? autonomousSourceKey('headquarters', headquartersPresetId) : null;
}

export const isDefense = (task: ActiveTaskEntry) =>
  Boolean(task.branchDefenseWarId) || isKind(task, 'beast_tide');

/** Geography never changes, and only the few cells that sources act from are ever asked for. */
const cellsByOrigin = new WeakMap<WorldCell, ReadonlyMap<WorldCell, number>>();

function collectAutonomousCells(world: WorldMapCellData, origin: WorldCell): Map<WorldCell, number> {
  const steps = CellNet.of(world.getCells()).walkFrom([origin], undefined, AUTONOMOUS_RANGE);
  steps.delete(origin);
  return steps;
}

/** A stored list of ids as a set. The list is copied again only when it is replaced or changes its length. */
class IdSet {
  private ids: ReadonlySet<string> = new Set();
  private list: readonly string[] = [];
  private length = 0;

  has(id: string): boolean {
    return this.ids.has(id);
  }

  refresh(list: readonly string[]): void {
    if (list === this.list && list.length === this.length) return;
    this.ids = new Set(list);
    this.list = list;
    this.length = list.length;
  }
}

/** The bookkeeping of one pass over the autonomous sources. */
export class AutonomousActionRound {
  readonly tasksBySource = new Map<string, ActiveTaskEntry[]>();
  readonly explorersBySource = new Map<string, number>();
  /** The cells that any team is exploring, whether it is autonomous or not. */
  readonly explorationTargets = new Set<string>();
  /** Both are empty until `refreshVisibility` is called. */
  readonly scoutedCells = new IdSet();
  readonly revealedCells = new IdSet();
  totalExplorers = 0;
  /** The automatic supply settings are applied once in a pass for all adventures and explorations. */
  suppliesPrepared = false;

  constructor(
    readonly world: WorldMapCellData | null,
    tasks: readonly ActiveTaskEntry[],
  ) {
    this.refreshTasks(tasks);
  }

  refreshTasks(tasks: readonly ActiveTaskEntry[]): void {
    this.tasksBySource.clear();
    this.explorersBySource.clear();
    this.explorationTargets.clear();
    this.totalExplorers = 0;
    for (const task of tasks) {
      if (isKind(task, 'exploration')) this.explorationTargets.add(task.locationId);
      const source = getSourceKey(task);
      if (!source) continue;
      this.tasksBySource.set(source, [...(this.tasksBySource.get(source) ?? []), task]);
      if (!isKind(task, 'exploration')) continue;
      const explorers = Math.max(task.discipleIds.length, task.discipleRosterIndices?.length ?? 0, 1);
      this.explorersBySource.set(source, this.countExplorers(source) + explorers);
      this.totalExplorers += explorers;
    }
  }

  refreshVisibility(scoutedCellIds: readonly string[], revealedCellIds: readonly string[]): void {
    this.scoutedCells.refresh(scoutedCellIds);
    this.revealedCells.refresh(revealedCellIds);
  }

  /** The cells within reach and their steps from the origin, nearest first. Water is included; the origin is not. */
  cells(origin: WorldCell): ReadonlyMap<WorldCell, number> {
    if (!this.world) return new Map();
    const cells = cellsByOrigin.get(origin) ?? collectAutonomousCells(this.world, origin);
    cellsByOrigin.set(origin, cells);
    return cells;
  }

  /** Null when the target is out of range. */
  distance(origin: WorldCell, target: WorldCell): number | null {
    return target === origin ? 0 : (this.cells(origin).get(target) ?? null);
  }

  countExplorers(source: string): number {
    return this.explorersBySource.get(source) ?? 0;
  }

  /** The source's first commission that isn't an exploration. */
  findCombatTask(source: string): ActiveTaskEntry | null {
    return this.tasksBySource.get(source)?.find(task => !isKind(task, 'exploration')) ?? null;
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
