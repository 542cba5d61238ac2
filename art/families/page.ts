import type { SKRSContext2D } from '@napi-rs/canvas';
import { settingsReference } from '../../src/ui/places/settingsReference';
import type { Draw } from '../families';
import { brush, pts, trace } from '../ink/brush';
import { disc } from '../ink/emblems';
import { css, gold, goldDark, goldLight, jadeLight, lighter, paper, type Rgb } from '../ink/palette';
import {
  type Box,
  darkPlate,
  fretCorners,
  inset,
  jadePlate,
  type PlateStyle,
  paperPlate,
  plate,
  roundRim,
  roundSeal,
  tracePlate,
} from '../ink/plate';
import { agedPaper } from '../ink/texture';
import { chance, medallion, member, trade, type View, war, world } from '../scenes/medallions';
import { modeSelectionPage, modeSelectionPageWide } from '../scenes/modeSelection';

type Ctx = SKRSContext2D;

/** Rims stay within 18 px, the inset at which the settings panel slices its plates. */
const narrow: Partial<PlateStyle> = { corner: 9, rimWidth: 3, lineGap: 2 };

const toggle = (on: boolean) => (ctx: Ctx, box: Box) => {
  const style = on ? jadePlate : { ...darkPlate, fill: [150, 138, 118] as Rgb, rim: [188, 176, 152] as Rgb };
  plate(ctx, box, { ...style, corner: -40, rimWidth: 3, line: undefined, shade: 0.5 });
  const x = on ? box.x + box.width - box.height / 2 : box.x + box.height / 2;
  disc(ctx, [70, 56, 44], x, box.y + box.height / 2 + 1, box.height * 0.37);
  disc(ctx, on ? goldLight : [236, 228, 210], x, box.y + box.height / 2, box.height * 0.33);
  disc(ctx, [255, 250, 234], x - 4, box.y + box.height / 2 - 5, box.height * 0.1);
};

/** The round red seal that closes the settings. */
const closeSeal = (ctx: Ctx, x: number, y: number, radius: number): void => {
  roundSeal(ctx, x, y, radius);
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

const groupSign =
  (ground: Rgb, view: View) =>
  (ctx: Ctx, { x, y, width }: Box) =>
    medallion(
      ctx,
      { x: x + width / 2, y: y + width / 2, radius: width * 0.42, rim: width * 0.06, ground },
      view,
    );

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
  close: (ctx, { x, y, width }) => closeSeal(ctx, x + width / 2, y + width / 2, width * 0.47),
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
  sliderThumb: (ctx, { x, y, width }) => {
    disc(ctx, jadeLight, x + width / 2, y + width / 2, 18);
    roundRim(ctx, x + width / 2, y + width / 2, 24, 8);
  },
  groupWar: groupSign([232, 206, 186], war),
  groupWorld: groupSign([226, 234, 226], world),
  groupTrade: groupSign([234, 220, 186], trade),
  groupOpportunity: groupSign([214, 206, 226], chance),
  groupMember: groupSign([224, 230, 214], member),
  arrow: (ctx, { x, y, width }) => {
    const down = pts('0.16,0.32 0.5,0.42 0.84,0.32 0.5,0.78').map(
      ([px, py]) => [x + px * width, y + py * width] as const,
    );
    trace(ctx, down);
    ctx.fillStyle = css(goldDark);
    ctx.fill();
  },
  wideButton: (ctx, box) => plate(ctx, box, { ...jadePlate, ...narrow, fill: lighter([46, 84, 70], 0.04) }),
};

const settings: Draw = ctx => {
  for (const [name, [x, y, width, height]] of Object.entries(settingsReference)) {
    settingsParts[name as keyof typeof settingsReference](ctx, { x, y, width, height });
  }
};

export const draw: Record<string, Draw> = {
  mode_selection_editable_v2: modeSelectionPage,
  mode_selection_wide: modeSelectionPageWide,
  settings_reference_v1: settings,
};
