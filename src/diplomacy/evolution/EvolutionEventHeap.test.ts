/*
 * Checks the heap against a plain map that receives the same random changes, then empties the heap
 * and compares the order. The fixed seed makes every run repeat the same sequence.
 */
import { expect, it } from 'vitest';
import { compareIds } from '../../base/collation';
import { mulberry32, rollBetween } from '../../base/random';
import { EvolutionEventHeap } from './EvolutionEventHeap';

it('gives the last event of each key, by month and then by key, after any mix of changes', () => {
  const random = mulberry32(1);
  const heap = new EvolutionEventHeap();
  const expected = new Map<string, number>();
  for (let i = 0; i < 2000; i++) {
    const key = `key${rollBetween(random, 1, 300)}`;
    // Month 0 removes the key and month 1 stores NaN, which must also remove it, so only months
    // above 1 stay expected.
    const month = rollBetween(random, 0, 20);
    if (month === 0) heap.remove(key);
    else heap.set({ key, forceId: '', month: month === 1 ? Number.NaN : month });
    if (month > 1) expected.set(key, month);
    else expected.delete(key);
  }
  const popped = [];
  for (let event = heap.pop(); event; event = heap.pop()) popped.push([event.key, event.month]);
  expect(popped).toEqual([...expected].sort(([a, first], [b, second]) => first - second || compareIds(a, b)));
});
