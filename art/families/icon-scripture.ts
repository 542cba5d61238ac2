import type { Draw } from '../families';
import { attributes } from '../ink/attributes';
import { shining } from '../ink/breath';
import { pts } from '../ink/brush';
import { at } from '../ink/emblems';
import { line, type Pen, plate, type Tones, tones } from '../ink/gongbi';
import {
  bambooBook,
  gourd,
  handScroll,
  hangingScroll,
  sealPrint,
  swing,
  talismanPaper,
  threadBook,
} from '../ink/manuscripts';
import { cinnabar, ink, type Rgb } from '../ink/palette';
import { talismanSigns } from '../ink/signs';
import { weapons } from '../ink/weapons';

// Each kind of scripture has its own format: weapon manuals are bound books, combat arts hand scrolls, talismans
// hanging scrolls and pill recipes bamboo strips. Techniques are plain symbols, since the game draws a coloured disc
// under them.

/** Leaves a margin, so that the grade's background shows all around. */
const icon =
  (paint: (pen: Pen) => void, fill = 0.86): Draw =>
  (ctx, { width }) =>
    plate(ctx, width, paint, fill);

const silk = (color: Rgb) => tones(color, 0.4, 0.5);

interface Arm {
  weapon: keyof typeof weapons;
  title: string;
  cloth: Tones;
}

/** Keyed by the name used in picture paths. */
const arms: Record<string, Arm> = {
  chui: { weapon: 'hammer', title: '锤谱', cloth: silk([92, 72, 104]) },
  dao: { weapon: 'saber', title: '刀谱', cloth: silk([152, 58, 46]) },
  gun: { weapon: 'staff', title: '棍谱', cloth: silk([170, 126, 64]) },
  jian: { weapon: 'sword', title: '剑谱', cloth: silk([44, 74, 110]) },
  qiang: { weapon: 'spear', title: '枪谱', cloth: silk([54, 100, 82]) },
};

/** The weapon lies on its manual and casts a shadow on it. */
const laid = (pen: Pen, { weapon }: Arm, x: number, y: number, size: number) =>
  shining(pen, ink, own => at(own, x, y, size, weapons[weapon], Math.PI / 4), 3);

const manual = (arm: Arm): Draw =>
  icon(pen => {
    threadBook(pen, arm.cloth, arm.title);
    laid(pen, arm, 5, 4, 84);
  });

const combatArt = (arm: Arm): Draw =>
  icon(pen => {
    handScroll(pen, arm.cloth, own => {
      swing(own, pts('-29,-17 -16,-15 0,-4 20,17'), 11);
      sealPrint(own, -25, 15, 8, '武');
    });
    laid(pen, arm, 0, 0, 100);
  });

const talismanSilks: Record<keyof typeof talismanSigns, Rgb> = {
  attack: [176, 58, 44],
  blink: [122, 92, 156],
  empower: [206, 140, 50],
  explore: [132, 126, 70],
  formation_break: [74, 78, 88],
  guard: [58, 98, 146],
  seal: [110, 70, 52],
  speed: [62, 130, 108],
};

/** A talisman's script: three ticks above the symbol and a coil below it. */
const talisman = (name: keyof typeof talismanSigns): Draw =>
  icon(pen =>
    hangingScroll(
      pen,
      silk(talismanSilks[name]),
      own => {
        for (const x of [-9, 0, 9])
          line(own, pts(`${x - 3},-23 ${x - 1},-19 ${x + 4},-25`), 2, { color: cinnabar });
        at(own, 0, -2, 38, sign => talismanSigns[name](sign, cinnabar));
        line(own, pts('0,13 -9,16 9,17 -8,20 8,22 0,25'), 2.2, { color: cinnabar });
      },
      talismanPaper,
    ),
  );

const pillRecipe = icon(pen => {
  bambooBook(pen, ['丹砂一两', '灵芝三株', '文火七日', '武火三刻', '九转乃成', '封炉勿视']);
  gourd(pen, 24, 22);
});

export const draw: Record<string, Draw> = {
  scripture_icon_danfang: pillRecipe,
  ...Object.fromEntries(
    Object.entries(attributes).map(([name, sign]) => [`${name}_gongfa`, icon(sign, 0.95)]),
  ),
  ...Object.fromEntries(
    Object.keys(talismanSilks).map(name => [`fupu_${name}`, talisman(name as keyof typeof talismanSigns)]),
  ),
  ...Object.fromEntries(
    Object.entries(arms).flatMap(([name, arm]) => [
      [`${name}_shentong`, combatArt(arm)],
      [`${name}qipu`, manual(arm)],
    ]),
  ),
};
