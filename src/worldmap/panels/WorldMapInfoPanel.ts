import { GameTimeService } from '../../core/time/GameTimeService';
import { BlockInput, GameNode, SceneDirector, tween, View } from '../../engine';
import {
  BUTTON_HEIGHT,
  backdrop,
  FINGER_HEIGHT,
  getHubScale,
  letPressesThrough,
  releaseWith,
} from '../../ui';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import type { CellActionKind } from './cellActions';
import { cellCard } from './cellCard';
import type { CellReport } from './cellReports';
import { placeBeside } from './placeBeside';

/** Makes the card's buttons as high as a finger needs. The other popups show their text at about this size. */
const CARD_SCALE = FINGER_HEIGHT / BUTTON_HEIGHT;
const OPEN_SECONDS = 0.16;

/** The popup beside a tapped cell. It holds the clock while it is shown, and leaves the map undimmed. */
export class WorldMapInfoPanel {
  private shown: {
    readonly cell: WorldCell;
    readonly report: CellReport;
    readonly mask: GameNode;
    readonly card: GameNode;
  } | null = null;

  constructor(
    private readonly map: WorldMapTilePreview,
    private readonly act: (kind: CellActionKind, cell: WorldCell) => void,
  ) {}

  get isVisible(): boolean {
    return this.shown !== null;
  }

  get selectedCell(): WorldCell | null {
    return this.shown?.cell ?? null;
  }

  /** Whether an attack on the cell can be ordered on its card. */
  get offersConquest(): boolean {
    return this.shown?.report.actions.some(({ kind, enabled }) => kind === 'conquer' && enabled) ?? false;
  }

  show(cell: WorldCell, report: CellReport): void {
    this.hide();
    // In the scene and not in the map's node, so that it lies above the hub.
    const root = SceneDirector.scene!.addChild(new GameNode('WorldCellInfo'));
    const mask = this.addMask(root);
    const card = cellCard(root, report, kind => this.act(kind, cell));
    card.addComponent(BlockInput);
    this.shown = { cell, report, mask, card };
    releaseWith(card, GameTimeService.acquirePause('WorldMapInfoPanel'));
    this.map.layers.selectedCell.select(cell);
    this.layout();
    card.opacity = 0;
    tween(card).to(OPEN_SECONDS, { opacity: 255 }, 'quadOut').start();
  }

  hide(): void {
    const root = this.shown?.mask.parent;
    this.removeCard();
    root?.destroy();
  }

  /** Call when the window or the camera has changed. */
  layout(): void {
    if (!this.shown) return;
    const { cell, mask, card } = this.shown;
    const { minX, minY, maxX, maxY } = cell.bounds;
    const from = this.map.camera.mapPointToScreenPoint(minX, maxY);
    const to = this.map.camera.mapPointToScreenPoint(maxX, minY);
    const scale = CARD_SCALE * getHubScale();
    const box = { ...from, width: to.x - from.x, height: to.y - from.y };
    const { x, y } = placeBeside(box, card.width * scale, card.height * scale);
    mask.setSize(View.visibleWidth, View.visibleHeight);
    card.setScale(scale).setPosition(x, y);
  }

  private removeCard(): void {
    if (!this.shown) return;
    this.shown.card.destroy();
    this.shown = null;
    this.map.layers.selectedCell.select(null);
  }

  /**
   * A press beside the card closes it and taps nothing but the hub's bars. The mask stays until the release, so the map
   * can be dragged.
   */
  private addMask(root: GameNode): GameNode {
    const mask = root.addChild(new GameNode('WorldCellInfoMask'));
    mask.addComponent(BlockInput);
    this.map.input.takeGesturesFrom(mask);
    const close = () => (this.shown?.mask === mask ? this.hide() : root.destroy());
    mask.on('pressStart', () => this.removeCard());
    for (const name of ['pressEnd', 'pressCancel', 'wheel'] as const) mask.on(name, close);
    backdrop(mask, close);
    letPressesThrough(mask, close);
    return mask;
  }
}
