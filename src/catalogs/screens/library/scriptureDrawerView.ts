import { GameNode } from '../../../engine';
import { gradeColor, palette, picture, plate, scroller, scrollRail, shape, text } from '../../../ui';
import { getItemDefinition } from '../../items/ItemCatalog';
import type { RecipeMaterial } from '../../recipes/RecipeMaterial';
import type { ScriptureDefinition } from '../../scriptures/ScriptureCatalog';
import { itemIconView } from '../itemIconView';
import {
  informAboutGongfa,
  informAboutShentong,
  introduceScripture,
  SCRIPTURE_KIND_NAMES,
  type ScriptureLine,
} from './scriptureTexts';

export const SCRIPTURE_DRAWER_FRAME = 'textures/scripture/scripture_drawer_frame';

const WIDTH = 752;
const HEIGHT = 294;
const COLUMN_HEIGHT = 230;
const INTRODUCTION = { x: -188, width: 324 };
const INFORMATION = { x: 176, width: 330 };
const MIDDLE = -1;
const TEXT_SIZE = 25;
const LINE_HEIGHT = 35;
const LINE_GAP = 14;
const COLUMN_TOP = 8;
const MATERIAL_STEP = 68;
const MATERIAL_ICON = 56;

type Fill = (content: GameNode, width: number) => number;

function lineColor(tone: ScriptureLine['tone'], scripture: ScriptureDefinition): number {
  if (tone === 'grade') return gradeColor(scripture.grade);
  if (tone === 'harmless') return gradeColor('refined');
  return tone === 'harmful' ? palette.cinnabar : palette.ink;
}

/** A titled column that scrolls; `fill` draws downwards from 0 and tells how far it came. */
function column(parent: GameNode, place: { x: number; width: number }, title: string, fill: Fill): void {
  const top = HEIGHT / 2;
  text(parent, title, { x: place.x, y: top - 30, size: 27, bold: true, color: palette.accent });
  const window = scroller(parent, { ...place, y: top - 52 - COLUMN_HEIGHT / 2, height: COLUMN_HEIGHT });
  window.setContentHeight(fill(window.content, place.width));
  if (window.view.getMaxOffset().y > 0) {
    const railX = place.x + place.width / 2 + 9;
    scrollRail(parent, window, { x: railX, y: window.node.y, height: COLUMN_HEIGHT - 16 });
  }
}

/** A paragraph that begins so far down; tells how high it is. */
function write(content: GameNode, width: number, words: string, color: number, top: number): number {
  const { node } = text(content, words, {
    x: -width / 2,
    width,
    size: TEXT_SIZE,
    lineHeight: LINE_HEIGHT,
    align: 'left',
    wrap: true,
    color,
  });
  node.y = -top - node.height / 2;
  return node.height;
}

function introduce(content: GameNode, width: number, scripture: ScriptureDefinition): number {
  let bottom = COLUMN_TOP;
  for (const { text: words, tone } of introduceScripture(scripture)) {
    bottom += write(content, width, words, lineColor(tone, scripture), bottom) + LINE_GAP;
  }
  return bottom;
}

function inform(content: GameNode, width: number, lines: readonly string[], color: number): number {
  return write(content, width, lines.join('\n'), color, COLUMN_TOP) + 2 * COLUMN_TOP;
}

function listMaterials(content: GameNode, width: number, materials: readonly RecipeMaterial[]): number {
  materials.forEach(({ itemId, count }, index) => {
    const item = getItemDefinition(itemId);
    if (!item) return;
    const row = content.addChild(new GameNode(`Material_${itemId}`));
    row.setPosition(0, -MATERIAL_STEP * (index + 0.5));
    const color = gradeColor(item.grade);
    itemIconView(row, item, {
      x: MATERIAL_ICON / 2 + 6 - width / 2,
      height: MATERIAL_ICON,
      onMissing: () => console.warn(`[ScripturePanelView] 材料图标加载失败：${itemId}`),
    });
    text(row, item.name, {
      x: MATERIAL_ICON + 20 - width / 2,
      width: width - MATERIAL_ICON - 110,
      size: 27,
      align: 'left',
      color,
    });
    text(row, `×${count}`, { x: width / 2 - 12, width: 80, size: 27, align: 'right', color });
  });
  return MATERIAL_STEP * materials.length + 8;
}

function describeRightColumn(scripture: ScriptureDefinition): [title: string, fill: Fill] {
  const color = gradeColor(scripture.grade);
  switch (scripture.kind) {
    case 'gongfa':
      return ['功法信息', (content, width) => inform(content, width, informAboutGongfa(scripture), color)];
    case 'shentong':
      return ['神通信息', (content, width) => inform(content, width, informAboutShentong(scripture), color)];
    default:
      return ['所需材料', (content, width) => listMaterials(content, width, scripture.materials)];
  }
}

/** What unfolds under a scripture's card. The drawer's top edge is at its origin. */
export function scriptureDrawerView(drawer: GameNode, scripture: ScriptureDefinition): void {
  const paper = drawer.addChild(new GameNode('DrawerPaper')).setPosition(0, -HEIGHT / 2 - 3);
  plate(paper, 'card', WIDTH, HEIGHT);
  picture(paper, SCRIPTURE_DRAWER_FRAME, { width: WIDTH, height: HEIGHT, sliced: true });
  shape(paper, drawing => drawing.moveTo(MIDDLE, 115).lineTo(MIDDLE, -115).stroke(palette.gold, 2, 0.5));
  column(paper, INTRODUCTION, `${SCRIPTURE_KIND_NAMES[scripture.kind]}介绍`, (content, width) =>
    introduce(content, width, scripture),
  );
  column(paper, INFORMATION, ...describeRightColumn(scripture));
}
