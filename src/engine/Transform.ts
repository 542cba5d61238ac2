import { clamp } from '../base/rounding';
import { Change } from './drawing/Renderer';
import type { Point } from './Point';

const radiansPerDegree = Math.PI / 180;

/** Where a node is in its parent, how large it is, and how opaque. Every change is reported to the renderer. */
export abstract class Transform {
  /** A component that derives the size from its content, such as a label. Consulted before the size is read. */
  sizeSource: { settleSize(): void } | null = null;
  /** The smallest area that takes presses, centred on the node. Lets a small control be hit without being larger. */
  minTapWidth = 0;
  minTapHeight = 0;

  private left = 0;
  private top = 0;
  private turn = 0;
  private stretchX = 1;
  private stretchY = 1;
  private opaque = 255;
  private contentWidth = 0;
  private contentHeight = 0;
  private pivotX = 0.5;
  private pivotY = 0.5;

  get x(): number {
    return this.left;
  }
  set x(x: number) {
    if (x === this.left) return;
    this.left = x;
    this.noteChange(Change.Transform);
  }

  get y(): number {
    return this.top;
  }
  set y(y: number) {
    if (y === this.top) return;
    this.top = y;
    this.noteChange(Change.Transform);
  }

  get angle(): number {
    return this.turn;
  }
  set angle(degrees: number) {
    if (degrees === this.turn) return;
    this.turn = degrees;
    this.noteChange(Change.Transform);
  }

  get scaleX(): number {
    return this.stretchX;
  }
  set scaleX(scale: number) {
    if (scale === this.stretchX) return;
    this.stretchX = scale;
    this.noteChange(Change.Transform);
  }

  get scaleY(): number {
    return this.stretchY;
  }
  set scaleY(scale: number) {
    if (scale === this.stretchY) return;
    this.stretchY = scale;
    this.noteChange(Change.Transform);
  }

  /** 0 to 255; multiplies down the tree. */
  get opacity(): number {
    return this.opaque;
  }
  set opacity(opacity: number) {
    const clamped = clamp(opacity, 0, 255);
    if (clamped === this.opaque) return;
    this.opaque = clamped;
    this.noteChange(Change.Look);
  }

  get width(): number {
    this.sizeSource?.settleSize();
    return this.contentWidth;
  }
  set width(width: number) {
    if (width === this.contentWidth) return;
    this.contentWidth = width;
    this.noteChange(Change.Size);
  }

  get height(): number {
    this.sizeSource?.settleSize();
    return this.contentHeight;
  }
  set height(height: number) {
    if (height === this.contentHeight) return;
    this.contentHeight = height;
    this.noteChange(Change.Size);
  }

  get anchorX(): number {
    return this.pivotX;
  }
  set anchorX(x: number) {
    if (x === this.pivotX) return;
    this.pivotX = x;
    this.noteChange(Change.Size);
  }

  get anchorY(): number {
    return this.pivotY;
  }
  set anchorY(y: number) {
    if (y === this.pivotY) return;
    this.pivotY = y;
    this.noteChange(Change.Size);
  }

  setPosition(x: number, y: number): this {
    this.x = x;
    this.y = y;
    return this;
  }

  setScale(x: number, y = x): this {
    this.scaleX = x;
    this.scaleY = y;
    return this;
  }

  setSize(width: number, height: number): this {
    this.width = width;
    this.height = height;
    return this;
  }

  setAnchor(x: number, y: number): this {
    this.anchorX = x;
    this.anchorY = y;
    return this;
  }

  /** Converts a point from parent space to local space in place. Returns false if the node has a scale of zero. */
  fromParent(point: Point): boolean {
    if (this.stretchX === 0 || this.stretchY === 0) return false;
    let x = point.x - this.left;
    let y = point.y - this.top;
    if (this.turn !== 0) {
      const cos = Math.cos(this.turn * radiansPerDegree);
      const sin = Math.sin(this.turn * radiansPerDegree);
      const turned = x * cos + y * sin;
      y = y * cos - x * sin;
      x = turned;
    }
    point.x = x / this.stretchX;
    point.y = y / this.stretchY;
    return true;
  }

  /** Whether a local point lies within the content size. */
  contains(x: number, y: number): boolean {
    const { width, height } = this;
    const right = width * (1 - this.pivotX);
    const above = height * (1 - this.pivotY);
    return width > 0 && height > 0 && x >= right - width && x <= right && y >= above - height && y <= above;
  }

  /** Whether a local point lies within the content size, enlarged to the minimum tap area. */
  tapAreaContains(x: number, y: number): boolean {
    const { width, height } = this;
    return (
      width > 0 &&
      height > 0 &&
      Math.abs(x - width * (0.5 - this.pivotX)) <= Math.max(width, this.minTapWidth) / 2 &&
      Math.abs(y - height * (0.5 - this.pivotY)) <= Math.max(height, this.minTapHeight) / 2
    );
  }

  /** The inverse of `fromParent`. */
  protected toParent(point: Point): void {
    let x = point.x * this.stretchX;
    let y = point.y * this.stretchY;
    if (this.turn !== 0) {
      const cos = Math.cos(this.turn * radiansPerDegree);
      const sin = Math.sin(this.turn * radiansPerDegree);
      const turned = x * cos - y * sin;
      y = y * cos + x * sin;
      x = turned;
    }
    point.x = x + this.left;
    point.y = y + this.top;
  }

  /** `change` is a bit of `Change`. */
  protected abstract noteChange(change: number): void;
}
