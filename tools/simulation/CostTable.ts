/*
 * Sums up what jobs and frames cost while a simulation runs. Job times gather per service for the
 * open month, and frame times in one running sum; closing the month folds both into the lasting
 * figures. The list of slowest frames and the frame count skip that step and grow with each frame.
 * A month therefore has to be closed after its last job and frame, or they count towards the next
 * one.
 */
import { formatMonth } from '../../src/core/time/calendar';
import { formatTable } from './formatTable';

const MONTHS_PER_DECADE = 120;
const SLOWEST_FRAMES_SHOWN = 5;

/** What the months of a run cost: by service, by decade, and in the slowest frames. */
export class CostTable {
  private readonly services = new Map<string, { totalMs: number; worstMs: number; worstMonth: number }>();
  /** A service may run several jobs in one month. */
  private readonly openMonth = new Map<string, number>();
  private readonly frameMsByMonth: number[] = [];
  private readonly slowestFrames: { ms: number; month: number }[] = [];
  private openMonthFrameMs = 0;
  private frameCount = 0;

  /** Jobs labelled `kind:id` share the row of their kind. */
  addJob(label: string, ms: number): void {
    const [kind] = label.split(':');
    this.openMonth.set(kind, (this.openMonth.get(kind) ?? 0) + ms);
  }

  addFrame(ms: number, month: number): void {
    this.frameCount++;
    this.openMonthFrameMs += ms;
    // Until five frames are kept the fifth is undefined and the bar is 0, so a frame of 0 ms stays
    // out. Later a frame has to beat the fifth, and on a tie the earlier one stays.
    if (ms <= (this.slowestFrames[SLOWEST_FRAMES_SHOWN - 1]?.ms ?? 0)) return;
    this.slowestFrames.push({ ms, month });
    this.slowestFrames.sort((a, b) => b.ms - a.ms).splice(SLOWEST_FRAMES_SHOWN);
  }

  closeMonth(month: number): void {
    for (const [label, ms] of this.openMonth) {
      // The first month of a service starts as its worst one. A later month replaces it only when
      // it costs more, so equal months show the earliest date.
      const cost = this.services.get(label) ?? { totalMs: 0, worstMs: ms, worstMonth: month };
      cost.totalMs += ms;
      if (ms > cost.worstMs) Object.assign(cost, { worstMs: ms, worstMonth: month });
      this.services.set(label, cost);
    }
    this.openMonth.clear();
    this.frameMsByMonth.push(this.openMonthFrameMs);
    this.openMonthFrameMs = 0;
  }

  format(): string[] {
    const months = this.frameMsByMonth;
    if (months.length === 0) return [];
    // The mean divides by all closed months, also those in which the service did not run: 30 ms in
    // one month out of ten shows as 3.000.
    const rows = [...this.services]
      .sort(([, a], [, b]) => b.totalMs - a.totalMs)
      .map(([label, { totalMs, worstMs, worstMonth }]) => [
        label,
        (totalMs / months.length).toFixed(3),
        worstMs.toFixed(2),
        formatMonth(worstMonth),
      ]);
    const mean = (costs: number[]) => (costs.reduce((sum, ms) => sum + ms, 0) / costs.length).toFixed(2);
    // Shorter runs make the two slices overlap. With 150 months they are months 1 to 120 and 31 to
    // 150; with 120 or fewer they are the same.
    const [first, last] = [months.slice(0, MONTHS_PER_DECADE), months.slice(-MONTHS_PER_DECADE)].map(mean);
    const slowest = this.slowestFrames.map(({ ms, month }) => `${ms.toFixed(1)} ms (${formatMonth(month)})`);
    return [
      ...formatTable(['Cost of a month', 'mean ms', 'worst ms', 'worst in'], rows),
      `All frames of a month: ${first} ms in the first ten years, ${last} ms in the last ten`,
      `${this.frameCount} frames, the slowest: ${slowest.join(', ')}`,
    ];
  }
}
