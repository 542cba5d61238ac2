import type { Color } from './Color';
import { Drawn } from './Drawn';

/** The commands of `Graphics.commands`: each is its number followed by its arguments. */
export const Draw = {
  /** x, y */
  MoveTo: 0,
  /** x, y */
  LineTo: 1,
  /** control x, y, control x, y, x, y */
  CurveTo: 2,
  /** control x, y, x, y */
  QuadTo: 3,
  Close: 4,
  /** left, bottom, width, height */
  Rect: 5,
  /** left, bottom, width, height, radius */
  RoundRect: 6,
  /** x, y, radius x, radius y */
  Ellipse: 7,
  /** x, y, radius, from, to in radians, counter-clockwise */
  Arc: 8,
  /** count of numbers, then x, y of each corner */
  Polygon: 9,
  /** color, alpha 0 to 1 */
  Fill: 10,
  /** color, width, alpha */
  Stroke: 11,
} as const;

/**
 * Vector drawing, y up. Fill and stroke paint the path so far; the next path command begins a new one. Commands are
 * kept as plain numbers, so the drawing survives a lost WebGL context.
 */
export class Graphics extends Drawn {
  readonly commands: number[] = [];

  clear(): this {
    if (this.commands.length === 0) return this;
    this.commands.length = 0;
    this.redraw();
    return this;
  }

  /** Replaces the drawing by one filled rectangle, centred on the node's origin. */
  cover(width: number, height: number, color: Color, alpha = 1): this {
    return this.clear()
      .rect(-width / 2, -height / 2, width, height)
      .fill(color, alpha);
  }

  moveTo(x: number, y: number): this {
    this.commands.push(Draw.MoveTo, x, y);
    return this;
  }

  lineTo(x: number, y: number): this {
    this.commands.push(Draw.LineTo, x, y);
    return this;
  }

  curveTo(cx1: number, cy1: number, cx2: number, cy2: number, x: number, y: number): this {
    this.commands.push(Draw.CurveTo, cx1, cy1, cx2, cy2, x, y);
    return this;
  }

  quadTo(cx: number, cy: number, x: number, y: number): this {
    this.commands.push(Draw.QuadTo, cx, cy, x, y);
    return this;
  }

  close(): this {
    this.commands.push(Draw.Close);
    return this;
  }

  /** `x` and `y` are the bottom left corner. */
  rect(x: number, y: number, width: number, height: number): this {
    this.commands.push(Draw.Rect, x, y, width, height);
    return this;
  }

  roundRect(x: number, y: number, width: number, height: number, radius: number): this {
    this.commands.push(Draw.RoundRect, x, y, width, height, Math.min(radius, width / 2, height / 2));
    return this;
  }

  circle(x: number, y: number, radius: number): this {
    return this.ellipse(x, y, radius, radius);
  }

  ellipse(x: number, y: number, radiusX: number, radiusY: number): this {
    this.commands.push(Draw.Ellipse, x, y, radiusX, radiusY);
    return this;
  }

  /** Angles in radians, counter-clockwise from the right. */
  arc(x: number, y: number, radius: number, from: number, to: number): this {
    this.commands.push(Draw.Arc, x, y, radius, from, to);
    return this;
  }

  /** A closed shape from x, y, x, y ... */
  polygon(points: ArrayLike<number>): this {
    this.commands.push(Draw.Polygon, points.length);
    for (let i = 0; i < points.length; i++) this.commands.push(points[i]!);
    return this;
  }

  fill(color: Color, alpha = 1): this {
    this.commands.push(Draw.Fill, color, alpha);
    this.redraw();
    return this;
  }

  stroke(color: Color, width: number, alpha = 1): this {
    this.commands.push(Draw.Stroke, color, width, alpha);
    this.redraw();
    return this;
  }
}
