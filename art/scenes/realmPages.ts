/*
 * Paints the empty backgrounds of the realm pages: plates, tabs, seats and dividers, without any
 * text. Nearly all rectangles come from the layout modules under `src/ui/places`, so the art
 * follows the layout when it moves. Six painters call `ground` first and then lay their plates
 * over it, while `results` builds its own frame. The exported table maps picture names to
 * painters.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { kunlunResults } from '../../src/ui/places/kunlunResults';
import { secretRealmPages } from '../../src/ui/places/secretRealmPages';
import type { Draw } from '../families';
import { css, gold, goldDark, type Rgb } from '../ink/palette';
import {
  type Box,
  cloudCurl,
  darkPlate,
  inset,
  jadePlate,
  type PlateStyle,
  paperPlate,
  plate,
  tracePlate,
} from '../ink/plate';
import { layer } from '../ink/texture';
import { closeSeal, dialog, jadeEdge } from './dialogs';
import { watermark } from './vista';

type Ctx = SKRSContext2D;
type Rect = readonly [x: number, y: number, width: number, height: number];
const box = ([x, y, width, height]: Rect): Box => ({ x, y, width, height });

/**
 * Base for the light plates on the pages. Later styles spread it and then override single fields,
 * so a change here also reaches `strip`, the unselected tabs and the log lines.
 */
const row: PlateStyle = {
  ...paperPlate,
  fill: [250, 245, 231],
  corner: 10,
  rimWidth: 2.5,
  lineGap: 3,
  grain: 0.15,
  shade: 0.06,
};
const strip: PlateStyle = { ...row, fill: [234, 226, 198] };
const light: PlateStyle = { ...paperPlate, corner: 14, rimWidth: 4, lineGap: 4, shadow: 5 };
const dark: PlateStyle = { ...jadePlate, fill: [34, 70, 62], corner: 14, rimWidth: 4, lineGap: 4, shadow: 5 };

const boxes = (ctx: Ctx, rects: readonly Rect[], style: PlateStyle): void => {
  for (const rect of rects) plate(ctx, box(rect), style);
};

/**
 * The first pass fills the ellipse before drawing its wide dark line; filling in a later pass
 * would cover the lines already there. The innermost ring shrinks by 10 on each side, so a
 * rectangle needs more than 20 pixels in both directions.
 */
const roundPlace = (ctx: Ctx, [x, y, width, height]: Rect): void => {
  for (const [line, color, shrink] of [
    [6, goldDark, 3],
    [3.4, gold, 3],
    [1.3, gold, 10],
  ] as const) {
    ctx.strokeStyle = css(color);
    ctx.lineWidth = line;
    ctx.beginPath();
    // An end angle of 7 exceeds a full turn of about 6.28, so the ellipse closes.
    ctx.ellipse(x + width / 2, y + height / 2, width / 2 - shrink, height / 2 - shrink, 0, 0, 7);
    if (line === 6) {
      ctx.fillStyle = css([230, 218, 188]);
      ctx.fill();
    }
    ctx.stroke();
  }
};

/** A narrow hanging strip for vertical text. */
const motto = (ctx: Ctx, rect: Rect): void => {
  plate(ctx, box(rect), { ...paperPlate, fill: [238, 226, 194], corner: 7, rimWidth: 2, lineGap: 2.5 });
};

/** The background shared by all six pages: paper with faint mountains, title band, close button and footer buttons. */
const ground = (
  ctx: Ctx,
  width: number,
  height: number,
  page: { band?: Rect; close: Rect; footerLeft: Rect; footerRight: Rect },
): void => {
  dialog(ctx, { x: 0, y: 0, width, height }, [14, 82]);
  // The mountains get a layer of their own because `destination-in` erases whatever the gradient
  // does not cover, which on the page itself would wipe out the dialog. The gradient fades the top
  // and bottom 156 of the 520 pixels.
  const view = layer(width, 520, c => {
    c.drawImage(watermark(width, 520, [247, 241, 223]), 0, 0);
    c.globalCompositeOperation = 'destination-in';
    const fade = c.createLinearGradient(0, 0, 0, 520);
    for (const [at, alpha] of [
      [0, 0],
      [0.3, 1],
      [0.7, 1],
      [1, 0],
    ])
      fade.addColorStop(at, `rgba(0,0,0,${alpha})`);
    c.fillStyle = fade;
    c.fillRect(0, 0, width, 520);
  });
  // Clip and transparency apply to the mountains alone; without the restore, the seal and the
  // footer plates would be clipped and faint too.
  ctx.save();
  tracePlate(ctx, inset({ x: 0, y: 0, width, height }, 26), 18);
  ctx.clip();
  ctx.globalAlpha = 0.3;
  ctx.drawImage(view, 0, height - 560);
  ctx.restore();
  // The close button counts as a square: its width serves for both directions and any fourth value
  // is ignored.
  const [x, y, side] = page.close;
  closeSeal(ctx, x + side / 2, y + side / 2, side / 2 - 2);
  plate(ctx, box(page.footerLeft), light);
  plate(ctx, box(page.footerRight), dark);
};

/**
 * `chosen` is the index of the highlighted tab. An index outside the list, such as the -1 from
 * `list`, highlights none.
 */
const tabRow = (ctx: Ctx, tabs: readonly Rect[], chosen: number): void => {
  tabs.forEach((tab, i) => {
    // Neighbouring tabs overlap by a few pixels, so unselected ones keep clear of the selected one.
    const [x, y, width, height] = tab;
    const style: PlateStyle =
      i === chosen
        ? { ...strip, fill: [252, 240, 204], rim: [206, 164, 92], rimWidth: 4 }
        : { ...row, fill: [232, 222, 194] };
    // Leaves 2 pixels free on the left and 7 on the right, where the next tab overlaps.
    plate(ctx, { x: x + 2, y: y + 2, width: width - 9, height: height - 4 }, style);
  });
};

const mottoAndFortune = (ctx: Ctx, page: { motto: Rect; fortune?: Rect }): void => {
  motto(ctx, page.motto);
  if (page.fortune)
    plate(ctx, box(page.fortune), { ...dark, corner: 7, rimWidth: 2, lineGap: 2.5, shadow: 0 });
};

const details: Draw = (ctx, { width, height }) => {
  const page = secretRealmPages.details;
  ground(ctx, width, height, page);
  tabRow(ctx, page.tabs, 0);
  mottoAndFortune(ctx, page);
  // One plate backs both the status and the countdown. Its height adds the two and 6 pixels
  // between them, so the countdown has to sit directly below the status.
  plate(
    ctx,
    box([page.status[0], page.status[1], page.status[2], page.status[3] + page.countdown[3] + 6]),
    strip,
  );
  boxes(ctx, page.rows, row);
  // The divider stops 16 pixels short of the row's top and bottom edges.
  for (const [x, y, , high] of page.rows) {
    ctx.fillStyle = css(gold, 0.6);
    ctx.fillRect(x + 236, y + 16, 1.6, high - 32);
  }
  boxes(ctx, page.ruleBoxes, row);
  for (const [x, y, wide] of page.ruleBoxes) {
    cloudCurl(ctx, x + 44, y + 40, 17, gold, 1.8);
    ctx.fillStyle = css(gold, 0.6);
    ctx.fillRect(x + 24, y + 66, wide - 48, 1.6);
  }
  plate(ctx, box(page.strip), strip);
};

const list: Draw = (ctx, { width, height }) => {
  const page = secretRealmPages.list;
  ground(ctx, width, height, page);
  tabRow(ctx, page.tabs, -1);
  mottoAndFortune(ctx, page);
  boxes(ctx, page.rows, row);
  plate(ctx, box(page.strip), strip);
};

const dispatch: Draw = (ctx, { width, height }) => {
  const page = secretRealmPages.dispatch;
  ground(ctx, width, height, page);
  motto(ctx, page.motto);
  plate(ctx, box(page.summary), strip);
  for (const seat of page.seats) roundPlace(ctx, seat);
  boxes(ctx, page.rows, row);
  plate(ctx, box(page.strip), strip);
};

const entry: Draw = (ctx, { width, height }) => {
  const page = secretRealmPages.entry;
  ground(ctx, width, height, page);
  // These rows are flat fills rather than plates, each with a thin gold line along the inside of
  // its lower edge.
  const ranks: [Rect, Rgb][] = [
    [page.rowFirst, [246, 226, 170]],
    [page.rowEven, [250, 245, 230]],
    [page.rowOdd, [240, 231, 206]],
    [page.rowOwn, [206, 226, 202]],
  ];
  for (const [[x, y, wide, high], color] of ranks) {
    ctx.fillStyle = css(color);
    ctx.fillRect(x, y, wide, high);
    ctx.fillStyle = css(gold, 0.45);
    ctx.fillRect(x, y + high - 1.4, wide, 1.4);
  }
  // The order matters: the thumb has to come last to lie on the track and the rail.
  const bars: [Rect, Rgb][] = [
    [page.scrollTrack, [222, 208, 174]],
    [page.scrollRail, [206, 188, 150]],
    [page.scrollThumb, [92, 138, 114]],
  ];
  for (const [rect, color] of bars) {
    ctx.fillStyle = css(color);
    ctx.fillRect(...rect);
  }
  boxes(ctx, page.rows, row);
};

const journeyTabs = (ctx: Ctx, page: { tabNow: Rect; tabHistory: Rect }): void => {
  plate(ctx, box(page.tabNow), { ...dark, corner: 10, shadow: 0 });
  plate(ctx, box(page.tabHistory), { ...row, fill: [238, 228, 202] });
};

const training: Draw = (ctx, { width, height }) => {
  const page = secretRealmPages.training;
  ground(ctx, width, height, page);
  journeyTabs(ctx, page);
  motto(ctx, page.coupletLeft);
  motto(ctx, page.coupletRight);
  // This rectangle is written here and not read from the layout, so it does not move with the
  // page's other parts.
  plate(ctx, box([270, 226, 400, 102]), { ...dark, shadow: 0 });
  plate(ctx, box(page.trough), {
    ...darkPlate,
    fill: [206, 190, 156],
    rim: [150, 124, 84],
    rimWidth: 2,
    corner: -14,
    line: undefined,
    shade: 0.35,
    grain: 0,
  });
  // The explicit `undefined` for `line` in the plates around here replaces the value inherited
  // from the spread style; leaving the field out would keep it.
  boxes(ctx, page.rewards, row);
  boxes(ctx, page.log, { ...row, rimWidth: 1.5, line: undefined });
  boxes(ctx, page.cards, row);
};

const result: Draw = (ctx, { width, height }) => {
  const page = secretRealmPages.result;
  ground(ctx, width, height, page);
  journeyTabs(ctx, page);
};

const results: Draw = (ctx, { width, height }) => {
  const page = kunlunResults;
  dialog(ctx, { x: 0, y: 0, width, height }, [16, 116]);
  jadeEdge(ctx, width, height);
  const [x, y, side] = page.close;
  closeSeal(ctx, x + side / 2, y + side / 2, side / 2 - 2, false);
  // The third step, index 2, gets the dark plate that marks it among the light ones.
  page.steps.forEach((step, i) => {
    plate(ctx, box(step), i === 2 ? { ...dark, corner: 10, shadow: 0 } : { ...row, fill: [240, 231, 206] });
  });
  plate(ctx, box([66, 296, 688, 254]), row);
  roundPlace(ctx, page.crest);
  boxes(ctx, page.facts, strip);
  boxes(ctx, page.seats, row);
  for (const place of page.portraits) roundPlace(ctx, place);
  plate(ctx, box(page.rewards), row);
  plate(ctx, box(page.strip), strip);
  plate(ctx, box(page.buttonBracket), light);
  plate(ctx, box(page.buttonReturn), dark);
};

/**
 * The constant names become part of the keys: `details` turns into `secret_realm_details_v3`.
 * Renaming a painter therefore renames its picture.
 */
export const realmPages: Record<string, Draw> = Object.fromEntries(
  Object.entries({ details, list, dispatch, entry, training, result }).map(([name, paint]) => [
    `secret_realm_${name}_v3`,
    paint,
  ]),
);
// Added by hand because its name does not fit the pattern above.
realmPages.kunlun_results_skin_v3 = results;
