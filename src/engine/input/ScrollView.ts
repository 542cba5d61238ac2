import { clamp } from '../../base/rounding';
import { Component } from '../Component';
import type { GameNode } from '../GameNode';
import type { ScrollEdgeEvent } from '../NodeEvents';
import type { Point } from '../Point';
import { ease } from '../Tween';
import { FingerTrail } from './FingerTrail';
import { Input, type PointerInput } from './Input';

/** A press that moved no further than this is still a tap. */
const DRAG_THRESHOLD = 12;
/** The fraction of the drag distance that the content follows during overscroll. */
const OUTSIDE_FOLLOW = 0.5;
/** In units per second. Inertia stops below this speed. */
const REST_SPEED = 20;
/** A press on a list moving faster than this only stops it and is not a tap. */
const CATCH_SPEED = 200;
const WHEEL_SECONDS = 0.1;
const BOUNCE_SECONDS = 0.25;
/** The rate at which inertia decays. */
const DECAY_PER_SECOND = 3.636;

interface Glide {
  readonly fromX: number;
  readonly fromY: number;
  readonly toX: number;
  readonly toY: number;
  readonly seconds: number;
  elapsed: number;
}

/** A view's scroll offset and its current inertia or animation. */
export interface ScrollMotion {
  readonly offset: Point;
  readonly speed: Point;
  readonly glide: Glide | null;
}

/**
 * Scrolls a content node within its parent, the viewport. Offsets grow right and down from the top left. Sizes are
 * never cached, so an offset set right after a rebuild takes effect at once.
 */
export class ScrollView extends Component {
  content!: GameNode;
  horizontal = false;
  vertical = true;
  /** Whether the content can be dragged beyond its bounds. */
  elastic = true;

  private pressId: number | null = null;
  private dragging = false;
  private readonly trail = new FingerTrail();
  private speedX = 0;
  private speedY = 0;
  private glide: Glide | null = null;
  private moving = false;

  constructor() {
    super();
    const capture = { capture: true };
    this.node.on('pressStart', event => this.onPress(event), capture);
    this.node.on('pressMove', event => this.onMove(event), capture);
    this.node.on('pressEnd', event => this.onRelease(event), capture);
    this.node.on('pressCancel', event => this.onRelease(event), capture);
    this.node.on('wheel', event => this.onWheel(event));
  }

  getOffset(): Point {
    return { x: this.offsetX(), y: this.offsetY() };
  }

  getMaxOffset(): Point {
    return { x: this.maxX(), y: this.maxY() };
  }

  /** Scrolls to an offset, clamped to the bounds and optionally animated. An omitted axis is unchanged. */
  scrollTo(offset: Partial<Point>, seconds = 0): void {
    if (!this.isReady()) return;
    this.halt();
    const x = clamp(offset.x ?? this.offsetX(), 0, this.maxX());
    const y = clamp(offset.y ?? this.offsetY(), 0, this.maxY());
    if (seconds > 0 && this.isRunning) {
      this.glideTo(x, y, seconds);
      return;
    }
    this.shift(this.offsetX() - x, y - this.offsetY());
    this.rest();
  }

  getMotion(): ScrollMotion {
    return { offset: this.getOffset(), speed: { x: this.speedX, y: this.speedY }, glide: this.glide };
  }

  /** Continues the movement of a view that this one replaces. */
  resume({ offset, speed, glide }: ScrollMotion): void {
    this.scrollTo(offset);
    this.speedX = speed.x;
    this.speedY = speed.y;
    this.glide = glide;
  }

  scrollToBottom(seconds = 0): void {
    if (this.isReady()) this.scrollTo({ y: this.maxY() }, seconds);
  }

  /** Stops all movement and clamps the offset to the bounds. */
  stop(): void {
    this.halt();
    if (this.isReady()) this.stayInside();
    this.rest();
  }

  /** Moves the content by a drag delta. */
  protected dragContent(deltaX: number, deltaY: number): void {
    let dx = this.horizontal ? deltaX : 0;
    let dy = this.vertical ? deltaY : 0;
    if (this.elastic) {
      if (this.overX() !== 0) dx *= this.outsideFollow;
      if (this.overY() !== 0) dy *= this.outsideFollow;
    } else {
      dx = this.offsetX() - clamp(this.offsetX() - dx, 0, this.maxX());
      dy = clamp(this.offsetY() + dy, 0, this.maxY()) - this.offsetY();
    }
    this.shift(dx, dy);
  }

  protected get outsideFollow(): number {
    return OUTSIDE_FOLLOW;
  }

  protected override update(deltaSeconds: number): void {
    if (this.dragging || !this.isReady()) return;
    if (this.glide) this.followGlide(this.glide, deltaSeconds);
    else if (this.speedX !== 0 || this.speedY !== 0) this.coast(deltaSeconds);
    else if (this.pressId === null) {
      // The content shrank while the view was idle.
      this.stayInside();
      this.rest();
    }
  }

  protected override onDisable(): void {
    this.pressId = null;
    this.dragging = false;
    this.stop();
  }

  // ---- dragging

  private onPress(event: PointerInput): void {
    // During a drag, a second finger must not press a button.
    if (this.dragging) event.stop();
    if (this.pressId !== null || !this.isRunning || !this.isReady()) return;
    const wasFast = Math.hypot(this.speedX, this.speedY) > CATCH_SPEED;
    this.halt();
    this.pressId = event.id;
    const { x, y } = this.locate(event);
    this.trail.begin(event.time, x, y);
    if (!wasFast) return;
    event.stop();
    this.beginDrag(event);
  }

  private onMove(event: PointerInput): void {
    if (event.id !== this.pressId || !this.isReady()) return;
    if (!this.dragging) {
      const dx = event.x - event.startX;
      const dy = event.y - event.startY;
      if (event.taken || !this.wantsDrag(dx, dy) || this.innerViewWants(event, dx, dy)) return;
      this.beginDrag(event);
    }
    event.stop();
    const { x, y } = this.locate(event);
    const step = this.trail.add(event.time, x, y);
    this.dragContent(step.x, step.y);
  }

  private onRelease(event: PointerInput): void {
    if (event.id !== this.pressId) return;
    this.pressId = null;
    if (!this.dragging) return;
    this.dragging = false;
    if (!this.isOutside()) {
      const speed = this.trail.speedAt(event.time);
      this.speedX = this.horizontal ? speed.x : 0;
      this.speedY = this.vertical ? speed.y : 0;
    }
    if (Math.hypot(this.speedX, this.speedY) < REST_SPEED) this.comeToRest();
  }

  private onWheel(event: PointerInput): void {
    if (!this.isRunning || !this.isReady()) return;
    const alongY = this.vertical && this.maxY() > 0;
    const alongX = !alongY && this.horizontal && this.maxX() > 0 && !this.isInsideVerticalView();
    if (!alongX && !alongY) return;
    if (alongY && !this.hasRoomFor(0, -event.wheelDelta) && this.isInsideVerticalView()) return;
    event.stop();
    const aimX = this.glide?.toX ?? this.offsetX();
    const aimY = this.glide?.toY ?? this.offsetY();
    this.halt();
    this.glideTo(
      alongX ? clamp(aimX - event.wheelDelta, 0, this.maxX()) : this.offsetX(),
      alongY ? clamp(aimY - event.wheelDelta, 0, this.maxY()) : this.offsetY(),
      WHEEL_SECONDS,
    );
  }

  private beginDrag(event: PointerInput): void {
    this.dragging = true;
    // Cancels the control under the finger.
    Input.takeOver(event.id, this.node);
  }

  private wantsDrag(dx: number, dy: number): boolean {
    const sideways = Math.abs(dx) > Math.abs(dy);
    if (Math.max(Math.abs(dx), Math.abs(dy)) <= DRAG_THRESHOLD) return false;
    return sideways ? this.horizontal && this.maxX() > 0 : this.vertical && this.maxY() > 0;
  }

  /** False when the content is already at the end towards which this drag would move it. */
  private hasRoomFor(dx: number, dy: number): boolean {
    const [step, offset, max] =
      Math.abs(dx) > Math.abs(dy) ? [-dx, this.offsetX(), this.maxX()] : [dy, this.offsetY(), this.maxY()];
    return (step > 0 ? max - offset : offset) >= 1;
  }

  /** The innermost view that can still scroll in this direction gets the drag. */
  private innerViewWants(event: PointerInput, dx: number, dy: number): boolean {
    for (const node of event.path) {
      if (node === this.node) return false;
      const inner = node.getComponent(ScrollView);
      if (inner?.isRunning && inner.isReady() && inner.wantsDrag(dx, dy) && inner.hasRoomFor(dx, dy))
        return true;
    }
    return false;
  }

  private isInsideVerticalView(): boolean {
    for (let above = this.node.parent; above; above = above.parent) {
      const outer = above.getComponent(ScrollView);
      if (outer?.isRunning && outer.isReady() && outer.vertical && outer.maxY() > 0) return true;
    }
    return false;
  }

  /** Returns the pointer position in the viewport's local units, independent of scale. */
  private locate(event: PointerInput): Point {
    return this.content.parent!.toLocal(event.x, event.y);
  }

  // ---- inertia and animation

  private coast(seconds: number): void {
    // During overscroll it slows down much faster, then bounces back.
    const left = Math.exp(-DECAY_PER_SECOND * (this.isOutside() ? 8 : 1) * seconds);
    this.speedX *= left;
    this.speedY *= left;
    let dx = this.speedX * seconds;
    let dy = this.speedY * seconds;
    if (!this.elastic) {
      dx = this.offsetX() - clamp(this.offsetX() - dx, 0, this.maxX());
      dy = clamp(this.offsetY() + dy, 0, this.maxY()) - this.offsetY();
    }
    this.shift(dx, dy);
    const stuck = dx === 0 && dy === 0;
    const slow = Math.hypot(this.speedX, this.speedY) < (this.isOutside() ? CATCH_SPEED : REST_SPEED);
    if (stuck || slow) this.comeToRest();
  }

  /** Bounces back if the content is out of bounds, otherwise stops. */
  private comeToRest(): void {
    this.halt();
    if (this.isOutside() && this.elastic && this.isRunning) {
      const x = clamp(this.offsetX(), 0, this.maxX());
      const y = clamp(this.offsetY(), 0, this.maxY());
      this.glideTo(x, y, BOUNCE_SECONDS);
      return;
    }
    this.stayInside();
    this.rest();
  }

  private glideTo(toX: number, toY: number, seconds: number): void {
    this.glide = { fromX: this.offsetX(), fromY: this.offsetY(), toX, toY, seconds, elapsed: 0 };
  }

  private followGlide(glide: Glide, seconds: number): void {
    glide.elapsed += seconds;
    const share = ease('cubicOut', Math.min(1, glide.elapsed / glide.seconds));
    const x = glide.fromX + (glide.toX - glide.fromX) * share;
    const y = glide.fromY + (glide.toY - glide.fromY) * share;
    this.shift(this.offsetX() - x, y - this.offsetY());
    // A listener may have set another offset meanwhile.
    if (this.glide === glide && glide.elapsed >= glide.seconds) this.comeToRest();
  }

  private halt(): void {
    this.speedX = 0;
    this.speedY = 0;
    this.glide = null;
  }

  private stayInside(): void {
    const overX = this.overX();
    const overY = this.overY();
    if (overX !== 0 || overY !== 0) this.shift(overX, -overY);
  }

  private rest(): void {
    if (!this.moving || this.dragging) return;
    this.moving = false;
    this.node.emit('scrollEnded', this);
  }

  /** Moves the content and emits the event. Every movement goes through here. */
  private shift(dx: number, dy: number): void {
    if (dx === 0 && dy === 0) return;
    this.content.x += dx;
    this.content.y += dy;
    const edgeY = this.edgeReached(dy, this.offsetY(), this.maxY(), 'scrolledToBottom', 'scrolledToTop');
    const edgeX = this.edgeReached(-dx, this.offsetX(), this.maxX(), 'scrolledToRight', 'scrolledToLeft');
    if (!this.moving) {
      this.moving = true;
      this.node.emit('scrollBegan', this);
    }
    this.node.emit('scrolling', this);
    if (edgeY) this.node.emit(edgeY, this);
    if (edgeX) this.node.emit(edgeX, this);
  }

  private edgeReached(
    step: number,
    offset: number,
    max: number,
    end: ScrollEdgeEvent,
    start: ScrollEdgeEvent,
  ): ScrollEdgeEvent | null {
    if (step > 0 && offset >= max) return end;
    if (step < 0 && offset <= 0) return start;
    return null;
  }

  // ---- geometry (plain numbers, to avoid allocating in every frame)

  private isReady(): boolean {
    return this.content?.isValid === true && this.content.parent !== null;
  }

  private offsetX(): number {
    // Otherwise clamping would push content that is centred in a wider view to its left edge.
    if (!this.horizontal) return 0;
    const { content } = this;
    const view = content.parent!;
    const contentLeft = content.x - content.width * content.scaleX * content.anchorX;
    return -view.width * view.anchorX - contentLeft;
  }

  private offsetY(): number {
    const { content } = this;
    const view = content.parent!;
    const contentTop = content.y + content.height * content.scaleY * (1 - content.anchorY);
    return contentTop - view.height * (1 - view.anchorY);
  }

  private maxX(): number {
    return Math.max(0, this.content.width * this.content.scaleX - this.content.parent!.width);
  }

  private maxY(): number {
    return Math.max(0, this.content.height * this.content.scaleY - this.content.parent!.height);
  }

  /** The overscroll: negative before the start, positive past the end. Rounding errors are ignored. */
  private overX(): number {
    return this.horizontal ? beyond(this.offsetX(), this.maxX()) : 0;
  }

  private overY(): number {
    return this.vertical ? beyond(this.offsetY(), this.maxY()) : 0;
  }

  private isOutside(): boolean {
    return this.overX() !== 0 || this.overY() !== 0;
  }
}

function beyond(offset: number, max: number): number {
  const over = offset < 0 ? offset : Math.max(0, offset - max);
  return Math.abs(over) < 1e-6 ? 0 : over;
}
