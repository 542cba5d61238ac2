/*
 * Shows a party in a popup: a header, a list of people whose rows fold open, and orders when the
 * party has a task. The constructor sizes the popup once from the first party and then calls
 * `update`, which the owner repeats with fresh parties. An update rebuilds the content only if the
 * signature or the texts of a drawn card have changed. The open row is remembered by the member's
 * id and so outlasts a rebuild. Recalls and moves are passed to the callbacks in the options.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import {
  BUTTON_HEIGHT,
  button,
  buttonRow,
  column,
  fixed,
  foldingList,
  getPopupContentWidth,
  getPopupSizeFor,
  grow,
  Popup,
  type PopupStyle,
  palette,
  rebuildChildren,
  row,
  tag,
  text,
} from '../../../ui';
import { TaskDispatchService } from '../../TaskDispatchService';
import type { ActiveTaskEntry } from '../../TaskEntry';
import { CARD_HEIGHT, getDrawerHeight, memberCard, memberDrawer } from './memberCard';
import { describeMember, type MemberTexts } from './memberTexts';
import type { Party } from './Party';
import { FIGHTING } from './parties';
import { getRecallLabel, getRecallRefusal } from './TeamRecall';

const CONTENT_WIDTH = getPopupContentWidth();
const GAP = 16;
const ROW_GAP = 10;
const ROW_PITCH = CARD_HEIGHT + ROW_GAP;
/** The half row shows that the list goes on. */
const MAX_ROWS_IN_VIEW = 4.5;
const SUBTITLE_HEIGHT = 52;
const SUMMARY_LINE_HEIGHT = 42;
/** Stands in the room that a short list keeps for a drawer. */
const DRAWER_HINT = '点按一行，查看属性与随身之物';

/**
 * `recall` without a member means the whole team.
 */
export interface PartyWindowOptions extends Pick<PopupStyle, 'owner' | 'isDocked'> {
  readonly expandedMemberId?: string;
  recall(taskId: string, member?: DiscipleRecord): void;
  move(taskId: string): void;
}

const listSummaryLines = ({ header }: Party) => header.summary.split('\n');

const getHeaderHeight = (party: Party) =>
  SUBTITLE_HEIGHT + listSummaryLines(party).length * SUMMARY_LINE_HEIGHT;

/**
 * Must be given the same texts as the drawer is drawn with. The last argument reserves room for
 * the recall button, which exists only when the party has a task.
 */
function measureDrawer(party: Party, member: DiscipleRecord): number {
  return getDrawerHeight(describeMember(party, member), CONTENT_WIDTH, party.task !== undefined);
}

/** A small party gets a lower window, though always with room for one open drawer. */
function getContentHeight(party: Party): number {
  const { members, task } = party;
  // Only the first five people are measured, as 4.5 rows are in view at most. A taller drawer
  // further down doesn't enlarge the window.
  const drawers = members.slice(0, Math.ceil(MAX_ROWS_IN_VIEW)).map(member => measureDrawer(party, member));
  const openRow = ROW_PITCH + Math.max(CARD_HEIGHT, ...drawers);
  // Ten people get the height of 4.5 rows. One person would need just a single row, so there the
  // row with its open drawer decides the height.
  const list = Math.max(openRow, Math.min(members.length, MAX_ROWS_IN_VIEW) * ROW_PITCH);
  return getHeaderHeight(party) + GAP + list + (task ? GAP + BUTTON_HEIGHT : 0);
}

/** Changes whenever the header, the list of people or the orders would look different. */
function getSignature({ header, members, task }: Party): string {
  // Only the ids of the members are included. Changes in a person's own figures are found by
  // comparing the texts of the cards.
  return JSON.stringify([header, members.map(({ id }) => id), task?.status]);
}

/** One showing of a party: a popup with its header, its people and, for the sect's own team, the orders. */
export class PartyWindow {
  readonly popup: Popup;
  private expandedMemberId: string | undefined;
  /**
   * No real signature is empty, so the first update is sure to build the window.
   */
  private signature = '';
  /**
   * Each drawn card with the texts it was drawn from, to tell later whether it is out of date.
   */
  private cards: { node: GameNode; member: DiscipleRecord; texts: MemberTexts }[] = [];

  constructor(
    party: Party,
    private readonly options: PartyWindowOptions,
  ) {
    // Has to be set before the first update, as the list reads it to decide which row starts open.
    this.expandedMemberId = options.expandedMemberId;
    this.popup = new Popup({
      ...getPopupSizeFor(getContentHeight(party)),
      title: party.header.title,
      owner: options.owner,
      isDocked: options.isDocked,
      pause: () => GameTimeService.acquirePause('WorldTaskTeamStatusPanel'),
    });
    this.popup.body.name = 'WorldTaskTeamStatusPanel';
    this.popup.open();
    this.update(party);
  }

  /** Builds the window again, but only if something on it has changed. */
  update(party: Party): void {
    const signature = getSignature(party);
    // Drops cards whose nodes no longer exist. Without this the array would grow with each redraw,
    // and old texts could force needless rebuilds.
    this.cards = this.cards.filter(({ node }) => node.isValid);
    // A function, so that the members are described again only when the signature is unchanged; a
    // new signature settles the matter without that work.
    const areCardsCurrent = () =>
      this.cards.every(
        ({ member, texts }) => JSON.stringify(describeMember(party, member)) === JSON.stringify(texts),
      );
    if (signature === this.signature && areCardsCurrent()) return;
    this.signature = signature;
    this.popup.setTitle(party.header.title);
    rebuildChildren(this.popup.content, () => this.build(party));
  }

  private build(party: Party): void {
    const { task } = party;
    column(this.popup.content, { gap: GAP }, [
      slot => this.header(slot, party),
      grow(slot => this.list(slot, party)),
      task && fixed(BUTTON_HEIGHT, slot => this.orders(slot, task)),
    ]);
  }

  private header(parent: GameNode, party: Party): void {
    const { subtitle, status, prominentHeader } = party.header;
    const style = prominentHeader ? 'label' : 'detail';
    column(parent, { name: 'Header', align: 'start' }, [
      fixed(SUBTITLE_HEIGHT, slot =>
        row(slot, { gap: GAP }, [
          grow(slot => text(slot, subtitle, { style: prominentHeader ? 'heading' : 'label' })),
          slot => tag(slot, status, status === FIGHTING ? palette.cinnabar : palette.accent),
        ]),
      ),
      ...listSummaryLines(party).map(line =>
        fixed(SUMMARY_LINE_HEIGHT, slot => text(slot, line, { style, color: palette.accent })),
      ),
    ]);
  }

  private list(parent: GameNode, party: Party): void {
    const { members, task } = party;
    // Gives -1 when no row is open or the person has left the party, and the list then starts with
    // its drawers closed.
    const open = members.findIndex(({ id }) => id === this.expandedMemberId);
    const rowsHeight = members.length * ROW_PITCH;
    // The hint needs more than a card's height of free room below the rows. In a list 600 high
    // with rows taking 200, the free part is the lower 400; its middle lies 100 below the centre,
    // hence the offset of minus half the rows' height.
    const hasSpareRoom = members.length > 0 && parent.height - rowsHeight > CARD_HEIGHT;
    const hint = hasSpareRoom
      ? text(parent, DRAWER_HINT, { style: 'caption', y: -rowsHeight / 2 }).node
      : null;
    if (hint) hint.active = open < 0;
    foldingList(parent, {
      count: members.length,
      gap: ROW_GAP,
      cardHeight: CARD_HEIGHT,
      drawerHeight: index => measureDrawer(party, members[index]),
      open: open < 0 ? null : open,
      emptyText: '眼下空无一人',
      drawCard: (node, index) => {
        const member = members[index];
        const texts = describeMember(party, member);
        // Filled while the list draws, so only cards that were really drawn are compared in
        // `update`.
        this.cards.push({ node, member, texts });
        memberCard(node, member, texts);
      },
      drawDrawer: (drawer, index) => {
        const member = members[index];
        const recall = task && ((slot: GameNode) => this.memberRecallButton(slot, task, member));
        memberDrawer(drawer, describeMember(party, member), recall);
      },
      // Stores the id and not the index, because the order of the members may differ at the next
      // build. The hint gives way to an open drawer and returns when it closes.
      onToggled: index => {
        this.expandedMemberId = index === null ? undefined : members[index].id;
        if (hint) hint.active = index === null;
      },
    });
  }

  private memberRecallButton(parent: GameNode, task: ActiveTaskEntry, member: DiscipleRecord): void {
    button(parent, getRecallLabel(task, member), () => this.options.recall(task.id, member), {
      name: 'MemberRecallAction',
      kind: 'danger',
      enabled: !getRecallRefusal(task, member),
    });
  }

  private orders(parent: GameNode, task: ActiveTaskEntry): void {
    // One refusal text serves twice: if there is one, the button is disabled and its `run` shows
    // the reason instead of starting the move.
    const moveRefusal = TaskDispatchService.getWorldTeamMoveUnavailableReason(task);
    buttonRow(parent, [
      {
        label: '前 往',
        name: 'TeamMoveAction',
        enabled: !moveRefusal,
        run: () => (moveRefusal ? ToastCenter.show(moveRefusal, true) : this.options.move(task.id)),
      },
      {
        label: getRecallLabel(task),
        name: 'TeamRecallAction',
        kind: 'danger',
        enabled: !getRecallRefusal(task),
        run: () => this.options.recall(task.id),
      },
    ]);
  }
}
