import { ArrayPlateInstanceRepository } from '../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../src/catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../src/catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../src/catalogs/items/ItemCatalog';
import { ScripturePanelView } from '../../src/catalogs/screens/library/ScripturePanelView';
import { WarehousePanelView } from '../../src/catalogs/screens/warehouse/WarehousePanelView';
import { listScriptureCatalog } from '../../src/catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../src/catalogs/scriptures/ScriptureRepository';
import { Assets, Engine, GameNode, SceneDirector, ScrollView } from '../../src/engine';
import { PixiRenderer } from '../../src/engine/render/PixiRenderer';

const FRAME_SECONDS = 1 / 60;
const WARM_UP_FRAMES = 300;
const PANELS: Record<'library' | 'warehouse', new () => ScripturePanelView | WarehousePanelView> = {
  library: ScripturePanelView,
  warehouse: WarehousePanelView,
};

export type BenchedPanel = keyof typeof PANELS;

let panel: GameNode | null = null;
let list: ScrollView | null = null;

/** The panel actions that the benchmark measures. */
export const panelsBench = {
  /** Gives the sect one of every item and scripture. */
  fillCollections(): void {
    PixiRenderer.drawsNothing = false;
    ScriptureRepository.collectMany(listScriptureCatalog().map(({ id }) => id));
    for (const { id, kind } of listItemDefinitions()) {
      if (kind === 'equipment') EquipmentInstanceRepository.create(id);
      else if (kind === 'array_plate') ArrayPlateInstanceRepository.create(id);
      else InventoryRepository.add(id, 1);
    }
  },

  close(): void {
    panel?.destroy();
    Engine.step(FRAME_SECONDS);
  },

  async open(name: BenchedPanel): Promise<void> {
    panel = SceneDirector.overlay.addChild(new GameNode(name));
    await panel.addComponent(PANELS[name]).init({ width: 900, height: 1600 });
    Engine.step(FRAME_SECONDS);
    const lists = panel.getComponentsInChildren(ScrollView).filter(({ vertical }) => vertical);
    list = lists.sort((a, b) => b.getMaxOffset().y - a.getMaxOffset().y)[0]!;
  },

  /** Shows every card, and again once its pictures have loaded. */
  async loadPictures(): Promise<void> {
    for (const _round of ['ask', 'draw']) {
      for (let frame = 0; frame <= WARM_UP_FRAMES; frame++) panelsBench.scroll(frame, WARM_UP_FRAMES);
      while (Assets.pending > 0) await new Promise(resolve => setTimeout(resolve, 20));
    }
  },

  /** One frame of a scroll that takes `frames` frames from end to end, then turns back. */
  scroll(frame: number, frames: number): void {
    const share = 1 - Math.abs(1 - (2 * frame) / frames);
    list!.scrollTo({ y: list!.getMaxOffset().y * share });
    Engine.step(FRAME_SECONDS);
  },
};

export type PanelsBench = typeof panelsBench;
