import { readNumber } from '../../base/fields';
import { clamp, roundTo } from '../../base/rounding';

/** Rows of a threshold and the value that applies from it upwards, the highest threshold first. */
type Bands = readonly (readonly [from: number, value: number])[];

const MAX_LOYALTY = 100;

/** Loyalty climbs to 60 in 96 months, to 80 in 48 more and to 100 in another 96. */
const RECOVERY_BANDS = [
  { upTo: 60, perMonth: 60 / 96 },
  { upTo: 80, perMonth: 20 / 48 },
  { upTo: MAX_LOYALTY, perMonth: 20 / 96 },
] as const;

const LOSS_BY_FULFILLMENT: Bands = [
  [0.9, 0.5],
  [0.6, 1],
  [0.3, 1.5],
  [Number.MIN_VALUE, 2],
  [0, 3],
];
const EXTRA_LOSS_BY_ARREARS_MONTHS: Bands = [
  [12, 2],
  [6, 1],
  [3, 0.5],
];
const DEFECTION_PERCENT_BY_LOYALTY: Bands = [
  [60, 0],
  [50, 0.5],
  [40, 1.5],
  [30, 3],
  [20, 6],
  [10, 10],
  [0, 15],
];

function lookUp(bands: Bands, value: number): number {
  return bands.find(([from]) => value >= from)?.[1] ?? 0;
}

/** Loyalty as it is stored: from 0 to 100, with six decimals. */
export function toLoyalty(value: number): number {
  return roundTo(clamp(readNumber(value, 0), 0, MAX_LOYALTY), 6);
}

/** Recovery over a span that may cross bands. `rateFactor` is 1 plus the policy's bonus. */
export function advanceMemberLoyalty(loyalty: number, months: number, rateFactor = 1): number {
  let value = toLoyalty(loyalty);
  let monthsLeft = Math.max(0, readNumber(months, 0));
  for (const { upTo, perMonth } of RECOVERY_BANDS) {
    const rate = perMonth * rateFactor;
    if (value >= upTo || rate <= 0) continue;
    const spent = Math.min(monthsLeft, (upTo - value) / rate);
    value += rate * spent;
    monthsLeft -= spent;
  }
  return toLoyalty(value);
}

export function getMonthlyArrearsLoyaltyLoss(fulfillmentRatio: number, arrearsMonths: number): number {
  const ratio = Math.max(0, readNumber(fulfillmentRatio, 0));
  if (ratio >= 1) return 0;
  return lookUp(LOSS_BY_FULFILLMENT, ratio) + lookUp(EXTRA_LOSS_BY_ARREARS_MONTHS, arrearsMonths);
}

export function getMonthlyDefectionChancePercent(loyalty: number): number {
  return lookUp(DEFECTION_PERCENT_BY_LOYALTY, toLoyalty(loyalty));
}
