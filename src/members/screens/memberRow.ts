import { ToastCenter } from '../../core/log/ToastCenter';
import type { Color, GameNode } from '../../engine';
import {
  type ButtonStyle,
  button,
  column,
  grow,
  type Item,
  markOutline,
  onTap,
  palette,
  pickerRowGround,
  row,
  selectionMark,
  tag,
  text,
} from '../../ui';
import type { DiscipleRecord } from '../DiscipleRecord';
import { type DiscipleIdentity, formatDiscipleIdentity, getRealmName } from '../DiscipleTypes';
import { memberPortrait } from './memberPortrait';

export const MEMBER_ROW_HEIGHT = 116;

const PORTRAIT_SIZE = 88;
const UNAVAILABLE_OPACITY = 130;

const IDENTITY_COLORS: Partial<Record<DiscipleIdentity, Color>> = {
  sect_master: palette.cinnabar,
  supreme_elder: 0x75589a,
  peak_master: palette.accent,
  elder: 0x8c5547,
  true_disciple: 0x44688f,
  inner_disciple: palette.jade,
};

/** The button at the end of a row. */
export interface MemberRowAction
  extends Pick<ButtonStyle, 'kind' | 'isChosen' | 'enabled' | 'name' | 'width'> {
  readonly label: string;
  /** Gets the button, as the anchor for a tip. */
  run(button: GameNode): void;
}

/** An empty style shows portrait, name, identity and realm. */
export interface MemberRowStyle {
  /** The node's name; `Member_<id>` by default. */
  name?: string;
  /** In place of the member's name, on a row that stands for the member's team. */
  title?: string;
  /** In place of a name on the row of a vacant seat; a dash by default. */
  vacantName?: string;
  /** Beside the name. Defaults to the member's identity; null shows none. */
  tag?: string | null;
  /** Under the name. Defaults to the realm. */
  detail?: string;
  detailColor?: Color;
  /** A drawback of choosing the member, in a line of its own. */
  warning?: string | null;
  /** Short figures on the right, such as "丹道 57". */
  columns?: readonly string[];
  /** Anything else on the right, in front of the action: a status tag, a bar. */
  trailing?: Item;
  /** Why the member can't be chosen. It greys the row, is shown under the name, and answers taps as a toast. */
  reason?: string | null;
  /** Answers the taps on a row with a `reason`, in place of the toast. */
  onRefused?(row: GameNode): void;
  /** When set, true or false, the row starts with a selection mark. */
  isChosen?: boolean;
  /** Outlines the row in gold. */
  isMarked?: boolean;
  action?: MemberRowAction;
  onPortraitTap?(): void;
  /** A tap anywhere else on the row. */
  onTap?(row: GameNode): void;
}

function nameAndDetail(parent: GameNode, member: DiscipleRecord | null, style: MemberRowStyle): void {
  const {
    reason,
    tag: word = member && formatDiscipleIdentity(member),
    detail = member ? getRealmName(member.realm) : '',
  } = style;
  const warning = reason ?? style.warning;
  const isMuted = !member || !!reason;
  const tagColor = isMuted ? palette.inkFaint : (IDENTITY_COLORS[member.identity] ?? palette.inkSoft);
  column(parent, { height: 0, gap: warning ? 0 : 6, align: 'start' }, [
    slot =>
      row(slot, { gap: 14 }, [
        slot =>
          text(slot, style.title ?? member?.name ?? style.vacantName ?? '——', {
            style: 'label',
            color: isMuted ? palette.inkSoft : palette.ink,
          }),
        !!word && (slot => tag(slot, word, tagColor)),
      ]),
    !!detail && (slot => text(slot, detail, { style: 'caption', color: style.detailColor })),
    !!warning && (slot => text(slot, warning, { style: 'caption', color: palette.cinnabar })),
  ]);
}

/** One member in a list or on a card, as wide as its slot. Null gives the row of a vacant seat. */
export function memberRow(
  parent: GameNode,
  member: DiscipleRecord | null,
  style: MemberRowStyle = {},
): GameNode {
  const { name = `Member_${member?.id ?? 'vacant'}`, columns = [], reason, isChosen, action } = style;
  const { onRefused = () => ToastCenter.show(member ? `${member.name}：${reason}` : `${reason}`) } = style;
  const unlessRefused = (run: () => void) => (reason ? () => onRefused(node) : run);
  const actionButton = (slot: GameNode, { label, run, ...look }: MemberRowAction) => {
    const buttonStyle = { name: 'Action', width: 148, enabled: !reason, ...look };
    const made = button(
      slot,
      label,
      unlessRefused(() => run(made.node)),
      buttonStyle,
    );
  };
  const node: GameNode = row(
    parent,
    {
      name,
      height: MEMBER_ROW_HEIGHT,
      padding: { x: 14 },
      gap: 14,
      background: pickerRowGround(!!isChosen, !!reason),
    },
    [
      isChosen !== undefined && (slot => selectionMark(slot, isChosen)),
      slot => {
        const picture = memberPortrait(slot, member, PORTRAIT_SIZE);
        picture.opacity = reason || !member ? UNAVAILABLE_OPACITY : 255;
        if (style.onPortraitTap) onTap(picture, style.onPortraitTap);
      },
      grow(slot => nameAndDetail(slot, member, style)),
      ...columns.map(
        figure => (slot: GameNode) =>
          text(slot, figure, {
            style: 'detail',
            bold: true,
            color: reason ? palette.inkSoft : palette.accent,
          }),
      ),
      style.trailing,
      action && (slot => actionButton(slot, action)),
    ],
  );
  if (style.isMarked) markOutline(node, -2);
  if (style.onTap)
    onTap(
      node,
      unlessRefused(() => style.onTap?.(node)),
    );
  return node;
}
