import { formatNumber } from '../base/formatNumber';
import { roundTo, toWholeNumber } from '../base/rounding';

export { formatNumber };

const QUANTITY_UNITS = [
  { size: 1e16, name: '万万亿' },
  { size: 1e12, name: '万亿' },
  { size: 1e8, name: '亿' },
  { size: 1e6, name: '百万' },
  { size: 1e4, name: '万' },
];

const SHORT_UNITS = QUANTITY_UNITS.filter(({ size }) => size !== 1e6 && size !== 1e16);

const NUMERALS = '壹 贰 叁 肆 伍 陆 柒 捌 玖 拾 拾壹 拾贰 拾叁 拾肆 拾伍'.split(' ');

/** Three significant digits, without trailing zeros: 1.25, 12.5, 125. */
export function formatDecimal(value: number, maxDecimals = 2): string {
  const size = Math.abs(value);
  return String(roundTo(value, Math.min(maxDecimals, size >= 100 ? 0 : size >= 10 ? 1 : 2)));
}

/** An amount for narrow places: 9,999, 1.25万, 123万, 1.5亿. */
export function formatShort(value: number, maxDecimals = 2): string {
  if (!Number.isFinite(value)) return '--';
  const unit = SHORT_UNITS.find(({ size }) => Math.abs(value) >= size);
  return unit ? formatDecimal(value / unit.size, maxDecimals) + unit.name : formatNumber(Math.round(value));
}

/** What the sect has of something, and what it needs: "12 / 50". A stock far above the need is short from 1万. */
export function formatCost(stock: number, needed: number): string {
  const held = stock < 10 * needed ? formatNumber(stock) : formatShort(stock);
  return `${held} / ${formatNumber(needed)}`;
}

/** Cuts a text to at most `limit` characters, the last of which is then an ellipsis. */
export function shorten(value: string, limit: number): string {
  return value.length > limit ? `${value.slice(0, limit - 1)}…` : value;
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
