/*
 * Pins how amounts and costs are written, above all next to the limits between units.
 */
import { expect, it } from 'vitest';
import { formatCost, formatQuantity } from './format';

// The unit is chosen before rounding: 999,999 is 99.9999万, which rounds to 100万 and doesn't move
// up to 1百万.
it.each([
  [9999.9, '9999'],
  [10_000, '1万'],
  [12_345, '1.23万'],
  [99_999, '10万'],
  [123_456, '12.3万'],
  [999_999, '100万'],
  [1_000_000, '1百万'],
  [99_999_999, '100百万'],
  [250_000_000, '2.5亿'],
  [1e12, '1万亿'],
  [1.23e17, '12.3万万亿'],
  [-5, '0'],
  [Number.NaN, '0'],
  [Number.POSITIVE_INFINITY, '0'],
])('%s is written %s', (value, expected) => {
  expect(formatQuantity(value)).toBe(expected);
});

// Ten times 1,500 is the limit: 14,999 is still written out, 15,000 is shortened.
it.each([
  [12, 50, '12 / 50'],
  [14_999, 1500, '14,999 / 1,500'],
  [15_000, 1500, '1.5万 / 1,500'],
  [883_428_100, 50, '8.83亿 / 50'],
])('a stock of %i and a need of %i are written %s', (stock, needed, expected) => {
  expect(formatCost(stock, needed)).toBe(expected);
});
