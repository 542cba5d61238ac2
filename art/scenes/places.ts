import type { Draw } from '../families';
import { oval, pts, rows, trace } from '../ink/brush';
import { cloudSea } from '../ink/clouds';
import type { Stone } from '../ink/crag';
import { createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, darker, lighter, mix, type Rgb, white } from '../ink/palette';
import { eachPixel, glow, grain, layer, lightColumn, tooth } from '../ink/texture';
import { masonry, raiseHall } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { drum } from '../solid/props';
import { raiseRoof } from '../solid/roof';
import type { Coat } from '../solid/Solid';
import { mistBank, vista } from './vista';

const SNOWY: Stone = {
  light: [226, 230, 230],
  middle: [158, 170, 182],
  dark: [80, 94, 116],
  head: [186, 202, 212],
  moss: [232, 238, 240],
  mossy: 0.8,
};

/**
 * Two stone rings on a snowy summit, 180 px left and right of the middle. Low in contrast, because names are shown over
 * it.
 */
const arena: Draw = (ctx, { width, height }) => {
  const snow: Rgb = [238, 240, 238];
  vista(ctx, {
    sky: [206, 218, 228],
    air: snow,
    stone: SNOWY,
    rocks: [0.06, 0.2, 0.34, 0.5, 0.64, 0.79, 0.94]
      .map(
        (x, i) => `${x * width},${10 + (i % 3) * 22},${56 + (i % 2) * 26},190,0.1,${0.62 + (i % 3) * 0.08}`,
      )
      .join(' '),
  });
  mistBank(ctx, width / 2, 130, width * 0.7, 56, snow, 1);
  const random = seeded('crowd');
  const robes = rows<[number, number, number]>('112,122,136 154,134,120 124,142,134');
  for (let row = 0; row < 4; row++) {
    for (let x = 10; x < width - 10; x += 7 + random() * 5) {
      const y = 124 + row * 9 + Math.abs(x - width / 2) * 0.03 + random() * 4;
      const robe = mix(robes[Math.floor(random() * 3)], snow, 0.35 - row * 0.08);
      trace(
        ctx,
        pts('-3,6 -2,-1 0,-3 2,-1 3,6').map(([px, py]) => [x + px, y + py] as const),
      );
      ctx.fillStyle = css(robe);
      ctx.fill();
      trace(ctx, oval(x, y - 4, 1.7, 1.9, 8));
      ctx.fillStyle = css(darker(robe, 0.4));
      ctx.fill();
    }
  }
  const yard = ctx.createLinearGradient(0, 156, 0, 200);
  yard.addColorStop(0, css([230, 231, 225], 0));
  yard.addColorStop(1, css([230, 231, 225]));
  ctx.fillStyle = yard;
  ctx.fillRect(0, 156, width, height);
  for (const x of [width / 2 - 180, width / 2 + 180])
    stand(ctx, { x, y: 236, size: 340, shadow: 0.16, line: 1.1, veil: 0.24, air: snow }, solid =>
      drum(solid, 43, 3.4, [206, 208, 204]),
    );
  grain(ctx, 0.4);
  tooth(ctx);
};

/** The hall of the ascended sect on a beam of light. */
const risen: Draw = (ctx, { width }) => {
  const m = width / 2;
  lightColumn(ctx, m, width - 34, 96, [255, 232, 166], 0.75);
  glow(ctx, m, 120, 118, [255, 226, 150], 0.7);
  stand(ctx, { x: m, y: 164, size: 214, turn: 0.3, shadow: 0, line: 1.4 }, solid =>
    raiseHall(solid, {
      width: 58,
      depth: 32,
      height: 15,
      storeys: 2,
      columns: 6,
      terrace: 7,
      roof: [78, 122, 110],
    }),
  );
  // Clouds under the hall.
  const clouds = cloudSea(
    width,
    [178, width],
    74,
    { light: [255, 253, 244], shade: [206, 216, 212], line: [140, 150, 146] },
    'risen',
  );
  const sea = eachPixel(width, width, (x, y, out) => {
    clouds(x, y, out);
    const away = Math.hypot((x - m) / 112, (y - 206) / 36);
    out[3] = 255 * smooth(1, 0.62, away);
  });
  ctx.drawImage(sea, 0, 0);
};

/** A stone gate with a vortex of light between its posts. */
const realmGate: Draw = (ctx, { width, height }) => {
  const m = width / 2;
  glow(ctx, m, 146, 128, [150, 190, 255], 0.85);
  const door = { x: m, y: 140, rx: 60, ry: 92 };
  const noise = createNoise('realm gate');
  const whirl = eachPixel(door.rx * 2, door.ry * 2, (px, py, out) => {
    const [u, v] = [px / door.rx - 1, py / door.ry - 1];
    const away = Math.hypot(u, v);
    const turn = Math.atan2(v, u) + away * 4.6;
    const arms = 0.5 + 0.5 * Math.sin(turn * 3 + 1.4 * fbm(noise, u * 2.4, v * 2.4, 3));
    const light = smooth(0.55, 0, away) * 0.8 + smooth(0.35, 0.95, arms) * (0.75 - 0.4 * away);
    const color = mix(
      mix([44, 58, 118], [112, 142, 220], smooth(0, 0.5, light)),
      [240, 248, 255],
      smooth(0.5, 1.05, light),
    );
    for (let k = 0; k < 3; k++) out[k] = color[k];
    out[3] = 255 * smooth(1, 0.97, away);
  });
  ctx.drawImage(whirl, door.x - door.rx, door.y - door.ry);
  const stone: Rgb = [170, 168, 178];
  const wall = masonry(stone, 2, 8);
  const runes: Coat = (u, v) => {
    // Each stone bears a trigram: three solid or broken lines.
    const [x, y, row] = [Math.abs(u - 0.5), (v * 4) % 1, Math.floor(v * 12)];
    const isRune = x < 0.26 && (y * 3) % 1 > 0.36 && (y * 3) % 1 < 0.7 && (row % 5 < 2 || x > 0.06);
    return isRune ? [186, 232, 255] : wall(u, v);
  };
  stand(ctx, { x: m, y: 250, size: 240, shadow: 0.2, line: 1.5 }, solid => {
    solid.box(-46, -12, 0, 92, 24, 5, masonry(stone, 12, 1), lighter(stone, 0.3));
    for (const side of [-1, 1]) {
      solid.at({ x: side * 32, z: 5 }, own => {
        own.box(-9, -8, 0, 18, 16, 6, darker(stone, 0.08), lighter(stone, 0.2));
        own.box(-6.5, -6, 6, 13, 12, 70, runes);
      });
    }
    solid.box(-44, -7.4, 81, 88, 14.8, 8, masonry(stone, 8, 1), lighter(stone, 0.3));
    raiseRoof(solid, {
      wide: 46,
      deep: 11,
      eave: 89,
      rise: 9,
      ridge: 33,
      gable: 0.5,
      tiles: [124, 136, 160],
      edging: [170, 176, 190],
      swing: 0.1,
    });
  });
  // Its light falls on the threshold.
  const threshold = layer(width, height, c => {
    c.translate(m, 246);
    c.scale(1, 0.2);
    glow(c, 0, 0, 74, white, 0.7);
  });
  ctx.globalCompositeOperation = 'source-atop';
  ctx.drawImage(threshold, 0, 0);
};

export const places: Record<string, Draw> = {
  kunlun_arena_v1: arena,
  sect_upgrade_3: risen,
  secret_realm_gate_v2: realmGate,
};
