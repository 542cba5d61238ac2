import { ListenerSet } from '../../base/ListenerSet';
import { clamp } from '../../base/rounding';
import { Component, GameNode, Mask, type Point, type PointerInput } from '../../engine';

const TAP_LIMIT = 10;
const WHEEL_STEP = 1.12;
/** Panning stops when the viewport's centre is this close to an edge of the content. */
const EDGE_MARGIN = 80;

function clampOffset(offset: number, low: number, high: number): number {
  const margin = Math.min(EDGE_MARGIN, (high - low) / 2);
  return clamp(offset, margin - high, -low - margin);
}

/** A clipping viewport whose content follows drags, pinches and the wheel. */
export class PanZoomView extends Component {
  readonly content = this.node.addChild(new GameNode('Canvas'));
  /** The edges of the content, in its own units. */
  bounds = { left: 0, right: 0, top: 0, bottom: 0 };
  minZoom = 1;
  maxZoom = 1;
  /** Notified with the zoom after every pan or zoom. */
  readonly moved = new ListenerSet<number>('PanZoomView.moved');
  /** Notified with the tapped point, in the content's units. */
  readonly tapped = new ListenerSet<Point>('PanZoomView.tapped');

  private readonly fingers = new Map<number, Point>();
  /** Where the press began; null once it has become a drag or a pinch. */
  private tapStart: Point | null = null;

  constructor() {
    super();
    const { node } = this;
    node.addComponent(Mask);
    node.on('pressStart', event => this.press(event));
    node.on('pressMove', event => this.move(event));
    node.on('pressEnd', event => this.release(event));
    node.on('pressCancel', ({ id }) => this.fingers.delete(id));
    node.on('wheel', ({ x, y, wheelDelta }) =>
      this.zoomBy(WHEEL_STEP ** Math.sign(wheelDelta), node.toLocal(x, y)),
    );
  }

  get zoom(): number {
    return this.content.scaleX;
  }

  /** Shows a point of the content at `anchor`, a point of the viewport, as far as the limits allow. */
  lookAt(point: Point, wantedZoom: number, anchor: Point = { x: 0, y: 0 }): void {
    const zoom = clamp(wantedZoom, this.minZoom, this.maxZoom);
    const { left, right, top, bottom } = this.bounds;
    this.content
      .setScale(zoom)
      .setPosition(
        clampOffset(anchor.x - point.x * zoom, left * zoom, right * zoom),
        clampOffset(anchor.y - point.y * zoom, bottom * zoom, top * zoom),
      );
    this.moved.notify(zoom);
  }

  /** Keeps the content under `pivot`, a point of the viewport, in place. */
  zoomBy(factor: number, pivot: Point = { x: 0, y: 0 }): void {
    this.lookAt(this.toContent(pivot), this.zoom * factor, pivot);
  }

  /** Whether a point of the content is in view, or outside it by no more than `margin` in the content's units. */
  shows({ x, y }: Point, margin: Point): boolean {
    const { node, content, zoom } = this;
    return (
      Math.abs(x * zoom + content.x) <= node.width / 2 + margin.x * zoom &&
      Math.abs(y * zoom + content.y) <= node.height / 2 + margin.y * zoom
    );
  }

  private toContent({ x, y }: Point): Point {
    return { x: (x - this.content.x) / this.zoom, y: (y - this.content.y) / this.zoom };
  }

  private press({ id, x, y }: PointerInput): void {
    const point = this.node.toLocal(x, y);
    this.fingers.set(id, point);
    this.tapStart = this.fingers.size === 1 ? point : null;
  }

  private move({ id, x, y }: PointerInput): void {
    if (!this.fingers.has(id)) return;
    const point = this.node.toLocal(x, y);
    const { tapStart } = this;
    if (tapStart && Math.hypot(point.x - tapStart.x, point.y - tapStart.y) > TAP_LIMIT) this.tapStart = null;
    const before = this.measureFingers();
    this.fingers.set(id, point);
    const after = this.measureFingers();
    const factor = before.distance > 0 && after.distance > 0 ? after.distance / before.distance : 1;
    this.lookAt(this.toContent(before), this.zoom * factor, after);
  }

  private release({ id }: PointerInput): void {
    const point = this.fingers.get(id);
    this.fingers.delete(id);
    if (point && this.tapStart) this.tapped.notify(this.toContent(point));
  }

  /** The midpoint of the first two fingers and the distance between them, which is 0 for a single finger. */
  private measureFingers(): Point & { distance: number } {
    const [a, b = a] = this.fingers.values();
    return { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2, distance: Math.hypot(a.x - b.x, a.y - b.y) };
  }
}
