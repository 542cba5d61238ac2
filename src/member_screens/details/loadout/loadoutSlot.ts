/*
 * Builds one loadout slot out of layers: a background tinted by grade, the icon, a moving light
 * for the immortal grade and the grade frame over them. The tables and the outline helper turn a
 * grade into line widths and insets around the slot's centre. Without content only the background
 * is made, but the slot can be tapped either way, since that is how an empty one gets filled.
 */
import type { Grade } from '../../../base/Grade';
import type { Color, GameNode, Graphics } from '../../../engine';
import {
  addPiece,
  gradeColor,
  onTap,
  type Painter,
  palette,
  picture,
  shape,
  sinkWhilePressed,
} from '../../../ui';
import { lightSweep } from '../lightSweep';

const SIZE = 108;
const ICON_SIZE = 80;

/**
 * Insets are distances from the slot's edge. A grade without innerOutline, such as common, gets a
 * single line.
 */
interface GradeLook {
  readonly innerOutline?: Color;
  readonly tint: Color;
  readonly lineWidth: number;
  readonly inset: number;
}

const GRADE_LOOKS: Readonly<Record<Grade, GradeLook>> = {
  common: { tint: 0xffffff, lineWidth: 1, inset: 5 },
  refined: { innerOutline: 0xb8e0c6, tint: 0xd1f2dc, lineWidth: 2, inset: 4 },
  spirit: { innerOutline: 0xb1ebf0, tint: 0xc5edff, lineWidth: 2, inset: 4 },
  treasure: { innerOutline: 0xe5bef6, tint: 0xe7cdff, lineWidth: 2.5, inset: 4 },
  dao: { innerOutline: 0xf2d27b, tint: 0xffdea6, lineWidth: 3, inset: 3 },
  immortal: { innerOutline: 0xffd9b0, tint: 0xffd2b0, lineWidth: 3, inset: 2 },
};

export interface SlotContent {
  readonly grade: Grade;
  readonly iconPath: string;
}

/** A rounded square this far inside the slot's edge; a negative inset lies outside it. */
function outline(drawing: Graphics, inset: number, radius: number): Graphics {
  // Drawn around the node's centre. With SIZE 108, an inset of 5 starts at -49 and is 98 wide,
  // while an inset of -2 starts at -56 and is 112 wide.
  return drawing.roundRect(inset - SIZE / 2, inset - SIZE / 2, SIZE - 2 * inset, SIZE - 2 * inset, radius);
}

const drawGround: Painter = drawing =>
  outline(drawing, 0, 12).fill(palette.paperShade).stroke(palette.gold, 2);

/**
 * The immortal grade adds two lines outside the slot, the farther one 6 beyond its edge, so a
 * parent needs that much room around the slot. The radii shrink inwards, 17, 13, 9 and 6, to keep
 * the corners nested.
 */
function drawGradeFrame(drawing: Graphics, grade: Grade): void {
  const look = GRADE_LOOKS[grade];
  if (grade === 'immortal') {
    outline(drawing, -2, 13).stroke(palette.accent, 3);
    outline(drawing, -6, 17).stroke(palette.goldBright, 2);
  }
  outline(drawing, look.inset, 9).stroke(gradeColor(grade), look.lineWidth);
  // Lies 5 further in than the main line: for dao, at 3 + 5 = 8.
  if (look.innerOutline) outline(drawing, look.inset + 5, 6).stroke(look.innerOutline, 1);
}

/** One slot of a member's loadout: empty, or an icon in the frame of its grade. */
export function loadoutSlot(parent: GameNode, name: string, content: SlotContent | null, open: () => void) {
  const node = addPiece(parent, name, {}, SIZE, SIZE);
  picture(node, `textures/common/loadout_${content ? 'equipped' : 'empty'}_slot`, {
    width: SIZE,
    height: SIZE,
    tint: content ? GRADE_LOOKS[content.grade].tint : undefined,
    fallback: drawGround,
  });
  if (content) {
    picture(node, content.iconPath, { name: 'ItemIcon', height: ICON_SIZE });
    // Added between icon and frame. The sweep sizes itself from this node, 98 wide for a side of
    // 108, so the node needs its size beforehand.
    if (content.grade === 'immortal') lightSweep(node, 'golden');
    shape(node, drawing => drawGradeFrame(drawing, content.grade), 0, 0, 'GradeFrame');
  }
  onTap(node, open);
  sinkWhilePressed(node);
}
