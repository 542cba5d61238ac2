import { GameNode } from '../../engine';
import { levelNumeral } from '../format';
import { palette } from '../palette';
import { text } from '../text';
import { picture } from './picture';

export const LEVEL_BADGE_PATH = 'textures/common/level_badge';

const WIDTH = 110;
const HEIGHT = 175;
const TEXT_SIZE = 40;
const LAST_NUMERAL = 10;

/** "壹级" to "拾级", then "11级". */
export function formatLevel(level: number): string {
  const whole = Math.max(1, Math.floor(level));
  return `${whole <= LAST_NUMERAL ? levelNumeral(whole) : whole}级`;
}

/** The wooden board that hangs beside a title and tells how far a building has come. */
export function levelBadge(parent: GameNode, level: number, x = 0, y = 0): GameNode {
  const node = parent.addChild(new GameNode('LevelBadge')).setPosition(x, y).setSize(WIDTH, HEIGHT);
  picture(node, LEVEL_BADGE_PATH, {
    width: WIDTH,
    height: HEIGHT,
    fallback: drawing => drawing.roundRect(-42, -70, 84, 140, 42).fill(palette.bark).stroke(palette.gold, 3),
  });
  // As narrow as one character, so that the text runs downwards.
  text(node, formatLevel(level), {
    y: -14,
    width: TEXT_SIZE * 1.3,
    size: TEXT_SIZE,
    lineHeight: TEXT_SIZE * 1.1,
    color: palette.parchment,
    bold: true,
    wrap: true,
  });
  return node;
}
