import { callGuarded } from './guard';

/** Runs the callback in a microtask. Used to coalesce notifications that one pass would otherwise repeat. */
export function afterCurrentWork(owner: string, callback: () => unknown): void {
  queueMicrotask(() => callGuarded(owner, callback, undefined));
}
