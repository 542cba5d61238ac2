/*
 * Shows which inner techniques from the library carry the peak's tradition, and how many of its
 * disciples each one suits. The section gathers the owned techniques and the peak's regular
 * disciples, and chooseLineagePaths picks the paths from them. Each path becomes one row of fixed
 * height in a windowed list, whose frame is sized from the same row constants. Nothing here
 * changes any state.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { GONGFA_ATTRIBUTE_NAMES, GONGFA_DISPLAYED_SKILL_NAMES } from '../../../catalogs/gongfa/GongfaRules';
import { gradeBadgeView } from '../../../catalogs/screens/gradeBadgeView';
import { scriptureIconView } from '../../../catalogs/screens/library/scriptureIconView';
import { getAttributeColor } from '../../../catalogs/screens/library/scripturePictures';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import type { GameNode } from '../../../engine';
import { getRealmName, isRegularDiscipleIdentity } from '../../../members/DiscipleTypes';
import type { ProfessionalPeakId } from '../../../members/peaks';
import { column, fixed, grow, palette, row, section, shorten, text, wash, windowedList } from '../../../ui';
import { chooseLineagePaths, type LineagePath } from '../../peaks/PeakLineageRules';
import type { PeakHall } from './PeakHall';

/**
 * Serves both the frame's height and the list's own layout, as ROW_GAP does; pathRow has to fit
 * within it.
 */
const ROW_HEIGHT = 146;
const ROW_GAP = 12;
const VISIBLE_ROWS = 3;
const MAX_INTRODUCTION_LENGTH = 16;

/**
 * Needs an entry for each professional peak, since the section reads it without a fallback.
 */
const TITLES: Readonly<Record<ProfessionalPeakId, { title: string; empty: string }>> = {
  dan: { title: '丹道传承谱系', empty: '藏经阁尚未收录丹道内功' },
  wu: { title: '武道传承谱系', empty: '藏经阁尚未收录武道内功' },
  qi: { title: '器道传承谱系', empty: '藏经阁尚未收录炼器内功' },
  fu: { title: '符道传承谱系', empty: '藏经阁尚未收录符箓内功' },
  zhen: { title: '阵道传承谱系', empty: '藏经阁尚未收录阵法内功' },
};

function introduce(description: string): string {
  // Whitespace goes first, line breaks included, so a description made of blanks alone also falls
  // back to the placeholder. Shortening comes last, so the limit is spent on visible characters.
  return shorten(description.replace(/\s/g, '') || '典籍未载功法要旨', MAX_INTRODUCTION_LENGTH);
}

/**
 * Draws one path: icon, then name, kind and introduction, then the number of suited disciples
 * above the realm cap. A count of 0 is shown in the softer colour.
 */
function pathRow(parent: GameNode, { definition, suitableCount }: LineagePath): void {
  const { name, grade, description, gongfaAttribute, gongfaFocus, gongfaRealmCap } = definition;
  const kind = `${GRADE_NAMES[grade]} · ${GONGFA_ATTRIBUTE_NAMES[gongfaAttribute]}灵根 · ${GONGFA_DISPLAYED_SKILL_NAMES[gongfaFocus]}`;
  const countColor = suitableCount > 0 ? palette.accent : palette.inkSoft;
  row(
    parent,
    {
      name: 'LineagePath',
      padding: { x: 18 },
      gap: 22,
      background: wash(getAttributeColor(definition), 0.1),
    },
    [
      slot => scriptureIconView(slot, definition, 100),
      grow(slot =>
        column(slot, { height: 0, gap: 2, align: 'start' }, [
          slot =>
            row(slot, {}, [
              slot => gradeBadgeView(slot, grade, 40),
              grow(slot => text(slot, `《${name}》`, { style: 'label' })),
            ]),
          slot => text(slot, kind, { style: 'caption', color: palette.ink }),
          slot => text(slot, introduce(description), { style: 'caption' }),
        ]),
      ),
      fixed(178, slot =>
        column(slot, { height: 0, gap: 2 }, [
          slot => text(slot, `适配 ${suitableCount} 人`, { style: 'detail', bold: true, color: countColor }),
          slot => text(slot, '境 界 上 限', { style: 'caption' }),
          slot =>
            text(slot, gongfaRealmCap == null ? '未载' : getRealmName(gongfaRealmCap), {
              style: 'caption',
              color: palette.ink,
            }),
        ]),
      ),
    ],
  );
}

/** The best technique in the library for each attribute, and how many of the peak's disciples can cultivate it. */
export function lineageSection(parent: GameNode, { peak, members }: PeakHall): void {
  // flatMap is used as a filter that also narrows the type, so the gongfa fields can be read
  // without a cast.
  const owned = ScriptureRepository.list().flatMap(({ definition }) =>
    definition.kind === 'gongfa' ? [definition] : [],
  );
  // Only regular identities are counted, so the number in the heading can be smaller than the
  // peak's whole membership.
  const disciples = members.filter(({ identity }) => isRegularDiscipleIdentity(identity));
  const paths = chooseLineagePaths(peak, owned, disciples);
  // Kept between 1 and 3: an empty list still gets the height of one row, which leaves room for
  // its message, and a long one scrolls.
  const visibleRows = Math.min(Math.max(1, paths.length), VISIBLE_ROWS);
  // More than three paths bring the hint to scroll; otherwise the line tells how many owned
  // techniques the choice was made from.
  const footer =
    paths.length > VISIBLE_ROWS
      ? `上下滑动查看全部 ${paths.length} 路传承 · 多灵根可适配多脉`
      : `藏经阁 ${owned.length} 部内功中自动择优 · 多灵根可适配多脉`;
  // There is one gap fewer than rows, hence the subtraction in the height below: three rows take 3
  // * (146 + 12) - 12 = 462, and one takes 146.
  section(parent, '本峰镇峰传承', { name: 'Lineage', padding: 30 }, [
    slot =>
      row(slot, {}, [
        grow(slot => text(slot, TITLES[peak].title, { style: 'label' })),
        slot => text(slot, `择出 ${paths.length} 脉 · 本峰弟子 ${disciples.length} 人`, { style: 'caption' }),
      ]),
    fixed(visibleRows * (ROW_HEIGHT + ROW_GAP) - ROW_GAP, slot =>
      windowedList(slot, {
        rowHeight: ROW_HEIGHT,
        gap: ROW_GAP,
        margin: 0,
        count: paths.length,
        drawCell: (cell, index) => pathRow(cell, paths[index]),
        emptyText: `${TITLES[peak].empty}\n收录后会按灵根属性自动建立传承分脉`,
      }),
    ),
    slot => text(slot, footer, { style: 'caption', align: 'center' }),
  ]);
}
