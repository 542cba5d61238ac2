/*
 * Draws a rounded progress bar and redraws the whole shape whenever `fraction` really changes. A
 * tween can read and write `fraction` like a plain field; the setter clamps what it is given to
 * the range from 0 to 1.
 */
import { clamp } from '../../base/rounding';
import type { GameNode, Graphics } from '../../engine';
import { shape } from '../../ui';

const HEIGHT = 22;
const TRACK = 0x2a221a;
const LINE = 0xdcb970;
const FILL = 0xd6aa4f;

/** A bar that a tween can fill by its `fraction`. */
export class LoadingBar {
  readonly node: GameNode;
  private readonly drawing: Graphics;
  private drawn = 0;

  constructor(
    parent: GameNode,
    private readonly width: number,
    y: number,
  ) {
    this.drawing = shape(parent, () => {}, 0, y, 'LoadingBar');
    this.node = this.drawing.node;
    this.node.setSize(width, HEIGHT);
    // Needed for the empty bar: setting 0 later counts as no change and draws nothing.
    this.draw();
  }

  get fraction(): number {
    return this.drawn;
  }
  set fraction(fraction: number) {
    const next = clamp(fraction, 0, 1);
    if (next === this.drawn) return;
    this.drawn = next;
    this.draw();
  }

  private draw(): void {
    const { width, drawn } = this;
    const bar = (length: number) =>
      this.drawing.roundRect(-width / 2, -HEIGHT / 2, length, HEIGHT, HEIGHT / 2);
    this.drawing.clear();
    bar(width).fill(TRACK, 220 / 255);
    // A shorter fill could not keep its rounded ends: at a width of 640, 1% would be 6.4 long and
    // is drawn as 22.
    if (drawn > 0) bar(Math.max(HEIGHT, width * drawn)).fill(FILL);
    // Comes last so that the outline lies over the fill.
    bar(width).stroke(LINE, 2);
  }
}
