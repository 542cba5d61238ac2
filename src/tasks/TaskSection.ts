/*
 * Defines the part of a save that holds the commissions: its shape, its values in a new game and
 * the repair of what was stored. `taskSection` ties these together under the key `tasks`, and
 * `TaskRepository` reads and changes the state through it. The two id lists at the end work on a
 * save that is handed to them instead.
 */
import { readFields, readList, readWhole } from '../base/fields';
import { clamp } from '../base/rounding';
import type { GameSave } from '../core/save/GameSave';
import { SaveSection } from '../core/save/SaveSection';
import type { TripId } from '../members/tripTable';
import { repairActiveTask, repairBoard, repairRetreat } from './repairTaskState';
import { SECT_TASK_SCRIPTURE_PITY_COMPLETIONS } from './sectTaskRules';
import type { ActiveTaskEntry, BoardTaskEntry } from './TaskEntry';

/** A member who has left a team and walks home alone. */
export interface DetachedRetreatEntry {
  id: TripId;
  sourceTaskId: string;
  rosterIndex: number;
  memberName: string;
  /** Counts as `defeated` when absent. */
  kind?: 'recalled' | 'defeated';
  fromCombat: boolean;
  originMapX: number;
  originMapY: number;
  destinationMapX: number;
  destinationMapY: number;
  startedAtMonth: number;
  startedAtMonthProgress: number;
  returnMonths: number;
  /** Months of injury after arriving. */
  recoveryMonths: number;
}

export interface SectTaskState {
  board: BoardTaskEntry[];
  /**
   * An id is either on the board or here: `addActiveTask` takes the offer of the same id off the
   * board.
   */
  active: ActiveTaskEntry[];
  /**
   * The repository's methods change this list without a commit, unlike the board and the active
   * list.
   */
  detachedRetreats: DetachedRetreatEntry[];
  /** By the id of the commission's definition. */
  completedCount: Record<string, number>;
  /** Craft commissions completed since the last one that gave a scripture. */
  scripturePityProgress: number;
  autoDispatch: boolean;
  autoDispatchIncludesDianjiangMembers: boolean;
  /** A negative year makes the next upkeep refill the board. */
  lastRefreshYear: number;
  /**
   * The next number to hand out. `getNextSequence` returns it and then adds one, so a new game's
   * first number is 1.
   */
  sequence: number;
  objectiveGenerationVersion: number;
}

/**
 * Builds new arrays and a new count table on each call, so two games don't share them.
 */
export function createInitialSectTaskState(): SectTaskState {
  return {
    board: [],
    active: [],
    detachedRetreats: [],
    completedCount: {},
    scripturePityProgress: 0,
    autoDispatch: false,
    autoDispatchIncludesDianjiangMembers: false,
    lastRefreshYear: -1,
    sequence: 1,
    objectiveGenerationVersion: 26,
  };
}

/**
 * Names each field of the state, so an unknown field at the top level of the stored data is not
 * carried over.
 */
function normalizeTaskState(value: unknown): SectTaskState {
  const stored = readFields<SectTaskState>(value);
  // Lets negative numbers through, because a refresh year below zero has a meaning and must
  // survive loading.
  const readInteger = (field: unknown, fallback: number) =>
    readWhole(field, fallback, Number.NEGATIVE_INFINITY);
  // May still be negative or too high here; the clamp below brings it into range, as from 12 down
  // to 10.
  const pity = readInteger(stored.scripturePityProgress, 0);
  return {
    board: repairBoard(stored.board),
    active: readList(stored.active, repairActiveTask),
    detachedRetreats: readList(stored.detachedRetreats, repairRetreat),
    completedCount: { ...readFields(stored.completedCount) } as Record<string, number>,
    scripturePityProgress: clamp(pity, 0, SECT_TASK_SCRIPTURE_PITY_COMPLETIONS),
    autoDispatch: stored.autoDispatch === true,
    autoDispatchIncludesDianjiangMembers: stored.autoDispatchIncludesDianjiangMembers === true,
    lastRefreshYear: readInteger(stored.lastRefreshYear, -1),
    sequence: readWhole(stored.sequence, 1, 1),
    objectiveGenerationVersion: readWhole(stored.objectiveGenerationVersion, 0),
  };
}

export function listCommissionIds({ tasks }: GameSave): string[] {
  return tasks.active.map(({ id }) => id);
}

export function listRetreatIds({ tasks }: GameSave): string[] {
  return tasks.detachedRetreats.map(({ id }) => id);
}

/**
 * Adds the type of `tasks` to `GameSave`; it has no effect at run time.
 */
declare module '../core/save/GameSave' {
  interface GameSave {
    tasks: SectTaskState;
  }
}

export const taskSection: SaveSection<'tasks', SectTaskState> = new SaveSection({
  key: 'tasks',
  create: createInitialSectTaskState,
  normalize: normalizeTaskState,
});
