import type { GameNode } from '../../../engine';
import {
  column,
  divider,
  gradeColor,
  grow,
  type Item,
  palette,
  picture,
  plate,
  row,
  scrollColumn,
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

export const SCRIPTURE_DRAWER_FRAME = 'textures/scripture/scripture_drawer_frame';

const MATERIAL_ICON = 56;

function lineColor(tone: ScriptureLine['tone'], scripture: ScriptureDefinition): number {
  if (tone === 'grade') return gradeColor(scripture.grade);
  if (tone === 'harmless') return gradeColor('refined');
  return tone === 'harmful' ? palette.cinnabar : palette.ink;
}

function section(title: string, items: readonly Item[]): Item {
  return grow(slot =>
    column(slot, { gap: 6 }, [
      slot => text(slot, title, { style: 'label', color: palette.accent }),
      grow(slot => scrollColumn(slot, { align: 'start', gap: 12 }, items)),
    ]),
  );
}

function paragraph(words: string, color: number): Item {
  return slot => text(slot, words, { style: 'caption', lineHeight: 34, wrap: true, color });
}

function material({ itemId, count }: RecipeMaterial): Item {
  const item = getItemDefinition(itemId);
  if (!item) return null;
  const style = { style: 'detail', color: gradeColor(item.grade) } as const;
  const warn = () => console.warn(`[ScripturePanelView] 材料图标加载失败：${itemId}`);
  return slot =>
    row(slot, { name: `Material_${itemId}`, gap: 14 }, [
      slot => itemIconView(slot, item, MATERIAL_ICON, warn),
      grow(slot => text(slot, item.name, style)),
      slot => text(slot, `×${count}`, style),
    ]);
}

function information(scripture: ScriptureDefinition): Item {
  const color = gradeColor(scripture.grade);
  switch (scripture.kind) {
    case 'gongfa':
      return section('功法信息', [paragraph(informAboutGongfa(scripture).join('\n'), color)]);
    case 'shentong':
      return section('神通信息', [paragraph(informAboutShentong(scripture).join('\n'), color)]);
    default:
      return section('所需材料', scripture.materials.map(material));
  }
}

/** What unfolds under a scripture's card. */
export function scriptureDrawerView(drawer: GameNode, scripture: ScriptureDefinition): void {
  const paper = { width: drawer.width - 8, height: drawer.height - 6 };
  const introduction = introduceScripture(scripture).map(line =>
    paragraph(line.text, lineColor(line.tone, scripture)),
  );
  plate(drawer, 'card', paper.width, paper.height);
  picture(drawer, SCRIPTURE_DRAWER_FRAME, { ...paper, sliced: true });
  row(drawer, { padding: { left: 32, right: 40, y: 18 }, gap: 24 }, [
    section(`${SCRIPTURE_KIND_NAMES[scripture.kind]}介绍`, introduction),
    divider(),
    information(scripture),
  ]);
}
