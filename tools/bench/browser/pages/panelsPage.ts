import { ArrayPlateInstanceRepository } from '../../../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../../../src/catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../../src/catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../../../src/catalogs/items/ItemCatalog';
import { listScriptureCatalog } from '../../../../src/catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../../../src/catalogs/scriptures/ScriptureRepository';
import { RuntimeSaveSync } from '../../../../src/core/save/RuntimeSaveSync';
import { Assets, Engine, GameNode, Input, SceneDirector, ScrollView } from '../../../../src/engine';
import { PixiRenderer } from '../../../../src/engine/render/PixiRenderer';
import { getPanelRow, PANEL_ROWS, type PanelId } from '../../../../src/hud/panels/PanelTable';
import { startHudServices } from '../../../../src/hud/services/HudServiceTable';
import { firstReachable, shownNodes, texts } from '../../../../src/shell/debug/screenReader';
import type { PanelView } from '../../../../src/ui';

const FRAME_SECONDS = 1 / 60;
const WARM_UP_FRAMES = 300;

let panel: PanelView | null = null;
let list: ScrollView | null = null;

/** The tabs of the open panel, by their text. */
function findTabs(): Map<string, GameNode> {
  const tabs = shownNodes(panel!.node).filter(({ parent }) => parent?.name === 'Tabs');
  return new Map(tabs.map(tab => [texts(tab).join(''), tab]));
}

async function waitForPictures(): Promise<void> {
  while (Assets.pending > 0) await new Promise(resolve => setTimeout(resolve, 20));
}

/** The panel actions that the benchmark measures. */
export const panelsBench = {
  /** Gives the sect one of every item and scripture. */
  fillCollections(): void {
    PixiRenderer.drawsNothing = false;
    startHudServices();
    // An autosave would be charged to whichever panel is being measured.
    RuntimeSaveSync.flushToDiskAfterFrameImmediately = async () => {};
    ScriptureRepository.collectMany(listScriptureCatalog().map(({ id }) => id));
    for (const { id, kind } of listItemDefinitions()) {
      if (kind === 'equipment') EquipmentInstanceRepository.create(id);
      else if (kind === 'array_plate') ArrayPlateInstanceRepository.create(id);
      else InventoryRepository.add(id, 1);
    }
  },

  /** Every panel that the hub can load, so a new panel is measured without a change here. */
  listPanels: (): PanelId[] => PANEL_ROWS.map(row => row.id),

  async loadCode(id: PanelId): Promise<void> {
    await getPanelRow(id).load();
  },

  listTabs: (): string[] => [...findTabs().keys()],

  /** Does nothing when an earlier choice has removed the tab. */
  async chooseTab(name: string): Promise<void> {
    const tab = findTabs().get(name);
    if (!tab || !firstReachable([tab])) return;
    Input.tap(tab);
    Engine.step(1);
    await waitForPictures();
  },

  canScroll: (): boolean => list !== null && list.getMaxOffset().y > 0,

  close(): void {
    panel?.node.destroy();
    Engine.step(FRAME_SECONDS);
  },

  async open(id: PanelId): Promise<void> {
    await panelsBench.build(id);
    panelsBench.show();
  },

  async build(id: PanelId): Promise<void> {
    const row = getPanelRow(id);
    const context = {
      width: 900,
      height: 1600,
      row,
    };
    const type = await row.load();
    panel = SceneDirector.overlay.addChild(new GameNode(id)).addComponent<PanelView>(type);
    await panel.init(context);
  },

  /** Draws the first frame of the panel that was just built. */
  show(): void {
    Engine.step(FRAME_SECONDS);
    const lists = panel!.node.getComponentsInChildren(ScrollView).filter(({ vertical }) => vertical);
    list = lists.sort((a, b) => b.getMaxOffset().y - a.getMaxOffset().y)[0] ?? null;
  },

  /** Builds the open panel again, as it does after a change, and draws the frame. */
  rebuild(): void {
    (panel as unknown as { rebuild(): void }).rebuild();
    Engine.step(FRAME_SECONDS);
  },

  /** Shows every card, and again once its pictures have loaded. */
  async loadPictures(): Promise<void> {
    // Frames are slow without a GPU, and glyphs are rasterised also in those that aren't drawn.
    PixiRenderer.drawsNothing = true;
    for (const _round of ['ask', 'show']) {
      for (let frame = 0; frame <= WARM_UP_FRAMES; frame++) panelsBench.scroll(frame, WARM_UP_FRAMES);
      await waitForPictures();
    }
    PixiRenderer.drawsNothing = false;
    Engine.step(FRAME_SECONDS);
  },

  /** One frame of a scroll that takes `frames` frames from end to end, then turns back. */
  scroll(frame: number, frames: number): void {
    const share = 1 - Math.abs(1 - (2 * frame) / frames);
    list?.scrollTo({ y: list.getMaxOffset().y * share });
    Engine.step(FRAME_SECONDS);
  },
};

export type PanelsBench = typeof panelsBench;
