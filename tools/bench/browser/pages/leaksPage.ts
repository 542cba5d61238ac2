import { Container, TextureSource } from 'pixi.js';
import { RuntimeSaveSync } from '../../../../src/core/save/RuntimeSaveSync';
import { GameTimeService } from '../../../../src/core/time/GameTimeService';
import { Assets, Engine, GameNode, SceneDirector } from '../../../../src/engine';
import { PixiRenderer } from '../../../../src/engine/render/PixiRenderer';
import { nextTurn } from '../../../../src/engine/Time';
import { HUDRootBottomNav } from '../../../../src/hud/HUDRootBottomNav';
import { PEAK_ENTRIES, WORLD_SCENE } from '../../../../src/hud/PeakTable';
import { PANEL_ROWS } from '../../../../src/hud/panels/PanelTable';
import { EMPTY_SCENE } from '../../../../src/shell/debug/DebugApi';
import { TransitionManager } from '../../../../src/shell/transition/TransitionManager';

const PEAK_SCENES = PEAK_ENTRIES.map(({ scene }) => scene);
/** The map comes twice, since it is the largest scene and the one that a player returns to. */
const ROUND = [WORLD_SCENE, ...PEAK_SCENES.slice(0, 3), WORLD_SCENE, ...PEAK_SCENES.slice(3)];
const PANELS_PER_SCENE = 5;
const FRAME_SECONDS = 0.1;
const FRAMES_PER_PANEL = 4;
const RUNNING_FRAMES = 10;
/** Long enough for toasts to go. */
const TIDYING_FRAMES = 100;

const done = { sceneChanges: 0, panelOpenings: 0, months: 0 };

const findHub = () => SceneDirector.scene!.getComponentsInChildren(HUDRootBottomNav)[0]!;

async function runFrames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame++) {
    Engine.step(FRAME_SECONDS);
    await new Promise<void>(nextTurn);
  }
}

/** Runs frames until the work is done and its pictures have loaded. */
async function runUntil<Result>(work: Promise<Result>): Promise<Result> {
  let isDone = false;
  const result = work.finally(() => {
    isDone = true;
  });
  while (!isDone || Assets.pending > 0) await runFrames(1);
  await runFrames(1);
  return result;
}

/** Only some frames are drawn, because that is slow without a GPU. The others still make their PixiJS objects. */
function drawFrame(): void {
  PixiRenderer.drawsNothing = false;
  Engine.step(0);
  PixiRenderer.drawsNothing = true;
}

async function openNextPanel(): Promise<void> {
  const { panels } = findHub();
  const { id } = PANEL_ROWS[done.panelOpenings++ % PANEL_ROWS.length]!;
  panels.open(id);
  await runFrames(FRAMES_PER_PANEL);
  if (!(await runUntil(panels.whenBuilt()))) throw new Error(`The panel ${id} could not be built.`);
  if (done.panelOpenings <= PANEL_ROWS.length || done.panelOpenings % PANELS_PER_SCENE === 0) drawFrame();
  panels.hidePanelPreview();
}

/** The clock runs on under any notice, since nobody answers it. */
async function playMonth(): Promise<void> {
  const month = GameTimeService.totalMonths;
  GameTimeService.setSpeed(2);
  const { isFlowing } = GameTimeService;
  GameTimeService.isFlowing = () => true;
  await runFrames(RUNNING_FRAMES);
  GameTimeService.isFlowing = isFlowing;
  await runUntil(GameTimeService.waitForMonthSettlementComplete());
  done.months += GameTimeService.totalMonths - month;
}

function isListener(value: unknown): boolean {
  const entry = value as { listener?: unknown; callback?: unknown } | null;
  return typeof (entry?.listener ?? entry?.callback ?? entry) === 'function';
}

export const leaksBench = {
  /** The prototypes whose living instances are counted. */
  prototypes: {
    nodes: GameNode.prototype,
    containers: Container.prototype,
    textures: TextureSource.prototype,
  },

  /** Every list of listeners or timers in the game is a set of functions, or of records that hold one. */
  countListeners: (sets: Set<unknown>[]): number =>
    sets.reduce(
      (sum, set) => sum + (Object.hasOwn(set, 'constructor') ? 0 : [...set].filter(isListener).length),
      0,
    ),

  /** Goes through all scenes as a player does, with some panels and a little game time in each, and saves. */
  async playRound(): Promise<typeof done> {
    for (const scene of ROUND) {
      const change =
        SceneDirector.sceneName === EMPTY_SCENE
          ? TransitionManager.closeThenLoadScene(scene)
          : findHub().changeScene(scene);
      await runUntil<unknown>(change);
      if (SceneDirector.sceneName !== scene) throw new Error(`The scene ${scene} did not open.`);
      done.sceneChanges++;
      drawFrame();
      await playMonth();
      for (let panel = 0; panel < PANELS_PER_SCENE; panel++) await openNextPanel();
    }
    await runUntil(RuntimeSaveSync.flushToDiskImmediately());
    return done;
  },

  /** Leaves the same screen after every round: no panel, toast or notice. */
  async tidyUp(): Promise<void> {
    await runUntil(findHub().panels.disposePanelViewsBeforeSceneSwitch());
    await runUntil(runFrames(TIDYING_FRAMES));
    // A running hub would open the notice again.
    findHub().enabled = false;
    for (const node of SceneDirector.scene!.children) if (node.name === 'Popup') node.destroy();
    drawFrame();
  },
};

export type LeaksBench = typeof leaksBench;
