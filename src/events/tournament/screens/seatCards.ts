/*
 * Draws the three seats of a team as cards with portrait, name, note, score and button.
 * `seatCards` turns each position into a member or null, and `seatCard` words everything for
 * either case. Whether the seats are editable depends only on the presence of `choose`, so the
 * same cards serve the registration and the journey page.
 */
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { formatDiscipleIdentity } from '../../../members/DiscipleTypes';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  button,
  card,
  column,
  formatNumber,
  grow,
  onTap,
  palette,
  portrait,
  row,
  text,
  tip,
  wash,
} from '../../../ui';
import { getKunlunTaskId, type KunlunInvitation } from '../KunlunRules';
import { KUNLUN_THEMES } from '../KunlunTable';
import { getEligibilityReason, getScore } from '../representatives';

/**
 * Its length also sets the number of cards, filled or not.
 */
const SEAT_NAMES = ['一', '二', '三'];
const PORTRAIT_SIZE = 190;
/** Room for a reason of two lines. */
const NOTE_HEIGHT = 66;

export interface SeatActions {
  /** Missing when the seats are locked. */
  choose?(seat: number): void;
  inspect(member: DiscipleRecord): void;
}

function seatButton(
  parent: GameNode,
  member: DiscipleRecord | null,
  seat: number,
  actions: SeatActions,
): void {
  // `choose` is called without its object, so callers must supply a function that doesn't need
  // `this`.
  const { choose, inspect } = actions;
  const style = { name: `SeatButton${seat}`, kind: 'plain' } as const;
  // An editable seat always leads to the picker, filled or empty. A locked one shows its member,
  // or is disabled if there is none.
  if (choose) button(parent, member ? '更换' : '选择', () => choose(seat), style);
  else if (member) button(parent, '查看', () => inspect(member), style);
  else button(parent, '空席', () => tip(parent, '出战名单已锁定'), { ...style, enabled: false });
}

function seatCard(
  parent: GameNode,
  state: KunlunInvitation,
  member: DiscipleRecord | null,
  seat: number,
  actions: SeatActions,
): void {
  // The task of this very tournament is no objection, so a representative on the way isn't marked
  // in red as busy.
  const reason =
    member && member.currentTask !== getKunlunTaskId(state) ? getEligibilityReason(member) : null;
  // Falls from the objection to the member's identity, and for an empty seat to an invitation to
  // choose.
  const note = reason ?? (member ? formatDiscipleIdentity(member) : '选择一名出战代表');
  // Null for an empty seat, which the card replaces with its own wording.
  const score =
    member && `${KUNLUN_THEMES[state.kind].skillLabel} ${formatNumber(getScore(member, state.kind))}`;
  const color = member ? palette.jade : palette.inkSoft;
  // Tapping a filled portrait shows the member even while the seat is editable; changing the
  // member takes the button. An empty portrait opens the picker, or does nothing when `choose` is
  // missing.
  card(parent, { name: `Seat${seat}`, align: 'center', padding: 22, gap: 8 }, [
    slot => text(slot, SEAT_NAMES[seat], { style: 'label', color: palette.accent }),
    slot =>
      member
        ? onTap(memberPortrait(slot, member, PORTRAIT_SIZE), () => actions.inspect(member))
        : onTap(portrait(slot, { name: '＋', path: null }, PORTRAIT_SIZE), () => actions.choose?.(seat)),
    slot => text(slot, member?.name ?? '虚席以待', { style: 'heading', color: member ? palette.ink : color }),
    slot =>
      text(slot, note, {
        style: 'caption',
        color: reason ? palette.cinnabar : undefined,
        height: NOTE_HEIGHT,
        wrap: true,
        verticalAlign: 'top',
      }),
    slot =>
      column(slot, { padding: 8, background: wash(color) }, [
        slot => text(slot, score ?? '尚未选定', { style: 'label', color }),
      ]),
    slot => seatButton(slot, member, seat, actions),
  ]);
}

/** The three seats side by side. `seats` holds the roster indices of the filled ones. */
export function seatCards(
  parent: GameNode,
  state: KunlunInvitation,
  seats: readonly number[],
  actions: SeatActions,
): void {
  // Positions past the end of `seats` look up undefined: with only 4 chosen, the second and third
  // cards do so. The cards rely on getting null for them.
  row(
    parent,
    { gap: 14 },
    SEAT_NAMES.map((_, seat) =>
      grow(slot => seatCard(slot, state, DiscipleRepository.getByRosterIndex(seats[seat]), seat, actions)),
    ),
  );
}
