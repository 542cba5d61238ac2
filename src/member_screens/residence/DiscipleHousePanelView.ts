/*
 * Draws the residence panel: a capacity card, the resting members if there are any, the living
 * members grouped by identity, and the steward's card. Every build reads the members afresh from
 * the repository, and changes to members, the steward or the month ask for a refresh. What must
 * outlive a rebuild, the folds and the popup slot, is held by the panel itself. Both kinds of
 * member card share one description, so the same code measures, folds and draws them.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import { Assets, type GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_IDENTITY_NAMES, type DiscipleIdentity } from '../../members/DiscipleTypes';
import { getMemberListHeight, memberList } from '../../members/screens/memberList';
import type { MemberRowStyle } from '../../members/screens/memberRow';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { SectStewardService } from '../../sect/SectStewardService';
import { SECT_STEWARD_POSTS } from '../../sect/SectStewardTable';
import { buildingPage } from '../../sect/screens/buildingPage';
import { stewardCard } from '../../sect/screens/stewardCard';
import {
  card,
  column,
  emptyNote,
  Fold,
  fixed,
  foldArrow,
  grow,
  LEVEL_BADGE_PATH,
  onTap,
  PanelView,
  PopupSlot,
  palette,
  progressBar,
  row,
  sectionHeading,
  text,
  windowedList,
} from '../../ui';
import { describePatient, describeResident } from './residentRows';

/**
 * The groups appear in this order. A member whose identity is missing here would count towards the
 * capacity but show up in no group.
 */
const GROUP_ORDER: readonly DiscipleIdentity[] = [
  'sect_master',
  'supreme_elder',
  'elder',
  'peak_master',
  'true_disciple',
  'inner_disciple',
  'outer_disciple',
];

/**
 * Used both to draw the header and to work out the row height of the roster, which must agree.
 */
const HEADER_HEIGHT = 82;
const LIST_BOTTOM_MARGIN = 18;

/** A card with a list of members that folds away. */
interface MemberCard {
  /** The node's name, and the key under which its fold is kept. */
  readonly name: string;
  /**
   * Carries the member count, so it changes while the name, and with it the fold, stays the same.
   */
  readonly title: string;
  readonly members: readonly DiscipleRecord[];
  /** A longer list scrolls. */
  readonly visibleRows: number;
  describe(member: DiscipleRecord): MemberRowStyle;
}

/**
 * The bar turns from jade to ember as soon as the residence is full, not only when it is over. A
 * capacity of zero draws an empty bar instead of dividing by zero.
 */
function capacityCard(parent: GameNode, living: number): void {
  const capacity = ShanmenRepository.getCapacity();
  const color = living >= capacity ? palette.ember : palette.jade;
  card(parent, { name: 'CapacityCard', padding: { x: 30, y: 22 } }, [
    slot => text(slot, `在册人数 ${living} / ${capacity}`, { style: 'label' }),
    slot => progressBar(slot, capacity > 0 ? living / capacity : 0, { color }),
  ]);
}

/**
 * The effect is worded as a promise until a steward is appointed, then as being in force.
 */
function describeStewardCare(): string {
  const { effect } = SECT_STEWARD_POSTS.residence;
  return SectStewardService.getSteward('residence') ? `${effect}（生效中）` : `任命后${effect}`;
}

/** The residence: how full it is, who is resting, every living member by identity, and the steward. */
export class DiscipleHousePanelView extends PanelView {
  /**
   * Outlives the rebuilds, so a card that the player folded stays folded when its members change.
   */
  private readonly folds = new Map<string, Fold>();
  private readonly popups = new PopupSlot(this.node);

  /** Levels, realms and statuses change while the panel is hidden, not all of them with a notification. */
  override onShownAgain(): void {
    this.requestRefresh();
  }

  protected override async load(): Promise<void> {
    await Assets.loadFrame(LEVEL_BADGE_PATH);
  }

  protected override subscribe(): void {
    // A new month alone shortens the rests on show, so time is watched beside the members and the
    // steward.
    this.watch(
      DiscipleRepository.onChanged(this.requestRefresh),
      SectStewardService.onChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'DiscipleHousePanelView', phase: 'ui' }),
    );
  }

  protected override build(): void {
    const living = DiscipleRepository.listLiving();
    // The injured are listed twice: here with their rest and a button for medicine, and again in
    // the group of their identity.
    const injured = living.filter(({ status }) => status === 'injured');
    const resting: MemberCard = {
      name: 'RestCard',
      members: injured,
      title: `静养中 ${injured.length} 人`,
      visibleRows: 3,
      describe: member => describePatient(this.popups, member),
    };
    // The rest card is left out altogether when nobody is injured; its entry is then false instead
    // of a drawing function.
    buildingPage(this.node, 'jusuo', slot => capacityCard(slot, living.length), [
      injured.length > 0 && (slot => this.buildCard(slot, resting)),
      slot => sectionHeading(slot, '入住成员'),
      grow(slot => this.buildRoster(slot, living)),
      slot => stewardCard(slot, this.node, 'residence', describeStewardCare()),
    ]);
  }

  private buildRoster(parent: GameNode, living: readonly DiscipleRecord[]): void {
    if (living.length === 0) {
      emptyNote(parent, '暂无所内弟子');
      return;
    }
    // Empty groups are dropped after the mapping, so the indexes used by the list below refer only
    // to groups that are drawn.
    const groups = GROUP_ORDER.map((identity): MemberCard => {
      const members = living.filter(member => member.identity === identity);
      return {
        name: `Group_${identity}`,
        members,
        title: `${DISCIPLE_IDENTITY_NAMES[identity]} ${members.length}`,
        visibleRows: 5,
        describe: describeResident,
      };
    }).filter(({ members }) => members.length > 0);
    windowedList(parent, {
      count: groups.length,
      // Must match what buildCard draws for the same group, or the cards would overlap or leave
      // gaps. Both take their figures from measureCard.
      rowHeight: index => HEADER_HEIGHT + this.measureCard(groups[index]).bodyHeight,
      drawCell: (cell, index) => this.buildCard(cell, groups[index]),
    });
  }

  /** The parts below the header, as far as the card is unfolded. */
  private measureCard({ name, members, visibleRows }: MemberCard) {
    // A card seen for the first time gets an unfolded fold. The fold is given the panel's refresh,
    // so that the card is measured and drawn again as it moves.
    const fold = this.folds.get(name) ?? new Fold(this.requestRefresh, true);
    this.folds.set(name, fold);
    // The list takes the height of its members up to the visible rows, scaled by the fold. The
    // margin shrinks along with it: half folded, 18 becomes 9, and fully folded only the header is
    // left.
    const listHeight = getMemberListHeight(Math.min(members.length, visibleRows)) * fold.progress;
    return { fold, listHeight, bodyHeight: listHeight + LIST_BOTTOM_MARGIN * fold.progress };
  }

  /**
   * Draws one card, for the resting as well as for a group of the roster. The whole header takes
   * the tap, not just the arrow.
   */
  private buildCard(parent: GameNode, group: MemberCard): void {
    const { name, title, members, describe } = group;
    const { fold, listHeight } = this.measureCard(group);
    const { progress } = fold;
    const header = (slot: GameNode) =>
      row(slot, { name: 'Header', height: HEADER_HEIGHT, padding: { x: 12 } }, [
        grow(slot => text(slot, title, { style: 'label', color: palette.accent })),
        fixed(28, slot => foldArrow(slot, progress)),
      ]);
    const padding = { x: 28, bottom: LIST_BOTTOM_MARGIN * progress };
    // A fully folded card builds no list at all. The list is never empty here, since both callers
    // leave out cards without members.
    column(parent, { name, background: 'card', padding }, [
      slot => onTap(header(slot), () => fold.toggle()),
      progress > 0 && fixed(listHeight, slot => memberList(slot, { members, describe, emptyText: '' })),
    ]);
  }
}
