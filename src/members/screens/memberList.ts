import type { GameNode } from '../../engine';
import { column, grow, tabs, type WindowedList, windowedList } from '../../ui';
import type { DiscipleRecord } from '../DiscipleRecord';
import { SECT_PEAK_NAMES, type SectPeakId } from '../DiscipleTypes';
import { MEMBER_ROW_HEIGHT, type MemberRowStyle, memberRow } from './memberRow';

const ROW_GAP = 10;
const LIST_MARGIN = 4;

export interface PeakTabs {
  /** In the order of the tabs. */
  readonly peaks: readonly SectPeakId[];
  readonly chosen: SectPeakId;
  choose(peak: SectPeakId): void;
}

export interface MemberListStyle {
  readonly members: readonly DiscipleRecord[];
  readonly emptyText: string;
  /** Asked only for the rows in view. */
  describe?(member: DiscipleRecord): MemberRowStyle;
  /** Adds a tab for each peak and lists only the members of the chosen one. */
  readonly peakTabs?: PeakTabs;
  /** The list scrolls back to its top when one of these values changes. */
  readonly resetOn?: readonly unknown[];
}

/** The height at which a list without tabs shows this many rows. */
export function getMemberListHeight(rows: number): number {
  return rows * (MEMBER_ROW_HEIGHT + ROW_GAP) - ROW_GAP + 2 * LIST_MARGIN;
}

/** A windowed list of members that fills a `grow` or `fixed` slot. It holds no state but its scroll position. */
export function memberList(parent: GameNode, style: MemberListStyle): WindowedList {
  const { peakTabs, describe, emptyText, resetOn = [] } = style;
  const members = peakTabs ? style.members.filter(({ peak }) => peak === peakTabs.chosen) : style.members;
  let list!: WindowedList;
  column(parent, { name: 'MemberList', gap: 14 }, [
    peakTabs &&
      (slot => {
        const items = peakTabs.peaks.map(id => ({ id, label: SECT_PEAK_NAMES[id] }));
        tabs(slot, items, peakTabs.chosen, peakTabs.choose, { gap: 8 });
      }),
    grow(slot => {
      list = windowedList(slot, {
        rowHeight: MEMBER_ROW_HEIGHT,
        gap: ROW_GAP,
        margin: LIST_MARGIN,
        count: members.length,
        drawCell: (cell, index) => memberRow(cell, members[index], describe?.(members[index])),
        emptyText,
        resetOn: [peakTabs?.chosen, ...resetOn],
      });
    }),
  ]);
  return list;
}
