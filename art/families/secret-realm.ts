/*
 * Paints a stone gate holding a whirl of light, alone or on a summit at night. `paintVortex`
 * computes the whirl pixel by pixel, `paintGate` sets it behind the stonework, and `landscape`
 * paints a gate on a layer of its own before placing it in the scenery. `LOOKS` supplies the
 * colours and also the names of the landscape pictures, so a new entry there adds a picture.
 * Painting runs from far to near, and the order matters because later steps cover earlier ones.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { crag } from '../ink/crag';
import { crane } from '../ink/growth';
import { createNoise, fbm, seeded, smooth } from '../ink/noise';
import { css, darker, lighter, mix, type Rgb, white } from '../ink/palette';
import { eachPixel, glow, layer, lightColumn, wornEdge } from '../ink/texture';
import { mineral, mistBank, vista } from '../scenes/vista';
import { masonry } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { raiseRoof } from '../solid/roof';
import type { Coat } from '../solid/Solid';

/**
 * Base size for the numbers in `paintGate`, which scales by width alone. The landscape layer is
 * 1.2 times as large, 288 by 336, so its scale is 1.2.
 */
const GATE = { width: 240, height: 280 };

/** The night sky and the gate's light, by the attribute that the realm trains. */
const LOOKS: Record<string, { sky: Rgb; light: Rgb }> = {
  boneRoot: { sky: [16, 52, 50], light: [110, 214, 178] },
  insight: { sky: [20, 44, 74], light: [124, 190, 240] },
  fortune: { sky: [70, 38, 30], light: [246, 190, 104] },
  daoHeart: { sky: [60, 30, 48], light: [240, 158, 170] },
  divineSense: { sky: [34, 30, 74], light: [166, 152, 244] },
};

function paintVortex(radiusX: number, radiusY: number, tone: Rgb) {
  const noise = createNoise('realm gate');
  return eachPixel(radiusX * 2, radiusY * 2, (px, py, out) => {
    // Maps the buffer to -1..1 on both axes, so an ellipse can be treated as a unit circle.
    const [u, v] = [px / radiusX - 1, py / radiusY - 1];
    const away = Math.hypot(u, v);
    // The angle grows with distance, which winds the arms: at the rim they are 4.6 radians ahead
    // of the centre.
    const turn = Math.atan2(v, u) + away * 4.6;
    // The factor 3 makes three arms, and the noise bends them out of a regular spiral.
    const arms = 0.5 + 0.5 * Math.sin(turn * 3 + 1.4 * fbm(noise, u * 2.4, v * 2.4, 3));
    // The core fades out by 0.55 from the centre, while the weight of the arms falls from 0.75 in
    // the middle to 0.35 at the rim.
    const light = smooth(0.55, 0, away) * 0.8 + smooth(0.35, 0.95, arms) * (0.75 - 0.4 * away);
    const color = mix(
      mix(darker(tone, 0.3), lighter(tone, 0.25), smooth(0, 0.5, light)),
      white,
      smooth(0.5, 1.05, light),
    );
    for (let k = 0; k < 3; k++) out[k] = color[k];
    // Opaque up to 0.97 and clear from 1 outwards, so the corners of the buffer stay transparent
    // and no clipping is needed when it is drawn.
    out[3] = 255 * smooth(1, 0.97, away);
  });
}

/** A stone gate with a vortex of light between its posts. It fills the canvas. */
function paintGate(ctx: SKRSContext2D, tone: Rgb): void {
  // Reads the canvas rather than a picture size, because the landscape calls this with the context
  // of a layer.
  const middle = ctx.canvas.width / 2;
  const scale = ctx.canvas.width / GATE.width;
  // Glow and whirl come before the stone, so the posts overlap their edges.
  glow(ctx, middle, 146 * scale, 120 * scale, tone, 0.85);
  const vortex = paintVortex(Math.round(60 * scale), Math.round(92 * scale), tone);
  ctx.drawImage(vortex, middle - vortex.width / 2, 48 * scale);
  const stone: Rgb = [170, 168, 178];
  const wall = masonry(stone, 2, 8);
  const runes: Coat = (u, v) => {
    // Each stone bears a trigram: three solid or broken lines.
    const [x, y, row] = [Math.abs(u - 0.5), (v * 4) % 1, Math.floor(v * 12)];
    // Twelve rows make four stones of three lines. Rows 0, 1, 5, 6, 10 and 11 are solid; the
    // others are broken by a gap in the middle, where x is 0.06 or less.
    const isRune = x < 0.26 && (y * 3) % 1 > 0.36 && (y * 3) % 1 < 0.7 && (row % 5 < 2 || x > 0.06);
    return isRune ? [186, 232, 255] : wall(u, v);
  };
  stand(ctx, { x: middle, y: 250 * scale, size: 240 * scale, shadow: 0.2, line: 1.5 }, solid => {
    solid.box(-46, -12, 0, 92, 24, 5, masonry(stone, 12, 1), lighter(stone, 0.3));
    for (const side of [-1, 1]) {
      solid.at({ x: side * 32, z: 5 }, own => {
        own.box(-9, -8, 0, 18, 16, 6, darker(stone, 0.08), lighter(stone, 0.2));
        own.box(-6.5, -6, 6, 13, 12, 70, runes);
      });
    }
    // The heights are stacked by hand: base 5, footing 6 and post 70 end at 81, where the lintel
    // starts, and its 8 units end at 89, the eave. Changing one part means moving those above it.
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
}

/** The gate on a summit at night. The left half stays dark, since the panel writes on it. */
const landscape =
  ({ sky, light }: (typeof LOOKS)[string]): Draw =>
  (ctx, { width, height }) => {
    // The gate follows the width, but many heights below, and the crane, use fixed coordinates, so
    // another picture size would shift the parts against each other.
    const gateX = width * 0.755;
    const air = mix(mix(sky, light, 0.42), [190, 190, 180], 0.2);
    const stone = { ...mineral, light: mix(mineral.light, light, 0.3), dark: mix(mineral.dark, sky, 0.6) };
    vista(ctx, {
      sky,
      air,
      stone,
      rocks:
        '250,150,80,300,0.5,0.78 470,210,70,240,0.6,0.75 640,130,66,320,0.5,0.72 1120,110,70,330,0.5,0.7 360,270,90,220,0.6,0.5 730,230,72,260,0.6,0.42,70 90,170,104,330,0.6,0.3,90 1220,190,96,300,0.7,0.25,96',
      mists: '630,330,640,60,0.6,4 520,410,560,50,0.6,6',
    });
    // The tint falls to nothing at 72% of the width, just before the gate at 75.5%, and returns
    // towards the right edge. It is laid before the gate, which therefore keeps its full
    // brightness.
    const shade = ctx.createLinearGradient(0, 0, width, 0);
    for (const [at, alpha] of [
      [0, 0.62],
      [0.45, 0.55],
      [0.72, 0],
      [0.88, 0.05],
      [1, 0.5],
    ])
      shade.addColorStop(at, css(sky, alpha));
    ctx.fillStyle = shade;
    ctx.fillRect(0, 0, width, height);

    glow(ctx, gateX, 200, 320, light, 0.5);
    lightColumn(ctx, gateX, 200, 90, lighter(light, 0.6), 0.6);
    const summit = { x: gateX, top: 322, half: 210, height: 220, flat: 0.95 };
    crag(ctx, { ...summit, stone, air, veil: 0.1, seed: 'realm summit' });
    // On this layer the gate's ground line is at y 300. Drawn from y 62 it lands at 362, which is
    // 40 below the top of the summit.
    const gate = layer(GATE.width * 1.2, GATE.height * 1.2, own => paintGate(own, light));
    ctx.drawImage(gate, gateX - gate.width / 2, 62);
    for (const side of [-1, 1])
      mistBank(ctx, gateX + side * 200, height - 24, 190, 52, lighter(air, 0.5), 0.8);
    crane(ctx, 740, 96, 34, -0.2);
    // A fixed seed repeats the same motes on each painting. Adding a call to `random` inside the
    // loop would move those that follow.
    const random = seeded('realm motes');
    for (let i = 0; i < 40; i++) {
      // The difference of two random numbers gathers the motes around the gate and thins them out
      // towards 380 on either side.
      const [x, y] = [gateX + (random() - random()) * 380, random() * 340];
      glow(ctx, x, y, 3 + random() * 5, lighter(light, 0.7), 0.9);
    }
    wornEdge(ctx, 6, 'realm');
  };

export const draw: Record<string, Draw> = {
  secret_realm_gate_v2: ctx => paintGate(ctx, LOOKS.insight.light),
  ...Object.fromEntries(
    Object.entries(LOOKS).map(([attribute, look]) => [
      `secret_realm_landscape_${attribute}`,
      landscape(look),
    ]),
  ),
};
