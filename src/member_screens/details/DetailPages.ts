import type { GameNode } from '../../engine';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { column, grow, rebuildChildren, scrollColumn, type TabItem, tabs } from '../../ui';
import { disciplineSection } from '../discipline/disciplineSection';
import type { MemberScreen } from '../MemberScreen';
import {
  combatSection,
  cultivationSection,
  skillsSection,
  spiritRootSection,
} from './attributes/attributeSections';
import { childLoadoutSection, loadoutSection } from './loadout/loadoutSection';
import { statusSection } from './statusSection';
import { talentsSection } from './talents/talentsSection';

type DetailTab = 'status' | 'attributes' | 'equipment' | 'talents';
type Section = (slot: GameNode, screen: MemberScreen, member: DiscipleRecord) => unknown;

const TABS: readonly TabItem<DetailTab>[] = [
  { id: 'status', label: '状态' },
  { id: 'attributes', label: '属性' },
  { id: 'equipment', label: '装备' },
  { id: 'talents', label: '天赋' },
];

const MEMBER_PAGES: Readonly<Record<DetailTab, readonly Section[]>> = {
  status: [statusSection, disciplineSection],
  attributes: [combatSection, cultivationSection, skillsSection, spiritRootSection],
  equipment: [loadoutSection],
  talents: [talentsSection],
};

const CHILD_PAGES: typeof MEMBER_PAGES = {
  ...MEMBER_PAGES,
  status: [statusSection],
  equipment: [childLoadoutSection],
};

/** The detail tabs and the page of the current one. One instance per screen keeps the tab and the scroll offsets. */
export class DetailPages {
  private tab: DetailTab = 'status';
  /** Shared by all members, so that the same figures stay in view while the player compares them. */
  private readonly scrollOffsets = new Map<DetailTab, number>();

  constructor(private readonly screen: MemberScreen) {}

  /** Runs at every rebuild and for every member, so it builds the current page only. */
  build(slot: GameNode, member: DiscipleRecord): void {
    let pageSlot: GameNode;
    const choose = (tab: DetailTab) => {
      this.tab = tab;
      rebuildChildren(pageSlot, () => this.buildPage(pageSlot, member));
    };
    column(slot, { name: 'DetailPages', gap: 10 }, [
      slot => tabs(slot, TABS, this.tab, choose, { gap: 10 }),
      grow(slot => {
        pageSlot = slot;
        this.buildPage(slot, member);
      }),
    ]);
  }

  private buildPage(slot: GameNode, member: DiscipleRecord): void {
    const { tab, screen, scrollOffsets } = this;
    const sections = (SectOffspringService.isChild(member.id) ? CHILD_PAGES : MEMBER_PAGES)[tab];
    const { node, view } = scrollColumn(
      slot,
      { name: `SectionPage_${tab}`, gap: 14, padding: { bottom: 4 }, resetOn: [tab] },
      sections.map(section => slot => section(slot, screen, member)),
    );
    const y = scrollOffsets.get(tab) ?? 0;
    // A page that took over its predecessor's position keeps gliding; `scrollTo` would stop it.
    if (view.getOffset().y !== y) view.scrollTo({ y });
    node.on('scrolling', () => scrollOffsets.set(tab, view.getOffset().y));
  }
}
