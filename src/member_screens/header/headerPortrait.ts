/*
 * Paints a member's portrait by stacking pieces on one node: the moonlit backdrop, then the
 * picture or the first character of the name, then the skill badge, and finally the gold border.
 * The order matters, because each piece is meant to lie over what was added before it. Fallen
 * members get a faint ink tint and a grey picture.
 */
import { type Color, type GameNode, type Graphics, Mask } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getPortraitPath } from '../../members/generation/DisciplePortraits';
import { isFallen } from '../../members/membership';
import { addPiece, grow, palette, picture, pin, row, shape, text, wash } from '../../ui';
import { getStrongestSkillSummary } from '../memberTexts';

const WIDTH = 244;
const HEIGHT = 298;
const BADGE_HEIGHT = 46;

/** Ridges from far to near, each as its heights at even steps from the left edge to the right. */
const RIDGES = [
  [10, 62, 8, -10, 0, 40, 84, 30],
  [-10, -44, 6, -50, -60, -30, 12, -26],
  [-84, -48, -80, -100, -100, -76, -86, -50],
];

/** A full moon over misty ridges. */
function drawBackdrop(drawing: Graphics, color: Color): void {
  // Coordinates have their origin at the centre, so the left edge is -122 and the bottom -149.
  const [left, bottom] = [-WIDTH / 2, -HEIGHT / 2];
  drawing.rect(left, bottom, WIDTH, HEIGHT).fill(palette.paperShade);
  drawing.rect(left, bottom, WIDTH, HEIGHT).fill(color, 0.14);
  drawing.circle(0, 42, 92).fill(palette.paper, 0.9);
  for (const heights of RIDGES) {
    const step = WIDTH / (heights.length - 1);
    drawing.moveTo(left, bottom).lineTo(left, heights[0]);
    for (let index = 1; index < heights.length; index++) {
      const x = left + index * step;
      // Both control points lie halfway between the ends, one at the old height and one at the
      // new, so the curve is level at each end and neighbouring pieces join without a kink.
      drawing.curveTo(x - step / 2, heights[index - 1], x - step / 2, heights[index], x, heights[index]);
    }
    drawing.lineTo(-left, bottom).close().fill(color, 0.17);
  }
}

/** The large portrait, with the member's best skill on a band across its foot. */
export function headerPortrait(parent: GameNode, member: DiscipleRecord): void {
  const node = addPiece(parent, 'Portrait', {}, WIDTH, HEIGHT);
  shape(node, drawing => drawBackdrop(drawing, isFallen(member) ? palette.inkFaint : palette.jade));
  const path = getPortraitPath(member);
  // Spreading the name splits it by code point, so a first character stored as a surrogate pair
  // isn't cut in half.
  const showInitial = () =>
    text(node, [...member.name][0], { name: 'Char', size: 120, color: palette.inkSoft });
  if (path) {
    // The picture is a square of 298 in a clip 244 wide, so the mask is needed to cut off the
    // surplus 54.
    const clip = addPiece(node, 'PortraitClip', {}, WIDTH, HEIGHT);
    clip.addComponent(Mask);
    picture(clip, path, {
      name: 'PortraitSprite',
      width: HEIGHT,
      height: HEIGHT,
      greyscale: isFallen(member),
      onMissing: showInitial,
    });
  } else showInitial();

  const { name, value } = getStrongestSkillSummary(member);
  const background = wash(palette.inkDeep, 0.82, 0);
  const badge = row(
    node,
    { name: 'StrongPointBadge', height: BADGE_HEIGHT, padding: { x: 10 }, background },
    [
      grow(slot =>
        text(slot, `强项 · ${name} ${value}`, { style: 'detail', align: 'center', color: palette.parchment }),
      ),
    ],
  );
  pin(badge, { bottom: 0 });
  shape(node, drawing =>
    drawing.roundRect(-WIDTH / 2, -HEIGHT / 2, WIDTH, HEIGHT, 4).stroke(palette.gold, 4),
  );
}
