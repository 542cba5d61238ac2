/*
 * Runs `SingleWindow` against stubbed lock managers with fixed answers, so slow grants and frozen
 * windows are covered without real waiting.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { SingleWindow } from './SingleWindow';

it('is refused only when another window holds the lock, not when the browser is slow to grant it', async () => {
  let freeLock: object | null = null;
  const request = async (_name: string, { signal }: LockOptions, use: (lock: object | null) => unknown) => {
    // Each request with a signal times out, so `claim` falls back to `ifAvailable`, where null
    // means that the lock is taken.
    if (signal) throw new DOMException('too slow', 'TimeoutError');
    return use(freeLock);
  };
  vi.stubGlobal('navigator', { locks: { request } });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await SingleWindow.claim()).toBe(false);
  // A refused claim isn't cached, so the next call asks again.
  freeLock = {};
  expect(await SingleWindow.claim()).toBe(true);
});

it('leaves the upkeep to another window that is at it, which may be frozen', async () => {
  const request = async (_name: string, ...rest: unknown[]) => {
    const use = rest.pop() as (lock: object | null) => unknown;
    const [options] = rest as LockOptions[];
    // Waiting for the lock would hang the test. The null lock alone must prevent the work,
    // although the query reports no held locks.
    return options?.ifAvailable ? use(null) : new Promise(() => {});
  };
  vi.stubGlobal('navigator', { locks: { request, query: async () => ({ held: [] }) } });
  onTestFinished(() => void vi.unstubAllGlobals());
  const work = vi.fn();
  await SingleWindow.runWhileNobodyPlays(work);
  expect(work).not.toHaveBeenCalled();
});
