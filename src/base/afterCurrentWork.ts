import { callGuarded } from './guard';

/** Runs once the current work is done, before anything else gets its turn: for notices that one pass would repeat. */
export function afterCurrentWork(owner: string, callback: () => unknown): void {
  queueMicrotask(() => callGuarded(owner, callback, undefined));
}
