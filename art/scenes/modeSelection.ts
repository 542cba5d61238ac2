import type { SKRSContext2D } from '@napi-rs/canvas';
import { modeSelection } from '../../src/ui/places/modeSelection';
import type { Draw } from '../families';
import { brush, pts, rows } from '../ink/brush';
import { disc } from '../ink/emblems';
import { hall } from '../ink/hall';
import { birds, mist, pine, smoke } from '../ink/land';
import { cinnabar, css, darker, gold, goldLight, type Rgb, wood } from '../ink/palette';
import {
  type Box,
  cloudCurl,
  darkPlate,
  fretCorners,
  inset,
  jadePlate,
  paperPlate,
  plate,
  tracePlate,
} from '../ink/plate';
import { agedPaper, glow, grain, layer } from '../ink/texture';
import { lettering } from '../ink/words';
import { range } from './landscape';

type Ctx = SKRSContext2D;
const { buttons, texts } = modeSelection;
const box = ([x, y, width, height]: readonly [number, number, number, number]): Box => ({
  x,
  y,
  width,
  height,
});

/** Pictures begin right of the words. */
const PICTURE_LEFT = 500;
const CARD = { x: 58, width: 825 };

/** Paints on the right of a card; towards the words it dissolves into the paper. */
const cardPicture = (
  ctx: Ctx,
  top: number,
  height: number,
  paint: (ctx: Ctx, width: number, height: number) => void,
): void => {
  const width = CARD.x + CARD.width - PICTURE_LEFT - 10;
  const picture = layer(width, height, c => {
    paint(c, width, height);
    grain(c, 0.35);
    c.globalCompositeOperation = 'destination-in';
    const fade = c.createLinearGradient(0, 0, width * 0.42, 0);
    fade.addColorStop(0, 'rgba(0,0,0,0)');
    fade.addColorStop(0.4, 'rgba(0,0,0,0.35)');
    fade.addColorStop(1, 'rgba(0,0,0,1)');
    c.fillStyle = fade;
    c.fillRect(0, 0, width, height);
  });
  ctx.drawImage(picture, PICTURE_LEFT, top);
};

interface ModeCard {
  title: string;
  top: number;
  tagline: readonly [number, number, number, number];
  button: readonly [number, number, number, number];
  paper: Rgb;
  color: Rgb;
  plate: typeof jadePlate;
  paint: (ctx: Ctx, width: number, height: number) => void;
}

const modeCard = (
  ctx: Ctx,
  { title, top, tagline, button, paper, color, plate: style, paint }: ModeCard,
): void => {
  const card = { x: CARD.x, y: top, width: CARD.width, height: button[1] + button[3] + 34 - top };
  plate(ctx, card, {
    ...paperPlate,
    fill: paper,
    rimWidth: 6,
    corner: 20,
    lineGap: 6,
    line: color,
    shadow: 8,
  });
  ctx.save();
  tracePlate(ctx, inset({ ...card, height: card.height - 8 }, 14), 20);
  ctx.clip();
  cardPicture(ctx, top + 14, card.height - 36, paint);
  ctx.restore();
  fretCorners(ctx, inset({ ...card, height: card.height - 8 }, 22), 24, color, 2, 0.6);
  const middle = button[0] + button[2] / 2;
  lettering(ctx, title, { x: middle, y: tagline[1] - 58, size: 76, color: darker(color, 0.45), dry: 0.12 });
  brush(
    ctx,
    [
      [middle - 130, tagline[1] - 10],
      [middle, tagline[1] - 8],
      [middle + 130, tagline[1] - 11],
    ],
    { width: 3, color: gold, taper: [0.4, 0.4] },
  );
  plate(ctx, box(button), { ...style, rimWidth: 4, corner: 14, lineGap: 4, shadow: 5 });
  lettering(ctx, '踏入此途', {
    x: middle,
    y: button[1] + button[3] / 2 - 3,
    size: 46,
    letterSpacing: 6,
    color: [252, 234, 190],
    dry: 0,
    rim: darker(style.fill, 0.6),
    rimWidth: 2,
  });
};

/** A valley where nothing is urgent: smoke over a roof, pines, cranes. */
const quiet = (ctx: Ctx, width: number, height: number): void => {
  const ground: Rgb = [240, 240, 222];
  ctx.fillStyle = css(ground);
  ctx.fillRect(0, 0, width, height);
  glow(ctx, width * 0.62, 96, 150, [255, 240, 200], 0.9);
  range(ctx, {
    seed: 'quiet valley',
    horizon: 168,
    high: 330,
    from: 700,
    veil: 0.2,
    misty: 120,
    aside: 0.4,
    ground,
    green: [84, 128, 96],
  });
  mist(ctx, height * 0.52, 130, 0.85, ground, 'quiet');
  range(ctx, {
    seed: 'quiet hills',
    horizon: height - 96,
    eye: 260,
    high: 90,
    from: 300,
    veil: 0,
    misty: 10,
    ground,
    green: [90, 136, 92],
    rock: [90, 110, 88],
  });
  smoke(ctx, width * 0.68, height - 158, 88, 4);
  hall(ctx, {
    x: width * 0.62,
    y: height - 66,
    width: 124,
    height: 36,
    terrace: 9,
    columns: 5,
    roof: [74, 98, 88],
    seed: 'quiet hall',
  });
  pine(ctx, width * 0.92, height - 50, 150, 0.95, 'quiet pine');
  pine(ctx, width * 0.36, height - 46, 92, 0.95, 'quiet pine b');
  birds(ctx, width * 0.42, 120, 4, 10, 0.7);
};

/** Banners before a burning sky, a gate that must be held. */
const warlike = (ctx: Ctx, width: number, height: number): void => {
  const ground: Rgb = [244, 226, 200];
  ctx.fillStyle = css(ground);
  ctx.fillRect(0, 0, width, height);
  glow(ctx, width * 0.6, 130, 210, [240, 130, 80], 0.85);
  disc(ctx, [206, 70, 44], width * 0.66, 96, 33);
  range(ctx, {
    seed: 'besieged',
    horizon: 180,
    high: 420,
    from: 620,
    veil: 0.1,
    misty: 130,
    aside: 0.2,
    ground,
    green: [140, 96, 74],
    rock: [88, 54, 44],
  });
  mist(ctx, height * 0.5, 110, 0.75, ground, 'besieged');
  range(ctx, {
    seed: 'besieged front',
    horizon: height - 100,
    eye: 260,
    high: 130,
    from: 300,
    veil: 0,
    misty: 10,
    ground,
    green: [134, 92, 70],
    rock: [84, 56, 46],
  });
  hall(ctx, {
    x: width * 0.6,
    y: height - 74,
    width: 118,
    height: 34,
    storeys: 2,
    terrace: 16,
    columns: 5,
    roof: [70, 58, 58],
    wood: [146, 40, 32],
    lit: true,
    seed: 'held gate',
  });
  for (const [x, y, size] of rows('0.3,34,118 0.4,48,84 0.84,44,92 0.94,30,128')) {
    const [px, py] = [width * x, height - y];
    brush(
      ctx,
      [
        [px, py],
        [px, py - size],
      ],
      { width: 4.4, color: wood, taper: [0, 0] },
    );
    brush(
      ctx,
      [
        [px + 2, py - size + 12],
        [px + size * 0.2, py - size + 16],
        [px + size * 0.4, py - size + 9],
      ],
      { width: size * 0.25, color: cinnabar, taper: [0, 0.3], rough: 0.3 },
    );
  }
};

export const modeSelectionPage: Draw = (ctx, { width, height }) => {
  agedPaper(ctx, { x: -60, y: -60, width: width + 120, height: height + 120 }, [238, 230, 208]);
  const sky = layer(width, 420, c => {
    range(c, {
      seed: 'choice',
      horizon: 250,
      high: 420,
      from: 620,
      veil: 0.35,
      misty: 190,
      aside: 0.75,
      ground: [238, 230, 208],
    });
    c.globalCompositeOperation = 'destination-in';
    // The outermost strips are stretched over the margins of wide screens: the painting ends before them.
    const fade = c.createLinearGradient(0, 0, width, 0);
    for (const [at, alpha] of pts('0,0 0.04,0 0.2,1 0.8,1 0.96,0 1,0'))
      fade.addColorStop(at, `rgba(0,0,0,${alpha})`);
    c.fillStyle = fade;
    c.fillRect(0, 0, width, 420);
  });
  ctx.save();
  ctx.beginPath();
  ctx.rect(0, 96, width, 400);
  ctx.clip();
  ctx.drawImage(sky, 0, 40);
  ctx.restore();
  lettering(ctx, '仙途抉择', {
    x: width / 2,
    y: 236,
    size: 112,
    letterSpacing: 12,
    dry: 0.12,
    rim: [244, 238, 220],
    rimWidth: 5,
  });
  for (const side of [-1, 1]) cloudCurl(ctx, width / 2 + side * 150, 330, 30, gold, 2.6, side);
  disc(ctx, cinnabar, width / 2, 330, 7);
  modeCard(ctx, {
    title: '养老模式',
    top: 408,
    tagline: texts.relaxedTagline,
    button: buttons.relaxed,
    paper: [243, 243, 226],
    color: [92, 122, 100],
    plate: jadePlate,
    paint: quiet,
  });
  modeCard(ctx, {
    title: '挑战模式',
    top: 890,
    tagline: texts.challengeTagline,
    button: buttons.challenge,
    paper: [247, 234, 212],
    color: [158, 84, 60],
    plate: { ...darkPlate, fill: [132, 44, 36], rim: goldLight, line: [190, 104, 76] },
    paint: warlike,
  });
  plate(ctx, box(buttons.return), {
    ...paperPlate,
    fill: [249, 244, 229],
    rimWidth: 4,
    corner: 14,
    lineGap: 4,
    shadow: 5,
  });
  lettering(ctx, '返回', {
    x: width / 2,
    y: buttons.return[1] + buttons.return[3] / 2 - 3,
    size: 46,
    letterSpacing: 22,
    color: [78, 60, 44],
    dry: 0,
  });
};
