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
    const reach = (style.corner ?? 10) + (style.rimWidth ?? 3) + 5;
    ctx.fillStyle = css(color, 0.8);
    for (const x of [reach, width - reach]) {
      ctx.beginPath();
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
    wornEdge(ctx, 4, fill[0]);
  };

/** A dark wooden badge that hangs from a cord. */
const levelBadge: Draw = (ctx, { width, height }) => {
  const middle = width / 2;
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
  ctx.fillStyle = css(goldLight);
  ctx.beginPath();
  ctx.arc(middle, 9, 6, 0, 7);
  ctx.fill();
  ctx.fillStyle = css(darker(gold, 0.5));
  ctx.beginPath();
  ctx.arc(middle, 9, 2.4, 0, 7);
  ctx.fill();
};

/** Two equal rows: each half must be complete in itself, as one of them may be shown alone. */
const halves =
  (style: PlateStyle): Draw =>
  (ctx, { width, height }) => {
    for (const y of [0, height / 2]) plate(ctx, { x: 0, y, width, height: height / 2 }, style);
  };

const matchCard: Draw = (ctx, picture) => {
  const { width, height } = picture;
  plain({ ...paperPlate, corner: 6, rimWidth: 2, line: undefined })(ctx, picture);
  ctx.fillStyle = css(gold, 0.8);
  ctx.fillRect(6, height / 2 - 0.75, width - 12, 1.5);
};

const auctionTitle: Draw = (ctx, { width, height }) => {
  for (const x of [22, width - 22]) {
    brush(
      ctx,
      [
        [x, 22],
        [x, 62],
      ],
      { width: 3, color: gold, taper: [0, 0] },
    );
    for (let i = -4; i <= 4; i++) {
      brush(
        ctx,
        [
          [x, 66],
          [x + i * 1.3, 84],
          [x + i * 2.1, height - 3],
        ],
        { width: 2, color: i % 2 ? cinnabar : darker(cinnabar, 0.3), taper: [0, 0.1] },
      );
    }
    ctx.fillStyle = css(goldLight);
    ctx.beginPath();
    ctx.ellipse(x, 65, 6, 5, 0, 0, 7);
    ctx.fill();
  }
  plate(
    ctx,
    { x: 36, y: 4, width: width - 72, height: 92 },
    {
      ...darkPlate,
      fill: [58, 28, 26],
      rim: [186, 148, 92],
      rimWidth: 4,
      corner: 16,
      shadow: 6,
      line: [140, 104, 66],
      lineGap: 5,
    },
  );
};

const modalMask: Draw = (ctx, { width, height }) => {
  ctx.fillStyle = css([255, 255, 255]);
  ctx.fillRect(0, 0, width, height);
};

const tab = { corner: 16, rimWidth: 4, shadow: 5, lineGap: 5 };

export const draw: Record<string, Draw> = {
  alchemy_action_button: withEnds(
    { ...jadePlate, fill: [50, 82, 70], corner: 10, shadow: 4, lineGap: 3 },
    goldLight,
  ),
  force_name_plaque: plain({ ...darkPlate, corner: 8, rimWidth: 3, lineGap: 3 }),
  kunlun_bracket_tab_v3: plain({ ...jadePlate, fill: [34, 72, 62], corner: 9, lineGap: 3 }),
  kunlun_button_v2: withEnds({ ...jadePlate, corner: 10, shadow: 3, lineGap: 3 }, goldLight),
  kunlun_match_card_v3: matchCard,
  kunlun_match_win_v3: halves({
    ...paperPlate,
    fill: [224, 226, 190],
    rim: [184, 160, 98],
    corner: 5,
    rimWidth: 2,
    line: undefined,
    shade: 0.2,
  }),
  kunlun_modal_mask_v1: modalMask,
  kunlun_result_badge_v3: plain({
    ...paperPlate,
    fill: [232, 236, 216],
    rim: [128, 158, 128],
    corner: 7,
    rimWidth: 2,
    lineGap: 2.5,
    line: [178, 194, 160],
  }),
  kunlun_stage_header_v3: plain({ ...paperPlate, corner: 8, rimWidth: 2, lineGap: 3 }),
  level_badge: levelBadge,
  mubian: withEnds({ ...woodPlate, corner: 6, rimWidth: 4, lineGap: 3 }, gold),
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
  small_button: plain({ ...paperPlate, corner: 9, rimWidth: 2.5, lineGap: 3, shadow: 3 }),
  check_off: plain({ ...paperPlate, fill: [238, 229, 206], corner: 10, lineGap: 3, shadow: 3 }),
  check_on: plain({ ...jadePlate, fill: [52, 104, 86], corner: 10, lineGap: 3, shadow: 3 }),
  auction_invitation_title_plaque_v1: auctionTitle,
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
