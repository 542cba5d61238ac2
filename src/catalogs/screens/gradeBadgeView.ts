/*
 * Builds a square badge for a grade from its texture, or draws a paper tile in the grade's colour
 * when the picture is missing.
 */
import { GRADE_NAMES, type Grade } from '../../base/Grade';
import { GameNode } from '../../engine';
import { gradeColor, palette, picture, text } from '../../ui';

/** The small seal with the character of a grade. */
export function gradeBadgeView(parent: GameNode, grade: Grade, size = 46): GameNode {
  const node = parent.addChild(new GameNode('GradeBadge')).setSize(size, size);
  picture(node, `textures/scripture/scripture_grade_badge_${grade}`, {
    width: size,
    height: size,
    fallback: drawing => {
      drawing
        .roundRect(-size / 2, -size / 2, size, size, 8)
        .fill(palette.paper)
        .stroke(gradeColor(grade), 3);
      // Only the first character of the grade's name is drawn, since the tile has room for one.
      text(drawing.node, GRADE_NAMES[grade][0]!, { size: size * 0.6, color: gradeColor(grade), bold: true });
    },
  });
  return node;
}
