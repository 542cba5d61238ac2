import { formatNumber } from '../base/formatNumber';
import { toWholeNumber } from '../base/rounding';

export { formatNumber };

const QUANTITY_UNITS = [
  { size: 1e16, name: '万万亿' },
  { size: 1e12, name: '万亿' },
  { size: 1e8, name: '亿' },
  { size: 1e6, name: '百万' },
  { size: 1e4, name: '万' },
];

const NUMERALS = '壹 贰 叁 肆 伍 陆 柒 捌 玖 拾 拾壹 拾贰 拾叁 拾肆 拾伍'.split(' ');

/** An amount for narrow places: 9999, 3.4万, 2.1亿. */
export function formatShort(value: number): string {
  const whole = toWholeNumber(value);
  const [unit, size] = whole >= 1e8 ? ['亿', 1e8] : whole >= 1e4 ? ['万', 1e4] : ['', 1];
  if (!unit) return String(whole);
  // Rounded down, so that an amount never reads as more than it is.
  return `${Math.floor((whole / size) * 10) / 10}${unit}`;
}

/** The numeral of a level as written on badges; beyond the fifteenth the digits. */
export function levelNumeral(level: number): string {
  const whole = Math.max(1, Math.floor(level));
  return NUMERALS[whole - 1] ?? String(whole);
}

/** Prestige, combat power and the like as three significant digits and a unit: 1.23万, 62.5百万. */
export function formatQuantity(value: number, round = Math.round): string {
  const whole = toWholeNumber(value);
  const unit = QUANTITY_UNITS.find(({ size }) => whole >= size);
  if (!unit) return String(whole);
  const units = whole / unit.size;
  const steps = units >= 100 ? 1 : units >= 10 ? 10 : 100;
  return `${round(whole / (unit.size / steps)) / steps}${unit.name}`;
}
