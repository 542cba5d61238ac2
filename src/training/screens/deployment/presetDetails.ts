/*
 * Shows a preset's members as a table in a popup, with the team's summary above it. The data is
 * summarized once on opening; the list then asks for rows by index, and each row is drawn from
 * that same summary. The heads and the member rows both pass through tableRow and take their
 * widths from COLUMNS, which keeps them aligned. Tapping a row opens that member's supply page.
 */
import { clamp } from '../../../base/rounding';
import type { GameNode } from '../../../engine';
import { formatDiscipleIdentity, getRealmName } from '../../../members/DiscipleTypes';
import {
  column,
  formatNumber,
  getPopupSizeFor,
  grow,
  onTap,
  palette,
  row,
  type StackStyle,
  type TextOptions,
  text,
  wash,
  windowedList,
} from '../../../ui';
import type { DeploymentPresetView } from '../../deployment/DeploymentPreset';
import { type DeploymentPopups, PAGE_SIZE } from './DeploymentPopups';
import { backButton } from './deploymentPieces';
import { showMemberSupplies } from './memberSupplyPages';
import { type PresetMember, summarizePreset } from './presetTexts';

const ROW_HEIGHT = 85;
const VISIBLE_ROWS = { least: 2, most: 10 };
/** Name, summary, column heads, hint and button. */
const HEIGHT_AROUND_LIST = 364;

/**
 * The order must match the cells that describeMember returns, as a cell finds its weight by
 * position alone. A column added here needs a cell there too; a surplus cell there would have no
 * entry here and fail on `weight`.
 */
const COLUMNS = [
  { head: '序', weight: 5 },
  { head: '成员', weight: 13 },
  { head: '境界', weight: 15 },
  { head: '身份', weight: 17 },
  { head: '战力', weight: 16 },
  { head: '当前状态', weight: 13 },
];

type Cell = readonly [value: string, style?: TextOptions];

/**
 * Later spreads win: `style` may replace the gap and padding, and a cell's own options may replace
 * the detail style and the centring.
 */
function tableRow(parent: GameNode, style: StackStyle, cells: readonly Cell[]): GameNode {
  return row(
    parent,
    { gap: 6, padding: { x: 8 }, ...style },
    cells.map(([value, look], index) =>
      grow(slot => text(slot, value, { style: 'detail', align: 'center', ...look }), COLUMNS[index].weight),
    ),
  );
}

/**
 * The first row bears the leader's mark in place of a number, so numbering goes on with 2 for the
 * second member. This relies on the summary placing the leader first.
 */
function describeMember({ member, power, busy }: PresetMember, index: number): Cell[] {
  return [
    index === 0 ? ['将', { bold: true, color: palette.cinnabar }] : [String(index + 1)],
    [member.name, { bold: true }],
    [getRealmName(member.realm)],
    [formatDiscipleIdentity(member)],
    [formatNumber(power)],
    [busy?.detail ?? '可出征', { color: busy ? palette.cinnabar : palette.jade }],
  ];
}

export function showPresetDetails(popups: DeploymentPopups, preset: DeploymentPresetView): void {
  const { members, leaderLine, powerLine, readyCount, readinessColor } = summarizePreset(preset);
  const facts = [leaderLine, `${members.length}人`, powerLine, `可出征 ${readyCount}/${members.length}`];
  // The popup grows with the team within limits: 4 members give 364 + 4 × 85 = 704. An empty team
  // still gets 2 rows, 534 in all, which leaves room for the empty text, and 14 members get the
  // height of 10 rows, the rest being reached through the list.
  const rowCount = clamp(members.length, VISIBLE_ROWS.least, VISIBLE_ROWS.most);
  const popup = popups.openPopup('PresetDetails', {
    title: '编队详情',
    width: PAGE_SIZE.width,
    ...getPopupSizeFor(HEIGHT_AROUND_LIST + rowCount * ROW_HEIGHT),
  });
  // The index refers to the summary taken on opening, the same array that gives the list its
  // count, so the two cannot drift apart while the popup is open.
  const drawCell = (cell: GameNode, index: number) => {
    const { id } = members[index].member;
    const style = { name: `Member_${id}`, background: wash(palette.gold, index % 2 === 0 ? 0.04 : 0.13) };
    const node = tableRow(cell, style, describeMember(members[index], index));
    onTap(node, () => showMemberSupplies(popups, preset.id, id));
  };
  column(popup.content, { gap: 14 }, [
    slot => text(slot, preset.name, { style: 'heading' }),
    slot => text(slot, facts.join('\u3000·\u3000'), { style: 'caption', color: readinessColor }),
    slot =>
      tableRow(
        slot,
        { height: 56, background: wash(palette.gold, 0.26) },
        COLUMNS.map(({ head }) => [head, { bold: true }]),
      ),
    grow(slot =>
      windowedList(slot, {
        count: members.length,
        rowHeight: ROW_HEIGHT,
        gap: 0,
        drawCell,
        emptyText: '该编队暂无有效成员',
      }),
    ),
    slot => text(slot, '点击成员配置补给', { style: 'caption' }),
    backButton('返 回', () => popup.close()),
  ]);
}
