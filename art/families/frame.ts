/*
 * Paints the frames, cards and slots of several screens as flat plates, looked up by picture name
 * in `draw`. `block` and `thinFrame` are factories: they take the style once and return the
 * painter that later receives the canvas and the picture's size. Most of the shape comes from
 * `plate`, and what belongs inside the frame is painted over it afterwards.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { css, gold, goldLight, lighter, type Rgb } from '../ink/palette';
import {
  type Box,
  cloudCurl,
  darkPlate,
  fretCorners,
  inset,
  type PlateStyle,
  paperPlate,
  plate,
  tracePlate,
} from '../ink/plate';
import { glow } from '../ink/texture';

const whole = ({ width, height }: { width: number; height: number }): Box => ({ x: 0, y: 0, width, height });

const block = (
  style: Partial<PlateStyle> = {},
  more?: (ctx: SKRSContext2D, width: number, height: number) => void,
): Draw => {
  return (ctx, picture) => {
    // The order of the spreads matters: the values here override `paperPlate`, and the caller's
    // `style` overrides both.
    plate(ctx, whole(picture), {
      ...paperPlate,
      fill: [246, 239, 220],
      corner: 10,
      rimWidth: 3,
      lineGap: 4,
      grain: 0.2,
      ...style,
    });
    // Runs after the plate, which would otherwise cover these details.
    more?.(ctx, picture.width, picture.height);
  };
};

const recess = (ctx: SKRSContext2D, box: Box, corner = -8): void => {
  tracePlate(ctx, box, corner);
  ctx.fillStyle = css([228, 216, 186]);
  ctx.fill();
  ctx.strokeStyle = css(gold, 0.75);
  ctx.lineWidth = 1.5;
  ctx.stroke();
};

/** A portrait-format workshop card: title band, picture area, and a footer below the line at 68 %. */
const workshopCard = (chosen: boolean): Draw =>
  block(
    chosen
      ? { fill: [253, 242, 210], rim: [214, 166, 82], line: [226, 184, 108], rimWidth: 5, lineGap: 3 }
      : { rimWidth: 3 },
    (ctx, width, height) => {
      // The band starts 13 pixels down, so its own height is `band - 13`. A card 300 high has the
      // band from 13 to 42 and the footer line at 204.
      const band = height * 0.14;
      ctx.fillStyle = css(chosen ? [232, 200, 134] : [226, 211, 176], 0.8);
      ctx.fillRect(14, 13, width - 28, band - 13);
      ctx.fillStyle = css(gold, 0.8);
      ctx.fillRect(14, band, width - 28, 1.5);
      ctx.fillRect(26, height * 0.68, width - 52, 1.5);
      if (chosen) glow(ctx, width / 2, height * 0.42, 110, [255, 226, 150], 0.55);
    },
  );

/** Only the rim of a plate; the middle is transparent. */
const thinFrame = (thick: number, corner: number, color: Rgb, fret = 0): Draw => {
  return (ctx, picture) => {
    const box = whole(picture);
    // Fill and rim share one colour, because a strip of the fill remains visible inside the rim
    // after the middle is cut out.
    plate(ctx, box, { fill: color, rim: color, rimWidth: thick, corner, shade: 0, grain: 0.2 });
    ctx.save();
    // Whatever is filled in this mode erases the plate below it. The save and restore around it
    // bring back normal painting for the thin line that follows.
    ctx.globalCompositeOperation = 'destination-out';
    tracePlate(ctx, inset(box, thick + 1.5), corner);
    ctx.fill();
    ctx.restore();
    // Drawn after the erasing, since this line lies inside the hole. With a rim of 3, the hole
    // begins 4.5 pixels from the edge and the line runs at 8.
    tracePlate(ctx, inset(box, thick + 5), corner);
    ctx.strokeStyle = css(color, 0.8);
    ctx.lineWidth = 1.3;
    ctx.stroke();
    if (fret) fretCorners(ctx, inset(box, thick + 9), fret, color, 1.6, 0.9);
  };
};

const emptySlot: Draw = (ctx, { width }) => {
  // The slot is a square measured from the width; the picture's height isn't used. The explicit
  // undefined replaces any `line` that `darkPlate` brings along, which leaving the key out would
  // not do.
  plate(
    ctx,
    { x: 4, y: 4, width: width - 8, height: width - 8 },
    {
      ...darkPlate,
      fill: [72, 60, 50],
      rim: [142, 118, 84],
      rimWidth: 4,
      corner: 14,
      shade: 0.5,
      line: undefined,
    },
  );
  ctx.strokeStyle = css([156, 136, 106], 0.75);
  ctx.lineWidth = 5;
  ctx.lineCap = 'round';
  // One value serves as the middle in both directions because the slot is square. Each bar of the
  // plus is 44 long, and the round caps add 2.5 at either end.
  const [middle, arm] = [width / 2, 22];
  ctx.beginPath();
  ctx.moveTo(middle - arm, middle);
  ctx.lineTo(middle + arm, middle);
  ctx.moveTo(middle, middle - arm);
  ctx.lineTo(middle, middle + arm);
  ctx.stroke();
};

/**
 * Box and corner match those of `emptySlot`, so both kinds of slot have the same size and place.
 */
const filledSlot: Draw = (ctx, { width }) =>
  plate(
    ctx,
    { x: 4, y: 4, width: width - 8, height: width - 8 },
    {
      fill: [238, 237, 233],
      rim: [252, 252, 250],
      line: [206, 205, 200],
      rimWidth: 6,
      corner: 14,
      shade: 0.22,
      lineGap: 3,
      grain: 0.2,
    },
  );

/** Upright plaque for a title of four characters; clouds above and below them only. */
const uprightPlaque: Draw = (ctx, { width, height }) => {
  plate(
    ctx,
    { x: 1, y: 1, width: width - 2, height: height - 2 },
    { ...darkPlate, fill: [74, 40, 32], rim: [176, 136, 82], rimWidth: 3, corner: 10, lineGap: 3 },
  );
  cloudCurl(ctx, width / 2 - 3, 21, 15, goldLight, 1.7);
  cloudCurl(ctx, width / 2 - 3, height - 19, 15, goldLight, 1.7);
};

/**
 * The painters are built once, when the module loads, and must keep no state between pictures.
 */
export const draw: Record<string, Draw> = {
  alchemy_detail_frame: block({}, (ctx, width, height) =>
    recess(ctx, { x: 24, y: 24, width: width * 0.32 - 34, height: height - 48 }),
  ),
  alchemy_furnace_card: workshopCard(false),
  alchemy_furnace_card_selected: workshopCard(true),
  alchemy_material_frame: block({}, (ctx, width, height) => {
    // Shifting by half of the 1.5 pixel thickness centres the dividing line.
    ctx.fillStyle = css(gold, 0.8);
    ctx.fillRect(width / 2 - 0.75, 26, 1.5, height - 52);
  }),
  alchemy_success_frame: block({ rimWidth: 2 }),
  alchemy_summary_frame: block({ fill: [240, 230, 204], rimWidth: 3, lineGap: 3 }),
  loadout_empty_slot: emptySlot,
  loadout_equipped_slot: filledSlot,
  zhiwei_frame: uprightPlaque,
  scripture_item_frame: thinFrame(3, 10, [170, 140, 96]),
  warehouse_item_frame: thinFrame(3, 8, lighter([196, 180, 150], 0.2)),
};
