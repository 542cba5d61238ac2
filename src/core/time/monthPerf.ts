import { Time } from '../../engine/Time';

const REPEAT_AFTER_MS = 10_000;
const lastWarningAt = new Map<string, number>();

/** Tells of slow month work, at most once per key in ten seconds: a slow listener must not flood the log as well. */
export function warnMonthPerf(key: string, message: string): void {
  const now = Time.now();
  const last = lastWarningAt.get(key);
  if (last !== undefined && now - last < REPEAT_AFTER_MS) return;
  lastWarningAt.set(key, now);
  console.warn(`[MonthPerf] ${message}`);
}
