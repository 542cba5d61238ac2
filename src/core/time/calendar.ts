import { toWholeNumber } from '../../base/rounding';

export const DAYS_PER_MONTH = 30;
export const MONTHS_PER_YEAR = 12;

/** "仙元2年" */
export function formatYear(totalMonths: number): string {
  return `仙元${Math.floor(toWholeNumber(totalMonths) / MONTHS_PER_YEAR)}年`;
}

/** "4月" */
export function formatMonthOfYear(totalMonths: number): string {
  return `${(toWholeNumber(totalMonths) % MONTHS_PER_YEAR) + 1}月`;
}

/** "仙元2年4月" */
export function formatMonth(totalMonths: number): string {
  return formatYear(totalMonths) + formatMonthOfYear(totalMonths);
}

/** Formats a number of months for display: 5个月, 2年, 2年3个月. */
export function formatDuration(months: number): string {
  const whole = toWholeNumber(months);
  const years = Math.floor(whole / MONTHS_PER_YEAR);
  const rest = whole % MONTHS_PER_YEAR;
  if (years === 0) return `${rest}个月`;
  return rest === 0 ? `${years}年` : `${years}年${rest}个月`;
}

/** The short form of a duration: 5月, 2年, 2年3月. */
export function formatShortDuration(months: number): string {
  return formatDuration(months).replace('个', '');
}

/** A remaining time with both units always named: "0年5月", "3年0月". */
export function formatYearsAndMonths(months: number): string {
  return `${Math.floor(months / MONTHS_PER_YEAR)}年${months % MONTHS_PER_YEAR}月`;
}

/** The ceremonial form of a duration, rounded up to whole months: "5月", "99载11月", "100载". */
export function formatCultivationDuration(months: number): string {
  return formatShortDuration(Math.ceil(months)).replace('年', '载');
}
