/*
 * Shows members as a row of avatars that scrolls sideways, and keeps nodes only for the stretch in
 * view. Every scroll event works out that stretch again, destroys the entries that left it and
 * draws those that came in. Nodes are found by position in the member list, so the list must keep
 * its order for as long as the strip lives. A change of selection redraws the two entries
 * concerned in place, without rebuilding the strip.
 */
import { GameNode, Mask } from '../../engine';
import { BreakthroughReminders } from '../../growth/cultivation/BreakthroughReminders';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getRealmName } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { memberPortrait } from '../../members/screens/memberPortrait';
import { addPiece, carryOver, column, LightBounceScrollView, onTap, palette, shape, text } from '../../ui';
import { reminderDot } from './reminderDot';

const STRIP_HEIGHT = 202;
const ENTRY_WIDTH = 142;
/** Five and a half entries fit, so the cut one shows that the strip scrolls. */
const PITCH = 148;
const AVATAR_SIZE = 116;
/** Entries kept beyond each edge, so that a quick flick shows no gap. */
const SPARE_ENTRIES = 1;

export interface MemberStripOptions {
  readonly members: readonly DiscipleRecord[];
  readonly selectedId: string | null;
  readonly emptyHint: string;
  /**
   * Called detached from the options object, so an implementation must not rely on `this`.
   */
  select(member: DiscipleRecord): void;
}

/** The row of avatars. Only the entries in view exist; the scroll position survives a rebuild. */
export class MemberStrip {
  private readonly view: LightBounceScrollView;
  private readonly content: GameNode;
  /**
   * Keyed by index in `options.members`; an index without a key has no node at the moment.
   */
  private readonly entries = new Map<number, GameNode>();
  /** Centres a list that is too short to scroll. */
  private readonly margin: number;
  /**
   * Starts from the options and then follows `markSelected`, while `options.selectedId` keeps its
   * first value.
   */
  private selectedId: string | null;

  constructor(
    slot: GameNode,
    private readonly options: MemberStripOptions,
  ) {
    const { width } = slot;
    const listWidth = options.members.length * PITCH;
    this.selectedId = options.selectedId;
    // Three members take 444, so a slot 814 wide leaves (814 - 444) / 2 = 185 on each side. A list
    // wider than the slot gets 0.
    this.margin = Math.max(0, width - listWidth) / 2;

    const node = addPiece(slot, 'MemberStrip', {}, width, STRIP_HEIGHT);
    node.addComponent(Mask);
    this.content = node.addChild(new GameNode('Content')).setAnchor(0, 0.5);
    this.content.setPosition(-width / 2, 0).setSize(Math.max(width, listWidth), STRIP_HEIGHT);
    this.view = node.addComponent(LightBounceScrollView);
    Object.assign(this.view, { content: this.content, horizontal: true, vertical: false });
    // The motion is restored before the first `showEntriesInView`, which then builds the entries
    // for the restored offset instead of those at the start.
    const motion = carryOver(node, 'scroll', () => this.view.getMotion());
    if (motion) this.view.resume(motion);
    node.on('scrolling', () => this.showEntriesInView());
    this.showEntriesInView();
    if (listWidth === 0) text(node, options.emptyHint, { name: 'EmptyHint', color: palette.inkSoft });
  }

  /** Null while the member is far out of view. */
  getEntry(memberId: string): GameNode | null {
    return this.entries.get(this.indexOf(memberId)) ?? null;
  }

  /** Centres the member's entry, unless all of it is in view. */
  reveal(memberId: string): void {
    const index = this.indexOf(memberId);
    // Distance from the left edge of the view to the left edge of the entry's cell; negative when
    // the cell begins before the view.
    const left = this.margin + index * PITCH - this.view.getOffset().x;
    const room = this.view.node.width - PITCH;
    if (index < 0 || (left >= 0 && left <= room)) return;
    // In a view 814 wide, `room` is 666, so entry 10 scrolls to 1480 - 333 = 1147 and has 333 free
    // on both sides. The margin is left out because a list that has one fits the view and needs no
    // scrolling.
    this.view.scrollTo({ x: index * PITCH - room / 2 });
    this.showEntriesInView();
  }

  markSelected(memberId: string): void {
    // Both indexes are taken before `selectedId` is overwritten, and the overwrite comes before
    // the loop because `drawEntry` reads the field to choose its colours.
    const changed = [this.indexOf(this.selectedId), this.indexOf(memberId)];
    this.selectedId = memberId;
    for (const index of changed) {
      const entry = this.entries.get(index);
      // An entry out of view has no node to redraw; it gets the right look when scrolling brings
      // it back.
      if (!entry) continue;
      // Only the contents go. The entry node stays, and with it the tap handler.
      for (const child of entry.children) child.destroy();
      this.drawEntry(entry, this.options.members[index]);
    }
  }

  /**
   * Gives -1 for null or for a member not on the list. No entry is ever stored under -1, so
   * lookups with it find nothing.
   */
  indexOf(memberId: string | null): number {
    return this.options.members.findIndex(({ id }) => id === memberId);
  }

  private showEntriesInView(): void {
    const { members, select } = this.options;
    const offset = this.view.getOffset().x;
    // At offset 300 in a view 814 wide, `first` is 2 - 1 = 1 and `end` is 8 + 1 = 9, so entries 1
    // to 8 exist. `end` itself is excluded.
    const first = Math.max(0, Math.floor(offset / PITCH) - SPARE_ENTRIES);
    const end = Math.min(members.length, Math.ceil((offset + this.view.node.width) / PITCH) + SPARE_ENTRIES);
    // Deleting the current key while iterating a Map is well defined and skips no other entry.
    for (const [index, entry] of this.entries) {
      if (index >= first && index < end) continue;
      entry.destroy();
      this.entries.delete(index);
    }
    for (let index = first; index < end; index++) {
      if (this.entries.has(index)) continue;
      const member = members[index];
      const x = this.margin + (index + 0.5) * PITCH;
      const entry = addPiece(this.content, `Entry_${member.id}`, { x }, ENTRY_WIDTH, STRIP_HEIGHT);
      this.entries.set(index, entry);
      this.drawEntry(entry, member);
      onTap(entry, () => select(member));
    }
  }

  /**
   * Expects an empty entry: a new one, or one that `markSelected` has just cleared.
   */
  private drawEntry(entry: GameNode, member: DiscipleRecord): void {
    const isSelected = member.id === this.selectedId;
    const nameColor = isSelected ? palette.cinnabar : palette.ink;
    column(entry, { justify: 'end', padding: { bottom: 6 } }, [
      slot => avatar(slot, member, isSelected),
      slot => text(slot, member.name, { name: 'Name', style: 'label', color: nameColor, height: 46 }),
      slot =>
        text(slot, getRealmName(member.realm), {
          name: 'Realm',
          style: 'caption',
          lineHeight: 30,
          width: PITCH + 8,
        }),
    ]);
  }
}

function avatar(slot: GameNode, member: DiscipleRecord, isSelected: boolean): void {
  const node = memberPortrait(slot, member, AVATAR_SIZE, { name: 'Avatar', greyscale: isFallen(member) });
  if (isSelected) {
    const radius = AVATAR_SIZE / 2 + 4;
    shape(node, drawing => drawing.circle(0, 0, radius).stroke(palette.cinnabar, 5), 0, 0, 'SelectedRing');
  }
  if (BreakthroughReminders.isUnread(member)) reminderDot(node, 'BreakthroughReminderDot', 0);
}
