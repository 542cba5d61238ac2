/*
 * Paints one frame of a turning ring of signs that lies flat on the ground. The path gives the
 * kind of array, which sets colour and central sign, and the frame number, which sets the angle.
 * Soft glows go straight onto the canvas, while the ring is assembled on its own layer and then
 * drawn with a coloured shadow.
 */
import type { Draw } from '../families';
import { oval, rows } from '../ink/brush';
import { at } from '../ink/emblems';
import { css, darker, lighter, mix } from '../ink/palette';
import { arraySigns } from '../ink/signs';
import { glow, layer } from '../ink/texture';

const FRAMES = 12;

/** A ring of light on the map that rotates once per loop. */
export const draw: Draw = (ctx, { width, height, path }) => {
  const [name, frame] = path.split('/').slice(-2);
  const { color, sign } = arraySigns[name];
  // Frames count from 1: frame 1 is at 0 degrees, frame 4 at 90 and frame 12 at 330, one step
  // before the start.
  const angle = ((Number(frame) - 1) / FRAMES) * Math.PI * 2;
  const light = mix(lighter(color, 0.4), [255, 255, 244], 0.5);
  const deep = darker(color, 0.3);
  const middle = height / 2;
  ctx.save();
  ctx.translate(width / 2, middle);
  ctx.scale(1, 0.56);
  glow(ctx, 0, 0, 126, color, 0.6);
  glow(ctx, 0, 0, 60, light, 0.7);
  ctx.restore();
  const ring = layer(width, height, c => {
    c.translate(width / 2, middle);
    // From here on, 100 units span 93 % of the width. The scaling must come before the rotation;
    // the other way round, the flattened ellipse itself would tilt as it turns.
    c.scale((width * 0.93) / 100, (width * 0.93 * 0.56) / 100);
    c.rotate(angle);
    // Each bright line is drawn over a dark one, because the map below may be just as pale.
    const stroke = (line: number, trace: () => void) => {
      for (const [tone, wide] of [
        [deep, line + 1.3],
        [light, line],
      ] as const) {
        c.strokeStyle = css(tone);
        c.lineWidth = wide;
        c.beginPath();
        trace();
        c.stroke();
      }
    };
    for (const [radius, line] of rows('47.4,1.3 44.6,0.5 36,0.9 25,0.7'))
      stroke(line, () => c.arc(0, 0, radius, 0, 7));
    // Two squares at 45 degrees to each other join the inner rings.
    for (const turn of [0, Math.PI / 4])
      stroke(0.5, () => {
        // Five points for four corners, so the last side closes the square.
        for (let i = 0; i <= 4; i++)
          c.lineTo(Math.cos(turn + (i * Math.PI) / 2) * 36, Math.sin(turn + (i * Math.PI) / 2) * 36);
      });
    for (let i = 0; i < 8; i++) {
      c.save();
      c.rotate((i / 8) * Math.PI * 2);
      for (let row = 0; row < 3; row++) {
        const y = -42.8 + row * 2.1;
        // A bar is either whole or split by a gap of 1.4, alternating by row and by group.
        const pieces =
          (i + row) % 2
            ? [[-4.4, 8.8]]
            : [
                [-4.4, 3.7],
                [0.7, 3.7],
              ];
        for (const [x, long] of pieces) {
          c.fillStyle = css(deep);
          c.fillRect(x - 0.4, y - 0.4, long + 0.8, 1.8);
          c.fillStyle = css(light);
          c.fillRect(x, y, long, 1);
        }
      }
      c.restore();
    }
    // Eight dark copies, each moved by 0.9, form an outline around the light sign drawn next.
    for (const [x, y] of oval(0, 0, 0.9, 0.9, 8)) at(c, x, y, 38, own => sign(own, deep));
    at(c, 0, 0, 38, own => sign(own, light));
  });
  ctx.shadowColor = css(color);
  ctx.shadowBlur = 9;
  // Drawing the ring as one image gives it a single shadow instead of one per stroke.
  ctx.drawImage(ring, 0, 0);
};
