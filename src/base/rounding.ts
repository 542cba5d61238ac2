/**
 * Rounds a product of decimals as on paper, halves up: 9 × 0.35 × 10 and its like stand a hair below
 * their half in floating point and still go up.
 */
export function roundDecimal(value: number): number {
  return Math.floor(value + 0.5 + 1e-9);
}

/** A stored counter, month or version as a whole number of at least `minimum`; what is no number counts as 0. */
export function toWholeNumber(value: unknown, minimum = 0): number {
  return Math.max(minimum, Number.isFinite(value) ? Math.floor(value as number) : 0);
}

export function clamp(value: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, value));
}
