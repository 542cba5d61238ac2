import { Assets, centerOf, Engine, type Point, SceneDirector, View } from '../../engine';
import { PixiRenderer } from '../../engine/render/PixiRenderer';
import { STORY_SCENE } from '../../hud/PeakTable';
import { lookOver } from './lookOver';
import { findReachable, shownNodes, texts } from './screenReader';

/** The empty scene in which tools start. */
export const EMPTY_SCENE = 'Empty';

/** The renderer rasterises text again once its scale has been stable for this long. */
const SHARP_AFTER_MS = 160;
const IDLE_POLLS = 8;
const SKIPPED_SECONDS = 2.5;
const QUEST_TURN_SECONDS = 1.2;
const SKIP_STEP_SECONDS = 0.05;
const SETTLE_TIMEOUT_MS = 15_000;

const sleep = (milliseconds: number) => new Promise<void>(resolve => setTimeout(resolve, milliseconds));

let openTransactions = 0;

/** Counts open IndexedDB transactions, so that `settle` also waits for saves being read or written. */
function watchDatabase(): void {
  const { transaction } = IDBDatabase.prototype;
  IDBDatabase.prototype.transaction = function (...options: Parameters<typeof transaction>) {
    const opened = transaction.apply(this, options);
    openTransactions++;
    const end = () => openTransactions--;
    opened.addEventListener('complete', end);
    opened.addEventListener('abort', end);
    return opened;
  };
}

/** Requires several idle polls in a row, because one finished load often starts the next. */
async function waitUntilIdle(until: number): Promise<void> {
  for (let polls = 0; polls < IDLE_POLLS && performance.now() < until; polls++) {
    if (Assets.pending + openTransactions > 0) polls = 0;
    await sleep(10);
  }
}

async function skip(seconds: number): Promise<void> {
  for (let passed = 0; passed < seconds; passed += SKIP_STEP_SECONDS) {
    Engine.step(SKIP_STEP_SECONDS);
    // Promise callbacks run between frames, as they do in real time.
    await Promise.resolve();
  }
}

/** Changes when a node appears or disappears, or a text changes. */
function fingerprint(): string {
  return `${shownNodes().length}:${texts().join()}`;
}

function toPagePoint({ x, y }: Point): Point {
  return { x: x * View.scale + View.windowWidth / 2, y: View.windowHeight / 2 - y * View.scale };
}

/** Scenes that run without a loaded save. */
const SCENES_WITHOUT_GAME = [EMPTY_SCENE, 'MainMenuScene', STORY_SCENE, 'GalleryScene'];

/** The interface for tools and browser tests. It is installed only in development or with `?debug` in the URL. */
const debugApi = {
  /** Where to tap a text or a named node, in page pixels; the reason when it can't be tapped. */
  locate(textOrName: string): Point | string {
    try {
      return toPagePoint(centerOf(findReachable(textOrName)));
    } catch (error) {
      return (error as Error).message;
    }
  },

  texts: (): string[] => texts(),

  /** One line for each faulty text on the screen. */
  lookOver: (): string[] => lookOver().map(({ kind, message }) => `${kind}: ${message}`),

  /** From now on only `settle` draws, one frame at its end. Frames are slow without a GPU. */
  drawOnlySettled(): void {
    PixiRenderer.drawsNothing = true;
  },

  needsGame(scene: string): boolean {
    return !SCENES_WITHOUT_GAME.includes(scene);
  },

  /** Loads the given save text, or starts a new game from fixed founding choices, past its opening. */
  async useSave(text: string | null, slotNumber = 1): Promise<void> {
    const { GameSaveService } = await import('../../core/save/GameSaveService');
    const slot = GameSaveService.getSlotId(slotNumber);
    if (text) {
      await GameSaveService.importCloudSaveContent(slot, text);
      await GameSaveService.loadSaveSlot(slot, { syncTime: true });
    } else {
      const { createTestSetup } = await import('../../testing/createTestSetup');
      const { currentSave, skipOpening } = await import('../../testing/saves');
      await GameSaveService.deleteSaveSlot(slot);
      await GameSaveService.createNewSaveFromStartSetup(createTestSetup(), slot);
      skipOpening(currentSave());
    }
  },

  /** Loads the game of a slot, unless it runs already, and starts its services, without a scene. Returns its month. */
  async resumeGame(slotNumber: number): Promise<number> {
    const { getCurrentSave } = await import('../../core/save/currentSave');
    const { GameSaveService } = await import('../../core/save/GameSaveService');
    const { startHudServices } = await import('../../hud/services/HudServiceTable');
    const { loadWorldCells } = await import('../../world/cells/loadWorldCells');
    const { establishSeat } = await import('../../worldmap/services/PlayerSeat');
    const slot = GameSaveService.getSlotId(slotNumber);
    const running = getCurrentSave();
    const save =
      running?.slotId === slot ? running : await GameSaveService.loadSaveSlot(slot, { syncTime: true });
    if (!save) throw new Error('There is no game to resume.');
    startHudServices();
    // As the world map does for a new sect.
    establishSeat((await loadWorldCells())!);
    return save.time.totalMonths;
  },

  /** Plays some months at the top speed and returns the month reached. The clock and any autosave go on running. */
  async playMonths(count: number, startsAutosave: boolean): Promise<number> {
    const { GameTimeService } = await import('../../core/time/GameTimeService');
    const { RuntimeSaveSync } = await import('../../core/save/RuntimeSaveSync');
    const playUntil = async (month: number) => {
      while (GameTimeService.totalMonths < month) {
        GameTimeService.setSpeed(3);
        await sleep(20);
      }
    };
    await playUntil(GameTimeService.totalMonths + count - 1);
    if (startsAutosave) void RuntimeSaveSync.flushToDiskImmediately();
    await playUntil(GameTimeService.totalMonths + 1);
    return GameTimeService.totalMonths;
  },

  openScene(name: string): Promise<boolean> {
    return SceneDirector.load(name);
  },

  /** Opens a panel, given by its row id or its class name, in the hub of the scene where the player finds it. */
  async openPanel(name: string): Promise<void> {
    const { visitPanel } = await import('./visitPanel');
    await visitPanel(name);
  },

  /** Opens the world map with the status panel of the first team, or its enemies, whose title contains the text. */
  async openTeam(title: string, showsEnemies: boolean): Promise<void> {
    const { visitTeam } = await import('./visitTeam');
    await visitTeam(title, showsEnemies);
  },

  /** Opens the world map with the popup of the nearest cell of a kind, or of the cell with this id. */
  async openCell(kindOrId: string): Promise<void> {
    const { visitCell } = await import('./visitCell');
    await visitCell(kindOrId);
  },

  /** Where to tap a cell of the open map, in page pixels, and whether the sect's border encloses it. */
  async inspectCell(id: string): Promise<{ place: Point | null; isInsideBorder: boolean }> {
    const { findFreePoint, isInsideDrawnBorder } = await import('./visitCell');
    const map = (await import('./visitTeam')).findOpenMap();
    const cell = map?.cells.getCellById(id);
    if (!map || !cell) return { place: null, isInsideBorder: false };
    const point = map.canFocus && findFreePoint(map, cell);
    return { place: point ? toPagePoint(point) : null, isInsideBorder: isInsideDrawnBorder(map, cell) };
  },

  /** Fast-forwards a moment. Returns the main quest's step and where a new player would tap next, in page pixels. */
  async followQuest(): Promise<{ step: string; place: Point | null }> {
    const { OpeningMainQuestService } = await import('../../hud/services/OpeningMainQuestService');
    const { chooseNextTap } = await import('../../testing/opening/questPlayer');
    for (let half = 0; half < 2; half++) {
      await skip(QUEST_TURN_SECONDS / 2);
      await waitUntilIdle(performance.now() + SETTLE_TIMEOUT_MS);
    }
    const place = chooseNextTap();
    return { step: OpeningMainQuestService.getStep(), place: place ? toPagePoint(place) : null };
  },

  /**
   * Waits for assets and storage and fast-forwards animations until the screen stops changing. Returns a message
   * for anything still pending at the timeout.
   */
  async settle(seconds = 0): Promise<string[]> {
    const until = performance.now() + SETTLE_TIMEOUT_MS;
    const draws = !PixiRenderer.drawsNothing;
    PixiRenderer.drawsNothing = true;
    let skipped = seconds > 0 ? seconds : SKIPPED_SECONDS;
    let before: string;
    do {
      before = fingerprint();
      await waitUntilIdle(until);
      await skip(skipped);
      await waitUntilIdle(until);
      skipped = SKIP_STEP_SECONDS;
    } while (fingerprint() !== before && performance.now() < until);
    await sleep(SHARP_AFTER_MS);
    PixiRenderer.sharpensAtOnce = true;
    Engine.step(0);
    PixiRenderer.sharpensAtOnce = false;
    PixiRenderer.drawsNothing = false;
    Engine.step(0);
    PixiRenderer.drawsNothing = !draws;
    return Assets.pending > 0 ? [`${Assets.pending} files are still loading`] : [];
  },
};

export type DebugApi = typeof debugApi;

export function registerEmptyScene(): string {
  SceneDirector.register(EMPTY_SCENE, () => {});
  return EMPTY_SCENE;
}

export function installDebugApi(): void {
  watchDatabase();
  (window as unknown as { __game: DebugApi }).__game = debugApi;
}
