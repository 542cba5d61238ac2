import { GameNode } from '../../engine';
import { levelNumeral } from '../format';
import { palette } from '../palette';
import { text } from '../text';
import { picture } from './picture';

export const LEVEL_BADGE_PATH = 'textures/common/level_badge';

const WIDTH = 110;
const HEIGHT = 175;
const TEXT_SIZE = 40;
/** For a caption of three lines. */
const SMALL_TEXT_SIZE = 32;
const LAST_NUMERAL = 10;

/** "壹级" to "拾级", then "11级". */
export function formatLevel(level: number): string {
  const whole = Math.max(1, Math.floor(level));
  return `${whole <= LAST_NUMERAL ? levelNumeral(whole) : whole}级`;
}

/** The wooden badge beside a panel's title that shows the building's level. */
export function levelBadge(
  parent: GameNode,
  level: number,
  x = 0,
  y = 0,
  caption = formatLevel(level),
): GameNode {
  const node = parent.addChild(new GameNode('LevelBadge')).setPosition(x, y).setSize(WIDTH, HEIGHT);
  picture(node, LEVEL_BADGE_PATH, {
    width: WIDTH,
    height: HEIGHT,
    fallback: drawing => drawing.roundRect(-42, -70, 84, 140, 42).fill(palette.bark).stroke(palette.gold, 3),
  });
  const size = /^\D{3}/.test(caption) ? SMALL_TEXT_SIZE : TEXT_SIZE;
  // As narrow as one character, so that the text runs downwards.
  text(node, caption, {
    y: -14,
    width: size * 1.3,
    size,
    lineHeight: size * 1.1,
    color: palette.parchment,
    bold: true,
    wrap: true,
  });
  return node;
}
