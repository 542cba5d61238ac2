import { callGuarded } from '../../base/guard';
import { GameNode, stopTweens, Time, tween } from '../../engine';
import { palette, text } from '../../ui';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { loadPanelClass } from './loadPanelClass';
import { openPanelView } from './openPanelView';
import type { PanelRow } from './PanelTable';
import { UnbuiltPanelView } from './UnbuiltPanelView';

/** Most panels are there sooner, and need no word about it. */
const PATIENCE_SECONDS = 0.5;

interface Slot {
  readonly row: PanelRow;
  readonly node: GameNode;
  /** Set once the panel is built. */
  refresh: (() => void) | null;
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

  /** Shows this panel alone, or none. */
  show(row: PanelRow | null): void {
    for (const { node, row: own } of this.slots) node.active = own === row;
    if (row) {
      const known = this.slots.find(slot => slot.row === row);
      const slot = known ?? this.createSlot(row);
      slot.shownAt = ++this.shownCount;
      if (!known) void this.build(slot);
      else if (known.refresh) {
        // A panel that fails must not keep the frame from opening.
        callGuarded(row.view, known.refresh, undefined);
        this.events.shown(row);
      }
    }
    this.trim();
  }

  /** One a frame: a large panel takes a while to take down. */
  async disposeAll(): Promise<void> {
    while (this.slots.length > 0) {
      this.discard(this.slots[0]!);
      await new Promise<unknown>(Time.nextFrame);
    }
  }

  private createSlot(row: PanelRow): Slot {
    const node = this.frame.addChild(new GameNode(row.view));
    // On the paper, but under the frame's own title and cross.
    node.setSiblingIndex(1);
    const slot: Slot = { row, node, refresh: null, shownAt: 0 };
    this.slots.push(slot);
    return slot;
  }

  private async build(slot: Slot): Promise<void> {
    const { row, node } = slot;
    const hint = text(node, '稍候……', { size: 36, color: palette.inkSoft }).node;
    hint.opacity = 0;
    tween(hint).delay(PATIENCE_SECONDS).to(0.2, { opacity: 255 }).start();
    try {
      const type = await loadPanelClass(row.view);
      if (!node.isValid) return;
      const view = node.addComponent(type ?? UnbuiltPanelView);
      if (view instanceof UnbuiltPanelView) {
        view.row = row;
        await view.init(this.frame.width, this.frame.height);
      } else await openPanelView(view, row, this.hub, this.frame);
      if (!node.isValid) return;
      hint.destroy();
      slot.refresh = () => (view.refreshBuildingLevel ?? view.refresh)?.call(view);
      if (node.active) this.events.shown(row);
      this.trim();
    } catch (error) {
      if (!node.isValid) return;
      console.error(`[HUDRootBottomNav] ${row.name}面板初始化失败:`, error);
      this.discard(slot);
      this.events.failed(row);
    }
  }

  private trim(): void {
    const hidden = this.slots.filter(({ node, refresh }) => refresh && !node.active);
    for (const slot of hidden.sort((a, b) => b.shownAt - a.shownAt).slice(1)) this.discard(slot);
  }

  private discard(slot: Slot): void {
    this.slots = this.slots.filter(other => other !== slot);
    stopTweens(slot.node);
    slot.node.destroy();
  }
}
