/*
 * Draws the panel from two things that outlast its nodes: the roster with its filter, and the id
 * of the selected member. Game events and the sections ask for a refresh, which ends in `build()`;
 * that method matches the selection against the current list before it lays out tools, tabs, strip
 * and details. Tapping an avatar takes a shorter way and refills the details alone. Sections and
 * popups reach back through the object from `createScreen()`, which `load()` has to make, together
 * with pages and settings, before the first build.
 */
import { GameTimeService } from '../core/time/GameTimeService';
import type { GameNode } from '../engine';
import { MemberAutoBreakthroughService } from '../growth/automation/MemberAutoBreakthroughService';
import { BreakthroughReminders } from '../growth/cultivation/BreakthroughReminders';
import type { PanelContext } from '../hud/panels/PanelContext';
import { OpeningGuideService } from '../hud/services/OpeningGuideService';
import { OpeningMainQuestService } from '../hud/services/OpeningMainQuestService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { MemberLoadoutService } from '../members/loadout/MemberLoadoutService';
import { RewardedAdOffer } from '../shell/ads/RewardedAdOffer';
import {
  addPiece,
  column,
  findGuideNode,
  type GuideTarget,
  grow,
  PanelView,
  PopupSlot,
  page,
  palette,
  rebuildChildren,
  row,
  spacer,
  text,
} from '../ui';
import { DetailPages } from './details/DetailPages';
import { memberFilterButton } from './filter/filterDialog';
import { createEmptyMemberFilterState, type MemberFilterState } from './filter/MemberFilterState';
import { categoryTabs } from './frame/categoryTabs';
import { cultivationBoostButton } from './frame/cultivationBoost';
import { getMainQuestGuideTarget } from './frame/guideTargets';
import { MemberStrip } from './frame/MemberStrip';
import { RosterView } from './frame/RosterView';
import { toolButton } from './frame/toolButton';
import { headerCard } from './header/headerCard';
import type { MemberScreen } from './MemberScreen';
import { MemberSettingsDialog } from './settings/MemberSettingsDialog';

/** The member screen: the roster as a strip of avatars, and the details of the selected member below it. */
export class MemberPanelView extends PanelView<PanelContext> {
  private readonly roster = new RosterView();
  /**
   * `requestRefresh` is handed over without its object, here as in `subscribe()`, so it must not
   * depend on how it is called.
   */
  private readonly boostOffer = new RewardedAdOffer('sect_cultivation_boost', this.requestRefresh);
  /**
   * An id instead of a record, looked up in the list at each build. It is null before the first
   * build and while the list is empty.
   */
  private selectedId: string | null = null;
  /** Set when the next build has to scroll the strip to the selected member. */
  private revealsSelection = false;
  private readonly popups = new PopupSlot(this.node);
  private screen!: MemberScreen;
  private pages!: DetailPages;
  private settings!: MemberSettingsDialog;
  /**
   * Replaced by each build, so look it up when needed and don't keep it.
   */
  private strip: MemberStrip | null = null;
  private detail: GameNode | null = null;

  /**
   * Hiding the panel has cleared the criteria, so the nodes left from before may still show the
   * narrowed list.
   */
  override onShownAgain(): void {
    this.rebuild();
  }

  getOpeningGuideMemberTarget(memberId: string): GameNode | null {
    // Null for an avatar that isn't built, and also while the panel is hidden, so the guide never
    // points at something out of sight.
    const entry = this.strip?.getEntry(memberId);
    return entry?.activeInHierarchy ? entry : null;
  }

  getOpeningGuideStrengthTarget(memberId: string): GameNode | null {
    // The details belong to the selected member; for another id the badge found there would be the
    // wrong one.
    return memberId === this.selectedId ? findGuideNode(this.detail, 'StrongPointBadge') : null;
  }

  /** Brings the member's avatar into view, without selecting the member, and returns it. */
  prepareOpeningGuideMemberTarget(memberId: string): GameNode | null {
    if (!this.strip) return null;
    // `showListFromStart()` rebuilds at once and replaces `this.strip`, so the `reveal()` below
    // already acts on the new strip.
    if (this.roster.showCategoryOf(memberId)) {
      this.roster.filter = createEmptyMemberFilterState();
      this.showListFromStart();
    }
    this.node.getChild('MenuCover')?.destroy();
    this.strip.reveal(memberId);
    return this.getOpeningGuideMemberTarget(memberId);
  }

  getMainQuestGuideTarget(): GuideTarget {
    // Asking is not free of effects: `revealMember` can switch the category, empty the filter and
    // scroll the strip.
    return getMainQuestGuideTarget({
      node: this.node,
      selectedId: this.selectedId,
      settings: this.settings,
      popup: this.popups.current?.body ?? null,
      revealMember: id => this.prepareOpeningGuideMemberTarget(id),
    });
  }

  protected override async load(): Promise<void> {
    // The pages take the screen in their constructor, so it comes first.
    this.screen = this.createScreen();
    this.pages = new DetailPages(this.screen);
    this.settings = new MemberSettingsDialog(this.node);
  }

  protected override subscribe(): void {
    const { requestRefresh } = this;
    this.watch(
      GameTimeService.onMonthPassed(requestRefresh, { label: 'MemberPanelView', phase: 'ui' }),
      MemberLoadoutService.onLoadoutChanged(requestRefresh),
      DiscipleRepository.onChanged(requestRefresh),
      BreakthroughReminders.onChanged(requestRefresh),
      MemberAutoBreakthroughService.onSettingsChanged(requestRefresh),
    );
  }

  protected override onDisable(): void {
    // The criteria go, but the chosen order stays for the next visit.
    this.roster.clearCriteria();
  }

  protected override build(): void {
    const { roster } = this;
    const members = roster.currentList();
    // Someone who has left the list gives way to its first member. An empty list leaves `selected`
    // undefined, the id null and the details with a hint.
    const selected = members.find(({ id }) => id === this.selectedId) ?? members.at(0);
    // A pill or a breakthrough may have moved the member along the sorted strip.
    const hasMoved = !!selected && this.strip?.indexOf(selected.id) !== members.indexOf(selected);
    // Has to run before the id and the strip are replaced, as it compares with the old ones. A
    // member who slid from index 0 to 39 is scrolled to; on the first build there is no strip, so
    // the index differs too.
    if (hasMoved || selected?.id !== this.selectedId) this.revealsSelection = true;
    this.selectedId = selected?.id ?? null;
    page(this.node, { gap: 10, padding: { top: 136, bottom: 40, x: 44 } }, [
      slot => this.buildToolRow(slot),
      slot => categoryTabs(slot, this.node, roster, () => this.showListFromStart()),
      slot => {
        this.strip = new MemberStrip(slot, {
          members,
          selectedId: this.selectedId,
          emptyHint: roster.emptyHint,
          select: member => this.selectMember(member),
        });
        if (selected && this.revealsSelection) this.strip.reveal(selected.id);
        // Reset so that a later refresh, with the member in the same place, doesn't ask for
        // another scroll to the selection.
        this.revealsSelection = false;
      },
      grow(slot => {
        // Kept in a field so that `selectMember()` can refill this node and leave the strip
        // standing.
        this.detail = addPiece(slot, 'Detail', {}, slot.width, slot.height);
        this.buildDetail(this.detail, selected);
      }),
    ]);
  }

  private buildToolRow(parent: GameNode): void {
    // The selected id is kept: a member who passes the new filter stays selected and is scrolled
    // to, otherwise the build takes the first.
    const applyFilter = (filter: MemberFilterState) => {
      this.roster.filter = filter;
      this.revealsSelection = true;
      this.requestRefresh();
    };
    const openSettings = () => this.settings.open();
    // Four equal places, in line with the category tabs below.
    row(parent, { gap: 8 }, [
      grow(slot => memberFilterButton(slot, this.screen, this.roster.filter, applyFilter)),
      spacer(),
      grow(slot => cultivationBoostButton(slot, this.screen, this.boostOffer)),
      grow(slot => toolButton(slot, '设置', openSettings, { name: 'SettingsButton' })),
    ]);
  }

  private buildDetail(detail: GameNode, member: DiscipleRecord | undefined): void {
    if (!member) {
      const hint = this.roster.isNarrowed() ? '不妨放宽条件，或换一类看看' : '暂无成员';
      text(detail, hint, { name: 'NoSelection', color: palette.inkSoft });
      return;
    }
    column(detail, { gap: 14 }, [
      slot => headerCard(slot, this.screen, member),
      grow(slot => this.pages.build(slot, member)),
    ]);
    // A rebuild behind another panel must not count as the player having looked at the member.
    if (detail.activeInHierarchy) OpeningMainQuestService.notifyMemberInspected(member.id);
  }

  private showListFromStart(): void {
    // Without an id the build selects the first entry and scrolls to it, even if the former member
    // is in the new list too.
    this.selectedId = null;
    this.rebuild();
  }

  /** Rebuilds only the details, which keeps browsing quick. */
  private selectMember(member: DiscipleRecord): void {
    const { strip, detail } = this;
    // Tapping the selected avatar again rebuilds nothing, but is still reported below, which is
    // how a member picked by the build gets acknowledged.
    if (member.id !== this.selectedId && strip && detail) {
      this.selectedId = member.id;
      strip.markSelected(member.id);
      rebuildChildren(detail, () => this.buildDetail(detail, member));
    }
    this.reportSelection(member);
  }

  private showMember(member: DiscipleRecord): void {
    // A popup or link may call this after the panel is gone.
    if (!this.isValid) return;
    const { roster } = this;
    // Category and filter are left as they are when the member is already listed.
    if (!roster.currentList().some(({ id }) => id === member.id)) roster.showCategoryOf(member.id);
    this.selectedId = member.id;
    this.revealsSelection = true;
    this.rebuild();
    this.reportSelection(member);
  }

  /**
   * For a choice of the player. `build()` doesn't call it, so a member selected by default keeps
   * the reminder.
   */
  private reportSelection(member: DiscipleRecord): void {
    BreakthroughReminders.acknowledge(member);
    OpeningGuideService.notifyMemberSelected(member.id);
    OpeningMainQuestService.notifyMemberInspected(member.id);
  }

  private createScreen(): MemberScreen {
    // Inside the getter below, `this` would be the returned object, so the panel's id is read
    // through this closure. A getter, unlike a copied value, gives sections that keep the screen
    // the present id.
    const getSelectedId = () => this.selectedId;
    return {
      node: this.node,
      get selectedId() {
        return getSelectedId();
      },
      refresh: this.requestRefresh,
      openPopup: (name, style) => this.popups.openPopup(name, style),
      closePopup: () => this.popups.closePopup(),
      showMember: member => this.showMember(member),
      showOnWorldMap: point => this.context.showOnWorldMap(point),
    };
  }
}
