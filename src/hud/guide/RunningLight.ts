import { type Color, Component, Graphics } from '../../engine';
import { palette } from '../../ui';

const SPEED = 260;
const TAIL_SHARE = 0.2;
const INSET = 5;

/** A streak of light that runs clockwise along the edge of its node's parent. */
export class RunningLight extends Component {
  color: Color = palette.goldBright;
  private drawing!: Graphics;
  private seconds = 0;

  protected override start(): void {
    this.drawing = this.node.addComponent(Graphics);
  }

  protected override update(deltaSeconds: number): void {
    this.seconds += deltaSeconds;
    const frame = this.node.parent!;
    const points = traceEdge(frame.width - 2 * INSET, frame.height - 2 * INSET, SPEED * this.seconds);
    this.drawing.clear();
    for (const [color, width, alpha] of [
      [this.color, 12, 0.45],
      [palette.white, 4, 1],
    ]) {
      this.drawing.moveTo(...points[0]);
      for (const point of points.slice(1)) this.drawing.lineTo(...point);
      this.drawing.stroke(color, width, alpha);
    }
  }
}

/** The streak's two ends and the corners between them. Distances are measured clockwise from the top left corner. */
function traceEdge(width: number, height: number, distance: number): [x: number, y: number][] {
  const half = width + height;
  const from = distance % (2 * half);
  const to = from + 2 * half * TAIL_SHARE;
  const corners = [0, 1, 2].flatMap(lap => [lap * half, lap * half + width]);
  return [from, ...corners.filter(corner => corner > from && corner < to), to].map(along => {
    // The second half of the way mirrors the first through the centre.
    const sign = Math.floor(along / half) % 2 === 0 ? 1 : -1;
    const rest = along % half;
    return [sign * (Math.min(rest, width) - width / 2), sign * (height / 2 - Math.max(0, rest - width))];
  });
}
