import { toWholeNumber } from '../base/rounding';

const NUMERALS = ['壹', '贰', '叁', '肆', '伍', '陆', '柒', '捌', '玖', '拾', '拾壹', '拾贰'];

/** A whole amount with digit groups: 12,345. Never below 0. */
export function formatNumber(value: number): string {
  const whole = toWholeNumber(value);
  return String(whole).replace(/\B(?=(\d{3})+$)/g, ',');
}

/** An amount for narrow places: 9999, 3.4万, 2.1亿. */
export function formatShort(value: number): string {
  const whole = toWholeNumber(value);
  const [unit, size] = whole >= 1e8 ? ['亿', 1e8] : whole >= 1e4 ? ['万', 1e4] : ['', 1];
  if (!unit) return String(whole);
  // Cut, not rounded: nobody may read more than he owns.
  return `${Math.floor((whole / size) * 10) / 10}${unit}`;
}

/** The numeral of a level as written on badges; beyond the twelfth the digits. */
export function levelNumeral(level: number): string {
  const whole = Math.max(1, Math.floor(level));
  return NUMERALS[whole - 1] ?? String(whole);
}
