/*
 * Turns picture names into painters for plates, seals and a hanging badge. Most entries of `draw`
 * spread a base plate style, change a few values and hand the result to `plain`, or to `withEnds`,
 * which calls `plain` first and then lays two bars on top. The seals take one colour and derive
 * rim and inner line from it. Nothing is painted until the caller runs the returned function with
 * a context and a picture size.
 */
import type { Draw } from '../families';
import { brush } from '../ink/brush';
import { cinnabar, css, darker, gold, goldLight, lighter, type Rgb } from '../ink/palette';
import { darkPlate, jadePlate, type PlateStyle, paperPlate, plate, woodPlate } from '../ink/plate';
import { wornEdge } from '../ink/texture';

/** The whole picture is one plate. */
const plain =
  (style: PlateStyle): Draw =>
  (ctx, { width, height }) =>
    plate(ctx, { x: 0, y: 0, width, height }, style);

/** Short gold bars at both ends, inside the part that is never stretched. */
const withEnds =
  (style: PlateStyle, color: Rgb): Draw =>
  (ctx, picture) => {
    const { width, height } = picture;
    plain(style)(ctx, picture);
    // With corner 6 and rim 4, as in mubian, the bars sit 15 units from the left and right edges.
    // The fallbacks 10 and 3 apply when the style leaves these values out.
    const reach = (style.corner ?? 10) + (style.rimWidth ?? 3) + 5;
    ctx.fillStyle = css(color, 0.8);
    for (const x of [reach, width - reach]) {
      ctx.beginPath();
      // The shadow strip is taken off the height so the bar is centred on the face. A height of 60
      // gives a half length of 6.6, and the cap of 9 takes over from about 82. The end angle 7
      // exceeds 2π, which closes the ellipse.
      ctx.ellipse(x, (height - (style.shadow ?? 0)) / 2, 2.4, Math.min(9, height * 0.11), 0, 0, 7);
      ctx.fill();
    }
  };

/** A force's upright seal: a rough stone print with a light inner line. The game writes its two characters. */
const seal =
  (fill: Rgb): Draw =>
  (ctx, { width, height }) => {
    plate(
      ctx,
      { x: 2, y: 2, width: width - 4, height: height - 4 },
      {
        fill,
        rim: darker(fill, 0.4),
        rimWidth: 3,
        corner: -8,
        shade: 0.35,
        grain: 0.7,
        line: lighter(fill, 0.55),
        lineGap: 4,
      },
    );
    // Red channels differ among the five seals, so this argument does too.
    wornEdge(ctx, 4, fill[0]);
  };

/** A dark wooden badge that hangs from a cord. */
const levelBadge: Draw = (ctx, { width, height }) => {
  const middle = width / 2;
  // The strands end at y 42 and the plate starts at y 34, so painting the cord first hides its
  // ends.
  for (const side of [-1, 1]) {
    brush(
      ctx,
      [
        [middle, 3],
        [middle + side * 16, 20],
        [middle + side * 20, 42],
      ],
      { width: 4, color: cinnabar, taper: [0, 0] },
    );
  }
  plate(
    ctx,
    { x: 5, y: 34, width: width - 10, height: height - 38 },
    { ...woodPlate, fill: [70, 46, 32], rim: [150, 114, 70], corner: 10, shadow: 5, lineGap: 3 },
  );
  // The bead spans y 3 to 15 and covers the point where both strands meet.
  ctx.fillStyle = css(goldLight);
  ctx.beginPath();
  ctx.arc(middle, 9, 6, 0, 7);
  ctx.fill();
  ctx.fillStyle = css(darker(gold, 0.5));
  ctx.beginPath();
  ctx.arc(middle, 9, 2.4, 0, 7);
  ctx.fill();
};

/**
 * Spread after the base style, so these values win over it; literals written later win again, as
 * corner 10 does in tab_disabled.
 */
const tab = { corner: 16, rimWidth: 4, shadow: 5, lineGap: 5 };

export const draw: Record<string, Draw> = {
  force_name_plaque: plain({ ...darkPlate, corner: 8, rimWidth: 3, lineGap: 3 }),
  level_badge: levelBadge,
  mubian: withEnds({ ...woodPlate, corner: 6, rimWidth: 4, lineGap: 3 }, gold),
  tab_chosen: plain({ ...jadePlate, ...tab, fill: [58, 104, 80], line: [126, 168, 134] }),
  tab_danger: plain({ ...darkPlate, ...tab, fill: [138, 52, 40], line: [190, 112, 84] }),
  tab_disabled: plain({
    ...tab,
    corner: 10,
    rimWidth: 3,
    fill: [214, 208, 194],
    rim: [184, 176, 160],
    shade: 0,
    grain: 0.2,
  }),
  tab_off: plain({ ...darkPlate, ...tab, fill: [84, 62, 48], line: [148, 116, 78] }),
  tab_on: plain({ ...paperPlate, ...tab, fill: [240, 230, 204] }),
  toast_plaque: withEnds({ ...darkPlate, corner: 12, rimWidth: 2, lineGap: 3 }, gold),
  biaoju: seal([146, 66, 46]),
  huangchao: seal([182, 136, 42]),
  shanghui: seal([134, 98, 58]),
  shijia: seal([62, 76, 116]),
  zongmen: seal([52, 108, 88]),
  main_button_secondary: withEnds(
    { ...paperPlate, fill: [249, 244, 229], corner: 13, rimWidth: 3, lineGap: 4, shadow: 5 },
    cinnabar,
  ),
  world_cell_action_conquer_v1: withEnds(
    {
      ...darkPlate,
      fill: [132, 42, 34],
      rim: [196, 150, 96],
      line: [190, 104, 76],
      corner: 9,
      shadow: 4,
      lineGap: 3,
      shade: 0.35,
    },
    goldLight,
  ),
  world_cell_action_negotiate_v1: withEnds({ ...jadePlate, corner: 9, shadow: 4, lineGap: 3 }, goldLight),
};
