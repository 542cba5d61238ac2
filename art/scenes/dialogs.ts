/*
 * Paints the backgrounds of dialogs and pages, and lists them at the end in a table from a name to
 * the function that draws it. Frames are built from the back forwards: a plate with its rim, aged
 * paper clipped to the inside, then bands, lines, seals and smaller plates. Later steps cover
 * earlier ones, so their order matters. The merchant page uses fixed pixel positions, while the
 * tournament pages follow the size they are given.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { brush } from '../ink/brush';
import { crag } from '../ink/crag';
import { css, gold, paper } from '../ink/palette';
import {
  type Box,
  darkPlate,
  fretCorners,
  inset,
  jadePlate,
  type PlateStyle,
  paperPlate,
  plate,
  roundSeal,
  titleBand,
  tracePlate,
} from '../ink/plate';
import { agedPaper, layer } from '../ink/texture';
import { hall } from '../solid/hall';
import { mineral, watermark } from './vista';

type Ctx = SKRSContext2D;
type Rect = readonly [x: number, y: number, width: number, height: number];
const box = ([x, y, width, height]: Rect): Box => ({ x, y, width, height });

/** The game slices these frames 16 to 20 px from their edges, so rims stay within that. */
const narrow: Partial<PlateStyle> = { corner: 9, rimWidth: 3, lineGap: 2.5 };
/**
 * Later spreads win, so `narrow` replaces the corner and rim of the base plate, and the fill comes
 * last.
 */
const plain: PlateStyle = { ...paperPlate, ...narrow, fill: [243, 234, 210] };
const dark: PlateStyle = { ...darkPlate, ...narrow, fill: [84, 62, 48] };
/**
 * The corner of 22 matches the one that the clip for the paper is traced with.
 */
const sheet: PlateStyle = { ...paperPlate, rimWidth: 7, corner: 22, line: undefined, grain: 0, shade: 0 };

/** Paper in a bronze rim with the dark band of the title on top. */
export const dialog = (ctx: Ctx, whole: Box, band: readonly [top: number, height: number]): void => {
  plate(ctx, whole, sheet);
  const ground = inset(whole, 9);
  ctx.save();
  // Cuts paper and bands to the rounded inside. The restore lifts this clip before the gold lines
  // are drawn.
  tracePlate(ctx, ground, 22);
  ctx.clip();
  agedPaper(ctx, ground);
  ctx.fillStyle = css([52, 40, 34]);
  // Fills the strip above the title band and runs one pixel under it, so that no gap shows.
  // `band[0]` is a canvas position, not an offset from `whole`: with paper from 24 and a band at
  // 36, the strip is 13 high.
  ctx.fillRect(ground.x, ground.y, ground.width, band[0] - ground.y + 1);
  titleBand(ctx, { x: ground.x, y: band[0], width: ground.width, height: band[1] });
  ctx.restore();
  const below = band[0] + band[1];
  const frame = inset({ ...ground, y: below, height: ground.y + ground.height - below }, 14);
  ctx.strokeStyle = css(gold, 0.6);
  ctx.lineWidth = 1.8;
  ctx.strokeRect(frame.x, frame.y, frame.width, frame.height);
  fretCorners(ctx, inset(frame, 7), 26, gold, 2, 0.6);
};

/** The round red seal that closes a dialog. */
export const closeSeal = (ctx: Ctx, x: number, y: number, radius: number, cross = true): void => {
  roundSeal(ctx, x, y, radius);
  if (!cross) return;
  // Both strokes cross in the centre, and `side` mirrors x to give the two diagonals. A radius of
  // 50 makes each arm reach 19 px sideways and down.
  const arm = radius * 0.38;
  for (const side of [-1, 1])
    brush(
      ctx,
      [
        [x - arm * side, y - arm],
        [x, y],
        [x + arm * side, y + arm],
      ],
      { width: radius * 0.2, color: paper, taper: [0.1, 0.25] },
    );
};

const merchant: Draw = ctx => {
  dialog(ctx, box([16, 15, 720, 1220]), [36, 92]);
  plate(ctx, box([764, 38, 470, 126]), { ...plain, fill: [250, 245, 230] });
  plate(ctx, box([764, 191, 470, 117]), { ...plain, fill: [236, 222, 188] });
  plate(ctx, box([763, 345, 219, 85]), plain);
  plate(ctx, box([1003, 343, 231, 88]), { ...dark, fill: [112, 40, 34] });
  plate(ctx, box([760, 463, 130, 132]), { ...plain, fill: [228, 214, 180], rimWidth: 4 });
  plate(ctx, box([910, 498, 72, 74]), dark);
  plate(ctx, box([1005, 492, 222, 84]), { ...plain, fill: [253, 250, 240], rimWidth: 2 });
  closeSeal(ctx, 818, 679, 50, false);
};

const trainingMarks: Draw = ctx => {
  ctx.fillStyle = css([255, 255, 255]);
  ctx.fillRect(480, 480, 32, 32);
};

export const jadeEdge = (ctx: Ctx, width: number, height: number): void => {
  // The 5 px line is centred 5 px inside the edge, so it covers the pixels from 2.5 to 7.5.
  tracePlate(ctx, inset({ x: 0, y: 0, width, height }, 5), 22);
  ctx.strokeStyle = css([66, 118, 98]);
  ctx.lineWidth = 5;
  ctx.stroke();
};

/** The background of all tournament pages: light paper in a jade and gold frame. */
const tournament = (ctx: Ctx, width: number, height: number, bandHeight: number): void => {
  dialog(ctx, { x: 0, y: 0, width, height }, [20, bandHeight]);
  // Has to follow the dialog, whose plate would otherwise cover it.
  jadeEdge(ctx, width, height);
};

const waiting: Draw = (ctx, { width, height }) => {
  plate(ctx, { x: 0, y: 0, width, height }, sheet);
  const ground = inset({ x: 0, y: 0, width, height }, 9);
  ctx.save();
  tracePlate(ctx, ground, 22);
  ctx.clip();
  agedPaper(ctx, ground);
  const view = layer(width, 620, c => {
    c.drawImage(watermark(width, 620, [247, 241, 223]), 0, 0);
    // From here on, painting only keeps what is already there, in proportion to the new alpha. The
    // view therefore fades out at the top and bottom and is full from 155 to 434 px.
    c.globalCompositeOperation = 'destination-in';
    const fade = c.createLinearGradient(0, 0, 0, 620);
    for (const [at, alpha] of [
      [0, 0],
      [0.25, 1],
      [0.7, 1],
      [1, 0],
    ])
      fade.addColorStop(at, `rgba(0,0,0,${alpha})`);
    c.fillStyle = fade;
    c.fillRect(0, 0, width, 620);
  });
  ctx.globalAlpha = 0.34;
  ctx.drawImage(view, 0, height - 760);
  // Ends the clip and also the alpha of 0.34.
  ctx.restore();
  // The hall above the clouds, as faint as a watermark.
  const gate = layer(width, height, c => {
    const rock = { x: width / 2, top: height * 0.55, half: 210, height: height * 0.36, flat: 1, foot: 0.3 };
    // The rock comes first, because the hall stands on it, slightly below its top edge.
    crag(c, { ...rock, veil: 0.1, air: [247, 241, 223], stone: mineral, seed: 'kunlun rock' });
    hall(c, {
      x: width / 2,
      y: height * 0.58,
      width: 250,
      storeys: 2,
      terrace: 24,
      columns: 6,
      turn: 0.3,
      shadow: 0,
    });
  });
  // Fading the finished layer once keeps the rock from showing through the hall, as it would if
  // each were painted faintly.
  ctx.globalAlpha = 0.2;
  ctx.drawImage(gate, 0, 0);
  // Without this reset the corners would be drawn at a fifth of their strength.
  ctx.globalAlpha = 1;
  fretCorners(ctx, inset(ground, 18), 28, gold, 2, 0.6);
};

const bracket: Draw = (ctx, { width, height }) => {
  tournament(ctx, width, height, 132);
  // The band runs from 20 to 152, so 86 is its middle.
  closeSeal(ctx, width - 70, 86, 37, false);
  plate(ctx, box([width / 2 - 170, height - 128, 340, 84]), {
    ...jadePlate,
    rimWidth: 4,
    corner: 14,
    shadow: 4,
  });
};

export const dialogs: Record<string, Draw> = {
  wandering_merchant_skin: merchant,
  training_ui_atlas_v1: trainingMarks,
  kunlun_panel_v2: (ctx, { width, height }) => tournament(ctx, width, height, 116),
  kunlun_schedule_waiting_v1: waiting,
  kunlun_bracket_skin_v3: bracket,
};
