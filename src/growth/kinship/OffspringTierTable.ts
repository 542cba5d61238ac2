import { clamp, toWholeNumber } from '../../base/rounding';

/** The odds of a couple in percent, by the lower major realm of the two. Strong parents have fewer but abler children. */
export interface OffspringTier {
  /** For each yearly check. */
  readonly conceptionPercent: number;
  /** The chances that the child's values lie above or close to the parents' mean; otherwise they lie below it. */
  readonly highPercent: number;
  readonly similarPercent: number;
}

const TIERS: readonly OffspringTier[] = [
  [10, 5, 15],
  [7.8, 8, 15],
  [6.2, 12, 15],
  [4.9, 15, 15],
  [3.8, 20, 14],
  [2.9, 25, 13],
  [2.2, 30, 12],
  [1.6, 35, 10],
  [1.1, 40, 8],
  [0.8, 50, 7],
  [0.6, 60, 6],
  [0.4, 70, 5],
  [0.3, 80, 4],
  [0.2, 90, 3],
  [0.1, 95, 3],
  [0.07, 100, 0],
  [0.03, 100, 0],
].map(([conceptionPercent, highPercent, similarPercent]) =>
  Object.freeze({ conceptionPercent, highPercent, similarPercent }),
);

export function getOffspringTier(majorRealmTier: number): OffspringTier {
  return TIERS[clamp(toWholeNumber(majorRealmTier), 0, TIERS.length - 1)];
}
