/*
 * Draws the affairs panel: tabs by state, a filter by category and a windowed list of cards. Each
 * build reads the list afresh from `AffairService` and makes all cards anew, so whatever must
 * outlast a build, such as the armed termination and the ticked goods, is kept on the panel and
 * lent to the cards through the host. Changes of the list, the passing of a month and the cards'
 * own buttons all lead back to a refresh.
 */
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import type { PanelContext } from '../../../hud/panels/PanelContext';
import {
  grow,
  leader,
  PanelView,
  page,
  palette,
  row,
  type TabItem,
  tabs,
  text,
  windowedList,
} from '../../../ui';
import { OfferSelection } from '../../envoys/screens/envoyPieces';
import type { DiplomaticRequest } from '../../trade/DiplomaticAffairSection';
import type { AffairCategory, AffairEntry } from '../AffairSection';
import { AffairService } from '../AffairService';
import type { AffairViewEntry } from '../AffairSource';
import type { AffairCardHost } from './affairButtons';
import { createAffairCard } from './affairCard';
import { SecondTap } from './SecondTap';

type Tab = 'pending' | 'active' | 'urgent';
type CategoryFilter = AffairCategory | 'all';

const CATEGORIES: readonly TabItem<CategoryFilter>[] = [
  { id: 'all', label: '全部' },
  { id: 'guest', label: '往来' },
  { id: 'disciple', label: '弟子' },
  { id: 'territory', label: '疆域' },
  { id: 'opportunity', label: '机缘' },
  { id: 'internal', label: '内务' },
];

/** The urgent tab is a filter of the pending one. */
function isOnTab({ status, priority }: AffairEntry, tab: Tab): boolean {
  // A pending urgent affair is on two tabs: with three pending, one of them urgent, the labels
  // show 3 and 1.
  return tab === 'urgent' ? status === 'pending' && priority === 'urgent' : status === tab;
}

/** Shows every open matter of the world as a card, with the buttons to act on it. */
export class AffairsPanelView extends PanelView<PanelContext> {
  private readonly view = this.viewState({ tab: 'pending' as Tab, category: 'all' as CategoryFilter });
  /**
   * Kept here because the confirming tap lands on a card that was built after the arming one.
   */
  private readonly termination = new SecondTap();
  /**
   * Keyed by the request object itself, not by an id: the ticks last as long as the same object is
   * handed in, and go with it.
   */
  private readonly selections = new WeakMap<DiplomaticRequest, OfferSelection>();
  /** Set by a change of the list, so that the player can still choose to look at an empty tab. */
  private mayLeaveEmptyTab = true;

  override onShownAgain(): void {
    this.requestRefresh();
  }

  protected override subscribe(): void {
    this.watch(
      AffairService.onChanged(() => {
        // Set before the refresh is asked for, so that the build which follows may change the tab.
        this.mayLeaveEmptyTab = true;
        this.requestRefresh();
      }),
      // The cards count months.
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'AffairsPanelView', phase: 'ui' }),
    );
  }

  protected override build(): void {
    const { view } = this;
    // This read also syncs the sources and can itself report a change, so it comes before
    // `mayLeaveEmptyTab` is looked at.
    const affairs = AffairService.list();
    const count = (tab: Tab) => affairs.filter(({ save }) => isOnTab(save, tab)).length;
    // With 0 pending and 2 active the panel goes to the active tab, from the urgent one too. It
    // must come before `shown` is worked out, which uses the chosen tab.
    if (this.mayLeaveEmptyTab && count('pending') === 0 && count('active') > 0) view.set({ tab: 'active' });
    // Cleared by every build, or a player who taps the empty pending tab would be sent straight
    // back.
    this.mayLeaveEmptyTab = false;
    // Only the list and its total follow the category; the numbers on the tabs don't. A tab can
    // say 3 while the total below says 1.
    const shown = affairs.filter(
      ({ save }) => isOnTab(save, view.tab) && (view.category === 'all' || save.category === view.category),
    );
    const tabItems: TabItem<Tab>[] = [
      { id: 'pending', label: `待处理 ${count('pending')}` },
      { id: 'active', label: `进行中 ${count('active')}` },
      {
        id: 'urgent',
        label: `紧急 ${count('urgent')}`,
        color: count('urgent') > 0 ? palette.cinnabar : undefined,
      },
    ];
    // The urgent tab drops the category filter, so at first it shows as many cards as its label
    // counts. The other tabs keep the filter.
    const chooseTab = (tab: Tab) => view.set(tab === 'urgent' ? { tab, category: 'all' } : { tab });
    page(this.node, { gap: 16 }, [
      slot => tabs(slot, tabItems, view.tab, chooseTab, { gap: 20, style: 'heading' }),
      slot => text(slot, '需要宗门作出决定的事情，都会留在这里', { style: 'detail', color: palette.inkSoft }),
      slot => tabs(slot, CATEGORIES, view.category, category => view.set({ category })),
      slot =>
        row(slot, { gap: 24, padding: { x: 12, top: 8 } }, [
          slot => text(slot, view.tab === 'active' ? '进行中事务' : '待处理事务', { style: 'label' }),
          leader(),
          slot => text(slot, `共 ${shown.length} 件`, { style: 'detail', color: palette.inkSoft }),
        ]),
      grow(slot => this.cardList(slot, shown)),
    ]);
  }

  private cardList(parent: GameNode, affairs: readonly AffairViewEntry[]): void {
    const { view, node, context, termination } = this;
    const host: AffairCardHost = {
      node,
      context,
      termination,
      getSelection: request => this.getSelection(request),
    };
    // All cards are made up front because the list needs each one's height, while drawing is left
    // to the cells.
    const cards = affairs.map(affair => createAffairCard(affair, parent.width, host, this.requestRefresh));
    windowedList(parent, {
      count: cards.length,
      rowHeight: index => cards[index].height,
      drawCell: (cell, index) => cards[index].draw(cell),
      emptyText: view.tab === 'active' ? '当前没有正在办理的此类事务' : '当前没有需要宗门决定的此类事务',
      resetOn: [view.tab, view.category],
    });
  }

  /**
   * Returns the same selection on every build. Making a new one each time would lose the player's
   * ticks; the refresh passed in lets a change of the ticks redraw the card.
   */
  private getSelection(request: DiplomaticRequest): OfferSelection {
    const selection = this.selections.get(request) ?? new OfferSelection(request, this.requestRefresh);
    this.selections.set(request, selection);
    return selection;
  }
}
