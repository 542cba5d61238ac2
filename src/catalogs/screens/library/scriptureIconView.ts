/*
 * Draws a scripture's icon in layers around the centre of a square node. The grade's background
 * comes first, then a coloured disc for a gongfa, then the symbol, and last the attribute badge.
 * The order matters because the layers overlap. A missing picture is logged and replaced by a
 * drawn shape or character, so the icon still tells grade and kind.
 */
import { GameNode } from '../../../engine';
import { gradeColor, palette, picture, shape, text } from '../../../ui';
import type { ScriptureDefinition } from '../../scriptures/ScriptureCatalog';
import { getAttributeColor, getGradeGroundPath, getScriptureIconPath } from './scripturePictures';
import { attributeCharacter, SCRIPTURE_KIND_NAMES } from './scriptureTexts';

const BADGE_SIZE = 34;

/** A scripture's icon: its symbol on its grade's background, with an attribute badge. */
export function scriptureIconView(parent: GameNode, scripture: ScriptureDefinition, size: number): GameNode {
  const node = parent.addChild(new GameNode('ScriptureIcon')).setSize(size, size);
  picture(node, getGradeGroundPath(scripture.grade), {
    width: size,
    height: size,
    onMissing: () => console.warn(`[ScripturePanelView] 图谱品阶背景框加载失败：${scripture.grade}`),
    fallback: drawing =>
      drawing.roundRect(-size / 2, -size / 2, size, size, 10).fill(gradeColor(scripture.grade)),
  });
  if (scripture.kind === 'gongfa') {
    shape(node, drawing => drawing.circle(0, 0, size * 0.4).fill(getAttributeColor(scripture)));
  }
  // Without its picture, the symbol becomes the first character of the kind's name, such as 功 for
  // 功法, at 60% of the icon's size.
  const path = getScriptureIconPath(scripture);
  picture(node, path, {
    height: size,
    onMissing: () => console.warn(`[ScripturePanelView] 典籍图标加载失败：${path}`),
    fallback: drawing =>
      text(drawing.node, SCRIPTURE_KIND_NAMES[scripture.kind][0]!, {
        size: size * 0.6,
        color: palette.paper,
        bold: true,
      }),
  });
  const attribute = attributeCharacter(scripture);
  if (attribute) {
    // At size 108 the badge's centre lies at 46 on both axes. Its radius of 17 takes it to 63,
    // which is 9 past the icon's edge at 54.
    const corner = size / 2 - 8;
    shape(
      node,
      drawing =>
        drawing
          .circle(0, 0, BADGE_SIZE / 2)
          .fill(getAttributeColor(scripture))
          .stroke(palette.paper, 2),
      corner,
      corner,
    );
    text(node, attribute, { x: corner, y: corner, style: 'caption', color: palette.paper, bold: true });
  }
  return node;
}
