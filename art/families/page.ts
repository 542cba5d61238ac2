import type { SKRSContext2D } from '@napi-rs/canvas';
import { settingsReference } from '../../src/ui/places/settingsReference';
import type { Draw } from '../families';
import { brush, pts } from '../ink/brush';
import { at, disc, mountains, person, shape, sword } from '../ink/emblems';
import { css, darker, gold, goldLight, jadeLight, lighter, paper, type Rgb } from '../ink/palette';
import {
  type Box,
  darkPlate,
  fretCorners,
  inset,
  jadePlate,
  type PlateStyle,
  paperPlate,
  plate,
  tracePlate,
} from '../ink/plate';
import { agedPaper, glow, part } from '../ink/texture';
import { dialogs } from '../scenes/dialogs';
import { modeSelectionPage } from '../scenes/modeSelection';
import { realmPages } from '../scenes/realmPages';

type Ctx = SKRSContext2D;

/** Rims stay inside 18 px: the settings panel slices its plates there. */
const narrow: Partial<PlateStyle> = { corner: 9, rimWidth: 3, lineGap: 2 };

const toggle = (on: boolean) => (ctx: Ctx, box: Box) => {
  const style = on ? jadePlate : { ...darkPlate, fill: [150, 138, 118] as Rgb, rim: [188, 176, 152] as Rgb };
  plate(ctx, box, { ...style, corner: -40, rimWidth: 3, line: undefined, shade: 0.5 });
  const x = on ? box.x + box.width - box.height / 2 : box.x + box.height / 2;
  disc(ctx, [70, 56, 44], x, box.y + box.height / 2 + 1, box.height * 0.37);
  disc(ctx, on ? goldLight : [236, 228, 210], x, box.y + box.height / 2, box.height * 0.33);
  disc(ctx, [255, 250, 234], x - 4, box.y + box.height / 2 - 5, box.height * 0.1);
};

const groupSign =
  (color: Rgb, paint: (ctx: Ctx) => void) =>
  (ctx: Ctx, { x, y, width }: Box) => {
    const middle = [x + width / 2, y + width / 2] as const;
    disc(ctx, darker(color, 0.5), ...middle, width * 0.47);
    disc(ctx, goldLight, ...middle, width * 0.45);
    disc(ctx, color, ...middle, width * 0.41);
    at(ctx, ...middle, width * 0.66, paint);
  };

const coins = (ctx: Ctx) => {
  for (const [x, y] of pts('-18,14 20,16 0,-18')) {
    part(
      ctx,
      c => {
        disc(c, [226, 178, 80], x, y, 25);
        c.strokeStyle = css([150, 104, 44]);
        c.lineWidth = 3;
        c.strokeRect(x - 6, y - 6, 12, 12);
      },
      { depth: 6, outline: 2.4, rough: 0.08 },
    );
  }
};

const luck = (ctx: Ctx) => {
  glow(ctx, 0, -6, 50, [255, 240, 180], 0.8);
  const points = Array.from({ length: 10 }, (_, i) => {
    const a = -Math.PI / 2 + (i / 10) * Math.PI * 2;
    return [Math.cos(a) * (i % 2 ? 17 : 42), Math.sin(a) * (i % 2 ? 17 : 42)] as const;
  });
  part(ctx, c => shape(c, [255, 216, 108], points, true), { depth: 9, outline: 2.6, rough: 0.06 });
};

const crossedSwords = (ctx: Ctx) => {
  at(ctx, 0, 0, 100, sword, 0.72);
  at(ctx, 0, 0, 100, sword, -0.72);
};

const settingsParts: Record<keyof typeof settingsReference, (ctx: Ctx, box: Box) => void> = {
  paper: (ctx, box) => {
    plate(ctx, box, { ...paperPlate, rimWidth: 7, corner: 22, line: undefined, grain: 0 });
    const ground = inset(box, 9);
    ctx.save();
    tracePlate(ctx, ground, 22);
    ctx.clip();
    agedPaper(ctx, ground);
    ctx.restore();
    tracePlate(ctx, inset(ground, 11), 22);
    ctx.strokeStyle = css(gold, 0.7);
    ctx.lineWidth = 2;
    ctx.stroke();
    fretCorners(ctx, inset(ground, 34), 30, gold, 2.2, 0.6);
  },
  title: (ctx, box) => plate(ctx, box, { ...darkPlate, ...narrow, corner: 12, rimWidth: 4 }),
  close: (ctx, box) => {
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
    part(
      ctx,
      c => {
        disc(c, gold, x, y, 45);
        disc(c, [138, 38, 32], x, y, 39);
      },
      { depth: 5, outline: 2, rough: 0.06 },
    );
    for (const side of [-1, 1])
      brush(
        ctx,
        [
          [x - 16 * side, y - 16],
          [x, y],
          [x + 16 * side, y + 16],
        ],
        { width: 9, color: paper, taper: [0.1, 0.25] },
      );
  },
  tabOn: (ctx, box) => plate(ctx, box, { ...jadePlate, ...narrow }),
  tabOff: (ctx, box) => plate(ctx, box, { ...paperPlate, ...narrow, fill: [236, 226, 200] }),
  card: (ctx, box) =>
    plate(ctx, box, { ...paperPlate, ...narrow, fill: [251, 247, 234], grain: 0.15, shade: 0.05 }),
  footerButton: (ctx, box) => plate(ctx, box, { ...darkPlate, ...narrow, fill: [84, 62, 48] }),
  toggleOn: toggle(true),
  toggleOff: toggle(false),
  optionOn: (ctx, box) => plate(ctx, box, { ...jadePlate, ...narrow, corner: 7, rimWidth: 2.5 }),
  optionOff: (ctx, box) =>
    plate(ctx, box, { ...paperPlate, ...narrow, corner: 7, rimWidth: 2, fill: [240, 232, 210] }),
  sliderTrack: (ctx, box) =>
    plate(ctx, box, {
      ...darkPlate,
      fill: [186, 170, 140],
      rim: [142, 120, 88],
      rimWidth: 2,
      corner: -12,
      line: undefined,
      shade: 0.4,
      grain: 0,
    }),
  sliderFill: (ctx, box) =>
    plate(ctx, box, {
      ...jadePlate,
      fill: [88, 142, 114],
      rim: [58, 96, 80],
      rimWidth: 2,
      corner: -12,
      line: undefined,
      grain: 0,
    }),
  sliderThumb: (ctx, { x, y, width }) =>
    part(
      ctx,
      c => {
        disc(c, gold, x + width / 2, y + width / 2, 23);
        disc(c, jadeLight, x + width / 2, y + width / 2, 15);
      },
      { depth: 7, outline: 1.8, rough: 0.05 },
    ),
  groupWar: groupSign([156, 62, 48], crossedSwords),
  groupWorld: groupSign([214, 222, 206], mountains),
  groupTrade: groupSign([116, 84, 54], coins),
  groupOpportunity: groupSign([108, 82, 138], luck),
  groupMember: groupSign([206, 214, 190], c => person(c)),
  arrow: (ctx, { x, y, width }) =>
    at(ctx, x + width / 2, y + width / 2, width, c =>
      part(c, o => shape(o, [150, 112, 66], pts('-34,-18 34,-18 0,26'), true), { outline: 2, depth: 4 }),
    ),
  wideButton: (ctx, box) => plate(ctx, box, { ...jadePlate, ...narrow, fill: lighter([46, 84, 70], 0.04) }),
};

const settings: Draw = ctx => {
  for (const [name, [x, y, width, height]] of Object.entries(settingsReference)) {
    settingsParts[name as keyof typeof settingsReference](ctx, { x, y, width, height });
  }
};

export const draw: Record<string, Draw> = {
  ...dialogs,
  ...realmPages,
  mode_selection_editable_v2: modeSelectionPage,
  settings_reference_v1: settings,
};
