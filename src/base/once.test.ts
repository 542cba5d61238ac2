/*
 * Checks that neither a nested call nor a later one repeats the start.
 */
import { expect, it } from 'vitest';
import { once } from './once';

it('runs once, also when the start calls itself', () => {
  let runs = 0;
  const start = once(() => {
    runs++;
    start();
  });
  start();
  start();
  expect(runs).toBe(1);
});
