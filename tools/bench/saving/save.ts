import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { takeRecordSnapshot } from '../../../src/core/save/files/RecordSnapshot';
import { SaveFiles } from '../../../src/core/save/files/SaveFiles';
import { summarizeSave } from '../../../src/core/save/files/SaveSlots';
import type { SaveWriterThread } from '../../../src/core/save/files/SaveWorkerClient';
import { NativeFileTextDriver } from '../../../src/core/storage/NativeFileTextDriver';
import { FrameSlices } from '../../../src/core/time/FrameSlices';
import { Time } from '../../../src/engine/Time';
import { NodeFileUtilities } from './NodeFileUtilities';

const FRAME_MS = 1000 / 60;
const SAVES = 5;
const IDLE_MS = 1000;
const FORCES = 120;
const PERSONS_PER_FORCE = 34;
const NO_HOLD = { waitUntilQuiet: async () => true, release: () => {} };

export interface SaveBenchResult {
  megabytes: number;
  /** The longest block of the main thread, excluding the first save, which runs cold code. */
  slowestFrameMs: number;
  /** The same for the first save. */
  firstSlowestFrameMs: number;
  /** The same without any save: the machine's own noise. */
  idleSlowestFrameMs: number;
  /** From the request until the file is on the disk, on average. */
  totalMs: number;
}

/** A record as large and as deeply nested as a real one, with thousands of members of other forces. */
export function createLargeRecord() {
  const person = (serial: number) => ({
    seed: serial * 7919,
    positionId: 'inner_disciple',
    disciple: {
      id: `npc_${serial}`,
      name: `云清${serial}`,
      realm: serial % 90,
      attributes: { boneRoot: serial % 500, insight: 33.25, fortune: 44, daoHeart: 55, divineSense: 66 },
      talents: ['talent_a', 'talent_b', 'talent_c'],
      proficiencies: Object.fromEntries(
        Array.from({ length: 30 }, (_, i) => [
          `gongfa_${i}_proficiency`,
          { level: i, progress: serial * i * 1.37 },
        ]),
      ),
      history: Array.from({ length: 12 }, (_, i) => ({
        month: i * 12,
        text: `仙元${i}年，突破至炼气期第${i}层。`,
      })),
    },
  });
  const roster = (force: number) =>
    Array.from({ length: PERSONS_PER_FORCE }, (_, i) => person(force * 100 + i));
  const forceRosters = Object.fromEntries(
    Array.from({ length: FORCES }, (_, i) => [`force_${i}`, roster(i)]),
  );
  return {
    schemaVersion: 92,
    slotId: 'slot_1',
    updatedAt: 0,
    persistenceRevision: 0,
    setup: { sectName: '青云宗' },
    sect: {},
    world: { revealedCellIds: Array.from({ length: 5000 }, (_, i) => `qorvin_cell_${i}`), forceRosters },
    economy: { lingShi: 0 },
    disciples: Object.fromEntries(Array.from({ length: 300 }, (_, i) => [i, person(i)])),
  };
}

export function startThread(folder: string): { thread: SaveWriterThread; stop: () => Promise<unknown> } {
  // Threads don't inherit the loader that runs TypeScript here.
  const loader = import.meta.resolve('tsx/esm/api');
  const program = new URL('./saveWriterThread.ts', import.meta.url).href;
  const start = `import('${loader}').then(({ tsImport }) => tsImport('${program}', '${program}'))`;
  const worker = new Worker(start, { eval: true, workerData: folder });
  const thread: SaveWriterThread = {
    send: (request, { transfer }) => worker.postMessage(request, transfer),
    onAnswer: listener => worker.on('message', listener),
    onFailure: listener => worker.on('error', listener),
  };
  return { thread, stop: () => worker.terminate() };
}

/** Runs frames until it is stopped, and records the longest block of the main thread. */
function watchFrames(): { stop: () => number } {
  let longest = 0;
  let lastTurn = performance.now();
  let nextFrame = lastTurn;
  let isRunning = true;
  const turn = () => {
    const now = performance.now();
    longest = Math.max(longest, now - lastTurn);
    if (now >= nextFrame) {
      nextFrame = now + FRAME_MS;
      Time.runFrame(FRAME_MS / 1000);
    }
    lastTurn = performance.now();
    if (isRunning) setImmediate(turn);
  };
  setImmediate(turn);
  return {
    stop: () => {
      isRunning = false;
      return longest;
    },
  };
}

/** Saves a large game again and again while frames are drawn, the way the running game does every minute. */
export async function benchSave(): Promise<SaveBenchResult> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-save-'));
  const { thread, stop } = startThread(folder);
  const files = new SaveFiles(
    () => new NativeFileTextDriver(new NodeFileUtilities(folder)),
    () => thread,
  );
  const record = createLargeRecord();
  const idle = watchFrames();
  await new Promise(resolve => setTimeout(resolve, IDLE_MS));
  const idleSlowestFrameMs = idle.stop();
  const slowest: number[] = [];
  let bytes = 0;
  let totalMs = 0;
  try {
    for (let save = 0; save <= SAVES; save++) {
      const frames = watchFrames();
      const startedAt = performance.now();
      const stamp = () => {
        record.persistenceRevision = save;
      };
      const text = await takeRecordSnapshot(record, new FrameSlices(), NO_HOLD, stamp);
      await files.writeSlot('slot_1', { text, revision: save, summary: summarizeSave(record) });
      slowest.push(frames.stop());
      if (save > 0) totalMs += (performance.now() - startedAt) / SAVES;
      bytes = text.bytes.length;
    }
  } finally {
    await stop();
    rmSync(folder, { recursive: true });
  }
  const [firstSlowestFrameMs, ...later] = slowest;
  const slowestFrameMs = Math.max(...later);
  return { megabytes: bytes / 1e6, slowestFrameMs, firstSlowestFrameMs, idleSlowestFrameMs, totalMs };
}
