import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import type { ActiveTaskEntry, BoardTaskEntry, TaskStatus } from '../TaskEntry';

/** The time since a commission started, as one advance pass sees it. */
export interface TaskClock {
  readonly now: number;
  /** Whole months. Work on the board's commissions is counted in these. */
  readonly elapsed: number;
  /** Whether this many months have passed since the exact moment of departure. */
  hasReached(months: number): boolean;
}

/** What the kinds report to an advance pass, which acts on it after it has visited every commission. */
export interface PassEvents {
  /** For a change other than that of the status. */
  markChanged(task: ActiveTaskEntry): void;
  addFight(task: ActiveTaskEntry, result: TaskCombatResult): void;
  addExploredCell(task: ActiveTaskEntry): void;
}

/** What went back to the sect without having been handed over. */
export interface ReturnedCargo {
  readonly gift?: boolean;
  readonly offer?: boolean;
  readonly order?: boolean;
}

export interface TaskToast {
  readonly text: string;
  readonly isHighlighted?: boolean;
}

/** What a battle that was fought day by day has brought. */
export interface BattleEnd {
  /** Set when the winners stay where they fought: at their work, or as the cell's garrison. Others head home. */
  readonly stay?: 'at_work' | 'as_garrison';
  /** What a victory is called. */
  readonly victoryText?: string;
  /** Highlights a victory that didn't bring what it was fought for. */
  readonly isInVain?: boolean;
  /** Runs when the result is recorded and the team has its new orders. */
  readonly announce?: () => void;
}

/** Where one kind of commission differs from the shared life cycle. */
export interface TaskKind {
  /** Defaults to the definition's title. */
  getTitle?(offer: BoardTaskEntry): string;
  /** The members' location during the work. Defaults to the name of the place. */
  getWorkLocation?(task: ActiveTaskEntry): string;
  /** The status at this time, for a commission that is neither recalled nor claimable. May roll a fight. */
  advance(task: ActiveTaskEntry, clock: TaskClock, events: PassEvents): TaskStatus;
  /** `canStay` is set for a victory that leaves somebody with the team. By default the team heads home. */
  onBattleEnd?(task: ActiveTaskEntry, result: TaskCombatResult, canStay: boolean): BattleEnd;
  /** What goes into the event log: the result of the fight once there is one, or the outcome at homecoming. */
  readonly report?: 'fight' | 'homecoming';
  /** `logged` also writes the pay into the event log. */
  readonly pay?: 'logged' | 'silent';
  /** Gives up the target, because the team was recalled, redirected or lost. */
  callOff?(task: ActiveTaskEntry, isHome: boolean): void;
  /** Hands in or returns what the team carries when the commission ends. */
  unload?(task: ActiveTaskEntry, ending: 'settled' | 'recalled'): ReturnedCargo;
  /** Defaults to a toast that names the pay. */
  describeHomecoming?(task: ActiveTaskEntry, cargo: ReturnedCargo): TaskToast;
}
