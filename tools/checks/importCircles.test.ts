/*
 * Tests the search for import circles and its comparison with a list of known ones, on a small
 * graph with two circles. `main.ts` and `base.ts` belong to neither: nothing imports the first,
 * and the second imports nothing.
 */
import { expect, it } from 'vitest';
import { findCircleFaults, findCircles } from './importCircles';

const GRAPH = new Map(
  Object.entries({
    'main.ts': ['hall/Hall.ts', 'shop/Shop.ts'],
    'hall/Hall.ts': ['hall/guests.ts'],
    'hall/guests.ts': ['hall/Hall.ts', 'base.ts'],
    'shop/Shop.ts': ['shop/goods.ts', 'hall/Hall.ts'],
    'shop/goods.ts': ['shop/prices.ts', 'base.ts'],
    'shop/prices.ts': ['shop/Shop.ts'],
    'base.ts': [],
  }),
);

it('finds the files that reach each other', () => {
  expect(findCircles(GRAPH)).toEqual([
    ['hall/Hall.ts', 'hall/guests.ts'],
    ['shop/Shop.ts', 'shop/goods.ts', 'shop/prices.ts'],
  ]);
});

it('reports a new circle, also one that joins two known ones, and a known one that is gone', () => {
  const known = [['hall/'], ['shop/Shop.ts', 'shop/goods.ts', 'shop/prices.ts']];
  expect(findCircleFaults(GRAPH, known)).toEqual([]);
  expect(findCircleFaults(GRAPH, [['hall/']])).toEqual([
    expect.stringContaining('shop/Shop.ts, shop/goods.ts'),
  ]);
  // The new import from hall to shop closes a way back, so all five files form one circle. No
  // single known entry covers it, yet every known path still lies in a circle, which leaves
  // exactly one fault.
  const joined = new Map([...GRAPH, ['hall/guests.ts', ['shop/Shop.ts', 'hall/Hall.ts']]]);
  expect(findCircleFaults(joined, known)).toHaveLength(1);
  // Without its imports, guests.ts no longer leads back to Hall.ts, so `hall/` is stale while the
  // shop circle remains known.
  const mended = new Map([...GRAPH, ['hall/guests.ts', []]]);
  expect(findCircleFaults(mended, known)).toEqual([expect.stringContaining('hall/ is no longer')]);
});
