/*
 * Opens a popup with a table of a force's living members. One list of columns drives both the
 * header and the rows, so titles and values share the same widths. The members are read once when
 * the popup is built, and the windowed list asks for rows by their index in that array; later
 * changes to the roster don't reach an open table.
 */
import type { GameNode } from '../../../engine';
import { DISCIPLE_GENDER_NAMES, getRealmName } from '../../../members/DiscipleTypes';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import {
  buttonRow,
  column,
  divider,
  fixed,
  formatShort,
  grow,
  Popup,
  palette,
  row,
  type TextOptions,
  text,
  wash,
  windowedList,
} from '../../../ui';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { getPostName } from '../../../world/rosters/ForcePosts';
import type { ForceRosterMember } from '../../../world/rosters/ForceRosterMember';
import { listLivingMembers } from './forceRoster';

/**
 * `weight` is the column's share of the width that the portrait leaves free, and `style` applies
 * to values but not to the title.
 */
interface Column {
  readonly title: string;
  readonly weight: number;
  readonly style?: TextOptions;
  read(entry: ForceRosterMember): string;
}

/**
 * Must stay above the portrait size; 80 leaves 16 to spare around a portrait of 64.
 */
const ROW_HEIGHT = 80;
const PORTRAIT_SIZE = 64;

/**
 * The weights add up to 750, so the realm column with 190 takes about a quarter. Changing one
 * weight shifts all the other columns.
 */
const COLUMNS: readonly Column[] = [
  { title: '姓名', weight: 140, style: { bold: true }, read: ({ disciple }) => disciple.name },
  { title: '年龄', weight: 90, read: ({ disciple }) => String(Math.floor(disciple.age)) },
  { title: '性别', weight: 70, read: ({ disciple }) => DISCIPLE_GENDER_NAMES[disciple.gender] },
  { title: '境界', weight: 190, read: ({ disciple }) => getRealmName(disciple.realm) },
  {
    title: '职位',
    weight: 130,
    // The name depends on the member's identity as well as on the position.
    read: ({ positionId, disciple }) => getPostName(positionId, disciple.identity),
  },
  {
    title: '战力',
    weight: 130,
    style: { bold: true, color: palette.accent },
    // Worked out whenever the cell is drawn, not once for the whole roster.
    read: ({ disciple }) => formatShort(calculateDiscipleCombatPower(disciple)),
  },
];

/** Without an entry it is the header. */
function tableRow(parent: GameNode, entry?: ForceRosterMember, isShaded = false): void {
  // The portrait's place is kept in the header too, where it stays empty; without it the titles
  // would shift to the left of their values.
  row(parent, { padding: { left: 12 }, background: isShaded ? wash(palette.gold) : undefined }, [
    fixed(PORTRAIT_SIZE, slot => entry && memberPortrait(slot, entry.disciple, PORTRAIT_SIZE)),
    ...COLUMNS.map(({ title, weight, style, read }) => {
      // A column without a style gives undefined here, and spreading that adds nothing, so the
      // cell keeps the plain detail style.
      const look = entry ? style : { bold: true, color: palette.inkSoft };
      const value = entry ? read(entry) : title;
      return grow(slot => text(slot, value, { style: 'detail', align: 'center', ...look }), weight);
    }),
  ]);
}

/** The living members of a force, in roster order. */
export function openMemberList(owner: GameNode, force: ForceDefinition): void {
  const members = listLivingMembers(force);
  const popup = new Popup({
    owner,
    title: '成员信息',
    ground: 'page',
    width: 920,
    height: 1640,
  });
  popup.body.name = 'ForceMemberList';
  column(popup.content, { gap: 14 }, [
    slot => text(slot, force.name, { style: 'heading' }),
    divider(),
    fixed(40, slot => tableRow(slot)),
    grow(slot =>
      windowedList(slot, {
        rowHeight: ROW_HEIGHT,
        gap: 0,
        count: members.length,
        // Shading starts with the first member, next to the header, which is left plain.
        drawCell: (cell, index) => tableRow(cell, members[index], index % 2 === 0),
        emptyText: '该势力已无在世成员',
      }),
    ),
    slot => buttonRow(slot, [{ label: '返回', kind: 'plain', run: () => popup.close() }]),
  ]);
  // Opened only after the content is in place.
  popup.open();
}
