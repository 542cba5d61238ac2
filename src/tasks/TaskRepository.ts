import { compareIds } from '../base/collation';
import { ListenerSet } from '../base/ListenerSet';
import { type ActiveTaskEntry, type BoardTaskEntry, hasTaskFailed, isTaskRecalled } from './TaskEntry';
import { type DetachedRetreatEntry, taskSection } from './TaskSection';

type AutoDispatchSwitch = 'autoDispatch' | 'autoDispatchIncludesDianjiangMembers';

const completed = new ListenerSet<{ taskId: string; succeeded: boolean }>('TaskRepository');
const abandoned = new ListenerSet<string>('TaskRepository');

function takeById<Entry extends { id: string }>(list: Entry[], id: string): Entry | null {
  const index = list.findIndex(entry => entry.id === id);
  return index < 0 ? null : list.splice(index, 1)[0];
}

function countCompletion({ id, prototypeId }: BoardTaskEntry | ActiveTaskEntry, succeeded: boolean): void {
  const { completedCount } = taskSection.state;
  completedCount[prototypeId] = (completedCount[prototypeId] ?? 0) + 1;
  taskSection.commit();
  completed.notify({ taskId: id, succeeded });
}

function setSwitch(field: AutoDispatchSwitch, isOn: boolean): boolean {
  if (taskSection.state[field] === isOn) return false;
  taskSection.state[field] = isOn;
  taskSection.commit();
  return true;
}

/**
 * The board, the commissions under way and the members who walk home alone. It hands out the stored entries: after
 * changing one, call `notifyChanged`.
 */
export class TaskRepository {
  /** Fires for changes of the board, the active list and the two switches of automatic dispatch. */
  static onBoardChanged(listener: () => void): () => void {
    return taskSection.onChanged(listener);
  }

  static onTaskCompleted(listener: (taskId: string, succeeded: boolean) => void): () => void {
    return completed.add(({ taskId, succeeded }) => listener(taskId, succeeded));
  }

  /** The team was recalled and is home again, or it was sent on to another commission. */
  static onTaskAbandoned(listener: (taskId: string) => void): () => void {
    return abandoned.add(listener);
  }

  static notifyChanged(): void {
    taskSection.commit();
  }

  /** Oldest first. */
  static listBoard(): BoardTaskEntry[] {
    return taskSection.state.board.toSorted(
      (a, b) => a.appearsAtMonth - b.appearsAtMonth || compareIds(a.id, b.id),
    );
  }

  /** The stored list, in the order of posting. */
  static getBoardRuntimeView(): readonly BoardTaskEntry[] {
    return taskSection.state.board;
  }

  static getBoardById(id: string): BoardTaskEntry | null {
    return taskSection.state.board.find(offer => offer.id === id) ?? null;
  }

  static addBoardEntry(offer: BoardTaskEntry): void {
    taskSection.state.board.push(offer);
    taskSection.commit();
  }

  /** Returns how many were removed. */
  static removeBoardEntries(matches: (offer: BoardTaskEntry) => boolean): number {
    const { state } = taskSection;
    const kept = state.board.filter(offer => !matches(offer));
    const removed = state.board.length - kept.length;
    if (removed === 0) return 0;
    state.board = kept;
    taskSection.commit();
    return removed;
  }

  static completeBoardEntry(id: string): BoardTaskEntry | null {
    const offer = takeById(taskSection.state.board, id);
    if (offer) countCompletion(offer, true);
    return offer;
  }

  /** Oldest first. */
  static listActive(): ActiveTaskEntry[] {
    return taskSection.state.active.toSorted((a, b) => a.startMonth - b.startMonth || compareIds(a.id, b.id));
  }

  /** The stored list, in the order of dispatch. */
  static getActiveRuntimeView(): readonly ActiveTaskEntry[] {
    return taskSection.state.active;
  }

  static getActiveById(id: string | null | undefined): ActiveTaskEntry | null {
    return taskSection.state.active.find(task => task.id === id) ?? null;
  }

  /** Takes the offer of the same id off the board, if there is one. False when the id is already active. */
  static addActiveTask(task: ActiveTaskEntry): boolean {
    if (TaskRepository.getActiveById(task.id)) return false;
    takeById(taskSection.state.board, task.id);
    taskSection.state.active.push(task);
    taskSection.commit();
    return true;
  }

  /** Returns the replaced entry; null when it is missing or another entry has the new id. */
  static replaceActiveTask(id: string, replacement: ActiveTaskEntry): ActiveTaskEntry | null {
    const { active } = taskSection.state;
    const index = active.findIndex(task => task.id === id);
    if (index < 0 || (replacement.id !== id && TaskRepository.getActiveById(replacement.id))) return null;
    const [replaced] = active.splice(index, 1, replacement);
    taskSection.commit();
    if (replacement.id !== id) abandoned.notify(id);
    return replaced;
  }

  /** `update` changes an entry in place and returns whether it did. Returns how many were changed. */
  static updateActiveEntries(update: (task: ActiveTaskEntry) => boolean): number {
    const changed = taskSection.state.active.filter(update).length;
    if (changed > 0) taskSection.commit();
    return changed;
  }

  /** Null unless the commission is claimable. */
  static completeActiveTask(id: string): ActiveTaskEntry | null {
    const task = TaskRepository.getActiveById(id);
    if (task?.status !== 'claimable') return null;
    takeById(taskSection.state.active, id);
    countCompletion(task, !hasTaskFailed(task));
    return task;
  }

  /** Null unless the commission was recalled. */
  static removeRecalledActiveTask(id: string): ActiveTaskEntry | null {
    const task = TaskRepository.getActiveById(id);
    if (!task || !isTaskRecalled(task)) return null;
    TaskRepository.removeActiveTaskWithoutCompletion(id);
    abandoned.notify(id);
    return task;
  }

  static removeActiveTaskWithoutCompletion(id: string): ActiveTaskEntry | null {
    const task = takeById(taskSection.state.active, id);
    if (task) taskSection.commit();
    return task;
  }

  static listDetachedRetreats(): readonly DetachedRetreatEntry[] {
    return taskSection.state.detachedRetreats;
  }

  /** A member has one retreat at most, so this replaces an earlier one. */
  static setDetachedRetreat(retreat: DetachedRetreatEntry): void {
    TaskRepository.removeDetachedRetreats(({ rosterIndex }) => rosterIndex === retreat.rosterIndex);
    taskSection.state.detachedRetreats.push(retreat);
  }

  /** Returns the removed retreats. */
  static removeDetachedRetreats(matches: (retreat: DetachedRetreatEntry) => boolean): DetachedRetreatEntry[] {
    const { state } = taskSection;
    const removed = state.detachedRetreats.filter(matches);
    if (removed.length > 0)
      state.detachedRetreats = state.detachedRetreats.filter(one => !removed.includes(one));
    return removed;
  }

  static isAutoDispatchEnabled(): boolean {
    return taskSection.state.autoDispatch;
  }

  /** Returns whether the switch changed. */
  static setAutoDispatchEnabled(isOn: boolean): boolean {
    return setSwitch('autoDispatch', isOn);
  }

  static doesAutoDispatchIncludeDianjiangMembers(): boolean {
    return taskSection.state.autoDispatchIncludesDianjiangMembers;
  }

  /** Returns whether the switch changed. */
  static setAutoDispatchIncludesDianjiangMembers(isOn: boolean): boolean {
    return setSwitch('autoDispatchIncludesDianjiangMembers', isOn);
  }

  /** Returns the new progress. */
  static advanceScripturePity(limit: number): number {
    const { state } = taskSection;
    state.scripturePityProgress = Math.min(limit, state.scripturePityProgress + 1);
    return state.scripturePityProgress;
  }

  static resetScripturePity(): void {
    taskSection.state.scripturePityProgress = 0;
  }

  /** A serial number for the id of an entry or a retreat. */
  static getNextSequence(): number {
    return taskSection.state.sequence++;
  }

  static getObjectiveGenerationVersion(): number {
    return taskSection.state.objectiveGenerationVersion;
  }

  static setObjectiveGenerationVersion(version: number): void {
    taskSection.state.objectiveGenerationVersion = version;
  }

  static getLastRefreshYear(): number {
    return taskSection.state.lastRefreshYear;
  }

  static markRefreshYear(year: number): void {
    const { state } = taskSection;
    state.lastRefreshYear = Math.max(state.lastRefreshYear, year);
  }

  /** Makes the next upkeep refill the board. */
  static invalidateRefreshYear(): void {
    const { state } = taskSection;
    state.lastRefreshYear = Math.min(state.lastRefreshYear, -1);
  }
}
