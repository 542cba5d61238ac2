/*
 * Builds a panel of two cards, one for the month's projected account and one for the members,
 * population and stock. Each rebuild projects the account once and hands it to both cards, so
 * their figures agree. What has to survive a rebuild lives in fields: the open drawers, the ad
 * offer and the board being opened. Those fields and the passing of a month request the next
 * rebuild, and nothing on the screen is updated in place.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { RewardedAdOffer } from '../../../shell/ads/RewardedAdOffer';
import { TapTapLeaderboardService } from '../../../shell/services/TapTapLeaderboardService';
import {
  type Build,
  button,
  card,
  type Fact,
  formatNumber,
  grow,
  PanelView,
  page,
  palette,
  row,
  scrollColumn,
  text,
} from '../../../ui';
import { EconomyRepository } from '../../economy/EconomyRepository';
import {
  type AccountLine,
  type MonthlyAccount,
  projectMonthlyAccount,
} from '../../economy/projectMonthlyAccount';
import { ShanmenRepository } from '../../gate/ShanmenRepository';
import { FactDrawers, factLine, type Line } from './FactDrawers';
import { MEMBER_GROUPS } from './memberGroups';
import { tributeBoostButton } from './tributeBoostButton';

/**
 * The panel remembers the board being opened by reference, so these objects have to stay the same
 * from one rebuild to the next.
 */
const BOARDS = [
  { label: '宗门战力榜', open: () => TapTapLeaderboardService.openSectLeaderboard() },
  { label: '天骄战力榜', open: () => TapTapLeaderboardService.openTianjiaoLeaderboard() },
];
type Board = (typeof BOARDS)[number];

/**
 * Holds the fact until the card supplies the slot to build it in. No progress is passed, so the
 * line gets no arrow but still lines up with the drawers.
 */
const line =
  (fact: Line): Build =>
  slot =>
    factLine(slot, fact);

/**
 * Turns an amount of 1010 with the sign "+" into "+1,010 灵石". Expenses are listed without a sign.
 */
const toFacts = (lines: readonly AccountLine[], sign = ''): Fact[] =>
  lines.map(({ name, amount }) => ({ name, value: `${sign}${formatNumber(amount)} 灵石` }));

function overviewCard(parent: GameNode, title: string, buttons: Build[], lines: Build[]): void {
  card(parent, { gap: 6 }, [
    slot =>
      row(slot, { gap: 12, padding: { left: 14, bottom: 8 } }, [
        grow(slot => text(slot, title, { style: 'heading' })),
        ...buttons,
      ]),
    ...lines,
  ]);
}

/** The sect at a glance: next month's income and expense, and the members by office and rank. */
export class SectOverviewPanelView extends PanelView {
  private readonly view = this.viewState({ openingBoard: null as Board | null });
  private readonly drawers = new FactDrawers(this.requestRefresh);
  private readonly boostOffer = new RewardedAdOffer('territory_tribute_boost', this.requestRefresh);

  /**
   * The offer's status decides whether the boost's confirmation asks for an ad, and until it has
   * arrived there is no count to show.
   */
  protected override load(): Promise<void> {
    return this.boostOffer.reload();
  }

  /**
   * The date and the projection both depend on the month, so an open panel would go stale without
   * this.
   */
  protected override subscribe(): void {
    this.watch(
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'SectOverviewPanelView', phase: 'ui' }),
    );
  }

  /** Other panels may have changed income, offices or today's ad count meanwhile. */
  override onShownAgain(): void {
    void this.boostOffer.reload();
  }

  protected override build(): void {
    const account = projectMonthlyAccount();
    page(this.node, {}, [
      slot => text(slot, `${GameTimeService.formatDate()} · 门中账目一览`, { color: palette.inkSoft }),
      grow(slot =>
        scrollColumn(slot, { gap: 24 }, [
          slot => this.buildAccount(slot, account),
          slot => this.buildMembers(slot, account),
        ]),
      ),
    ]);
  }

  private buildAccount(
    parent: GameNode,
    { income, expense, incomeLines, expenseLines }: MonthlyAccount,
  ): void {
    // The sign is written by hand and the number formatted without it: an income of 100 and an
    // expense of 130 give "-30" in cinnabar. A net of zero counts as a gain and shows "+0" in
    // jade.
    const net = income - expense;
    overviewCard(
      parent,
      '月度收支',
      [slot => tributeBoostButton(slot, this.node, this.boostOffer)],
      [
        this.drawer(
          { name: '每月总收入', icon: 'income', value: `${formatNumber(income)} 灵石`, color: palette.jade },
          toFacts(incomeLines, '+'),
        ),
        this.drawer(
          {
            name: '每月总支出',
            icon: 'expense',
            value: `${formatNumber(expense)} 灵石`,
            color: palette.cinnabar,
          },
          toFacts(expenseLines),
        ),
        line({
          name: '每月净收入',
          icon: 'daoyi',
          value: `${net < 0 ? '-' : '+'}${formatNumber(Math.abs(net))} 灵石`,
          color: net < 0 ? palette.cinnabar : palette.jade,
        }),
      ],
    );
  }

  private buildMembers(parent: GameNode, { income, expense }: MonthlyAccount): void {
    const living = DiscipleRepository.listLiving();
    // The stock is divided by the monthly shortfall only while expense exceeds income, which also
    // keeps the divisor above zero. A stock of 5,000 with an income of 300 and an expense of 700
    // gives 5,000 / 400 = 12.5, shown as 12 months. Otherwise a dash stands there.
    const stock = EconomyRepository.getLingShi();
    // A member may be counted in two groups or in none, so the groups needn't add up to the total
    // above them. `includes` is handed to filter without its group, so it must not use `this`.
    const groups = MEMBER_GROUPS.map(({ label, icon, includes, listDetails }) => {
      const members = living.filter(includes);
      const header = { name: label, icon, value: `${members.length} 人` };
      return listDetails ? this.drawer(header, listDetails(members, label)) : line(header);
    });
    overviewCard(
      parent,
      '宗门概况',
      BOARDS.map(board => slot => this.buildBoardButton(slot, board)),
      [
        line({ name: '宗门总人数', icon: 'dizi', value: `${living.length} 人` }),
        line({
          name: '宗主',
          icon: 'sect_master',
          value: living.find(({ identity }) => identity === 'sect_master')?.name ?? '—',
        }),
        ...groups,
        line({
          name: '疆域总人口',
          icon: 'jiangyu',
          value: formatNumber(ShanmenRepository.getTerritoryPopulation() ?? 0),
        }),
        line({ name: '当前灵石库存', icon: 'lingshi', value: `${formatNumber(stock)} 灵石` }),
        line({
          name: '库存可支撑月数',
          icon: 'hourglass',
          value: expense > income ? `${formatNumber(stock / (expense - income))} 个月` : '—',
        }),
      ],
    );
  }

  /**
   * The header's name is the key under which the fold is kept, so no two drawers of this panel may
   * share one. The value may change freely without closing the drawer.
   */
  private drawer(header: Line, details: readonly Fact[]): Build {
    return slot => this.drawers.build(slot, header, details);
  }

  private buildBoardButton(parent: GameNode, board: Board): void {
    const caption = this.view.openingBoard === board ? '正在打开…' : board.label;
    button(parent, caption, () => void this.openBoard(board), {
      kind: 'plain',
      width: 210,
      size: 27,
    });
  }

  private async openBoard(board: Board): Promise<void> {
    // One opening board blocks both buttons. The state is set before the first await, so a second
    // tap can't slip in between.
    if (this.view.openingBoard) return;
    this.view.set({ openingBoard: board });
    const result = await board.open();
    // Cleared before the check below, so that a panel hidden meanwhile doesn't come back with its
    // buttons still blocked.
    this.view.set({ openingBoard: null });
    // The answer may come after the panel was closed or covered, and then its message is dropped.
    if (!this.isValid || !this.node.activeInHierarchy) return;
    // A refusal has its reason shown by succeededOrToast. A success shows a toast only if it
    // carries a message.
    if (succeededOrToast(result) && result.value) ToastCenter.show(result.value);
  }
}
