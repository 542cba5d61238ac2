// Runs the real game under Node. Tools use this file too, so it must not import vitest.
// Scenes and services are imported on demand, which keeps tests of pure rules quick to load.
import { mulberry32 } from '../base/random';
import { SaveFiles } from '../core/save/files/SaveFiles';
import { parseSaveContent } from '../core/save/files/SaveSlots';
import type { GameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import { migrateSave } from '../core/save/migration/SaveMigration';
import { StartSetupData } from '../core/save/StartSetupData';
import { MemoryTextDriver } from '../core/storage/MemoryTextDriver';
import type { TextStorageDriver } from '../core/storage/TextStorageDriver';
import { GameTimeService } from '../core/time/GameTimeService';
import { Assets, Engine, Input, nextTurn, SceneDirector, Time, View } from '../engine';
import { applyFullscreenNoBorder, DESIGN_HEIGHT, DESIGN_WIDTH } from '../ui/ScreenAdapter';
import { loadWorldCells } from '../world/cells/loadWorldCells';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { ensureForceRostersInSave } from '../world/rosters/ForceRosterRepository';
import { createTestSave, currentSave, getSaveText, type SaveOptions } from './saves';

/** The longest frame that still allows background work. At the top speed ten frames make a month. */
export const FRAME_SECONDS = 0.05;
const TOP_SPEED = 3;
const WALL_CLOCK_START = Date.UTC(2025, 0, 1);
/** A month in day mode takes 200 frames. */
const MAX_FRAMES_PER_MONTH = 5000;

export interface HeadlessOptions {
  /** Seeds `Time.random`. */
  seed?: number;
  /** Replaces the frame-driven `Time.now`, for a tool that measures real time. */
  now?: () => number;
  /** Where save slots are written; an empty store in memory by default. */
  storage?: TextStorageDriver;
  /** Awaited in every frame after the clock has advanced, so that fake timers can keep step with it. */
  beforeFrame?: () => Promise<unknown>;
}

export interface WorldOptions {
  /** Loads the world's cells, which also starts the services that need them. */
  land?: boolean;
  /** Generates the 4,000 members of the other forces, unless the record has them. */
  forceRosters?: boolean;
}

export type GameOptions = SaveOptions & WorldOptions;

let elapsedMs = 0;
let frameHook: HeadlessOptions['beforeFrame'];

/** Boots the engine with clocks that only frames advance and a seeded random source. Returns the shutdown. */
export function bootHeadless({ seed = 1, now, storage, beforeFrame }: HeadlessOptions = {}): () => void {
  const bootedAt = elapsedMs;
  frameHook = beforeFrame;
  const restoreTime = Time.replace({
    // Never reset: services keep timestamps from one boot to the next.
    now: now ?? (() => elapsedMs),
    wallNow: () => WALL_CLOCK_START + elapsedMs - bootedAt,
    random: mulberry32(seed),
  });
  // Under the name of a lasting store, or every game would warn that its storage is only in memory.
  const driver = Object.create(storage ?? new MemoryTextDriver(), { name: { value: 'native-file' } });
  GameSaveService.startOver(new SaveFiles(() => driver));
  Engine.bootHeadless();
  applyFullscreenNoBorder();
  return () => {
    Input.cancel();
    SceneDirector.clear();
    GameSaveService.replaceCurrentSave(null);
    StartSetupData.clear();
    View.setWindowSize(DESIGN_WIDTH, DESIGN_HEIGHT);
    restoreTime();
  };
}

/** Lets pending promises continue. Files are awaited, so the frame count doesn't depend on the disk's speed. */
export async function flushPromises(): Promise<void> {
  do await new Promise<void>(nextTurn);
  while (Assets.pending > 0);
}

export async function runFrame(seconds = FRAME_SECONDS): Promise<void> {
  elapsedMs += seconds * 1000;
  if (frameHook) await frameHook();
  Engine.step(seconds);
  await flushPromises();
}

export async function runFrames(seconds: number, frame = runFrame): Promise<void> {
  for (let left = Math.round(seconds / FRAME_SECONDS); left > 0; left--) await frame();
}

/** Runs frames until `work` ends, for work that waits for frames itself, such as saving. */
export async function runUntilDone<Result>(work: Promise<Result>, frame = runFrame): Promise<Result> {
  let isDone = false;
  const finish = () => {
    isDone = true;
  };
  work.then(finish, finish);
  await flushPromises();
  while (!isDone) await frame();
  return work;
}

/** Runs the clock until `count` more months are fully settled, then restores the speed. Throws if time is stuck. */
export async function passMonths(count: number, frame = runFrame): Promise<void> {
  const { speed } = GameTimeService;
  const lastMonth = GameTimeService.totalMonths + count;
  while (GameTimeService.totalMonths < lastMonth) {
    const month = GameTimeService.totalMonths;
    const isSettled = () =>
      GameTimeService.totalMonths > month && !GameTimeService.isMonthSettlementInProgress();
    for (let frames = 0; !isSettled(); frames++) {
      if (frames === MAX_FRAMES_PER_MONTH) {
        const cause = GameTimeService.isPauseRequested()
          ? 'a pause is held (is a panel open?)'
          : 'no month ends';
        throw new Error(`Time is stuck at ${GameTimeService.formatDate()}: ${cause}.`);
      }
      // On every frame, because emergencies set the speed to 0.
      GameTimeService.setSpeed(TOP_SPEED);
      await frame();
    }
  }
  GameTimeService.setSpeed(speed);
}

/** Binds every service to the current save, as the hub does when a scene opens. */
export async function startServices({ land = false }: Pick<WorldOptions, 'land'> = {}): Promise<void> {
  const { startHudServices } = await import('../hud/services/HudServiceTable');
  startHudServices();
  if (land && !(await loadWorldCells())) throw new Error('The world cells could not be loaded.');
}

async function startWith(save: GameSave, land?: boolean): Promise<GameSave> {
  GameSaveService.replaceCurrentSave(save);
  StartSetupData.result = save.setup ?? null;
  await startServices({ land });
  // Rosters come to life in a settlement of their own, which would hold back toasts and notices.
  if (save.world.forceRosters) GameTimeService.finishMonthSettlementImmediately();
  return save;
}

/** Starts a new, paused game with the real services and no scene. */
export function startNewGame({ land, forceRosters, ...options }: GameOptions = {}): Promise<GameSave> {
  const save = createTestSave(options);
  if (forceRosters) ensureForceRostersInSave(save);
  return startWith(save, land);
}

/** Starts a paused game from the text of a save file, through the checksum test and the migration. */
export function startStoredGame(
  text: string,
  { land, forceRosters = false }: WorldOptions = {},
): Promise<GameSave> {
  const { slotId } = JSON.parse(text) as GameSave;
  const record = parseSaveContent(text, slotId);
  if (!record) throw new Error('The text is not a valid save.');
  return startWith(migrateSave(record, slotId, forceRosters).save, land);
}

/** Saves the running game to text and starts it from there. An open scene is entered again. */
export async function reloadGame(): Promise<GameSave> {
  const { sceneName } = SceneDirector;
  const world = {
    land: WorldMapCellData.shared !== null,
    forceRosters: Boolean(currentSave().world.forceRosters),
  };
  GameTimeService.finishMonthSettlementImmediately();
  SceneDirector.clear();
  const save = await startStoredGame(getSaveText(), world);
  if (sceneName) await loadScene(sceneName);
  return save;
}

/** Opens one of the game's scenes without the cloud transition and runs its first frame, which builds the hub. */
export async function loadScene(name: string): Promise<void> {
  const { registerScenes } = await import('../scenes');
  registerScenes();
  if (!(await SceneDirector.load(name))) throw new Error(`The scene ${name} could not be loaded.`);
  await runFrame();
}
