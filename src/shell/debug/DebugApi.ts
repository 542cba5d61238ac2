import {
  Assets,
  type Component,
  Engine,
  GameNode,
  Graphics,
  Input,
  Label,
  SceneDirector,
  ScrollView,
  Sprite,
  View,
} from '../../engine';
import { PixiRenderer } from '../../engine/render/PixiRenderer';
import { getPageScale } from '../../ui';
import { FontManager } from '../../ui/FontManager';

/** A scene with nothing in it, where tools begin. */
export const EMPTY_SCENE = 'Empty';

const PANEL_FRAME = 'textures/common/panel_common';
/** Text is drawn again for the size it has come to rest at. */
const SHARP_AFTER_MS = 160;
const QUIET_LOOKS = 8;
const SKIPPED_SECONDS = 2.5;
const SKIP_STEP_SECONDS = 0.05;
const PATIENCE_MS = 15_000;

type PanelClass = new () => Component & { init?(width: number, height: number): Promise<void> | void };

const panelFiles = import.meta.glob<Record<string, PanelClass>>([
  '../../**/*{Panel,PanelView,Dialog,Popup,Overlay,View}.ts',
  '!../../engine/**',
  '!../../ui/**',
]);

const pause = (milliseconds: number) => new Promise<void>(resolve => setTimeout(resolve, milliseconds));

let openTransactions = 0;

/** Whoever reads a stored game isn't done, though no file is on its way. */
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

/** Several quiet looks in a row: a page that was busy between two of them may have just begun something. */
async function quiet(until: number): Promise<void> {
  for (let looks = 0; looks < QUIET_LOOKS && performance.now() < until; looks++) {
    if (Assets.pending + openTransactions > 0) looks = 0;
    await pause(10);
  }
}

async function skip(seconds: number): Promise<void> {
  for (let passed = 0; passed < seconds; passed += SKIP_STEP_SECONDS) {
    Engine.step(SKIP_STEP_SECONDS);
    // Answers of promises belong between two frames here too.
    await Promise.resolve();
  }
}

/** Changes when something appears, vanishes or says something else. */
function fingerprint(): string {
  return [...shownNodes(SceneDirector.root)].map(node => node.getComponent(Label)?.text ?? '').join();
}

function* shownNodes(node: GameNode): Generator<GameNode> {
  if (!node.active) return;
  yield node;
  for (const child of node.children) yield* shownNodes(child);
}

/** The best matches first: a text that is just this, a node of this name, a text with this in it. */
function candidates(what: string): GameNode[] {
  const nodes = [...shownNodes(SceneDirector.root)];
  const texts = nodes.map(node => node.getComponent(Label)?.text ?? '');
  return [
    ...nodes.filter((_, i) => texts[i] === what),
    ...nodes.filter(node => node.name === what),
    ...nodes.filter((_, i) => texts[i] !== what && texts[i]!.includes(what)),
  ];
}

function scrollIntoView(node: GameNode): void {
  for (let above = node.parent; above; above = above.parent) {
    const view = above.getComponent(ScrollView);
    if (!view) continue;
    const wanted = node.worldBounds();
    const window = above.worldBounds();
    const offset = view.getOffset();
    view.scrollTo({
      x: offset.x + wanted.x + wanted.width / 2 - window.x - window.width / 2,
      y: offset.y - wanted.y - wanted.height / 2 + window.y + window.height / 2,
    });
  }
}

function middleOf(node: GameNode): { x: number; y: number } {
  const { x, y, width, height } = node.worldBounds();
  return { x: x + width / 2, y: y + height / 2 };
}

/** Whether a tap in the node's middle reaches it, something in it, or the control it belongs to. */
function isReachable(node: GameNode): boolean {
  const { x, y } = middleOf(node);
  if (Math.abs(x) > View.visibleWidth / 2 || Math.abs(y) > View.visibleHeight / 2) return false;
  const hit = Input.nodeAt(x, y);
  return hit !== null && (hit === node || hit.isDescendantOf(node) || node.isDescendantOf(hit));
}

/** These come before any game. */
const SCENES_WITHOUT_GAME = [EMPTY_SCENE, 'MainMenuScene', 'StartSetupScene', 'GalleryScene'];

/** What tools and browser tests need of a running game; there only in development or when the address asks. */
const door = {
  /** Where to tap for a text or a node's name, in page pixels; a sentence when there is no such place. */
  locate(what: string): { x: number; y: number } | string {
    const found = candidates(what);
    if (found.length === 0) return `nothing shown is called or says "${what}"`;
    let target = found.find(isReachable);
    if (!target) {
      target = found.find(node => {
        scrollIntoView(node);
        return isReachable(node);
      });
    }
    if (!target) {
      const { x, y } = middleOf(found[0]!);
      return `"${what}" is there, but "${Input.nodeAt(x, y)?.name ?? 'nothing'}" takes its taps`;
    }
    const { x, y } = middleOf(target);
    return { x: x * View.scale + View.windowWidth / 2, y: View.windowHeight / 2 - y * View.scale };
  },

  /** Every text on the screen, from back to front. */
  texts(): string[] {
    return [...shownNodes(SceneDirector.root)].flatMap(node => node.getComponent(Label)?.text || []);
  },

  /** From now on only `settle` draws, one picture at its end: without a graphics card each one takes long. */
  drawOnlySettled(): void {
    PixiRenderer.drawsNothing = true;
  },

  needsGame(scene: string): boolean {
    return !SCENES_WITHOUT_GAME.includes(scene);
  },

  /** The game to play with: a stored one, or a fresh one from fixed founding choices. */
  async useSave(text: string | null): Promise<void> {
    const { GameSaveService } = await import('../../core/save/GameSaveService');
    const slot = GameSaveService.getSlotId(1);
    if (text) {
      await GameSaveService.importCloudSaveContent(slot, text);
      await GameSaveService.loadSaveSlot(slot, { syncTime: true });
    } else {
      const { createTestSetup } = await import('../../testing/createTestSetup');
      await GameSaveService.createNewSaveFromStartSetup(createTestSetup(), slot);
    }
  },

  openScene(name: string): Promise<boolean> {
    return SceneDirector.load(name);
  },

  /** One panel in the frame that the hub gives it. */
  async openPanel(name: string): Promise<void> {
    const path = Object.keys(panelFiles).find(file => file.endsWith(`/${name}.ts`));
    const type = path && (await panelFiles[path]!())[name];
    if (!type) throw new Error(`no file ${name}.ts exports the panel ${name}`);
    await FontManager.ensureLoaded();
    const ground = SceneDirector.overlay.addChild(new GameNode('PanelGround'));
    ground.addComponent(Graphics).rect(-5000, -5000, 10_000, 10_000).fill(0x8d8675);
    const frame = await Assets.loadFrame(PANEL_FRAME);
    const aspect = frame ? frame.height / frame.width : 16 / 9;
    const height = Math.min(Math.min(View.visibleWidth * 0.92, 900) * aspect, View.visibleHeight * 0.75);
    const preview = SceneDirector.overlay.addChild(new GameNode('PanelPreview')).setPosition(0, 20);
    preview.setSize(height / aspect, height).setScale(getPageScale(preview.width, preview.height));
    if (frame) preview.addComponent(Sprite).frame = frame;
    const panel = preview.addChild(new GameNode(name)).addComponent(type);
    await panel.init?.(preview.width, preview.height);
  },

  /**
   * Waits until pictures and stored games are there and leads the tweens to their end without waiting for them,
   * until nothing new appears any more. Answers with what did not come to rest.
   */
  async settle(seconds = 0): Promise<string[]> {
    const until = performance.now() + PATIENCE_MS;
    const draws = !PixiRenderer.drawsNothing;
    PixiRenderer.drawsNothing = true;
    let skipped = seconds > 0 ? seconds : SKIPPED_SECONDS;
    let before: string;
    do {
      before = fingerprint();
      await quiet(until);
      await skip(skipped);
      await quiet(until);
      skipped = SKIP_STEP_SECONDS;
    } while (fingerprint() !== before && performance.now() < until);
    await pause(SHARP_AFTER_MS);
    Engine.step(0);
    PixiRenderer.drawsNothing = false;
    Engine.step(0);
    PixiRenderer.drawsNothing = !draws;
    return Assets.pending > 0 ? [`${Assets.pending} files still on their way`] : [];
  },
};

export type DebugApi = typeof door;

export function registerEmptyScene(): string {
  SceneDirector.register(EMPTY_SCENE, () => {});
  return EMPTY_SCENE;
}

export function installDebugApi(): void {
  watchDatabase();
  (window as unknown as { __game: DebugApi }).__game = door;
}
