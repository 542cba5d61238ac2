import { clamp } from '../../base/rounding';
import { BlockInput, GameNode, type Graphics, intersect, type Rect, View } from '../../engine';
import { getHubScale, palette, shape } from '../../ui';
import { HintBox } from './HintBox';

/** Light enough to read the texts around the target, which often say what the tap will do. */
const DIM = 0.5;
const CORNER = 22;
const CORNER_STEPS = 12;
const PULSE = { seconds: 1.4, reach: 30 };
const POINTER = { length: 52, halfWidth: 26, gap: 20, bob: 10 };
/** The least distance between the hint and the window's edge. */
const EDGE = 24;
/** A button this wide fills its row, so a hint beside it covers nothing of the panel. */
const FULL_ROW_WIDTH = 440;

export interface SpotlightAim {
  readonly node: GameNode;
  /** How far the lit area reaches beyond the node. */
  readonly margin: number;
  readonly isRound?: boolean;
  /** With a hint a pointer is shown too; without one the node is only lit. */
  readonly hint?: string;
  /** What the hint has to leave free at the window's upper edge. */
  readonly headroom?: number;
}

/** The part of the node that can be seen, plus a margin, in world coordinates. Null when nothing of it shows. */
export function getLitArea(node: GameNode, margin: number): Rect | null {
  if (!node.activeInHierarchy) return null;
  let area: Rect | null = node.worldBounds();
  for (let above = node.parent; above && area; above = above.parent) {
    if (above.mask?.isRunning) area = intersect(area, above.worldBounds());
  }
  if (!area) return null;
  const { x, y, width, height } = area;
  const widened = { x: x - margin, y: y - margin, width: width + 2 * margin, height: height + 2 * margin };
  return intersect(widened, getWindowRect());
}

function getWindowRect(): Rect {
  const { visibleWidth: width, visibleHeight: height } = View;
  return { x: -width / 2, y: -height / 2, width, height };
}

/**
 * Dims and blocks the whole window except for one node, which it follows through scrolling, animations and resizes.
 * Its parent must lie at the world's origin, unscaled.
 */
export class Spotlight {
  readonly node: GameNode;
  private readonly dim: Graphics;
  private readonly blockers: readonly GameNode[];
  private readonly highlight: Graphics;
  private readonly pulse: Graphics;
  private readonly pointer: GameNode;
  private readonly hint: HintBox;
  private drawnKey = '';
  private seconds = 0;

  constructor(
    parent: GameNode,
    private readonly dimAlpha = DIM,
  ) {
    this.node = parent.addChild(new GameNode('Spotlight'));
    this.dim = shape(this.node, () => {}, 0, 0, 'GuideDim');
    this.blockers = ['Top', 'Bottom', 'Left', 'Right'].map(
      side =>
        this.node
          .addChild(new GameNode(`GuideDim${side}`))
          .setAnchor(0, 0)
          .addComponent(BlockInput).node,
    );
    this.pulse = shape(this.node, () => {}, 0, 0, 'GuidePulse');
    this.highlight = shape(this.node, () => {}, 0, 0, 'GuideHighlight');
    this.pointer = shape(this.node, drawPointer, 0, 0, 'GuidePointer').node;
    this.hint = new HintBox(this.node, 'GuideActionHint');
  }

  /** Call on every frame. Without an aim, or with one that can't be seen, the whole window is dimmed. */
  follow(aim: SpotlightAim | null, deltaSeconds: number): void {
    this.seconds += deltaSeconds;
    const area = aim && getLitArea(aim.node, aim.margin);
    const hint = area && aim?.hint;
    const radius = area ? Math.min(aim?.isRound ? Infinity : CORNER, area.width / 2, area.height / 2) : 0;
    const key = JSON.stringify([area, radius, getWindowRect()]);
    if (key !== this.drawnKey) this.cutOut(area, radius);
    this.drawnKey = key;
    this.highlight.node.active = this.pulse.node.active = area !== null;
    this.pointer.active = this.hint.node.active = Boolean(hint);
    if (area) this.drawPulse(area, radius);
    if (area && hint) this.pointAt(area, hint, aim.headroom ?? 0);
  }

  private cutOut(area: Rect | null, radius: number): void {
    const all = getWindowRect();
    const { x, y, width, height } = area ?? { x: all.x, y: all.y, width: 0, height: 0 };
    const [top, bottom, left, right] = this.blockers;
    top.setPosition(all.x, y + height).setSize(all.width, -all.y - y - height);
    bottom.setPosition(all.x, all.y).setSize(all.width, y - all.y);
    left.setPosition(all.x, y).setSize(x - all.x, height);
    right.setPosition(x + width, y).setSize(-all.x - x - width, height);

    this.dim.clear();
    if (area) this.dim.polygon(traceAround(area, radius));
    else this.dim.rect(all.x, all.y, all.width, all.height);
    this.dim.fill(palette.inkDeep, this.dimAlpha);

    this.highlight.node.setPosition(x + width / 2, y + height / 2).setSize(width, height);
    this.highlight.clear();
    if (!area) return;
    outline(this.highlight, area, radius, 0).stroke(palette.goldBright, 6);
    outline(this.highlight, area, radius, 9).stroke(palette.paper, 2, 0.6);
  }

  private drawPulse(area: Rect, radius: number): void {
    const phase = (this.seconds / PULSE.seconds) % 1;
    this.pulse.node.setPosition(this.highlight.node.x, this.highlight.node.y);
    outline(this.pulse.clear(), area, radius, PULSE.reach * phase).stroke(palette.goldBright, 5, 1 - phase);
  }

  /**
   * The hint stands below the area, since a button's subject is usually above it, or else above. Beside a button that
   * fills its row it covers even less. An area that leaves no room for a pointer gets none, and the hint stands beside
   * it if the window is wide enough, or else at the window's foot, or at its top if the area reaches down there.
   */
  private pointAt(area: Rect, hint: string, headroom: number): void {
    const scale = getHubScale();
    const { width, height } = this.hint.show(hint);
    const reachX = (View.visibleWidth - width) / 2 - EDGE;
    const reachY = (View.visibleHeight - height) / 2 - EDGE;
    const [x, y] = [area.x + area.width / 2, area.y + area.height / 2];
    const besideX = (gap: number) =>
      [1, -1]
        .map(side => x + side * ((area.width + width) / 2 + gap))
        .find(place => Math.abs(place) <= reachX);
    const pointerRoom = (POINTER.gap + POINTER.length + 2 * POINTER.bob + 4) * scale;
    const distance = (area.height + height) / 2 + pointerRoom;
    const topY = reachY - headroom;
    const hasBelow = y - distance >= -reachY;
    const hasAbove = y + distance <= topY;
    const rowEndX = area.width >= FULL_ROW_WIDTH * scale && !hasBelow ? besideX(pointerRoom) : undefined;
    const hasPointer = hasBelow || hasAbove || rowEndX !== undefined;
    this.pointer.active = hasPointer;
    if (!hasPointer) {
      const place = besideX(EDGE);
      const edgeY = area.y + EDGE >= height / 2 - reachY ? -reachY : topY;
      this.hint.node.setPosition(place ?? clamp(x, -reachX, reachX), place === undefined ? edgeY : y);
      return;
    }
    const bob = POINTER.bob * (1 + Math.sin((4 * Math.PI * this.seconds) / PULSE.seconds));
    const tip = (POINTER.gap + bob) * scale;
    if (rowEndX !== undefined) {
      const side = Math.sign(rowEndX - x);
      this.hint.node.setPosition(rowEndX, clamp(y, -reachY, reachY));
      this.pointer.setPosition(x + side * (area.width / 2 + tip), y).setScale(scale).angle = -90 * side;
      return;
    }
    const side = hasBelow ? -1 : 1;
    this.hint.node.setPosition(clamp(x, -reachX, reachX), y + side * distance);
    this.pointer.setPosition(x, y + side * (area.height / 2 + tip)).setScale(scale).angle =
      side < 0 ? 180 : 0;
  }
}

/** An arrowhead with its tip at the origin, pointing down. */
function drawPointer(drawing: Graphics): void {
  const { length, halfWidth } = POINTER;
  drawing
    .polygon([0, 0, halfWidth, length, 0, length * 0.76, -halfWidth, length])
    .fill(palette.cinnabar)
    .stroke(palette.paper, 3);
}

/** The area's rounded edge, moved outwards by `offset`, around the drawing's origin. */
function outline(drawing: Graphics, area: Rect, radius: number, offset: number): Graphics {
  const [width, height] = [area.width + 2 * offset, area.height + 2 * offset];
  return drawing.roundRect(-width / 2, -height / 2, width, height, radius + offset);
}

/** One polygon for the window without a rounded area: a slit joins the two edges, since a path can't have holes. */
function traceAround({ x, y, width, height }: Rect, radius: number): number[] {
  const [right, top] = [View.visibleWidth / 2 + 1, View.visibleHeight / 2 + 1];
  const slitY = y + height - radius;
  const points = [right, slitY, right, -top, -right, -top, -right, top, right, top, right, slitY];
  const centres = [
    [x + width - radius, slitY],
    [x + radius, slitY],
    [x + radius, y + radius],
    [x + width - radius, y + radius],
  ];
  centres.forEach(([centreX, centreY], quarter) => {
    for (let step = 0; step <= CORNER_STEPS; step++) {
      const angle = ((quarter + step / CORNER_STEPS) * Math.PI) / 2;
      points.push(centreX + radius * Math.cos(angle), centreY + radius * Math.sin(angle));
    }
  });
  return [...points, x + width, slitY];
}
