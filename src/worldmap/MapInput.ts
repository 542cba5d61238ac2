import { GameTimeService } from '../core/GameTimeService';
import { type Point, type PointerInput, Time } from '../engine';
import type { WorldMapTilePreview } from './WorldMapTilePreview';

/** How far a finger may wander until a tap on the land, or on something that stands there, becomes a drag. */
const CELL_TAP_LIMIT = 8;
const MARKER_TAP_LIMIT = 12;
const WHEEL_IN = 1.15;
const WHEEL_OUT = 0.87;
const WHEEL_GAP_MS = 30;
/** The wheel has no end of its own: it is over when it has stood still for so long. */
const WHEEL_REST_SECONDS = 0.16;

interface Tap {
  readonly action: (() => void) | null;
  readonly limit: number;
}

/**
 * Turns fingers, mouse and wheel into drags, pinches and taps. It hears of nothing that began or happens on the hub, a
 * panel or anything else in front of the map.
 */
export class MapInput {
  /** Serves a tap on the land itself. */
  onCellTap: ((mapX: number, mapY: number) => void) | null = null;

  private readonly fingers = new Map<number, Point>();
  /** What the press becomes if it ends where it began; nothing once it is a drag or a pinch. */
  private tap: Tap | null = null;
  private hasPinched = false;
  private locks = 0;
  private lastWheelAt = Number.NEGATIVE_INFINITY;
  private stopWheelRest: (() => void) | null = null;

  constructor(private readonly map: WorldMapTilePreview) {
    const { node } = map;
    node.on('pressStart', (event: PointerInput) => this.press(event));
    node.on('pressMove', (event: PointerInput) => this.move(event));
    node.on('pressEnd', (event: PointerInput) => this.release(event, true));
    node.on('pressCancel', (event: PointerInput) => this.release(event, false));
    node.on('wheel', (event: PointerInput) => this.wheel(event));
  }

  /** The map moves by itself, or somebody needs it to stand still; returns what gives it back. */
  lock(): () => void {
    this.locks++;
    this.forgetFingers();
    let isHeld = true;
    return () => {
      if (isHeld) this.locks--;
      isHeld = false;
    };
  }

  private get isLocked(): boolean {
    return !this.map.isOpen || this.locks > 0 || GameTimeService.isPausedSimulationInProgress();
  }

  private forgetFingers(): void {
    this.fingers.clear();
    this.tap = null;
    this.hasPinched = false;
  }

  private press({ id, x, y }: PointerInput): void {
    if (this.isLocked) return;
    this.fingers.set(id, { x, y });
    this.hasPinched = this.fingers.size > 1;
    if (this.hasPinched) {
      this.tap = null;
      return;
    }
    const point = this.map.camera.screenPointToMapPoint(x, y);
    const action = this.map.pick(point.x, point.y);
    this.tap = { action, limit: action ? MARKER_TAP_LIMIT : CELL_TAP_LIMIT };
  }

  private move(event: PointerInput): void {
    const { id, x, y, startX, startY } = event;
    const before = this.fingers.get(id);
    if (!before) return;
    if (this.isLocked) {
      this.forgetFingers();
      return;
    }
    if (this.fingers.size > 1) {
      this.pinch(id, { x, y });
      return;
    }
    // The finger that a pinch leaves behind is on its way up.
    if (this.hasPinched) return;
    const isStill = this.tap !== null && Math.hypot(x - startX, y - startY) <= this.tap.limit;
    if (!isStill) this.tap = null;
    // Land follows at once, but something that was pressed waits to see what the finger wants.
    else if (this.tap?.action) return;
    this.map.camera.pan(x - before.x, y - before.y);
    this.fingers.set(id, { x, y });
  }

  private pinch(id: number, to: Point): void {
    const pair = [...this.fingers.keys()].slice(0, 2);
    const measure = () => {
      const [a, b] = pair.map(finger => this.fingers.get(finger)!) as [Point, Point];
      return { distance: Math.hypot(a.x - b.x, a.y - b.y), x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 };
    };
    const before = measure();
    this.fingers.set(id, to);
    if (!pair.includes(id)) return;
    const after = measure();
    const { camera } = this.map;
    camera.pan(after.x - before.x, after.y - before.y);
    if (before.distance > 1) camera.zoomAtScreenPoint(after.distance / before.distance, after.x, after.y);
  }

  private release({ id, x, y }: PointerInput, isEnd: boolean): void {
    if (!this.fingers.delete(id)) return;
    const { tap } = this;
    this.tap = null;
    if (isEnd && tap && !this.isLocked) this.serve(tap, x, y);
    if (this.fingers.size === 0) this.map.rest();
  }

  private serve({ action }: Tap, x: number, y: number): void {
    if (action) {
      action();
      return;
    }
    const point = this.map.camera.screenPointToMapPoint(x, y);
    this.onCellTap?.(point.x, point.y);
  }

  private wheel({ wheelDelta, x, y }: PointerInput): void {
    const now = Time.now();
    if (this.isLocked || wheelDelta === 0 || now - this.lastWheelAt < WHEEL_GAP_MS) return;
    this.lastWheelAt = now;
    this.map.camera.zoomAtScreenPoint(wheelDelta > 0 ? WHEEL_IN : WHEEL_OUT, x, y);
    this.stopWheelRest?.();
    this.stopWheelRest = this.map.scheduleOnce(() => this.map.rest(), WHEEL_REST_SECONDS);
  }
}
