import { PerformanceObserver } from 'node:perf_hooks';
import { RuntimeSaveSync } from '../../src/core/save/RuntimeSaveSync';
import { Time } from '../../src/engine/Time';
import { flushPromises, runFrame } from '../../src/testing/headless';

const FRAME_SECONDS = 1 / 60;
/** A browser has time for this many slices of a save between two frames. */
const TURNS_PER_FRAME = 3;
const IDLE_MS = 3000;

/** A stretch of script. Its cost is on the game's clock, its ends are in real time like the collector's reports. */
export interface Block {
  readonly ms: number;
  readonly from: number;
  readonly to: number;
}

async function timeBlock(work: () => Promise<unknown>): Promise<Block> {
  const [startedAt, from] = [Time.now(), performance.now()];
  await work();
  return { ms: Time.now() - startedAt, from, to: performance.now() };
}

/** The longest that an empty loop is held up. On a virtual machine the host's work shows even on a CPU clock. */
export function measureMachineStall(): number {
  let longest = 0;
  for (let last = Time.now(), end = last + IDLE_MS; last < end; ) {
    const now = Time.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}

/** Runs frames at 60 a second, and times them and the slices of an autosave that run between them. */
export class FrameTimes {
  /** With the microtasks that they start. */
  readonly frames: Block[] = [];
  readonly gaps: Block[] = [];
  private readonly collections: number[] = [];
  private isSaving = false;

  constructor() {
    new PerformanceObserver(list => {
      for (const { startTime } of list.getEntries()) this.collections.push(startTime);
    }).observe({ entryTypes: ['gc'] });
  }

  async runFrame(): Promise<void> {
    let flushed: Promise<void>;
    this.frames.push(
      await timeBlock(() => {
        flushed = runFrame(FRAME_SECONDS);
        return new Promise(process.nextTick);
      }),
    );
    this.gaps.push(await timeBlock(() => flushed));
    for (let turn = 1; turn < TURNS_PER_FRAME && this.isSaving; turn++) {
      this.gaps.push(await timeBlock(flushPromises));
    }
  }

  async autosave(): Promise<void> {
    this.isSaving = true;
    await RuntimeSaveSync.flushToDiskAfterFrameImmediately();
    this.isSaving = false;
  }

  /** The costs of the blocks that the garbage collector has not interrupted. */
  listUndisturbed(blocks: readonly Block[]): number[] {
    return blocks
      .filter(({ from, to }) => !this.collections.some(at => at >= from && at <= to))
      .map(({ ms }) => ms);
  }
}
