import { toWholeNumber } from './rounding';

/** A whole amount with digit groups: 12,345. Never below 0. */
export function formatNumber(value: number): string {
  const whole = toWholeNumber(value);
  return String(whole).replace(/\B(?=(\d{3})+$)/g, ',');
}
