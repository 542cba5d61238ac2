import { clamp } from '../../base/rounding';
import { ease, type GameNode, type Point, stopTweens, tween, View } from '../../engine';
import { DESIGN_WIDTH } from '../../ui/ScreenAdapter';
import type { MapSettings } from '../services/MapSettings';

const SMALLEST_ZOOM = 0.0001;

export interface MapView {
  readonly x: number;
  readonly y: number;
  readonly scale: number;
}

/**
 * The camera is the position and scale of the map's root node. There are three coordinate spaces: map (map pixels from
 * the top left, y down), local (the root node's, from the map's centre, y up) and screen (design units from the
 * window's centre, y up).
 */
export class MapCamera {
  /** The size of the whole map, in map pixels. */
  width = 0;
  height = 0;
  private seenX = Number.NaN;
  private seenY = Number.NaN;
  private seenScale = Number.NaN;

  constructor(
    private readonly root: GameNode,
    private readonly settings: MapSettings,
  ) {}

  get scale(): number {
    return this.root.scaleX;
  }

  get view(): MapView {
    return { x: this.root.x, y: this.root.y, scale: this.scale };
  }

  /** Whether the view has changed since the last call. */
  hasMoved(): boolean {
    const { x, y, scaleX } = this.root;
    if (x === this.seenX && y === this.seenY && scaleX === this.seenScale) return false;
    this.seenX = x;
    this.seenY = y;
    this.seenScale = scaleX;
    return true;
  }

  // Points

  mapPointToLocalPoint(x: number, y: number): Point {
    return { x: x - this.width / 2, y: this.height / 2 - y };
  }

  screenPointToMapPoint(x: number, y: number): Point {
    const { root, scale } = this;
    return {
      x: (x - root.x) / scale + this.width / 2,
      y: this.height / 2 - (y - root.y) / scale,
    };
  }

  mapPointToScreenPoint(x: number, y: number): Point {
    const local = this.mapPointToLocalPoint(x, y);
    return { x: this.root.x + local.x * this.scale, y: this.root.y + local.y * this.scale };
  }

  /** Whether a local point is on screen or within the margin around it. */
  isMapLocalPointVisible(x: number, y: number, margin = 0): boolean {
    const { root, scale } = this;
    return (
      Math.abs(x * scale + root.x) <= View.visibleWidth / 2 + margin &&
      Math.abs(y * scale + root.y) <= View.visibleHeight / 2 + margin
    );
  }

  // Scales

  /** The scale at which the whole map just fits the window. */
  get fitScale(): number {
    return Math.min(
      View.visibleWidth / Math.max(1, this.width),
      View.visibleHeight / Math.max(1, this.height),
    );
  }

  get overviewScale(): number {
    return this.clampScale(this.fitScale * this.settings.openingOverviewPadding);
  }

  /** Closer in a window that is wider than a phone's, so that known land fills the view and not mist. */
  get landingScale(): number {
    const { openingTargetScale, initialScale } = this.settings;
    const closeness = Math.max(1, View.visibleWidth / DESIGN_WIDTH) ** 0.6;
    return this.clampScale((openingTargetScale > 0 ? openingTargetScale : initialScale) * closeness);
  }

  /** Whether the view is zoomed out so far that focusing on a point should also zoom in. */
  get isFarView(): boolean {
    return this.scale <= 1.8 * this.overviewScale;
  }

  /** Never zooms out further than needed to show the whole map. */
  private clampScale(scale: number): number {
    const { minScale, maxScale, openingOverviewPadding } = this.settings;
    return clamp(scale, Math.max(minScale, this.fitScale * openingOverviewPadding), maxScale);
  }

  // Moving

  /** Clamps the view so that the map covers the window, or centres it along an axis where it is smaller. */
  private place(x: number, y: number, scale: number): MapView {
    const roomX = Math.max(0, (this.width * scale - View.visibleWidth) / 2);
    const roomY = Math.max(0, (this.height * scale - View.visibleHeight) / 2);
    return { x: clamp(x, -roomX, roomX), y: clamp(y, -roomY, roomY), scale };
  }

  private show({ x, y, scale }: MapView): void {
    this.root.setPosition(x, y).setScale(scale);
  }

  /** The view centred on a map point, as far as the edges allow. */
  viewOf(mapX: number, mapY: number, scale = this.scale): MapView {
    const { x, y } = this.mapPointToLocalPoint(mapX, mapY);
    return this.place(-x * scale, -y * scale, scale);
  }

  lookAt(mapX: number, mapY: number, scale = this.scale): void {
    this.show(this.viewOf(mapX, mapY, this.clampScale(scale)));
  }

  showWholeMap(scale: number): void {
    this.show({ x: 0, y: 0, scale: this.clampScale(scale) });
  }

  restore({ x, y, scale }: MapView): void {
    this.show(this.place(x, y, this.clampScale(scale)));
  }

  /** Call after the window has been resized. */
  keepInside(): void {
    this.restore(this.view);
  }

  pan(deltaX: number, deltaY: number): void {
    const { root } = this;
    this.show(this.place(root.x + deltaX, root.y + deltaY, this.scale));
  }

  /** Zooms while keeping the map fixed under the given screen point. */
  zoomAtScreenPoint(factor: number, x: number, y: number): void {
    const { root } = this;
    const scale = this.clampScale(this.scale * factor);
    const growth = scale / this.scale;
    if (Math.abs(scale - this.scale) < SMALLEST_ZOOM) return;
    this.show(this.place(x - (x - root.x) * growth, y - (y - root.y) * growth, scale));
  }

  /** Resolves when the move finishes or is interrupted. */
  moveTo(view: MapView, seconds: number): Promise<void> {
    const { root } = this;
    const growth = view.scale / this.scale;
    // Zoom is perceived as a ratio, so interpolating the scale linearly would seem to jump at the start.
    const easing = (time: number) => {
      const share = ease('sineInOut', time);
      return Math.abs(growth - 1) < SMALLEST_ZOOM ? share : (growth ** share - 1) / (growth - 1);
    };
    stopTweens(root);
    return tween(root)
      .to(seconds, { x: view.x, y: view.y, scaleX: view.scale, scaleY: view.scale }, easing)
      .start()
      .finished();
  }
}
