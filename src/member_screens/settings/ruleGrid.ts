/*
 * Draws a peak's rule groups as a grid of switches, five groups at a time, for pages that supply
 * their own columns. The page passes RuleColumn objects, and the grid calls their isOn, flip and
 * setAll without knowing which rule is behind them. Row labels and switch columns are separate
 * stacks cut from the same slice of listGroups, which session.rowPage selects. All changes pass
 * through session.edit.
 */
import type { GameNode } from '../../engine';
import type { MemberRuleGroup } from '../../members/settings/MemberSettingsTable';
import { type Build, column, fixed, grow, pager, row, scrollRow, text } from '../../ui';
import { choiceButton } from '../frame/choices';
import type { SettingsSession } from './SettingsSession';
import { listGroups, ROW_HEIGHT, ruleSwitch, tableBand, tableLabel } from './settingsPieces';

export const ROWS_PER_PAGE = 5;

const LABEL_WIDTH = 150;
const COLUMN_WIDTH = 164;
const HEAD_HEIGHT = 270;
/**
 * 270 + 5 * 88 = 710. The height is fixed, so a last page with fewer groups is as tall as the
 * others.
 */
const GRID_HEIGHT = HEAD_HEIGHT + ROWS_PER_PAGE * ROW_HEIGHT;

/** One switch that every rule group has. */
export interface RuleColumn {
  readonly head: string;
  /** A switch's node is named `<name>_<row>`. */
  readonly name: string;
  isOn(rules: MemberRuleGroup): boolean;
  flip(rules: MemberRuleGroup): void;
  /** Sets the switch in every group of the peak, also in those on other pages. */
  setAll(isOn: boolean): void;
}

type Group = ReturnType<typeof listGroups>[number];

/** A head above one cell for each group. */
function gridColumn(
  parent: GameNode,
  groups: readonly Group[],
  head: Build,
  cell: (group: Group) => Build,
): void {
  // Labels and switches line up across columns only because each column comes through here with
  // the same groups, head height and row height.
  const padding = { x: 9 };
  column(parent, { height: GRID_HEIGHT }, [
    slot => tableBand(slot, 'head', { height: HEAD_HEIGHT, padding }, [grow(head)]),
    ...groups.map(
      (group, place) => (slot: GameNode) => tableBand(slot, place, { padding }, [grow(cell(group))]),
    ),
  ]);
}

function switchColumn(
  parent: GameNode,
  session: SettingsSession,
  shown: readonly Group[],
  rule: RuleColumn,
): void {
  const setAllButton = (caption: string, isOn: boolean) => {
    // Looks at the whole peak and not just at the shown rows, because setAll also reaches the
    // other pages.
    const isInEffect = listGroups(session).every(({ rules }) => rule.isOn(rules) === isOn);
    const style = { name: `${rule.name}_${isOn ? 'AllOn' : 'AllOff'}`, size: 28 };
    return choiceButton(
      caption,
      isInEffect,
      session.edit(() => rule.setAll(isOn)),
      style,
    );
  };
  const head: Build = slot =>
    column(slot, { gap: 10, justify: 'center' }, [
      slot => text(slot, rule.head, { style: 'label' }),
      setAllButton('全部开启', true),
      setAllButton('全部关闭', false),
    ]);
  // The index is the group's place in the peak, not on the page, so the first switch on the second
  // page has a name ending in _5.
  gridColumn(parent, shown, head, ({ index, rules }) => slot => {
    const isOn = rule.isOn(rules);
    const look = { name: `${rule.name}_${index}`, caption: isOn ? '已开启' : '未开启', isOn };
    ruleSwitch(
      slot,
      look,
      session.edit(() => rule.flip(rules)),
    );
  });
}

/** The groups of the selected peak, a page at a time. Their labels stay in place while the switches scroll sideways. */
export function ruleGrid(
  parent: GameNode,
  session: SettingsSession,
  columns: readonly RuleColumn[],
): GameNode {
  // Page 0 takes groups 0 to 4 and page 1 takes 5 to 9; slice stops at the end of the list, so the
  // last page may be shorter.
  const shown = listGroups(session).slice(
    session.rowPage * ROWS_PER_PAGE,
    (session.rowPage + 1) * ROWS_PER_PAGE,
  );
  return row(parent, { name: 'RuleGrid', height: GRID_HEIGHT, gap: 4 }, [
    fixed(LABEL_WIDTH, slot => gridColumn(slot, shown, tableLabel('分组'), group => tableLabel(group.label))),
    grow(slot =>
      scrollRow(
        slot,
        {},
        columns.map(rule => fixed(COLUMN_WIDTH, slot => switchColumn(slot, session, shown, rule))),
      ),
    ),
  ]);
}

export function countRowPages(session: SettingsSession): number {
  // Rounds up, so 11 groups need 3 pages; without groups the count is 0.
  return Math.ceil(listGroups(session).length / ROWS_PER_PAGE);
}

export function rowPager(parent: GameNode, session: SettingsSession): void {
  pager(parent, session.rowPage, countRowPages(session), page => session.showRowPage(page));
}
