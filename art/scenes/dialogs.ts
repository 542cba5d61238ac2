import type { SKRSContext2D } from '@napi-rs/canvas';
import { memberFilter, memberFilterRoot } from '../../src/ui/places/memberFilter';
import type { Draw } from '../families';
import { brush } from '../ink/brush';
import { crag } from '../ink/crag';
import { cinnabar, css, gold, goldDark, ink, inkSoft, paper, type Rgb } from '../ink/palette';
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
import { write } from '../ink/words';
import { hall } from '../solid/hall';
import { mineral, watermark } from './vista';

type Ctx = SKRSContext2D;
type Rect = readonly [x: number, y: number, width: number, height: number];
const box = ([x, y, width, height]: Rect): Box => ({ x, y, width, height });

/** The game slices these frames 16 to 20 px from their edges, so rims stay within that. */
const narrow: Partial<PlateStyle> = { corner: 9, rimWidth: 3, lineGap: 2.5 };
const chosen: PlateStyle = { ...jadePlate, ...narrow };
const plain: PlateStyle = { ...paperPlate, ...narrow, fill: [243, 234, 210] };
const dark: PlateStyle = { ...darkPlate, ...narrow, fill: [84, 62, 48] };
const sheet: PlateStyle = { ...paperPlate, rimWidth: 7, corner: 22, line: undefined, grain: 0, shade: 0 };

/** Paper in a bronze rim with the dark band of the title on top. */
export const dialog = (ctx: Ctx, whole: Box, band: readonly [top: number, height: number]): void => {
  plate(ctx, whole, sheet);
  const ground = inset(whole, 9);
  ctx.save();
  tracePlate(ctx, ground, 22);
  ctx.clip();
  agedPaper(ctx, ground);
  ctx.fillStyle = css([52, 40, 34]);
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

const roots = [
  '不限灵根',
  '金灵根',
  '木灵根',
  '水灵根',
  '火灵根',
  '土灵根',
  '天灵根',
  '地灵根',
  '真灵根',
  '伪灵根',
  '杂灵根',
  '异灵根',
];

/** Draws both pictures of the filter dialog: one with all its labels in one state, and one without labels. */
const filterDialog =
  (words: boolean): Draw =>
  ctx => {
    const { fonts } = memberFilter;
    const say = (
      text: string,
      [x, y, width, height]: Rect,
      size: number,
      color: Rgb,
      align: 'left' | 'center' = 'center',
    ) => {
      if (words)
        write(ctx, text, align === 'left' ? x : x + width / 2, y + height / 2, { size, color, align });
    };
    const button = (text: string, rect: Rect, size: number, isChosen = false) => {
      plate(ctx, box(rect), isChosen ? chosen : plain);
      say(text, rect, size, isChosen ? [255, 238, 199] : [65, 46, 28]);
    };
    dialog(ctx, { x: 124, y: 84, width: 776, height: 1236 }, [110, 136]);
    say('成员筛选', memberFilter.title, fonts.title, [242, 216, 160]);
    say('按条件筛选成员', memberFilter.subtitle, fonts.subtitle, inkSoft);
    for (const [word, y] of Object.entries(memberFilter.headings)) {
      const shift = y - memberFilter.headings.排序;
      const [dx, dy, dw, dh] = memberFilter.diamond;
      ctx.fillStyle = css(cinnabar);
      ctx.beginPath();
      for (const [px, py] of [
        [dx + dw / 2, dy],
        [dx + dw, dy + dh / 2],
        [dx + dw / 2, dy + dh],
        [dx, dy + dh / 2],
      ])
        ctx.lineTo(px, py + shift);
      ctx.fill();
      const [rx, ry, rw, rh] = memberFilter.rule;
      ctx.fillStyle = css(gold, 0.75);
      ctx.fillRect(rx, ry + 1.5 + shift, rw, rh - 3);
      const [wx, wy, ww, wh] = memberFilter.headingWord;
      say(word, [wx, wy + shift, ww, wh], fonts.heading, ink, 'left');
    }
    plate(ctx, box(memberFilter.sortField), { ...plain, fill: [251, 247, 234] });
    const [fx, fy, fw, fh] = memberFilter.sortField;
    brush(
      ctx,
      [
        [fx + fw - 46, fy + fh / 2 - 6],
        [fx + fw - 34, fy + fh / 2 + 7],
        [fx + fw - 22, fy + fh / 2 - 6],
      ],
      { width: 5, color: goldDark, taper: [0.1, 0.1] },
    );
    say('丹道', memberFilter.sortLabel, fonts.sort, [65, 46, 28], 'left');
    button('从高到低', memberFilter.descending, fonts.order, true);
    button('从低到高', memberFilter.ascending, fonts.order);
    ['不限身份', '真传弟子', '内门弟子', '外门弟子'].forEach((text, i) => {
      button(text, memberFilter.positions[i], fonts.position, i === 0);
    });
    roots.forEach((text, i) => {
      button(text, memberFilterRoot(i), fonts.root, i === 0);
    });
    plate(ctx, box(memberFilter.reset), { ...plain, rimWidth: 4 });
    say('重置', memberFilter.reset, fonts.action, [65, 46, 28]);
    plate(ctx, box(memberFilter.apply), { ...dark, rimWidth: 4, fill: [112, 40, 34] });
    say('应用筛选', memberFilter.apply, fonts.action, [255, 238, 199]);
  };

/** The mentorship panel: one lit and one plain tab, two rows and a scroll bar are cut out of it. */
const mentorship: Draw = (ctx, { width, height }) => {
  dialog(ctx, { x: 0, y: 0, width, height }, [16, 104]);
  closeSeal(ctx, width - 66, 68, 38);
  plate(ctx, box([49, 137, 254, 82]), chosen);
  plate(ctx, box([309, 140, 248, 79]), plain);
  // The portrait's oval frame. The game cuts a patch of plain paper from between it and the mentor's slot.
  ctx.strokeStyle = css(gold);
  for (const [line, grow] of [
    [7, 0],
    [2, -8],
  ]) {
    ctx.lineWidth = line;
    ctx.beginPath();
    ctx.ellipse(158, 358, 88 + grow, 108 + grow, 0, 0, 7);
    ctx.stroke();
  }
  plate(ctx, box([660, 252, 400, 212]), { ...plain, fill: [249, 244, 229] });
  plate(ctx, box([60, 491, 981, 105]), { ...plain, fill: [252, 238, 198], rim: [214, 172, 96] });
  plate(ctx, box([60, 599, 981, 102]), { ...plain, fill: [248, 242, 226], rimWidth: 2 });
  plate(ctx, box([1052, 512, 18, 68]), { ...jadePlate, rimWidth: 2, corner: -8, line: undefined, grain: 0 });
  plate(ctx, box([1052, 801, 18, 250]), {
    ...paperPlate,
    fill: [214, 198, 164],
    rim: [186, 160, 116],
    rimWidth: 1.5,
    corner: -8,
    line: undefined,
    grain: 0,
  });
  plate(ctx, box([110, height - 150, 420, 100]), { ...plain, rimWidth: 4, corner: 14, shadow: 5 });
  plate(ctx, box([width - 530, height - 150, 420, 100]), {
    ...jadePlate,
    rimWidth: 4,
    corner: 14,
    shadow: 5,
  });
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

/** Four quadrants, drawn at 0.4 of their size: paper, plain surface, highlighted surface and screen overlay. */
const dispatchAtlas: Draw = (ctx, { width }) => {
  const half = width / 2;
  const wide: Partial<PlateStyle> = { corner: 24, rimWidth: 8, lineGap: 7, grain: 0.15 };
  plate(ctx, box([0, 0, half, half]), { ...paperPlate, ...wide, fill: [246, 238, 218], shade: 0.1 });
  plate(ctx, box([half, 0, half, half]), { ...paperPlate, ...wide, fill: [251, 246, 232], rimWidth: 6 });
  plate(ctx, box([0, half, half, half]), { ...jadePlate, ...wide, fill: [44, 80, 68] });
  ctx.fillStyle = css([24, 20, 18]);
  ctx.fillRect(half, half, half, half);
};

const trainingMarks: Draw = ctx => {
  ctx.fillStyle = css([255, 255, 255]);
  ctx.fillRect(480, 480, 32, 32);
};

export const jadeEdge = (ctx: Ctx, width: number, height: number): void => {
  tracePlate(ctx, inset({ x: 0, y: 0, width, height }, 5), 22);
  ctx.strokeStyle = css([66, 118, 98]);
  ctx.lineWidth = 5;
  ctx.stroke();
};

/** The background of all tournament pages: light paper in a jade and gold frame. */
const tournament = (ctx: Ctx, width: number, height: number, bandHeight: number): void => {
  dialog(ctx, { x: 0, y: 0, width, height }, [20, bandHeight]);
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
  ctx.restore();
  // The hall above the clouds, as faint as a watermark.
  const gate = layer(width, height, c => {
    const rock = { x: width / 2, top: height * 0.55, half: 210, height: height * 0.36, flat: 1, foot: 0.3 };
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
  ctx.globalAlpha = 0.2;
  ctx.drawImage(gate, 0, 0);
  ctx.globalAlpha = 1;
  fretCorners(ctx, inset(ground, 18), 28, gold, 2, 0.6);
};

const bracket: Draw = (ctx, { width, height }) => {
  tournament(ctx, width, height, 132);
  closeSeal(ctx, width - 70, 86, 37, false);
  plate(ctx, box([width / 2 - 170, height - 128, 340, 84]), {
    ...jadePlate,
    rimWidth: 4,
    corner: 14,
    shadow: 4,
  });
};

export const dialogs: Record<string, Draw> = {
  member_filter_reference_alpha_v3: filterDialog(true),
  member_filter_skin_v2: filterDialog(false),
  mentorship_panel_skin_v2: mentorship,
  wandering_merchant_skin: merchant,
  training_dispatch_atlas_v2: dispatchAtlas,
  training_ui_atlas_v1: trainingMarks,
  kunlun_panel_v2: (ctx, { width, height }) => tournament(ctx, width, height, 116),
  kunlun_schedule_waiting_v1: waiting,
  kunlun_bracket_skin_v3: bracket,
};
