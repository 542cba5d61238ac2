import type { Draw } from '../families';
import { oval, rows } from '../ink/brush';
import { at } from '../ink/emblems';
import { css, darker, lighter, mix } from '../ink/palette';
import { arraySigns } from '../ink/signs';
import { glow } from '../ink/texture';

const FRAMES = 12;
/** Where the middle of each ring lies, as a share of the height: the game sets it on the place of the array. */
const middles: Record<string, number> = {
  fixed_empower: 0.531,
  fixed_guard: 0.515,
  fixed_illusion: 0.519,
  fixed_kill: 0.545,
  fixed_spirit_gather: 0.508,
  fixed_suppress: 0.509,
  fixed_trap: 0.489,
};

/** A ring of light that lies on the map and turns once in a loop. */
export const draw: Draw = (ctx, { width, height, path }) => {
  const [name, frame] = path.split('/').slice(-2);
  const { color, sign } = arraySigns[name];
  const angle = ((Number(frame) - 1) / FRAMES) * Math.PI * 2;
  const light = mix(lighter(color, 0.3), [255, 255, 240], 0.35);
  const deep = darker(color, 0.25);
  ctx.translate(width / 2, height * middles[name]);
  ctx.scale(1, 0.56);
  glow(ctx, 0, 0, 124, color, 0.8);
  at(
    ctx,
    0,
    0,
    width * 0.93,
    c => {
      // Each light line lies on a deep one: the map below may be as pale as the light.
      for (const [radius, line] of rows('47,2.2 38,1.2 27,1.4')) {
        for (const [color, width] of [
          [deep, line + 2.2],
          [light, line],
        ] as const) {
          c.strokeStyle = css(color);
          c.lineWidth = width;
          c.beginPath();
          c.arc(0, 0, radius, 0, 7);
          c.stroke();
        }
      }
      c.fillStyle = css(deep);
      for (let i = 0; i < 8; i++) {
        c.save();
        c.rotate((i / 8) * Math.PI * 2);
        for (let row = 0; row < 3; row++) {
          if ((i + row) % 2) c.fillRect(-5, -45.4 + row * 2.3, 10, 1.3);
          else {
            c.fillRect(-5, -45.4 + row * 2.3, 4.2, 1.3);
            c.fillRect(0.8, -45.4 + row * 2.3, 4.2, 1.3);
          }
        }
        c.restore();
      }
      // Two squares turned against each other join the inner rings.
      c.strokeStyle = css(deep, 0.8);
      c.lineWidth = 1;
      for (const turn of [0, Math.PI / 4]) {
        c.save();
        c.rotate(turn);
        c.strokeRect(-26.6, -26.6, 53.2, 53.2);
        c.restore();
      }
      for (const [x, y] of oval(0, 0, 1.3, 1.3, 8)) at(c, x, y, 41, own => sign(own, deep));
      at(c, 0, 0, 41, own => sign(own, light));
    },
    angle,
  );
};
