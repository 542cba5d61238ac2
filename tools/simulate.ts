import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { mulberry32 } from '../src/base/random';
import { serializeSaveText } from '../src/core/save/files/SaveText';
import type { GameSave } from '../src/core/save/GameSave';
import { GameSaveService } from '../src/core/save/GameSaveService';
import { GameTimeService } from '../src/core/time/GameTimeService';
import { Time } from '../src/engine/Time';
import { startHudServices } from '../src/hud/services/HudServiceTable';
import { SectAdvancementService } from '../src/sect/SectAdvancementService';
import { createTestSetup } from '../src/testing/createTestSetup';
import { loadWorldCells } from '../src/world/cells/loadWorldCells';

/** Frames short enough for background work, at the highest speed: ten of them are a month. */
const FRAME_SECONDS = 0.05;
const GAME_SPEED = 3;
const MONTHS_PER_DECADE = 120;
const MONTHS_BETWEEN_SAVES = 120;
const SLOWEST_SHOWN = 5;
/** So many frames without a new month mean that something holds the clock and won't give it back. */
const FRAMES_UNTIL_STUCK = 5000;
const WALL_CLOCK_START = Date.UTC(2025, 0, 1);

const { values: options } = parseArgs({
  options: {
    years: { type: 'string', default: '100' },
    seed: { type: 'string', default: '1' },
    pursuit: { type: 'string', default: 'alchemy' },
    save: { type: 'string' },
  },
});
const years = Number(options.years);
const seed = Number(options.seed);
if (!(years > 0) || !Number.isInteger(seed) || seed < 1 || seed > 2147483646) {
  console.error(`Usage: npm run simulate -- --years N --seed S [--pursuit P] [--save FILE]
  --seed S      from 1 to 2147483646
  --save FILE   keeps the game as it is at the end, for "npm run shot"`);
  process.exit(2);
}

const setup = createTestSetup({ pursuit: options.pursuit, seed });

/** Collects what the game complains about, each complaint once with how often it came and when first. */
class Complaints {
  private readonly seen = new Map<string, { count: number; date: string }>();
  errorCount = 0;

  listen(): void {
    console.info = () => {};
    for (const level of ['warn', 'error'] as const) {
      console[level] = (...parts: unknown[]) => {
        if (level === 'error') this.errorCount++;
        const text = parts
          .map(part => (part instanceof Error ? (part.stack ?? part.message) : String(part)))
          .join(' ');
        // Figures differ from one warning to the next; the complaint is the same.
        const key = `${level}: ${text.replace(/\d+(\.\d+)?ms/g, '… ms')}`;
        const complaint = this.seen.get(key) ?? { count: 0, date: GameTimeService.formatDate() };
        complaint.count++;
        this.seen.set(key, complaint);
      };
    }
  }

  print(): void {
    for (const [text, { count, date }] of this.seen) console.log(`${count} x ${text}   (first ${date})`);
    if (this.seen.size === 0) console.log('No warnings, no errors.');
  }
}

/**
 * Milliseconds in which this program really ran: on a busy machine the plain clock also counts the work of others, and
 * every month would look slow that had to wait for them.
 */
class OwnTime {
  private total = 0;
  private lastUsage = OwnTime.readUsage();
  private lastClock = performance.now();

  readonly now = (): number => {
    // In this order, for the question itself is where the program often loses its turn.
    const usage = OwnTime.readUsage();
    const clock = performance.now();
    // Threads that clean up or compile beside the game make the usage grow faster than the clock.
    this.total += Math.min(clock - this.lastClock, usage - this.lastUsage);
    this.lastClock = clock;
    this.lastUsage = usage;
    return this.total;
  };

  private static readUsage(): number {
    const { user, system } = process.cpuUsage();
    return (user + system) / 1000;
  }
}

class FrameLoop {
  frames = 0;
  readonly slowest: { ms: number; date: string }[] = [];
  private readonly decadeCosts: number[] = [];

  /** One frame, and a turn of the event loop for everything that waits for one. */
  async run(): Promise<void> {
    const startedAt = Time.now();
    Time.runFrame(FRAME_SECONDS);
    this.note(Time.now() - startedAt);
    this.frames++;
    await new Promise(resolve => setImmediate(resolve));
  }

  /** The game's screen lives on while it saves and loads. */
  async runUntilDone<Result>(work: Promise<Result>): Promise<Result> {
    let isDone = false;
    const done = work.finally(() => {
      isDone = true;
    });
    // Handled below; without this a failure between two frames would end the program.
    done.catch(() => {});
    while (!isDone) await this.run();
    return done;
  }

  /** What a month of this decade costs in all its frames. */
  getMonthCost(decade: number): number {
    return (this.decadeCosts[decade] ?? 0) / MONTHS_PER_DECADE;
  }

  private note(ms: number): void {
    const decade = Math.floor(GameTimeService.totalMonths / MONTHS_PER_DECADE);
    this.decadeCosts[decade] = (this.decadeCosts[decade] ?? 0) + ms;
    if (this.slowest.length >= SLOWEST_SHOWN && ms <= this.slowest.at(-1)!.ms) return;
    this.slowest.push({ ms, date: GameTimeService.formatDate() });
    this.slowest.sort((a, b) => b.ms - a.ms).splice(SLOWEST_SHOWN);
  }
}

/** The checksum belongs to the stored text, not to the game. */
function toText({ persistenceChecksum: _, ...save }: GameSave): string {
  return JSON.stringify(save);
}

/** Names the first place in which two records differ. */
function findDifference(before: unknown, after: unknown, path = ''): string | null {
  if (Object.is(before, after)) return null;
  if (typeof before !== 'object' || typeof after !== 'object' || !before || !after) {
    return `${path || 'record'}: ${JSON.stringify(before)} became ${JSON.stringify(after)}`;
  }
  const [keysBefore, keysAfter] = [Object.keys(before), Object.keys(after)];
  for (const key of new Set([...keysBefore, ...keysAfter])) {
    const difference = findDifference(
      (before as Record<string, unknown>)[key],
      (after as Record<string, unknown>)[key],
      `${path}/${key}`,
    );
    if (difference) return difference;
  }
  return keysBefore.join() === keysAfter.join()
    ? null
    : `${path || 'record'}: the order of its members changed`;
}

/** What is loaded must be what was saved, byte for byte. */
async function saveAndReload(loop: FrameLoop): Promise<boolean> {
  GameTimeService.pause();
  const saved = await loop.runUntilDone(GameSaveService.persistCurrentSave(() => {}));
  if (!saved) throw new Error('There was no game to save.');
  const before = toText(saved);
  const loaded = await loop.runUntilDone(GameSaveService.loadSaveSlot(saved.slotId, { syncTime: true }));
  const after = loaded ? toText(loaded) : '';
  if (before === after) return true;
  const difference = loaded ? findDifference(JSON.parse(before), JSON.parse(after)) : 'the slot was empty';
  console.error(`The reloaded record differs: ${difference}`);
  return false;
}

/** What the hub and the world map do whenever a loaded game is entered. */
async function enterGame(loop: FrameLoop): Promise<void> {
  startHudServices();
  const land = await loop.runUntilDone(loadWorldCells());
  if (!land) console.error('The land could not be read: no service of the world runs.');
  SectAdvancementService.getTotalCombatPower();
}

async function main(): Promise<void> {
  // Says that nothing is kept in memory: true here, and no complaint.
  GameSaveService.files.getDriver();
  const complaints = new Complaints();
  complaints.listen();
  let passedSeconds = 0;
  Time.on('beforeUpdate', deltaSeconds => {
    passedSeconds += deltaSeconds;
  });
  // A run can be repeated: chance and dates come from the seed and the frames.
  Time.replace({
    now: new OwnTime().now,
    random: mulberry32(seed),
    wallNow: () => Math.floor(WALL_CLOCK_START + passedSeconds * 1000),
  });

  const loop = new FrameLoop();
  const created = await loop.runUntilDone(GameSaveService.createNewSaveFromStartSetup(setup));
  // The first load adds what a new record leaves to its services; every later one must change nothing.
  await loop.runUntilDone(GameSaveService.loadSaveSlot(created.slotId, { syncTime: true }));
  await enterGame(loop);

  const lastMonth = Math.round(years * 12);
  const startedAt = performance.now();
  let reloads = 0;
  let faithfulReloads = 0;
  let framesSinceMonth = 0;
  while (GameTimeService.totalMonths < lastMonth) {
    const month = GameTimeService.totalMonths;
    if (GameTimeService.speed === 0) GameTimeService.setSpeed(GAME_SPEED);
    await loop.run();
    framesSinceMonth = GameTimeService.totalMonths === month ? framesSinceMonth + 1 : 0;
    if (framesSinceMonth > FRAMES_UNTIL_STUCK) {
      console.error(`Time stands still at ${GameTimeService.formatDate()}: somebody holds the clock.`);
      break;
    }
    const passedSavePoint =
      Math.floor(GameTimeService.totalMonths / MONTHS_BETWEEN_SAVES) >
      Math.floor(month / MONTHS_BETWEEN_SAVES);
    if (!passedSavePoint) continue;
    reloads++;
    if (await saveAndReload(loop)) faithfulReloads++;
    await enterGame(loop);
  }

  const seconds = (performance.now() - startedAt) / 1000;
  const playedYears = GameTimeService.totalMonths / 12;
  console.log(
    `${playedYears.toFixed(1)} years in ${seconds.toFixed(1)} s: ${(playedYears / seconds).toFixed(1)} a second`,
  );
  console.log(
    `${loop.frames} frames, the slowest: ${loop.slowest.map(({ ms, date }) => `${ms.toFixed(1)} ms (${date})`).join(', ')}`,
  );
  const lastDecade = Math.floor((lastMonth - 1) / MONTHS_PER_DECADE);
  const costs = [Math.min(1, lastDecade), lastDecade].map(
    decade => `${loop.getMonthCost(decade).toFixed(2)} ms after year ${decade * 10}`,
  );
  const record = serializeSaveText(GameSaveService.getCachedCurrentSave()!);
  console.log(`A month costs ${costs.join(', ')}; the record has ${(record.length / 1024).toFixed(0)} KB`);
  if (options.save) writeFileSync(options.save, record);
  console.log(`${faithfulReloads} of ${reloads} reloads gave the same record`);
  complaints.print();
  process.exitCode = complaints.errorCount > 0 ? 1 : 0;
}

await main();
