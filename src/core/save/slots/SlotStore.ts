import { SingleWindow } from '../../storage/SingleWindow';
import { GameTimeService } from '../../time/GameTimeService';
import { setCurrentSave } from '../currentSave';
import { SaveFiles } from '../files/SaveFiles';
import type { GameSave } from '../GameSave';
import { SaveLoadError } from '../SaveLoadError';

export const OPEN_ELSEWHERE = '游戏已在另一个窗口中打开，请先关闭那个窗口。';

/** Switches the record and the clock together, so that no write can mix two games. */
export function replaceCurrentSave(save: GameSave | null): void {
  setCurrentSave(save);
  GameTimeService.initFromSave(save?.time, save);
}

/** The files of the slots, and the state that keeps reads, writes and deletions of them in order. */
export class SlotStore {
  static readonly deletions = new Map<string, Promise<void>>();
  /** Incremented by every change to a slot, so that a list read before it is known to be stale. */
  static changeCount = 0;

  private static savedFiles: SaveFiles | null = null;
  /** Incremented when a slot's game is deleted or replaced, so that an overlapping write doesn't restore it. */
  private static readonly generations = new Map<string, number>();
  private static lastTurn: Promise<unknown> = Promise.resolve();
  private static isClaimed = false;

  static get files(): SaveFiles {
    return (SlotStore.savedFiles ??= new SaveFiles());
  }

  static startOver(files: SaveFiles): void {
    SlotStore.savedFiles = files;
    SlotStore.generations.clear();
    SlotStore.noteChange();
  }

  static noteChange(): void {
    SlotStore.changeCount++;
  }

  /** Takes the single-window lock. Must be called before playing or changing any save. */
  static async claim(): Promise<void> {
    if (!(await SingleWindow.claim())) throw new SaveLoadError(OPEN_ELSEWHERE);
    if (SlotStore.isClaimed) return;
    SlotStore.isClaimed = true;
    // Another window may have changed the files since they were read.
    SlotStore.files.forgetIndex();
    SlotStore.noteChange();
  }

  /** Runs work on the files of games that aren't played, unless another window plays. */
  static async runUnlessPlayedElsewhere(work: () => Promise<void>): Promise<void> {
    if (SlotStore.isClaimed) await work();
    else await SingleWindow.runWhileNobodyPlays(work);
  }

  /** Runs whole-game writes one at a time, so that an older state never overwrites a newer one. */
  static takeTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = SlotStore.lastTurn.then(work);
    SlotStore.lastTurn = turn.catch(() => {});
    return turn;
  }

  static async waitForWrites(): Promise<void> {
    await SlotStore.lastTurn;
  }

  /** A game written into a slot that is still being emptied would be removed with the old one. */
  static async waitForDeletions(): Promise<void> {
    await Promise.allSettled(SlotStore.deletions.values());
  }

  static getGeneration(slotId: string): number {
    return SlotStore.generations.get(slotId) ?? 0;
  }

  static raiseGeneration(slotId: string): void {
    SlotStore.generations.set(slotId, SlotStore.getGeneration(slotId) + 1);
  }

  static isReplacedSince(slotId: string, generation: number): boolean {
    return SlotStore.deletions.has(slotId) || SlotStore.getGeneration(slotId) !== generation;
  }
}
