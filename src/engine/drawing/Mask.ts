import { Drawn } from './Drawn';

/** Clips the children to the node's size, for both drawing and hit testing. */
export class Mask extends Drawn {
  private form: 'rect' | 'ellipse' | 'roundRect' = 'rect';
  private corner = 0;
  private outside = false;

  constructor() {
    super();
    this.node.mask = this;
  }

  get shape(): 'rect' | 'ellipse' | 'roundRect' {
    return this.form;
  }
  set shape(shape: 'rect' | 'ellipse' | 'roundRect') {
    if (shape === this.form) return;
    this.form = shape;
    this.redraw();
  }

  /** The corner radius of a rounded rectangle. */
  get radius(): number {
    return this.corner;
  }
  set radius(radius: number) {
    if (radius === this.corner) return;
    this.corner = radius;
    this.redraw();
  }

  /** Shows what lies outside the shape instead. */
  get inverted(): boolean {
    return this.outside;
  }
  set inverted(inverted: boolean) {
    if (inverted === this.outside) return;
    this.outside = inverted;
    this.redraw();
  }

  /** Whether a local point is visible through the mask and can be hit. */
  lets(x: number, y: number): boolean {
    return this.covers(x, y) !== this.outside;
  }

  private covers(x: number, y: number): boolean {
    const { node } = this;
    if (!node.contains(x, y)) return false;
    if (this.form === 'rect') return true;
    const halfWidth = node.width / 2;
    const halfHeight = node.height / 2;
    const fromCentreX = Math.abs(x - node.width * (0.5 - node.anchorX));
    const fromCentreY = Math.abs(y - node.height * (0.5 - node.anchorY));
    if (this.form === 'ellipse') return (fromCentreX / halfWidth) ** 2 + (fromCentreY / halfHeight) ** 2 <= 1;
    const radius = Math.min(this.corner, halfWidth, halfHeight);
    const intoCornerX = fromCentreX - (halfWidth - radius);
    const intoCornerY = fromCentreY - (halfHeight - radius);
    return intoCornerX <= 0 || intoCornerY <= 0 || Math.hypot(intoCornerX, intoCornerY) <= radius;
  }
}
