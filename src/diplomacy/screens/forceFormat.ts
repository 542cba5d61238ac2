/*
 * Shortens large numbers to a few digits and a Chinese unit.
 */
import { roundTo } from '../../base/rounding';

/**
 * Must run from largest to smallest, because `formatPower` takes the first unit that fits: 1.5e8
 * would otherwise become 15000万.
 */
const UNITS = [
  { size: 1e12, name: '万亿' },
  { size: 1e8, name: '亿' },
  { size: 1e4, name: '万' },
];

/** Three significant digits, without trailing zeros: 1.25, 12.5, 125. */
export function trimPowerDecimal(value: number, maxDecimals = 2): string {
  return String(roundTo(value, Math.min(maxDecimals, value >= 100 ? 0 : value >= 10 ? 1 : 2)));
}

/** 9999, 1.25万, 123万, 1.5亿. */
export function formatPower(value: number, maxDecimals = 2): string {
  if (!Number.isFinite(value)) return '--';
  const unit = UNITS.find(({ size }) => value >= size);
  return unit ? trimPowerDecimal(value / unit.size, maxDecimals) + unit.name : String(Math.round(value));
}
