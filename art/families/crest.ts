/*
 * Paints round sect emblems, hanging flags and a seal rim by stacking shapes from back to front,
 * so a later shape covers the middle of an earlier one and leaves a rim showing. The pictures are
 * all drawn in the units that the shared canvas wrapper sets up. The flags differ in cloth, sign
 * and field, while their cloth edge and gilt borders come from one outline function.
 */
import { createCanvas } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { oval, type Point, pts, trace } from '../ink/brush';
import { callings } from '../ink/callings';
import { at } from '../ink/emblems';
import { blob, even, type Form, line, type Pen, strip, type Tones, tones, wash } from '../ink/gongbi';
import { brocade } from '../ink/manuscripts';
import { createNoise, fbm, smooth } from '../ink/noise';
import { cinnabar, css, type Rgb } from '../ink/palette';
import { ruled } from '../ink/ruled';
import { solid, turned } from '../ink/solids';

/**
 * Tones run from light through middle to dark. The middle one also serves alone as the flat colour
 * of borders and meanders.
 */
const gilt: Tones = [
  [255, 240, 186],
  [220, 168, 84],
  [124, 76, 34],
];
const ivory: Tones = [
  [254, 248, 230],
  [240, 228, 196],
  [182, 154, 108],
];
const woven = createNoise('woven');

/** Supersampled at twice the size. The picture is 100 units wide and centred on (0, 0). */
const crest =
  (paint: (pen: Pen) => void): Draw =>
  (ctx, { width, height }) => {
    const pen = createCanvas(width * 2, height * 2).getContext('2d');
    // The doubled canvas has its centre at (width, height), so the shift must come before the
    // scaling. At a width of 200 the scale is 4, and 100 units fill the 400 pixels. Both axes
    // scale by the width, which keeps discs round and gives a tall picture more than 50 units
    // above and below the centre.
    pen.translate(width, height);
    pen.scale(width / 50, width / 50);
    pen.lineCap = pen.lineJoin = 'round';
    paint(pen);
    ctx.imageSmoothingQuality = 'high';
    ctx.drawImage(pen.canvas, 0, 0, width, height);
  };

const disc = (pen: Pen, x: number, y: number, reach: number, colour: Tones, depth = 0.26): Form =>
  solid(
    pen,
    blob(oval(x, y, reach, reach, 40)),
    colour,
    (_, _v, px, py) =>
      depth + 0.24 * smooth(-reach, reach * 2, px - x + py - y) + 0.16 * fbm(woven, px / 9, py / 9, 3),
    1.6,
  );

/** The outline shared by all six flags, `inset` inside the edge: from the pole down to the tip and back up. */
const hem = (inset: number): Point[] => {
  // The inset acts unevenly: fully at the sides, 0.3 times at the lower corners and 1.2 times at
  // the tip. The top stays at -56, near the pole. With no inset, the edge curves from (37, 35)
  // through about (18.5, 45.9) to the tip at (0, 61).
  const [side, low] = [37 - inset, 35 - inset * 0.3];
  return [
    [-side, -56],
    [-side, low],
    ...[0.75, 0.5, 0.25].map((t): Point => [-side * t, low + (61 - inset * 1.2 - low) * (1 - t) ** 1.25]),
    [0, 61 - inset * 1.2],
    ...[0.25, 0.5, 0.75].map((t): Point => [side * t, low + (61 - inset * 1.2 - low) * (1 - t) ** 1.25]),
    [side, low],
    [side, -56],
  ];
};

/** A flag on its pole, with the pursuit's emblem on a round field. */
const flag = (cloth: Rgb, sign: (pen: Pen) => void, field: Tones = ivory): Draw =>
  crest(pen => {
    for (const side of [-1, 1])
      line(
        pen,
        pts('0,-63 20,-59 38,-54').map(([x, y]): Point => [x * side, y]),
        2,
        { color: cinnabar, alpha: 1, press: even },
      );
    const silk = tones(cloth, 0.42, 0.5);
    // The strip supplies the surface coordinates for the folds, and the hem replaces its outline.
    // At 38 to a side and down to 62, it reaches just past the hem's 37 and 61, so the coordinates
    // cover the whole cloth.
    const hung: Form = { ...strip(pts('0,-56 0,0 0,62'), () => 38), outline: hem(0), lines: [] };
    ruled(pen, hem(0), 2, 1);
    // The cloth hangs in soft folds that widen towards the bottom.
    wash(pen, hung, silk, (u, v, x, y) => {
      // Folds swing by 0.12 at the pole and 0.22 at the bottom, and the term in u makes them drift
      // sideways on the way down.
      const fold = Math.sin(v * 6.4 + 0.9 + u * 0.8) * (0.12 + 0.1 * u);
      return 0.46 + fold + 0.1 * v + 0.2 * fbm(woven, x / 22, y / 34, 3) + 0.3 * smooth(0.07, 0, u);
    });
    brocade(pen, hung, silk);
    ruled(pen, hem(2.2), 2, 1, gilt[1]);
    ruled(pen, hem(5), 0.8, 1, gilt[1]);
    disc(pen, 0, -8, 27, gilt);
    disc(pen, 0, -8, 24.4, field, 0.14);
    at(pen, 0, -8, 41, sign);
    // The pole comes after the cloth to cover its upper edge, and the knobs then cover the pole's
    // ends. They reach 49 units out, just inside the picture's 50.
    turned(pen, [-44, -54], [44, -54], 2.5, [
      [214, 140, 96],
      [144, 70, 44],
      [62, 28, 22],
    ]);
    for (const x of [-45, 45]) disc(pen, x, -54, 4, gilt);
  });

/** A meander pattern between two rings. */
const meander = (pen: Pen, reach: number, size: number, count: number) => {
  pen.strokeStyle = css(gilt[1]);
  pen.lineWidth = size * 0.13;
  for (let i = 0; i < count; i++) {
    pen.save();
    pen.rotate((i / count) * Math.PI * 2);
    pen.translate(0, -reach);
    pen.scale(size / 10, size / 10);
    trace(pen, pts('-5,4 -5,-4 4,-4 4,2 -2,2 -2,-1 1,-1'), false);
    // The path keeps the placement it was traced with, so restoring before the stroke leaves the
    // line width unscaled. At size 7 the line is 0.91 units wide; stroked inside the scaling it
    // would be 0.64.
    pen.restore();
    pen.stroke();
  }
};

const jade: Tones = [
  [150, 200, 176],
  [56, 116, 98],
  [22, 58, 54],
];

const emblem = crest(pen => {
  disc(pen, 0, 0, 48.4, gilt);
  disc(pen, 0, 0, 45, jade, 0.4);
  // At size 7 the pattern spans 37 to 42.6 units from the centre, between the inner gilt disc at
  // 35 and the jade edge at 45.
  meander(pen, 39.8, 7, 28);
  disc(pen, 0, 0, 35, gilt);
  disc(pen, 0, 0, 33, ivory, 0.14);
  at(pen, 0, -1, 56, callings.gate);
});

/**
 * The rim of the round sect seal. The light 210 px centre stays empty, because the game writes the sect's name there.
 */
const sectSeal = crest(pen => {
  disc(pen, 0, 0, 48.2, gilt);
  disc(pen, 0, 0, 46, tones([164, 48, 36], 0.4, 0.5), 0.4);
  meander(pen, 41.6, 5.6, 38);
  disc(pen, 0, 0, 37.4, gilt);
  disc(pen, 0, 0, 36, ivory, 0.06);
});

export const draw: Record<string, Draw> = {
  sect_quan: emblem,
  sect_flag_dan: flag([190, 136, 58], callings.furnace),
  sect_flag_fu: flag([226, 208, 166], callings.talisman, tones([176, 58, 42], 0.3, 0.4)),
  sect_flag_qi: flag([66, 94, 120], callings.smithy),
  sect_flag_quan: flag([48, 104, 88], callings.gate),
  sect_flag_wu: flag([136, 42, 36], callings.arms),
  sect_flag_zhen: flag([84, 70, 118], callings.compass),
  sect_seal: sectSeal,
};
