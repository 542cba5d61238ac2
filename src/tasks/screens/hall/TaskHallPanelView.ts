/*
 * Shows the task hall as a page with two tabs: offers to take, and tasks under way. Loading starts
 * the services the cards depend on, and subscribing ties their changes to refresh requests. Each
 * build derives the cards again from the repositories and services, so the panel keeps no state of
 * its own beyond the chosen tab. An empty list gives way to a picture and a hint. The quest
 * service is told of an opening only once the subscriptions stand.
 */
import { ArrayPlateInstanceRepository } from '../../../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Assets, type GameNode } from '../../../engine';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { SectStewardService } from '../../../sect/SectStewardService';
import { buildingPage } from '../../../sect/screens/buildingPage';
import {
  column,
  type GuideTarget,
  grow,
  LEVEL_BADGE_PATH,
  PanelView,
  palette,
  picture,
  tabs,
  text,
} from '../../../ui';
import { TaskAutoDispatchService } from '../../TaskAutoDispatchService';
import { TaskDispatchService } from '../../TaskDispatchService';
import { TaskRefreshService } from '../../TaskRefreshService';
import { TaskRepository } from '../../TaskRepository';
import { describeActiveTaskCard } from './activeTaskCard';
import { getTaskHallGuideTarget } from './guideTarget';
import { hallStewardCard } from './hallSteward';
import { isShownInHall, listOffers } from './Offer';
import { describeOfferCard } from './offerCard';
import { type TaskCard, taskCardList } from './taskCards';

type HallTab = 'board' | 'active';

/**
 * The const assertion keeps the ids as literals, so the id handed back by the tab bar fits
 * HallTab.
 */
const TABS = [
  { id: 'board', label: '任务榜', name: 'BoardTab' },
  { id: 'active', label: '进行中', name: 'ActiveTab' },
] as const;

const HALL_PICTURE = 'textures/sect_base/buildings/renwutang';

/**
 * The active tab gets a title without a detail. On the board the hint follows the opening quest:
 * with routine commissions unlocked it points to the refresh, otherwise it names what has to be
 * finished first, with separate wording for the aid chapter.
 */
function describeEmptyList(tab: HallTab): [title: string, detail?: string] {
  if (tab === 'active') return ['暂无进行中的任务'];
  if (OpeningMainQuestService.areRoutineCommissionsUnlocked()) {
    return ['暂无可接委托', '继续探索外界区域；合法委托将在每年一月刷新。'];
  }
  const detail = OpeningMainQuestService.isInAidChapter()
    ? '继续推进“山下求援”主线，完成后开放年度委托。'
    : '完成当前开篇主线后，任务堂将开放常规委托。';
  return ['常规委托尚未开放', detail];
}

function buildEmptyList(parent: GameNode, tab: HallTab): void {
  const [title, detail] = describeEmptyList(tab);
  // Without a detail the last entry is false instead of a builder, so the active tab shows only
  // picture and title.
  column(parent, { gap: 12, justify: 'center' }, [
    slot => picture(slot, HALL_PICTURE, { width: 340, height: 340, opacity: 170 }),
    slot => text(slot, title, { style: 'heading' }),
    !!detail && (slot => text(slot, detail, { style: 'detail', color: palette.inkSoft })),
  ]);
}

/** The task hall: the commissions on the board, the teams under way, and the steward. */
export class TaskHallPanelView extends PanelView {
  /**
   * The cast widens the literal, so that the state also accepts 'active'.
   */
  private readonly view = this.viewState({ tab: 'board' as HallTab });

  override onShownAgain(): void {
    OpeningMainQuestService.notifyTaskHallOpened();
  }

  getMainQuestGuideTarget(): GuideTarget {
    return getTaskHallGuideTarget(this.node);
  }

  protected override async load(): Promise<void> {
    TaskRefreshService.ensureStarted();
    OpeningMainQuestService.ensureStarted();
    SectStewardService.ensureStarted();
    TaskAutoDispatchService.ensureStarted();
    await Assets.loadFrame(LEVEL_BADGE_PATH);
  }

  protected override subscribe(): void {
    // The tab is read when the event fires, not when the listener is made, so one subscription
    // serves through every switch of tabs. An event for the hidden tab can be dropped, because
    // build reads current data.
    const refreshOn = (tab: HallTab) => () => this.view.tab === tab && this.requestRefresh();
    const stores = [
      InventoryRepository,
      EquipmentInstanceRepository,
      ArrayPlateInstanceRepository,
      ScriptureRepository,
    ];
    // The first five sources refresh whichever tab is shown; the member store refreshes only the
    // active tab, the item stores only the board.
    this.watch(
      TaskRepository.onBoardChanged(this.requestRefresh),
      SectStewardService.onChanged(this.requestRefresh),
      BuildingRepository.onChanged(this.requestRefresh),
      OpeningMainQuestService.onChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'TaskHallPanelView', phase: 'ui' }),
      DiscipleRepository.onChanged(refreshOn('active')),
      ...stores.map(store => store.onChanged(refreshOn('board'))),
    );
    // After the subscriptions, because the quest may answer by posting its aid request.
    OpeningMainQuestService.notifyTaskHallOpened();
  }

  protected override build(): void {
    const { tab } = this.view;
    const cards = this.describeCards();
    buildingPage(this.node, 'renwutang', slot => tabs(slot, TABS, tab, tab => this.view.set({ tab })), [
      grow(slot => (cards.length > 0 ? taskCardList(slot, cards, [tab]) : buildEmptyList(slot, tab))),
      slot => hallStewardCard(slot, this.node),
    ]);
  }

  /**
   * Both branches keep the order of the list they read. The members are listed once per build, so
   * all offers are described against the same pool.
   */
  private describeCards(): TaskCard[] {
    if (this.view.tab === 'board') {
      const members = TaskDispatchService.listMembersForDispatch();
      return listOffers().map(offer => describeOfferCard(this.node, offer, members));
    }
    return TaskRepository.listActive()
      .filter(isShownInHall)
      .map(task => describeActiveTaskCard(this.node, task));
  }
}
