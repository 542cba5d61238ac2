/** A figure that must not exceed its limit. */
export interface Limited {
  readonly value: number;
  readonly limit: number;
}

/** The count, the mean and the slowest of some times, under names that begin with what was timed. */
export function summarize(what: string, times: readonly number[]) {
  const sorted = times.toSorted((a, b) => b - a);
  return {
    [`${what}s`]: times.length,
    [`${what}MeanMs`]: times.reduce((sum, ms) => sum + ms, 0) / times.length,
    [`${what}Percentile99Ms`]: sorted[Math.floor(times.length / 100)],
    [`${what}SlowestMs`]: sorted[0],
  };
}
