/*
 * Shows the platform's presets and free places as cards, page by page, and opens the popups that
 * edit them. Changes to presets, buildings, disciples, tasks or the month all request the same
 * refresh, which ends in rebuild. That method either draws the cards anew from the repositories
 * or, while a popup is open, passes the refresh on to the popup's page. Closing a popup requests a
 * refresh too, so the cards catch up with what happened behind it.
 */
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Input } from '../../../engine';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { workshopPage } from '../../../production/screens/facility/workshopPieces';
import { platformHeader } from '../../../production/screens/platforms/platformPieces';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import type { BuildingUpgradeOffer } from '../../../sect/screens/buildingUpgradePopup';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { button, grow, PanelView, pager, sectionHeading, text } from '../../../ui';
import { DianjiangPlatformRepository } from '../../deployment/DianjiangPlatformRepository';
import { DIANJIANG_PLATFORM_ID, getPresetCapacityAt } from '../../deployment/DianjiangPlatformSection';
import { DeploymentPopups } from './DeploymentPopups';
import { evenRows } from './deploymentPieces';
import { emptyPresetCard, presetCard } from './presetCard';
import { showManagementPopup } from './presetManagement';

/**
 * Also the number of places by which rows are measured, so the two cards of a last page are as
 * high as three on a full one.
 */
const CARDS_PER_PAGE = 3;
const RULES = '编队仅保存出征预设，不会占用成员\n正式出征时，将实时检查成员状态';

/**
 * The fact is a function of the level, so that the offer can show it for two levels, such as 3个  →
 * 5个.
 */
function describeUpgrade(): BuildingUpgradeOffer {
  return {
    buildingId: DIANJIANG_PLATFORM_ID,
    verb: '升级',
    facts: [['编队预设位', level => `${getPresetCapacityAt(level)}个`]],
    durationName: '扩建耗时',
    startedText: '点将台开始升级',
    note: '升级之后，可以多编几支队伍。',
    noteAtTop: '点将台已达最高等级，编队的名额尽数开放。',
    priceAtTop: { name: '灵石（库存 / 所需）', value: '已达最高等级' },
    start: () => BuildingRepository.startUpgrade(DIANJIANG_PLATFORM_ID),
  };
}

/** The deployment platform: the presets as cards, three to a page. */
export class DianjiangPlatformPanelView extends PanelView {
  private readonly view = this.viewState({ page: 0 });
  private popups!: DeploymentPopups;

  protected override async load(): Promise<void> {
    DianjiangPlatformRepository.ensureStarted();
    // The refresh passed here runs when a popup closes. Without it, the cards would keep the state
    // from before the popup was opened.
    this.popups = new DeploymentPopups(this.node, this.requestRefresh);
  }

  protected override subscribe(): void {
    this.watch(
      DianjiangPlatformRepository.onChanged(this.requestRefresh),
      BuildingRepository.onChanged(this.requestRefresh),
      DiscipleRepository.onChanged(this.requestRefresh),
      TaskRepository.onBoardChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, {
        label: 'DianjiangPlatformPanelView',
        phase: 'ui',
      }),
    );
  }

  /** While a popup is open, it is refreshed in place of the cards, as soon as no finger is on it. */
  protected override rebuild(): void {
    // Refreshing a page replaces its nodes, which would take a button from under the finger. A
    // press therefore only asks for another refresh, and this check is repeated then.
    const popup = this.popups.current;
    if (!popup) super.rebuild();
    else if (Input.pressesOn(popup.root).length > 0) this.requestRefresh();
    else this.popups.refreshPage();
  }

  protected override build(): void {
    const { node, popups, view } = this;
    const presets = DianjiangPlatformRepository.listPresets();
    const capacity = DianjiangPlatformRepository.getPresetCapacity();
    const pageCount = Math.ceil(capacity / CARDS_PER_PAGE);
    const first = view.page * CARDS_PER_PAGE;
    // The last page may have fewer places: with a capacity of 5, page 1 starts at place 3 and gets
    // min(3, 5 - 3) = 2 cards.
    const cards = Array.from({ length: Math.min(CARDS_PER_PAGE, capacity - first) }, (_, place) => {
      const preset = presets[first + place];
      return preset ? presetCard(popups, preset, first + place + 1) : emptyPresetCard(popups);
    });
    const facts = [
      `点将台  Lv.${BuildingRepository.getLevel(DIANJIANG_PLATFORM_ID)}`,
      `已建编队  ${presets.length}/${capacity}`,
    ];
    // Entries that are false are left out: the pager when one page is enough, and the rules once
    // there are three presets.
    workshopPage(node, [
      slot => platformHeader(slot, node, facts, describeUpgrade(), '升级点将台'),
      slot => sectionHeading(slot, '出 征 编 制'),
      grow(slot => evenRows(slot, CARDS_PER_PAGE, cards)),
      pageCount > 1 && (slot => pager(slot, view.page, pageCount, page => view.set({ page }))),
      presets.length < CARDS_PER_PAGE && (slot => text(slot, RULES, { style: 'caption', wrap: true })),
      slot => button(slot, '管 理 编 队', () => showManagementPopup(popups), { width: 420 }),
    ]);
  }
}
