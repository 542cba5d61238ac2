/*
 * Paints the page for choosing a mode, once for each of two layouts. drawPage takes sizes, card
 * and button boxes and text positions from the ui's own page data, so the painting follows the
 * layout used there. It lays down paper, evens out its rims, adds a faint landscape behind the
 * title, and then sets the cards and the return button on top. Each card calls its own scene
 * painter, whose result is masked to fade towards the text.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import { type ModePage, modeSelection, modeSelectionWide } from '../../src/ui/places/modeSelection';
import type { Draw } from '../families';
import { brush, pts, rows } from '../ink/brush';
import { crag, type Stone } from '../ink/crag';
import { disc } from '../ink/emblems';
import { cragPine, crane, crownTree, tufts } from '../ink/growth';
import { cinnabar, css, darker, gold, goldLight, type Rgb } from '../ink/palette';
import {
  type Box,
  cloudCurl,
  darkPlate,
  inset,
  jadePlate,
  paperPlate,
  plate,
  tracePlate,
} from '../ink/plate';
import { agedPaper, grain, layer } from '../ink/texture';
import { lettering } from '../ink/words';
import { hall } from '../solid/hall';
import { plume } from './groundThings';
import { banner } from './peakThings';
import { knoll, vista, watermark } from './vista';

type Ctx = SKRSContext2D;
/**
 * The page data keeps boxes as x, y, width, height tuples, while the plate helpers want named
 * fields.
 */
const box = ([x, y, width, height]: readonly [number, number, number, number]): Box => ({
  x,
  y,
  width,
  height,
});

/** A card's picture starts here, to the right of its text. */
const PICTURE_LEFT = 442;

/** Paints the right side of a card, fading into the paper towards the text. */
const cardPicture = (ctx: Ctx, card: Box, paint: (ctx: Ctx, width: number, height: number) => void): void => {
  // Leaves 10 free at the card's right and, with the offset of 12 below, 20 under the picture. A
  // card of 900 by 400 gets a picture of 448 by 368.
  const width = card.width - PICTURE_LEFT - 10;
  const height = card.height - 32;
  const picture = layer(width, height, c => {
    paint(c, width, height);
    grain(c, 0.35);
    // From here on, drawing only scales the opacity of what is already there, so scene and grain
    // must be finished first. On a layer of its own, the mask can't eat into the card.
    c.globalCompositeOperation = 'destination-in';
    // The fade takes up the left 42 percent of the picture; past its end the last stop holds, so
    // the rest stays opaque. The stop at 0.4 falls at about 17 percent of the width.
    const fade = c.createLinearGradient(0, 0, width * 0.42, 0);
    fade.addColorStop(0, 'rgba(0,0,0,0)');
    fade.addColorStop(0.4, 'rgba(0,0,0,0.35)');
    fade.addColorStop(1, 'rgba(0,0,0,1)');
    c.fillStyle = fade;
    // Must cover the whole layer, because this mode erases whatever the fill doesn't reach.
    c.fillRect(0, 0, width, height);
  });
  ctx.drawImage(picture, card.x + PICTURE_LEFT, card.y + 12);
};

interface ModeCard {
  title: string;
  /**
   * Looks up the card and the button, and forms the text key: relaxed leads to relaxedTagline.
   */
  mode: 'relaxed' | 'challenge';
  paper: Rgb;
  /**
   * Used as it is for the lines of the card, and darkened for the title.
   */
  color: Rgb;
  /**
   * Style of the button; the card itself is built on paperPlate.
   */
  plate: typeof jadePlate;
  paint: (ctx: Ctx, width: number, height: number) => void;
}

const modeCard = (
  ctx: Ctx,
  { cards, buttons, texts }: ModePage,
  { title, mode, paper, color, plate: style, paint }: ModeCard,
): void => {
  const card = box(cards[mode]);
  const button = buttons[mode];
  const tagline = texts[`${mode}Tagline`];
  plate(ctx, card, {
    ...paperPlate,
    fill: paper,
    rimWidth: 6,
    corner: 20,
    lineGap: 6,
    line: color,
    shadow: 8,
  });
  // The picture ends at the hairline of the card, which is drawn again over its edge.
  const hairline = inset({ ...card, height: card.height - 8 }, 12);
  // The clip holds for the picture alone. Were it still in force at the stroke below, it would cut
  // away the outer half of the hairline.
  ctx.save();
  tracePlate(ctx, hairline, 20);
  ctx.clip();
  cardPicture(ctx, card, paint);
  ctx.restore();
  tracePlate(ctx, hairline, 20);
  ctx.strokeStyle = css(color);
  ctx.lineWidth = 1.6;
  ctx.stroke();
  // Title, brush stroke and button share the button's centre line: a button at x 100 with width
  // 300 puts it at 250.
  const middle = button[0] + button[2] / 2;
  // Title and stroke hang from the tagline's y, 58 and 10 above it, so they move along when the
  // layout moves the tagline.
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
  // The measures follow the spread, so they win over those in the style and both buttons get the
  // same build.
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

/**
 * Near things keep almost their full colour; the foreground plants of the quiet scene share this.
 */
const firm = { air: [240, 240, 224] as Rgb, veil: 0.05 };

/** A peaceful valley: smoke over a roof, pines and cranes. */
const quiet = (ctx: Ctx, width: number, height: number): void => {
  // Main things are placed by shares of the width and by distance from the bottom, so they follow
  // the card's size. The rocks and mists are in fixed units from the top left and don't.
  const air: Rgb = [243, 243, 226];
  vista(ctx, {
    sky: [216, 228, 222],
    air,
    sun: [width * 0.62, 92, 170, [255, 240, 196]],
    rocks:
      '110,120,64,260,0.15,0.84 205,70,70,300,0.12,0.82 300,110,62,260,0.2,0.8 150,170,44,190,0.3,0.72 356,130,50,280,0.5,0.5,52',
    mists: '200,240,260,50,0.9,4 220,270,240,44,0.8,5',
  });
  knoll(ctx, {
    line: [height - 70, height - 84, height - 60],
    grass: [142, 168, 112],
    air,
    seed: 'quiet hill',
  });
  // Its foot is at height - 84, the middle value of the knoll's line, so the two belong together.
  hall(ctx, {
    x: width * 0.62,
    y: height - 84,
    width: 112,
    terrace: 8,
    columns: 5,
    roof: [94, 122, 110],
    turn: 0.35,
    lit: true,
  });
  plume(width * 0.74, height - 150, 130, [250, 250, 242], 0.8).paint(ctx);
  crownTree(ctx, width * 0.35, height - 52, 92, [226, 156, 154], firm, 'quiet blossom');
  cragPine(ctx, width * 0.95, height - 48, 96, firm, 'quiet pine', -1);
  tufts(ctx, width * 0.6, height - 40, 150, 14, firm, 'quiet', [112, 140, 86]);
  crane(ctx, width * 0.42, 96, 40, -0.1);
  crane(ctx, width * 0.3, 124, 28, -0.06);
};

/** A defended gate and banners against a burning sky. */
const warlike = (ctx: Ctx, width: number, height: number): void => {
  const air: Rgb = [246, 222, 194];
  // One stone for vista, crag and banners, so the held rock looks cut from the same range.
  const stone: Stone = {
    light: [218, 170, 134],
    middle: [148, 104, 84],
    dark: [74, 50, 48],
    head: [134, 102, 88],
    moss: [120, 96, 70],
    mossy: 0.3,
  };
  vista(ctx, {
    sky: [226, 150, 112],
    air,
    low: [214, 158, 124],
    stone,
    sun: [width * 0.64, 110, 240, [255, 196, 120]],
    rocks:
      '110,150,58,260,0,0.78 196,90,60,320,0,0.76 310,60,74,340,0,0.72 150,210,40,190,0.1,0.64 366,150,56,280,0.2,0.4',
    mists: '210,270,260,50,0.8,4',
  });
  // Drawn before the rock and the hall, so that they can stand in front of the sun.
  disc(ctx, [198, 62, 40], width * 0.62, 92, 28);
  // Starts 92 above the bottom and is 170 high, so its foot ends 78 below the picture and is never
  // seen. The hall stands 14 below its upper edge, on the flat top.
  crag(ctx, {
    x: width * 0.62,
    top: height - 92,
    half: 176,
    height: 170,
    flat: 1,
    foot: 1,
    veil: 0.04,
    air,
    stone,
    seed: 'held rock',
  });
  hall(ctx, {
    x: width * 0.62,
    y: height - 78,
    width: 112,
    storeys: 2,
    terrace: 14,
    columns: 5,
    roof: [98, 82, 80],
    wood: [152, 48, 38],
    lit: true,
    turn: -0.3,
  });
  const kit = { stone, air, paving: stone.light, veil: () => 0.05 };
  // Columns are share of the width, height above the bottom, and size. Coming last, the banners
  // stand in front of the hall.
  for (const [x, y, size] of rows('0.34,52,110 0.42,62,84 0.83,60,86 0.92,46,112'))
    banner(kit, width * x, height - y, size).paint(ctx);
};

/**
 * The edges get stretched to fill other aspect ratios, so they must be free of blotches and grain, which would streak.
 */
const evenRims = (ctx: Ctx, width: number, height: number): void => {
  const plain: Rgb = [235, 226, 203];
  // Solid colour for the first 46 pixels, then thinning to nothing at 230, which puts the first
  // stop at 0.2.
  const [even, reach] = [46, 230];
  // Start and end of each fade, running inwards from the left, right, top and bottom edge in turn.
  for (const [x, y, toX, toY] of [
    [0, 0, reach, 0],
    [width, 0, width - reach, 0],
    [0, 0, 0, reach],
    [0, height, 0, height - reach],
  ] as const) {
    const fade = ctx.createLinearGradient(x, y, toX, toY);
    fade.addColorStop(even / reach, css(plain));
    fade.addColorStop(1, css(plain, 0));
    ctx.fillStyle = fade;
    // Filling the whole page is harmless, since past its reach the gradient is transparent.
    ctx.fillRect(0, 0, width, height);
  }
};

const drawPage = (ctx: Ctx, page: ModePage): void => {
  const [width, height] = page.size;
  const { buttons, cuts, titleY } = page;
  // Reaches 60 past the page on every side, so the sheet's own borders fall outside the picture.
  agedPaper(ctx, { x: -60, y: -60, width: width + 120, height: height + 120 }, [238, 230, 208]);
  // Has to follow the paper, whose blotches it covers.
  evenRims(ctx, width, height);
  // On a layer of its own, so that the mask below cuts the landscape and not the page.
  const sky = layer(width, 420, c => {
    c.drawImage(watermark(width, 420, [238, 230, 208]), 0, 0);
    c.globalCompositeOperation = 'destination-in';
    // The painting fades out before the outermost strips, which get stretched on wide screens.
    const fade = c.createLinearGradient(0, 0, width, 0);
    // Position and opacity: at a width of 1000 the outer 40 pixels stay clear, and full strength
    // holds from 200 to 800.
    for (const [at, alpha] of pts('0,0 0.04,0 0.2,1 0.8,1 0.96,0 1,0'))
      fade.addColorStop(at, `rgba(0,0,0,${alpha})`);
    c.fillStyle = fade;
    c.fillRect(0, 0, width, 420);
  });
  ctx.save();
  ctx.beginPath();
  // The sky starts at titleY - 196, which may lie higher than the content; the clip holds it at
  // least 6 below the content's top cut.
  ctx.rect(0, cuts.ModeSelectionContent[1] + 6, width, 400);
  ctx.clip();
  ctx.drawImage(sky, 0, titleY - 196);
  ctx.restore();
  lettering(ctx, '仙途抉择', {
    x: width / 2,
    y: titleY,
    size: 112,
    letterSpacing: 12,
    dry: 0.12,
    rim: [244, 238, 220],
    rimWidth: 5,
  });
  const underline = titleY + 94;
  // side places the curls 56 to the left and right of the disc and is also handed on to cloudCurl,
  // to mirror their shape.
  for (const side of [-1, 1]) cloudCurl(ctx, width / 2 + side * 56, underline, 34, gold, 2.6, side);
  disc(ctx, cinnabar, width / 2, underline, 7);
  modeCard(ctx, page, {
    title: '养老模式',
    mode: 'relaxed',
    paper: [243, 243, 226],
    color: [92, 122, 100],
    plate: jadePlate,
    paint: quiet,
  });
  // Takes darkPlate's build but swaps in red and gold, to match the burning scene.
  modeCard(ctx, page, {
    title: '挑战模式',
    mode: 'challenge',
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
  // Centred on the page rather than on its button, so the return button must be centred as well.
  lettering(ctx, '返回', {
    x: width / 2,
    y: buttons.return[1] + buttons.return[3] / 2 - 3,
    size: 46,
    letterSpacing: 22,
    color: [78, 60, 44],
    dry: 0,
  });
};

/**
 * The layouts differ only in the page data; a change in drawPage affects both.
 */
export const modeSelectionPage: Draw = ctx => drawPage(ctx, modeSelection);
export const modeSelectionPageWide: Draw = ctx => drawPage(ctx, modeSelectionWide);
