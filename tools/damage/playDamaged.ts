/*
 * Loads a damaged save into a headless game, looks at its screens, plays on, saves and loads once
 * more, and sums this up in one verdict. The record goes through a store in memory, so the game
 * reads it by its own loading code. Logged errors and thrown exceptions gather in one set, and any
 * entry there means failure; only a `SaveLoadError` during the first load counts as a refusal. The
 * console and the game's services are shared by the whole process, so trials must run one after
 * another.
 */
import { format } from 'node:util';
import { getSavePath } from '../../src/core/save/files/SaveSlots';
import { serializeSaveText } from '../../src/core/save/files/SaveText';
import { GameSaveService } from '../../src/core/save/GameSaveService';
import { RuntimeSaveSync } from '../../src/core/save/RuntimeSaveSync';
import { SaveLoadError } from '../../src/core/save/SaveLoadError';
import { StartSetupData } from '../../src/core/save/StartSetupData';
import { MemoryTextDriver } from '../../src/core/storage/MemoryTextDriver';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { SceneDirector } from '../../src/engine';
import { HUDRootBottomNav } from '../../src/hud/HUDRootBottomNav';
import { WORLD_SCENE } from '../../src/hud/PeakTable';
import type { PanelId } from '../../src/hud/panels/PanelTable';
import { texts } from '../../src/shell/debug/screenReader';
import {
  bootHeadless,
  loadScene,
  passMonths,
  runFrame,
  runFrames,
  runUntilDone,
  startServices,
} from '../../src/testing/headless';
import { currentSave } from '../../src/testing/saves';
import { WorldMapTilePreview } from '../../src/worldmap/WorldMapTilePreview';
import { findUnstorableValues } from '../invariants/Invariant';
import { EVENTS } from '../simulation/eventTable';
import { applyDamages, type Damage } from './damages';
import { SECTION_PANELS } from './sectionPanels';

const MONTHS = 2 * MONTHS_PER_YEAR;
/** Long enough for the map's markers and a waiting notice to appear. */
const LOOK_SECONDS = 1;
/**
 * The last alternative catches an object that was put into a text, as in `[object Object]`.
 */
const BROKEN_TEXT = /undefined|NaN|\[object/;

/**
 * Reaches the trial process as a message, so it can hold only plain data, no functions.
 */
export interface Trial {
  /** A sound record, as JSON. */
  readonly json: string;
  readonly damages: readonly Damage[];
  /** Only finds out whether the load is refused. */
  readonly isLoadOnly?: boolean;
}

export interface Verdict {
  readonly outcome: 'played' | 'refused' | 'failed';
  /** The sentence of a refusal, or what has failed. */
  readonly message?: string;
}

/** What the menu's Continue does before it changes the scene. */
async function continueGame(): Promise<void> {
  const save = await runUntilDone(GameSaveService.loadRecentSave({ syncTime: true }));
  if (!save) throw new Error('The save was taken for an empty slot.');
  StartSetupData.result = save.setup;
}

/**
 * Syncs before it looks, since the cached save would otherwise hold what an earlier sync or load
 * left there.
 */
function checkRecord(): void {
  RuntimeSaveSync.syncToCachedSave();
  const [violation] = findUnstorableValues(currentSave(), 'save');
  if (violation) throw new Error(violation.problem);
}

function checkTexts(where: string): void {
  const broken = texts().find(text => BROKEN_TEXT.test(text));
  if (broken) throw new Error(`${where} shows "${broken}".`);
}

async function lookAround(panelIds: Iterable<PanelId>): Promise<void> {
  await loadScene(WORLD_SCENE);
  const [map] = SceneDirector.scene!.getComponentsInChildren(WorldMapTilePreview);
  // Without the check of `isValid`, a map that stops being valid before it opens would keep this
  // loop going until the trial's deadline.
  while (!map.isOpen && map.isValid) await runFrame();
  await runFrames(LOOK_SECONDS);
  checkTexts('The map');
  const [{ panels }] = SceneDirector.scene!.getComponentsInChildren(HUDRootBottomNav);
  for (const id of panelIds) {
    panels.open(id);
    if (!(await runUntilDone(panels.whenBuilt()))) throw new Error(`The panel ${id} could not be built.`);
    checkTexts(`The panel ${id}`);
  }
  // Otherwise every notice would hold the clock until it is tapped.
  SceneDirector.clear();
}

/** Takes the decisions for which an event holds the clock. */
export async function runAnsweringFrame(): Promise<void> {
  // Decisions wait while a month is being settled, but the frame below runs in either case, so
  // that the settlement can go on.
  if (GameTimeService.isPauseRequested() && !GameTimeService.isMonthSettlementInProgress()) {
    for (const event of EVENTS) event.answer?.(1);
  }
  await runFrame();
}

async function play(damages: readonly Damage[]): Promise<void> {
  const sections = damages.map(({ path }) => path[0] as keyof typeof SECTION_PANELS);
  // One load mixes damages of many sections; the set opens a panel that several of them share only
  // once.
  await lookAround(new Set(sections.flatMap(section => SECTION_PANELS[section])));
  checkRecord();
  await passMonths(MONTHS, runAnsweringFrame);
  checkRecord();
  await runUntilDone(GameSaveService.persistCurrentSave(RuntimeSaveSync.syncToCachedSave));
  // `playDamaged` has set `isLoaded` by now, so if the game refuses the save that it has just
  // written, that is a failure and not a refusal.
  await continueGame();
  await startServices({ land: true });
  GameTimeService.finishMonthSettlementImmediately();
  checkRecord();
}

/** Stores the damaged record with a valid checksum, continues it, plays it for two years and loads it again. */
export async function playDamaged({ json, damages, isLoadOnly }: Trial): Promise<Verdict> {
  const record = JSON.parse(json);
  applyDamages(record, damages);
  const storage = new MemoryTextDriver();
  await storage.writeText(getSavePath(record.slotId), serializeSaveText(record));

  // A set reports an error that returns in every frame only once.
  const problems = new Set<string>();
  const { info, warn, error } = console;
  // Warnings are dropped during the load, even those that carry an exception; they start to count
  // once the load has succeeded.
  console.info = console.warn = () => {};
  console.error = (...parts) => problems.add(format(...parts));
  const shutDown = bootHeadless({ storage });
  let isLoaded = false;
  try {
    await continueGame();
    isLoaded = true;
    // The game logs some of the exceptions that it catches as warnings.
    console.warn = (...parts) => parts.some(part => part instanceof Error) && console.error(...parts);
    if (!isLoadOnly) await play(damages);
  } catch (thrown) {
    if (!isLoaded && thrown instanceof SaveLoadError) return { outcome: 'refused', message: thrown.message };
    // This is still the replaced `console.error`, so the exception joins the problems and makes
    // the verdict a failure.
    console.error(thrown);
  } finally {
    // Comes before the console is restored, so that errors logged during the shutdown still reach
    // `problems`, which is read only afterwards.
    shutDown();
    Object.assign(console, { info, warn, error });
  }
  return problems.size > 0 ? { outcome: 'failed', message: [...problems].join('\n') } : { outcome: 'played' };
}
