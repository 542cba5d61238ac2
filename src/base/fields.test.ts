/*
 * Checks the field readers on damaged and borderline input: what gives the fallback, what passes,
 * and which order the results keep.
 */
import { expect, it } from 'vitest';
import {
  readFlag,
  readIds,
  readList,
  readNumber,
  readObject,
  readOneOf,
  readRecord,
  readText,
  readWhole,
} from './fields';

// Each value sits in its own array because `it.each` spreads a row into arguments.
it.each([[undefined], [null], [Number.NaN], [Number.POSITIVE_INFINITY], [''], [{}], [[]]])(
  'every reader falls back on %o',
  value => {
    expect([readWhole(value, 4), readNumber(value, null), readText(value, 'x')]).toEqual([4, null, 'x']);
    expect([readFlag(value, true), readOneOf(value, ['a'], 'b')]).toEqual([true, 'b']);
    expect([readList(value, String), readRecord(value, String)]).toEqual([[], {}]);
    expect(readObject(value, { on: readFlag })).toEqual({ on: false });
  },
);

it('keeps zero and false, rounds down, and refuses what is below the minimum', () => {
  expect([0, 2.9, -1, '3'].map(value => readWhole(value, null))).toEqual([0, 2, null, null]);
  // The minimum is compared before rounding, so 0.5 fails against 1.
  expect([readWhole(0.5, 7, 1), readNumber(-0.5, 7), readFlag(false, true)]).toEqual([7, -0.5, false]);
});

it('drops unreadable items and entries and keeps the order of the rest', () => {
  const read = (value: unknown) => readWhole(value, null);
  expect(readList([3, 'x', 0], read)).toEqual([3, 0]);
  // The first `b` wins, so it stays ahead of `a`.
  expect(readIds(['b', '', 7, 'a', 'b'])).toEqual(['b', 'a']);
  // Compared as text, since `toEqual` ignores key order.
  expect(JSON.stringify(readRecord({ b: 0, c: 'x', a: 1 }, read))).toBe('{"b":0,"a":1}');
});

it('repairs a copy of an object, keeping key order and unknown keys', () => {
  // Frozen, so a write to the input would throw.
  const stored = Object.freeze({ later: 1, name: 5, gone: 'x', level: 2.5 });
  const repaired = readObject<{ on: boolean; level: number; name: string; gone?: number }>(stored, {
    on: readFlag,
    level: value => readWhole(value, 1),
    name: value => readText(value, '?'),
    gone: value => readWhole(value, undefined),
  });
  // `gone` is unreadable and its reader gives undefined, which removes the key; `on` was missing
  // and comes last.
  expect(Object.entries(repaired).join(' ')).toBe('later,1 name,? level,2 on,false');
});
