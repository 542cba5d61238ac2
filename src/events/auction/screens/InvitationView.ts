/*
 * Shows the invitation to an auction and lets the player choose who goes. Each time the items are
 * listed, the choice is checked against the members who can go at that moment, and the first of
 * them is proposed when the choice is missing or no longer possible. A tap on a row stores an id
 * and refreshes; the button sends the chosen member through `WorldAuctionService`.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { formatMonth } from '../../../core/time/calendar';
import { getCalendarMonthsUntil } from '../../../core/time/timePoints';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { memberList } from '../../../members/screens/memberList';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { addPiece, button, grow, type Item, palette, picture, sectionHeading, text } from '../../../ui';
import type { AuctionEvent } from '../AuctionEvent';
import { WorldAuctionService } from '../WorldAuctionService';
import { formatMemberUnavailableReason } from './auctionTexts';

const LETTER = { width: 900, height: 270 };

function letter(parent: GameNode, { opensAtMonth }: AuctionEvent): void {
  const node = addPiece(parent, 'Letter', {}, LETTER.width, LETTER.height);
  picture(node, 'textures/common/juanzhou', { ...LETTER, sliced: true });
  const lines = [`拍卖日期　${formatMonth(opensAtMonth)}`, '拍卖地点　本会驻地', '邀请贵宗派遣一名弟子赴会'];
  text(node, lines.join('\n'), { style: 'heading', bold: false, lineHeight: 56 });
}

/** The host's letter and the choice of a representative. */
export class InvitationView {
  /**
   * An id and not a record, so that every listing looks the member up anew.
   */
  private chosenId: string | null = null;
  /** Whether the player has chosen somebody else than was proposed. */
  hasUnsavedChoice = false;

  constructor(private readonly refresh: () => void) {}

  listItems(event: AuctionEvent): Item[] {
    const members = TaskDispatchService.listMembersForDispatch();
    const canGo = ({ id }: DiscipleRecord) =>
      !WorldAuctionService.getPlayerDispatchUnavailableReason(event.id, id);
    // The order of the dispatch list decides who is proposed: the first member without an
    // obstacle.
    const proposed = members.find(canGo);
    const chosen = members.find(member => member.id === this.chosenId && canGo(member)) ?? proposed;
    // Written back before the rows are built, so the marked row, the label and the member who is
    // sent are the same. If nobody can go it becomes null and the button is disabled.
    this.chosenId = chosen?.id ?? null;
    // Both come from the same list, so comparing the objects is enough. Tapping the proposed
    // member again leaves nothing unsaved.
    this.hasUnsavedChoice = chosen !== proposed;
    return [
      slot => letter(slot, event),
      slot =>
        text(slot, `距开场约${getCalendarMonthsUntil(event.opensAtMonth)}月`, {
          style: 'label',
          color: palette.accent,
        }),
      slot => sectionHeading(slot, '选择赴会弟子'),
      grow(slot =>
        memberList(slot, {
          members,
          emptyText: '暂无可派弟子',
          describe: member => this.describeRow(event, member),
        }),
      ),
      slot => text(slot, chosen ? `已选：${chosen.name}` : '尚未选择赴会弟子', { style: 'label' }),
      slot =>
        button(slot, chosen ? '派遣赴会' : '暂无可派弟子', () => this.dispatch(event), {
          name: 'DispatchButton',
          width: 460,
          height: 100,
          enabled: !!chosen,
        }),
    ];
  }

  private describeRow(event: AuctionEvent, { id, name }: DiscipleRecord): MemberRowStyle {
    const refusal = WorldAuctionService.checkPlayerDispatch(event.id, id);
    // The travel time is found even for a member who is refused, and it takes precedence in the
    // column. The obstacle appears there only if no time can be worked out.
    const months = WorldAuctionService.getPlayerTravelMonths(event.id, id);
    const obstacle = refusal ? formatMemberUnavailableReason(refusal) : '行程待定';
    return {
      reason: refusal?.reason,
      columns: [months === null ? obstacle : `约${months}月`],
      isChosen: id === this.chosenId,
      onRefused: () => ToastCenter.show(`${name}${refusal?.reason}，无法赴会`, true),
      onTap: () => {
        // Stored unchecked; the refresh leads to `listItems`, which falls back to the proposal if
        // this member can't go.
        this.chosenId = id;
        this.refresh();
      },
    };
  }

  /**
   * The button is disabled without a choice, but the id is tested again because it may be null by
   * type.
   */
  private dispatch(event: AuctionEvent): void {
    if (!this.chosenId) {
      ToastCenter.show('请先选择一名可赴会弟子', true);
    } else if (
      succeededOrToast(WorldAuctionService.dispatchPlayer(event.id, this.chosenId), { highlight: true })
    ) {
      this.hasUnsavedChoice = false;
      ToastCenter.show('代表已经携带宗门灵石出发，抵达后进入现场竞拍');
    } else {
      // The refusal has already been shown, and the list is rebuilt because the member or the
      // event may have changed since it was drawn.
      this.refresh();
    }
  }
}
