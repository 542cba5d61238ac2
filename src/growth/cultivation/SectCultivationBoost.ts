import { isNumber } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';

export const SECT_CULTIVATION_BOOST_DURATION_MONTHS = 1200;
export const SECT_CULTIVATION_BOOST_PERCENT = 30;

/** The end of the latest boost, which may lie in the past; null when there never was one. */
export function getBoostUntilMonth(): number | null {
  const end = getCurrentSave()?.sect.cultivationBoostUntilMonth;
  return isNumber(end) && end > 0 ? end : null;
}

export function getBoostRemainingMonths(month = GameTimeService.totalMonths): number {
  return Math.max(0, (getBoostUntilMonth() ?? 0) - toWholeNumber(month));
}

export function getBoostPercent(month = GameTimeService.totalMonths): number {
  return getBoostRemainingMonths(month) > 0 ? SECT_CULTIVATION_BOOST_PERCENT : 0;
}
