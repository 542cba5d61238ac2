import { GameTimeService } from '../../core/time/GameTimeService';
import { FingerTrail, type GameNode, type Point, type PointerInput, Time } from '../../engine';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** How far the pointer may move before a tap on a cell, or on a marker, becomes a drag. */
const CELL_TAP_LIMIT = 8;
const MARKER_TAP_LIMIT = 12;

/** In units per second. Inertia stops below this speed. */
const REST_SPEED = 20;
/** A press on a map moving faster than this only stops it. */
const CATCH_SPEED = 200;
/** The rates per second at which inertia decays and at which the zoom follows the wheel. */
const SLOWING = 4.5;
const WHEEL_FOLLOWING = 20;

const WHEEL_IN = 1.15;
const WHEEL_OUT = 0.87;
const WHEEL_GAP_MS = 30;
/** The wheel has no end event, so the gesture ends after this long without input. */
const WHEEL_REST_MS = 160;
/** A remaining zoom below this, as the logarithm of a factor, is applied in one step. */
const MIN_ZOOM_STEP = 0.01;

interface Tap {
  readonly action: (() => void) | null;
  readonly limit: number;
}

/**
 * Turns touch, mouse and wheel input into drags, pinches and taps. Ignores input that begins on the HUD, a panel or
 * anything else in front of the map.
 */
export class MapInput {
  /** Handles a tap on a cell. */
  onCellTap: ((mapX: number, mapY: number) => void) | null = null;

  private readonly fingers = new Map<number, Point>();
  /** The pending tap of the current press. Null once it has become a drag or a pinch. */
  private tap: Tap | null = null;
  private hasPinched = false;
  private readonly trail = new FingerTrail();
  /** The inertia velocity after a flick. */
  private speedX = 0;
  private speedY = 0;
  /** The centre of the wheel zoom, and the amount still to apply. */
  private zoom: { x: number; y: number; left: number } | null = null;
  private lastWheelAt = Number.NEGATIVE_INFINITY;
  private locks = 0;

  constructor(private readonly map: WorldMapTilePreview) {
    this.takeGesturesFrom(map.node);
  }

  /** Lets drags and the wheel on a node in front of the map move the map. Only presses on the map itself are taps. */
  takeGesturesFrom(node: GameNode): void {
    node.on('pressStart', event => this.press(event, node === this.map.node));
    node.on('pressMove', event => this.move(event));
    node.on('pressEnd', event => this.release(event, true));
    node.on('pressCancel', event => this.release(event, false));
    node.on('wheel', event => this.wheel(event));
  }

  /** Blocks input while the camera is animated or must stay still. Returns an unlock function. */
  lock(): () => void {
    this.locks++;
    this.forgetGesture();
    let isHeld = true;
    return () => {
      if (isHeld) this.locks--;
      isHeld = false;
    };
  }

  private get isLocked(): boolean {
    return !this.map.isOpen || this.locks > 0 || GameTimeService.isPausedSimulationInProgress();
  }

  private forgetGesture(): void {
    this.fingers.clear();
    this.tap = null;
    this.hasPinched = false;
    this.halt();
  }

  private halt(): void {
    this.speedX = 0;
    this.speedY = 0;
    this.zoom = null;
  }

  // Pointer input

  private press({ id, x, y, time }: PointerInput, mayTap: boolean): void {
    if (this.isLocked) return;
    const isCatch = Math.hypot(this.speedX, this.speedY) > CATCH_SPEED;
    this.halt();
    this.fingers.set(id, { x, y });
    this.hasPinched = this.fingers.size > 1;
    this.tap = null;
    if (this.hasPinched) return;
    this.trail.begin(time, x, y);
    if (isCatch || !mayTap) return;
    const point = this.map.camera.screenPointToMapPoint(x, y);
    const action = this.map.pick(point.x, point.y);
    this.tap = { action, limit: action ? MARKER_TAP_LIMIT : CELL_TAP_LIMIT };
  }

  private move(event: PointerInput): void {
    const { id, x, y, startX, startY } = event;
    if (!this.fingers.has(id)) return;
    if (this.isLocked) {
      this.forgetGesture();
      this.map.rest();
      return;
    }
    if (this.fingers.size > 1) {
      this.pinch(id, { x, y });
      return;
    }
    // Ignore the finger left over from a pinch: it is about to be lifted.
    if (this.hasPinched) return;
    this.fingers.set(id, { x, y });
    const isStill = this.tap !== null && Math.hypot(x - startX, y - startY) <= this.tap.limit;
    if (!isStill) this.tap = null;
    // The map follows at once, except after a press on a marker, which may still be a tap.
    else if (this.tap?.action) return;
    const step = this.trail.add(event.time, x, y);
    this.map.camera.pan(step.x, step.y);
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

  private release({ id, x, y, time }: PointerInput, isEnd: boolean): void {
    if (!this.fingers.delete(id)) return;
    const { tap } = this;
    this.tap = null;
    if (isEnd && !this.isLocked) {
      if (tap) this.serve(tap, x, y);
      else if (!this.hasPinched) this.letGo(time);
    }
    if (this.fingers.size === 0 && this.speedX === 0 && this.speedY === 0) this.map.rest();
  }

  private serve({ action }: Tap, x: number, y: number): void {
    if (action) {
      action();
      return;
    }
    const point = this.map.camera.screenPointToMapPoint(x, y);
    this.onCellTap?.(point.x, point.y);
  }

  // Inertia and wheel zoom

  private letGo(time: number): void {
    const { x, y } = this.trail.speedAt(time);
    if (Math.hypot(x, y) < REST_SPEED) return;
    this.speedX = x;
    this.speedY = y;
  }

  private wheel({ wheelDelta, x, y }: PointerInput): void {
    const now = Time.now();
    if (this.isLocked || wheelDelta === 0 || now - this.lastWheelAt < WHEEL_GAP_MS) return;
    this.lastWheelAt = now;
    const left = (this.zoom?.left ?? 0) + Math.log(wheelDelta > 0 ? WHEEL_IN : WHEEL_OUT);
    this.halt();
    this.zoom = { x, y, left };
  }

  /** Called every frame, before the layers follow the camera. */
  update(deltaSeconds: number): void {
    if (this.isLocked) this.halt();
    if (this.speedX !== 0 || this.speedY !== 0) this.coast(deltaSeconds);
    if (this.zoom) this.followWheel(this.zoom, deltaSeconds);
  }

  private coast(seconds: number): void {
    this.map.camera.pan(this.speedX * seconds, this.speedY * seconds);
    const kept = Math.exp(-SLOWING * seconds);
    this.speedX *= kept;
    this.speedY *= kept;
    if (Math.hypot(this.speedX, this.speedY) > REST_SPEED) return;
    this.halt();
    this.map.rest();
  }

  private followWheel(zoom: { x: number; y: number; left: number }, seconds: number): void {
    const share = Math.abs(zoom.left) < MIN_ZOOM_STEP ? 1 : 1 - Math.exp(-WHEEL_FOLLOWING * seconds);
    const part = zoom.left * share;
    zoom.left -= part;
    if (part !== 0) this.map.camera.zoomAtScreenPoint(Math.exp(part), zoom.x, zoom.y);
    else if (Time.now() - this.lastWheelAt >= WHEEL_REST_MS) {
      this.halt();
      this.map.rest();
    }
  }
}
