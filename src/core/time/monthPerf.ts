import { Time } from '../../engine/Time';

const REPEAT_AFTER_MS = 10_000;
const lastWarningAt = new Map<string, number>();

/** Warns of slow month work, at most once per key every ten seconds, so that a slow listener doesn't flood the log. */
export function warnMonthPerf(key: string, message: string): void {
  const now = Time.now();
  const last = lastWarningAt.get(key);
  if (last !== undefined && now - last < REPEAT_AFTER_MS) return;
  lastWarningAt.set(key, now);
  console.warn(`[MonthPerf] ${message}`);
}
