import { clamp } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Component, Input, type Point, type PointerInput, stopTweens, Time, tween, View } from '../../engine';

/** One notch of a wheel may come as several events. */
const WHEEL_GAP_MS = 30;
const WHEEL_SECONDS = 0.12;

/**
 * Moves the land under the finger: a drag pans, two fingers or the wheel zoom. It always covers the window. Presses are
 * only watched, so the buildings on the land get them too.
 */
export class SectBaseMapController extends Component {
  /** Relative to the size at which the land just covers the window. */
  maxZoom = 1.8;
  wheelZoomInRatio = 1.15;
  wheelZoomOutRatio = 0.87;
  /** Whether the view starts at the top of the land instead of its centre. */
  startAtTop = false;

  private coverScale = 1;
  private shownZoom = 1;
  /** The zoom target set by the wheel; the actual zoom eases towards it. */
  private wheelZoom = 1;
  private lastWheelAt = Number.NEGATIVE_INFINITY;
  private gesture: 'drag' | 'pinch' | null = null;
  private fingerDistance = 0;
  /** Once true, resizing the window keeps the player's view. */
  private hasUserAdjustedView = false;
  private subscriptions: (() => void)[] = [];

  get zoom(): number {
    return this.shownZoom;
  }
  set zoom(zoom: number) {
    this.shownZoom = this.limitZoom(zoom);
    this.node.setScale(this.coverScale * this.shownZoom);
    this.clampPosition();
  }

  protected override onEnable(): void {
    const capture = { capture: true };
    const end = () => {
      this.gesture = null;
    };
    this.subscriptions = [
      this.node.on('pressStart', () => this.beginGesture(), capture),
      this.node.on('pressMove', event => this.follow(event), capture),
      this.node.on('pressEnd', end, capture),
      this.node.on('pressCancel', end, capture),
      this.node.on('wheel', event => this.handleWheelZoom(event.wheelDelta)),
      View.onResized(() => this.fit()),
    ];
  }

  protected override start(): void {
    this.fit();
  }

  protected override onDisable(): void {
    this.gesture = null;
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }

  private fit(): void {
    const { width, height } = this.node;
    this.coverScale = Math.max(View.visibleWidth / width, View.visibleHeight / height);
    this.zoom = this.shownZoom;
    if (this.startAtTop && !this.hasUserAdjustedView) this.node.y = -this.getRoom().y;
  }

  private limitZoom(zoom: number): number {
    return clamp(zoom, 1, Math.max(1, this.maxZoom));
  }

  /** How far the land can pan before one of its edges comes into view. */
  private getRoom(): Point {
    const { width, height, scaleX, scaleY } = this.node;
    return {
      x: Math.max(0, (width * scaleX - View.visibleWidth) / 2),
      y: Math.max(0, (height * scaleY - View.visibleHeight) / 2),
    };
  }

  private clampPosition(): void {
    const room = this.getRoom();
    this.node.setPosition(clamp(this.node.x, -room.x, room.x), clamp(this.node.y, -room.y, room.y));
  }

  private beginGesture(): void {
    if (GameTimeService.isPausedSimulationInProgress()) return;
    const fingers = Input.pressesOn(this.node).length;
    this.gesture = fingers > 1 ? 'pinch' : 'drag';
    this.fingerDistance = this.measureFingers();
    this.holdZoom();
  }

  private follow({ deltaX, deltaY }: PointerInput): void {
    if (GameTimeService.isPausedSimulationInProgress()) this.gesture = null;
    if (!this.gesture) return;
    this.hasUserAdjustedView = true;
    if (this.gesture === 'drag') {
      this.node.setPosition(this.node.x + deltaX, this.node.y + deltaY);
      this.clampPosition();
      return;
    }
    const distance = this.measureFingers();
    if (this.fingerDistance > 1) this.zoom *= distance / this.fingerDistance;
    this.fingerDistance = distance;
    this.wheelZoom = this.zoom;
  }

  private measureFingers(): number {
    const [one, other] = Input.pressesOn(this.node);
    return one && other ? Math.hypot(one.x - other.x, one.y - other.y) : 0;
  }

  private handleWheelZoom(delta: number): void {
    const now = Time.now();
    if (delta === 0 || now - this.lastWheelAt < WHEEL_GAP_MS) return;
    if (GameTimeService.isPausedSimulationInProgress()) return;
    this.lastWheelAt = now;
    this.hasUserAdjustedView = true;
    const ratio = delta > 0 ? this.wheelZoomInRatio : this.wheelZoomOutRatio;
    this.wheelZoom = this.limitZoom(this.wheelZoom * ratio);
    stopTweens(this);
    tween<{ zoom: number }>(this).to(WHEEL_SECONDS, { zoom: this.wheelZoom }, 'quadOut').start();
  }

  /** Stops a wheel zoom in progress when a press begins. */
  private holdZoom(): void {
    stopTweens(this);
    this.wheelZoom = this.zoom;
  }
}
