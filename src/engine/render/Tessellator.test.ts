/*
 * Judges the tessellator by area: each shape is drawn into a `Graphics`, its commands run through
 * a `Tessellator`, and the summed area of the triangles is compared with a figure from plain
 * geometry. As overlaps add to the sum, gaps and double painting both show up as a wrong area. Two
 * more tests cover lines thinner than a pixel and shapes that shrink to a point.
 */
import { describe, expect, it, vi } from 'vitest';
import { Graphics } from '../drawing/Graphics';
import { GameNode } from '../GameNode';
import { Tessellator } from './Tessellator';

// PixiJS reads `navigator` on import, which older Node versions lack.
vi.hoisted(() => {
  // `vi.hoisted` runs before the imports are evaluated, which an ordinary statement would not.
  if (!('navigator' in globalThis)) Object.assign(globalThis, { navigator: { userAgent: '' } });
});

/** The total painted area; overlaps count twice. */
function paintedArea(draw: (shape: Graphics) => void, scale = 1): number {
  const shape = new GameNode().addComponent(Graphics);
  draw(shape);
  const { positions, indices } = triangles(shape, scale);
  let area = 0;
  for (let i = 0; i < indices.length; i += 3) {
    const [a, b, c] = [indices[i]! * 2, indices[i + 1]! * 2, indices[i + 2]! * 2];
    const [x, y] = [positions[a]!, positions[a + 1]!];
    const cross =
      (positions[b]! - x) * (positions[c + 1]! - y) - (positions[c]! - x) * (positions[b + 1]! - y);
    // The absolute value lets triangles wind either way.
    area += Math.abs(cross) / 2;
  }
  return area;
}

function triangles(shape: Graphics, scale: number): Tessellator {
  const made = new Tessellator(scale, color => color);
  made.run(shape.commands);
  return made;
}

describe('Tessellator', () => {
  // The frame, for example, has mitred corners: 110² outside less 90² inside leaves 4000. The two
  // colours make 100 + 400 only if the second fill leaves the first square alone.
  it.each<[string, (shape: Graphics) => void, number]>([
    ['rectangle', shape => shape.rect(5, 5, 100, 50).fill(1), 5000],
    ['circle', shape => shape.circle(0, 0, 100).fill(1), Math.PI * 10_000],
    ['round rectangle', shape => shape.roundRect(0, 0, 100, 100, 20).fill(1), 10_000 - (4 - Math.PI) * 400],
    ['half disc', shape => shape.arc(0, 0, 100, 0, Math.PI).close().fill(1), Math.PI * 5000],
    ['arrow with a notch', shape => shape.polygon([0, 0, 100, 50, 0, 100, 30, 50]).fill(1), 3500],
    ['star that crosses itself', shape => shape.polygon([0, 0, 40, 40, 40, 0, 0, 40]).fill(1), 800],
    ['frame', shape => shape.rect(0, 0, 100, 100).stroke(1, 10), 4000],
    ['ring', shape => shape.circle(0, 0, 100).stroke(1, 10), Math.PI * 2 * 100 * 10],
    ['two shapes of two colours', shape => shape.rect(0, 0, 10, 10).fill(1).rect(0, 0, 20, 20).fill(2), 500],
    ['plate with its rim', shape => shape.rect(0, 0, 100, 100).fill(1).stroke(2, 10), 14_000],
  ])('paints a %s once everywhere', (_name, draw, area) => {
    const painted = paintedArea(draw);
    // Polygons inside a curve lose a little area: the circle gets 65 corners and falls about 0.16%
    // short.
    expect(Math.abs(painted / area - 1)).toBeLessThan(0.01);
  });

  it('keeps thin lines a pixel wide at any scale', () => {
    const line = (shape: Graphics) => shape.moveTo(0, 0).lineTo(10_000, 0).stroke(1, 2);
    // The line is 300 pixels long and would be 0.06 wide, so it is widened to one pixel and covers
    // 300 square pixels.
    expect(paintedArea(line, 0.03) * 0.03 ** 2).toBeCloseTo(300, 0);
  });

  it('survives shapes without extent', () => {
    const draw = (shape: Graphics) =>
      shape
        .moveTo(5, 5)
        .lineTo(5, 5)
        .stroke(1, 4)
        .rect(0, 0, 0, 0)
        .fill(1)
        .stroke(1, 4)
        .polygon([])
        .fill(1)
        .circle(0, 0, 0)
        .fill(1)
        .stroke(1, 2);
    expect(paintedArea(draw)).not.toBeNaN();
  });
});
