/*
 * Paints interface pieces such as the bars, the speed signs, the drawer panel and a tall tab, and
 * exports them in a record keyed by picture name. Each painter works directly in canvas pixels
 * from the width and height it is given, with y growing downwards. Painters share no state, but
 * within one of them the order of calls decides what covers what.
 */
import type { Draw } from '../families';
import { rows } from '../ink/brush';
import { crag } from '../ink/crag';
import { css, darker, gold, goldDark, goldLight, type Rgb } from '../ink/palette';
import {
  cloudCurl,
  darkPlate,
  fretCorners,
  inset,
  type PlateStyle,
  paperPlate,
  plate,
  tracePlate,
} from '../ink/plate';
import { agedPaper, grain } from '../ink/texture';
import { lettering } from '../ink/words';
import { mineral } from '../scenes/vista';

/** Lines of bronze along an edge, from the outside in. */
function bronzeEdge(ctx: Parameters<Draw>[0], width: number, y: number, down: number): void {
  // Here `at` is the outer side of the next band, and `down` must be 1 or -1. Going up, the
  // rectangle has to start at `at - thick`, because fillRect extends downwards. The four bands add
  // up to 12 px, so from height - 2 upwards they end at height - 14.
  let at = y;
  for (const [thick, color] of [
    [2, darker(gold, 0.6)],
    [3, goldLight],
    [5, gold],
    [2, goldDark],
  ] as const) {
    ctx.fillStyle = css(color);
    ctx.fillRect(0, down > 0 ? at : at - thick, width, thick);
    at += thick * down;
  }
}

const topBar: Draw = (ctx, { width, height }) => {
  agedPaper(ctx, { x: 0, y: 0, width, height: height - 10 });
  // Mountains behind the numbers, faint enough to keep the text readable.
  const air: Rgb = [247, 241, 224];
  for (const [x, top, half, veil] of rows(
    '360,128,90,0.9 1000,70,120,0.86 600,150,90,0.9 800,112,96,0.88 470,170,70,0.87 900,150,80,0.86',
  )) {
    const rock = {
      x,
      top,
      half,
      height: (height - top) * 0.98,
      flat: 0.05,
      veil,
      foot: 0.12,
      grain: half * 0.6,
    };
    // The seed comes from x, so each mountain keeps its own shape between runs, and moving one
    // also reshapes it.
    crag(ctx, { ...rock, air, stone: mineral, seed: `bar ${x}` });
  }
  // Wipes whatever the mountains left below the paper, which ends at height - 10. The bronze then
  // covers height - 14 to height - 2, overlapping the paper by 4 px so that no gap shows.
  ctx.clearRect(0, height - 10, width, 10);
  ctx.fillStyle = css(gold, 0.5);
  ctx.fillRect(0, height - 30, width, 1.5);
  bronzeEdge(ctx, width, height - 2, -1);
  ctx.clearRect(0, height - 2, width, 2);
};

/** Uniform along its length, because it is stretched to the screen width. */
const bottomBar: Draw = (ctx, { width, height }) => {
  for (let y = 0; y < height; y++) {
    const depth = y / height;
    // Darkens from 62, 48, 39 in the top row towards 36, 28, 24 at the bottom.
    const shade: Rgb = [62 - depth * 26, 48 - depth * 20, 39 - depth * 15];
    ctx.fillStyle = css(shade);
    ctx.fillRect(0, y, width, 1);
  }
  ctx.fillStyle = css(gold, 0.4);
  ctx.fillRect(0, 22, width, 1.5);
  grain(ctx, 0.16);
  bronzeEdge(ctx, width, 0, 1);
};

const speedSign =
  (heads: number): Draw =>
  (ctx, { width, height }) => {
    ctx.fillStyle = css([250, 248, 240]);
    ctx.strokeStyle = css([120, 108, 92]);
    ctx.lineWidth = 3;
    ctx.lineJoin = 'round';
    const draw = (points: [number, number][]) => {
      ctx.beginPath();
      // The first lineTo after beginPath only sets the starting point, so no moveTo is needed.
      for (const [x, y] of points) ctx.lineTo(x, y);
      ctx.closePath();
      // Stroking before filling lets the fill cover the inner half of the 3 px outline.
      ctx.stroke();
      ctx.fill();
    };
    const middle = height / 2;
    if (!heads) {
      for (const x of [19, 41])
        draw([
          [x, 14],
          [x + 12, 14],
          [x + 12, height - 14],
          [x, height - 14],
        ]);
      return;
    }
    const reach = heads === 1 ? 38 : 25;
    for (let i = 0; i < heads; i++) {
      // Two heads start at width / 2 - 25 and touch at the middle; a single head runs from width /
      // 2 - 16 to width / 2 + 22.
      const x = width / 2 - (heads * reach) / 2 + i * reach + (heads === 1 ? 3 : 0);
      draw([
        [x, 12],
        [x + reach, middle],
        [x, height - 12],
      ]);
    }
  };

const drawer: Draw = (ctx, { width, height }) => {
  const style: PlateStyle = { ...paperPlate, rimWidth: 6, corner: 18, line: undefined, grain: 0 };
  plate(ctx, { x: 0, y: 0, width, height }, style);
  const ground = inset({ x: 0, y: 0, width, height }, 8);
  // The clip keeps the paper inside the rounded shape. Without the restore it would also cut the
  // later frame and title plate.
  ctx.save();
  tracePlate(ctx, ground, 18);
  ctx.clip();
  agedPaper(ctx, ground, [246, 239, 220]);
  ctx.restore();
  ctx.strokeStyle = css(gold);
  ctx.lineWidth = 2;
  const frame = inset(ground, 12);
  ctx.strokeRect(frame.x, frame.y, frame.width, frame.height);
  fretCorners(ctx, inset(frame, 7), 24, gold, 2, 0.8);
  // Like the rest of the drawer's content, the title is centred 12 px left of the middle.
  const middle = width / 2 - 12;
  plate(
    ctx,
    { x: middle - 115, y: height * 0.05 - 18, width: 230, height: 62 },
    { ...darkPlate, corner: 10, rimWidth: 3, lineGap: 3 },
  );
};

const peakTab: Draw = (ctx, { width, height }) => {
  // The plate runs 22 px past the right edge, so its right rim and corners are cut off and the tab
  // looks open on that side.
  plate(
    ctx,
    { x: 2, y: 2, width: width + 20, height: height - 4 },
    {
      ...darkPlate,
      fill: [70, 44, 34],
      rim: [184, 144, 88],
      rimWidth: 5,
      corner: 18,
      lineGap: 5,
      woody: 0.25,
    },
  );
  cloudCurl(ctx, width / 2, 42, 24, gold, 2.4);
  cloudCurl(ctx, width / 2, height - 36, 24, gold, 2.4);
  lettering(ctx, '诸峰', {
    x: width / 2 + 4,
    y: height / 2,
    size: 70,
    upright: 1.06,
    color: [240, 218, 168],
    dry: 0.2,
    rim: [34, 22, 16],
    rimWidth: 2.5,
  });
};

export const draw: Record<string, Draw> = {
  bottom_nav: bottomBar,
  'mud/pause': speedSign(0),
  speed_one: speedSign(1),
  speed_two: speedSign(2),
  time_plate: (ctx, { width, height }) =>
    plate(
      ctx,
      { x: 0, y: 0, width, height },
      { ...darkPlate, fill: [74, 58, 47], corner: -40, rimWidth: 4, lineGap: 4 },
    ),
  top_bar: topBar,
  zhufeng_drawer_bg: drawer,
  zhufeng_icon: peakTab,
};
