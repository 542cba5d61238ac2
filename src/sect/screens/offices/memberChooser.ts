import { clamp } from '../../../base/rounding';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { getMemberListHeight, type MemberListStyle, memberList } from '../../../members/screens/memberList';
import { button, column, fixed, grow, row, text, type WindowedList } from '../../../ui';

/** The half row shows that the list scrolls. */
const MAX_VISIBLE_ROWS = 5.5;
const MIN_VISIBLE_ROWS = 2;

export interface ChooserHeader {
  readonly title: string;
  /** Defaults to "返 回". */
  readonly backLabel?: string;
  /** Under the title: what the choice brings. */
  readonly note?: string;
  onBack(): void;
}

export function describeRealm(member: DiscipleRecord): string {
  return `境界 ${getRealmName(member.realm)}`;
}

/** The first line of a card that shows a choice in place of its usual content. */
export function chooserHeader(parent: GameNode, header: ChooserHeader): GameNode {
  const { title, backLabel = '返 回', onBack } = header;
  return row(parent, { name: 'ChooserHeader', gap: 16 }, [
    grow(slot => text(slot, title, { style: 'label' })),
    slot => button(slot, backLabel, onBack, { name: 'Back', kind: 'plain', width: 148 }),
  ]);
}

/** A list of members under a header with a back button, for the inside of a card. It chooses its own height. */
export function memberChooser(parent: GameNode, style: ChooserHeader & MemberListStyle): WindowedList {
  const { note } = style;
  const rows = clamp(style.members.length, MIN_VISIBLE_ROWS, MAX_VISIBLE_ROWS);
  let list!: WindowedList;
  column(parent, { name: 'MemberChooser', gap: 14 }, [
    slot => chooserHeader(slot, style),
    !!note && (slot => text(slot, note, { style: 'caption', wrap: true })),
    fixed(getMemberListHeight(rows), slot => {
      list = memberList(slot, style);
    }),
  ]);
  return list;
}
