import { callGuarded } from '../../base/guard';
import { GameNode, stopTweens, Time, tween } from '../../engine';
import { type PanelView, palette, text } from '../../ui';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { createEventViews } from './eventViews';
import type { PanelContext } from './PanelContext';
import type { PanelRow } from './PanelTable';

/** The loading hint appears only after this delay; most panels are built sooner. */
const HINT_DELAY_SECONDS = 0.5;

interface Slot {
  readonly row: PanelRow;
  readonly node: GameNode;
  /** Set once the panel is built. */
  view: PanelView | null;
  /** Resolves when the build has ended, also by a failure. */
  building?: Promise<void>;
  /** Higher for what was shown later. */
  shownAt: number;
}

/**
 * The panels in the frame, of which one is shown. A panel is built when it is first wanted; of the hidden ones only the
 * last is kept, so that going back is quick and the others cost nothing.
 */
export class PanelViews {
  private slots: Slot[] = [];
  private shownCount = 0;

  constructor(
    private readonly hub: HUDRootBottomNav,
    private readonly frame: GameNode,
    private readonly events: { shown: (row: PanelRow) => void; failed: (row: PanelRow) => void },
  ) {}

  /** The shown panel; null while it is still being built. */
  get shown(): PanelView | null {
    return this.slots.find(({ node }) => node.active)?.view ?? null;
  }

  /** Shows this panel alone, or none. */
  show(row: PanelRow | null): void {
    for (const { node, row: own } of this.slots) node.active = own === row;
    if (row) {
      const known = this.slots.find(slot => slot.row === row);
      const slot = known ?? this.createSlot(row);
      slot.shownAt = ++this.shownCount;
      if (!known) slot.building = this.build(slot);
      else if (known.view) {
        // A panel that fails must not keep the frame from opening.
        callGuarded(row.view, view => view.onShownAgain(), known.view);
        this.events.shown(row);
      }
    }
    this.trim();
  }

  /** The frame has another size: the shown panel is built again, the others are forgotten. */
  resize(width: number, height: number): void {
    for (const slot of this.slots.filter(({ node }) => !node.active)) this.discard(slot);
    for (const { view } of this.slots) view?.resize(width, height);
  }

  /** Disposes one panel per frame, because a large one takes a while. */
  async disposeAll(): Promise<void> {
    while (this.slots.length > 0) {
      this.discard(this.slots[0]!);
      await new Promise<unknown>(Time.nextFrame);
    }
  }

  /** The shown panel once its build has ended; null when none is shown or the build failed. */
  async whenBuilt(): Promise<PanelView | null> {
    const slot = this.slots.find(({ node }) => node.active);
    await slot?.building;
    return slot?.view ?? null;
  }

  private createSlot(row: PanelRow): Slot {
    const node = this.frame.addChild(new GameNode(row.view));
    // On the paper, but under the frame's own title and cross.
    node.setSiblingIndex(1);
    const slot: Slot = { row, node, view: null, shownAt: 0 };
    this.slots.push(slot);
    return slot;
  }

  private async build(slot: Slot): Promise<void> {
    const { row, node } = slot;
    const hint = text(node, '稍候……', { style: 'heading', bold: false, color: palette.inkSoft }).node;
    hint.opacity = 0;
    tween(hint).delay(HINT_DELAY_SECONDS).to(0.2, { opacity: 255 }).start();
    try {
      const type = await row.load();
      if (!node.isValid) return;
      const view = node.addComponent<PanelView>(type);
      await view.init(this.createContext(row));
      if (!node.isValid) return;
      hint.destroy();
      slot.view = view;
      // The window may have changed meanwhile.
      const { width, height } = this.frame;
      if (node.width !== width || node.height !== height) view.resize(width, height);
      if (node.active) this.events.shown(row);
      this.trim();
    } catch (error) {
      if (!node.isValid) return;
      console.error(`[HUDRootBottomNav] ${row.name}面板初始化失败:`, error);
      this.discard(slot);
      this.events.failed(row);
    }
  }

  private createContext(row: PanelRow): PanelContext {
    const { hub, frame } = this;
    return {
      width: frame.width,
      height: frame.height,
      row,
      openPanel: id => hub.panels.open(id),
      close: () => hub.panels.hidePanelPreview(),
      showOnWorldMap: point => hub.showOnWorldMap(point),
      ...createEventViews(hub),
    };
  }

  private trim(): void {
    const hidden = this.slots.filter(({ node, view }) => view && !node.active);
    for (const slot of hidden.sort((a, b) => b.shownAt - a.shownAt).slice(1)) this.discard(slot);
  }

  private discard(slot: Slot): void {
    this.slots = this.slots.filter(other => other !== slot);
    stopTweens(slot.node);
    slot.node.destroy();
  }
}
