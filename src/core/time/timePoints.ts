import { GameTimeService } from './GameTimeService';

/** In months. A sum of fractional months may miss the time point that it stands for by a rounding error. */
export const TIME_TOLERANCE = 1e-6;

export function isNotLater(month: number, limit: number): boolean {
  return month <= limit + TIME_TOLERANCE;
}

export function isReached(month: number): boolean {
  return isNotLater(month, GameTimeService.getExactMonth());
}

/** Rounded up, for display; 0 for a time point that is missing or past. */
export function getMonthsUntil(month = 0): number {
  return Math.max(0, Math.ceil(month - GameTimeService.getExactMonth() - TIME_TOLERANCE));
}

/**
 * The number of months from the present date to that of the time point, as a player counts them. A time point set at the
 * end of a month lies a little after it, for which `getMonthsUntil` can count one month more.
 */
export function getCalendarMonthsUntil(month: number): number {
  return Math.max(0, Math.floor(month) - GameTimeService.totalMonths);
}
