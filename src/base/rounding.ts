/**
 * Rounds half up, tolerating floating-point error: a product such as 9 × 0.35 × 10 comes out just below its exact half
 * and must still round up.
 */
export function roundDecimal(value: number): number {
  return Math.floor(value + 0.5 + 1e-9);
}

/** Coerces a stored counter, month or version to an integer of at least `minimum`. A non-number counts as 0. */
export function toWholeNumber(value: unknown, minimum = 0): number {
  return Math.max(minimum, Number.isFinite(value) ? Math.floor(value as number) : 0);
}

export function roundTo(value: number, decimals: number): number {
  const scale = 10 ** decimals;
  return Math.round(value * scale) / scale;
}

export function clamp(value: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, value));
}
