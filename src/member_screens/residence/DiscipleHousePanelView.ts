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
  Fold,
  fixed,
  foldArrow,
  grow,
  type Item,
  LEVEL_BADGE_PATH,
  onTap,
  PanelView,
  PopupSlot,
  palette,
  progressBar,
  row,
  scrollColumn,
  sectionHeading,
  text,
} from '../../ui';
import { describePatient, describeResident } from './residentRows';

const GROUP_ORDER: readonly DiscipleIdentity[] = [
  'sect_master',
  'supreme_elder',
  'elder',
  'peak_master',
  'true_disciple',
  'inner_disciple',
  'outer_disciple',
];

const HEADER_HEIGHT = 82;
const LIST_BOTTOM_MARGIN = 18;

/** A card with a list of members that folds away. */
interface MemberCard {
  /** The node's name, and the key under which its fold is kept. */
  readonly name: string;
  readonly title: string;
  readonly members: readonly DiscipleRecord[];
  /** A longer list scrolls. */
  readonly visibleRows: number;
  describe(member: DiscipleRecord): MemberRowStyle;
}

function capacityCard(parent: GameNode, living: number): void {
  const capacity = ShanmenRepository.getCapacity();
  const color = living >= capacity ? palette.ember : palette.jade;
  card(parent, { name: 'CapacityCard', padding: { x: 30, y: 22 } }, [
    slot => text(slot, `在册人数 ${living} / ${capacity}`, { style: 'label' }),
    slot => progressBar(slot, capacity > 0 ? living / capacity : 0, { color }),
  ]);
}

function describeStewardCare(): string {
  const { effect } = SECT_STEWARD_POSTS.residence;
  return SectStewardService.getSteward('residence') ? `${effect}（生效中）` : `任命后${effect}`;
}

/** The residence: how full it is, who is resting, every living member by identity, and the steward. */
export class DiscipleHousePanelView extends PanelView {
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
    this.watch(
      DiscipleRepository.onChanged(this.requestRefresh),
      SectStewardService.onChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'DiscipleHousePanelView', phase: 'ui' }),
    );
  }

  protected override build(): void {
    const living = DiscipleRepository.listLiving();
    const injured = living.filter(({ status }) => status === 'injured');
    buildingPage(this.node, 'jusuo', slot => capacityCard(slot, living.length), [
      this.cardUnlessEmpty({
        name: 'RestCard',
        members: injured,
        title: `静养中 ${injured.length} 人`,
        visibleRows: 3,
        describe: member => describePatient(this.popups, member),
      }),
      slot => sectionHeading(slot, '入住成员'),
      grow(slot => this.buildRoster(slot, living)),
      slot => stewardCard(slot, this.node, 'residence', describeStewardCare()),
    ]);
  }

  private buildRoster(parent: GameNode, living: readonly DiscipleRecord[]): void {
    if (living.length === 0) {
      text(parent, '暂无所内弟子', { color: palette.inkSoft });
      return;
    }
    const groups = GROUP_ORDER.map(identity => {
      const members = living.filter(member => member.identity === identity);
      return this.cardUnlessEmpty({
        name: `Group_${identity}`,
        members,
        title: `${DISCIPLE_IDENTITY_NAMES[identity]} ${members.length}`,
        visibleRows: 5,
        describe: describeResident,
      });
    });
    scrollColumn(parent, { name: 'Roster', gap: 14 }, groups);
  }

  private cardUnlessEmpty({ name, title, members, visibleRows, describe }: MemberCard): Item {
    if (members.length === 0) return null;
    const fold = this.folds.get(name) ?? new Fold(this.requestRefresh, true);
    this.folds.set(name, fold);
    const { progress } = fold;
    const listHeight = getMemberListHeight(Math.min(members.length, visibleRows)) * progress;
    const header = (slot: GameNode) =>
      row(slot, { name: 'Header', height: HEADER_HEIGHT, padding: { x: 12 } }, [
        grow(slot => text(slot, title, { style: 'label', color: palette.accent })),
        fixed(28, slot => foldArrow(slot, progress)),
      ]);
    const padding = { x: 28, bottom: LIST_BOTTOM_MARGIN * progress };
    return slot =>
      column(slot, { name, background: 'card', padding }, [
        slot => onTap(header(slot), () => fold.toggle()),
        progress > 0 && fixed(listHeight, slot => memberList(slot, { members, describe, emptyText: '' })),
      ]);
  }
}
