/*
 * Builds a scripture's drawer from blocks that pair a height with the function that draws it. The
 * height query adds up those heights without drawing, and the view turns the same blocks into
 * fixed-height items of a column. Both go through one list, so the sum fits the content as long as
 * both get the same drawer width. The scripture's kind chooses the blocks, and its grade gives
 * much of the colour.
 */
import type { GameNode } from '../../../engine';
import {
  type Build,
  column,
  divider,
  fixed,
  gradeColor,
  grid,
  grow,
  measureTextHeight,
  palette,
  plate,
  row,
  ruledHeading,
  text,
} from '../../../ui';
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

const PADDING = { x: 40, y: 28 };
const GAP = 10;
const HEADING_HEIGHT = 48;
const FACT_HEIGHT = 42;
const MATERIAL_HEIGHT = 68;
const MATERIAL_ICON = 56;

/** A piece of the drawer with its height, which the list needs before the drawer is built. */
type Block = readonly [height: number, build: Build];

function lineColor(tone: ScriptureLine['tone'], scripture: ScriptureDefinition): number {
  if (tone === 'grade') return gradeColor(scripture.grade);
  // Harmless lines borrow the colour of the refined grade, whatever the scripture's own grade is.
  if (tone === 'harmless') return gradeColor('refined');
  return tone === 'harmful' ? palette.cinnabar : palette.ink;
}

function heading(title: string): Block {
  return [HEADING_HEIGHT, slot => ruledHeading(slot, title)];
}

function paragraph(words: string, color: number, width: number): Block {
  // Style and width must match those of the drawing below, or the wrapped text would not fit the
  // height reserved for it.
  const height = measureTextHeight(words, 'detail', width);
  return [height, slot => text(slot, words, { style: 'detail', wrap: true, color })];
}

/** The first half of the lines on the left and the rest on the right, each side in proportion to its longest line. */
function facts(lines: readonly string[], color: number): Block {
  // Eleven lines split into five on the left and six on the right, so the height counts the right
  // side: 6 × 42 = 252.
  const middle = Math.floor(lines.length / 2);
  const half = (own: readonly string[]) => {
    const items = own.map(line => fixed(FACT_HEIGHT, slot => text(slot, line, { style: 'detail', color })));
    // The weight is the character count of the longest line. Both halves need a line, since
    // Math.max of nothing is -Infinity, so facts must get at least two.
    return grow(slot => column(slot, { align: 'start' }, items), Math.max(...own.map(line => line.length)));
  };
  return [
    (lines.length - middle) * FACT_HEIGHT,
    slot => row(slot, { gap: 20 }, [half(lines.slice(0, middle)), divider(), half(lines.slice(middle))]),
  ];
}

function material({ itemId, count }: RecipeMaterial): Build | null {
  const item = getItemDefinition(itemId);
  // An unknown item yields null instead of a build, yet its place still counts in the height that
  // materials works out.
  if (!item) return null;
  const style = { style: 'detail', color: gradeColor(item.grade) } as const;
  const warn = () => console.warn(`[ScripturePanelView] 材料图标加载失败：${itemId}`);
  return slot =>
    row(slot, { name: `Material_${itemId}`, gap: 14 }, [
      slot => itemIconView(slot, item, MATERIAL_ICON, warn),
      slot => text(slot, item.name, style),
      slot => text(slot, `×${count}`, style),
    ]);
}

function materials(list: readonly RecipeMaterial[]): Block {
  const style = { columns: 2, gap: 20, rowGap: 0, rowHeight: MATERIAL_HEIGHT };
  // Two materials share a row, so five of them take three rows: 3 × 68 = 204.
  return [Math.ceil(list.length / 2) * MATERIAL_HEIGHT, slot => grid(slot, style, list.map(material))];
}

function information(scripture: ScriptureDefinition): Block[] {
  const color = gradeColor(scripture.grade);
  switch (scripture.kind) {
    case 'gongfa':
      return [heading('功法信息'), facts(informAboutGongfa(scripture), color)];
    case 'shentong':
      return [heading('神通信息'), facts(informAboutShentong(scripture), color)];
    default:
      return [heading('所需材料'), materials(scripture.materials)];
  }
}

function listBlocks(scripture: ScriptureDefinition, drawerWidth: number): Block[] {
  // A drawer 600 wide leaves 600 - 2 × 40 = 520 for the text.
  const width = drawerWidth - 2 * PADDING.x;
  return [
    heading(`${SCRIPTURE_KIND_NAMES[scripture.kind]}介绍`),
    ...introduceScripture(scripture).map(line =>
      paragraph(line.text, lineColor(line.tone, scripture), width),
    ),
    ...information(scripture),
  ];
}

export function getScriptureDrawerHeight(scripture: ScriptureDefinition, width: number): number {
  // The sum adds a gap after each block, also after the last, so the start value takes one back: 2
  // × 28 - 10 = 46. Blocks of 48, 42 and 84 then give 46 + 58 + 52 + 94 = 250.
  return listBlocks(scripture, width).reduce((sum, [height]) => sum + height + GAP, 2 * PADDING.y - GAP);
}

/** What unfolds under a scripture's card. */
export function scriptureDrawerView(drawer: GameNode, scripture: ScriptureDefinition): void {
  const paper = { width: drawer.width - 8, height: drawer.height - 6 };
  const items = listBlocks(scripture, drawer.width).map(([height, build]) => fixed(height, build));
  plate(drawer, 'card', paper.width, paper.height);
  column(drawer, { padding: PADDING, gap: GAP, align: 'start' }, items);
}
