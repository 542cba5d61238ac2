/*
 * Builds the panel on which the player picks a slot of one production facility, looks over its
 * prospects and starts a batch. A concrete subclass supplies the screen, and the screen's kind
 * leads to the facility, so the same blocks serve different workshops. Each build takes fresh
 * views of the facility and its selected slot and passes them down to the blocks, which read them
 * instead of looking the facility up again. Changes come back through the subscriptions, which ask
 * for a refresh rather than editing nodes in place.
 */
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Assets, type GameNode } from '../../../engine';
import { getBuildingDefinition } from '../../../sect/buildings/BuildingCatalog';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { succeededOrTip } from '../../../sect/screens/offices/succeededOrTip';
import {
  button,
  formatShort,
  type GuideTarget,
  getPlatePath,
  grow,
  type Item,
  PanelView,
  spacer,
  tip,
} from '../../../ui';
import { getFacility } from '../../facilities';
import { getBulkUpgradeCost, runBulkFacilityUpgrade } from '../../facility/BulkFacilityUpgrade';
import { isWorking } from '../../facility/WorkSlot';
import { openRoomUpgrade } from '../popups/slotPopups';
import type { FacilityScreen } from './FacilityScreen';
import { getMainQuestProductionTarget } from './guideTarget';
import { outlookBlock } from './outlookBlock';
import { type FacilityView, type SlotView, viewSlot } from './SlotView';
import { selectedSlotBlock } from './selectedSlotBlock';
import { slotCard } from './slotCard';
import { slotPager } from './slotPager';
import { suppliesBlock } from './suppliesBlock';
import { FLAME_FRAMES } from './workEffect';
import { workshopHeader, workshopPage } from './workshopPieces';

/**
 * Keys, not paths: load turns each one into a path with getPlatePath before fetching it.
 */
const PLATES = [
  'workshopStrip',
  'workshopCard',
  'workshopCardChosen',
  'workshopDetail',
  'workshopBlock',
  'workshopHalves',
] as const;

function header(parent: GameNode, view: FacilityView): void {
  const { facility, screen } = view;
  const { level, slots, description } = facility;
  // Counts finished slots only, while the figure after the slash comes from the screen by room
  // level. With two slots built and four listed, the header reads 2/4.
  const builtCount = slots.filter(({ built }) => built).length;
  const facts = [
    `${getBuildingDefinition(description.buildingId)!.name}  Lv.${level}`,
    `${description.construction.slotNoun}  ${builtCount}/${screen.countListedSlots(level)}`,
    screen.header.getFact(facility),
  ];
  workshopHeader(parent, facts, screen.header.getButtonText(facility), () => openRoomUpgrade(view));
}

function continueAll({ facility, screen: { activity } }: FacilityView): void {
  const { slotNoun } = facility.description.construction;
  // The two counts separate three outcomes, and enabled has to be tested first. With three slots
  // active and one newly enabled the toast names one; with three active and none enabled it says
  // that all were on already; with none active it says that nothing is running.
  const { active, enabled } = facility.enableContinuousForActiveSlots();
  if (enabled > 0) ToastCenter.show(`已为${enabled}处${slotNoun}开启持续${activity}`);
  else if (active > 0) ToastCenter.show(`进行中的${slotNoun}均已开启持续${activity}`);
  else ToastCenter.show(`当前没有正在${activity}的${slotNoun}`);
}

function bulkButton(caption: string, name: string, action: () => void, note?: string): Item {
  return slot => button(slot, caption, action, { name, note, kind: 'plain', width: 184, size: 28 });
}

function slotSelector(parent: GameNode, view: FacilityView): void {
  const { facility } = view;
  const upgradeCost = getBulkUpgradeCost(facility);
  // A cost of zero leaves the price undefined, so the upgrade button stays in the row but carries
  // no note.
  const price = upgradeCost > 0 ? `${formatShort(upgradeCost)} 灵石` : undefined;
  slotPager(parent, {
    panel: view.panel,
    count: facility.slots.length,
    selectedIndex: facility.slots.indexOf(facility.selectedSlot),
    // Each card gets a view of its own slot, made when the card is drawn. The index must follow
    // the order of facility.slots, because selectedIndex and the slot numbers are taken from that
    // same list.
    drawCard: (card, index) => slotCard(card, viewSlot(view, facility.slots[index])),
    trailing: [
      spacer(),
      bulkButton('一键持续', 'ContinueAllFacilities', () => continueAll(view)),
      bulkButton('一键升级', 'UpgradeAllFacilities', () => runBulkFacilityUpgrade(facility), price),
    ],
  });
}

function startButton(parent: GameNode, { screen, facility, state }: SlotView): void {
  const { text, busyTexts, busyTips, toast } = screen.start;
  // Refers to made, which is declared further down. That works because the closure runs on a tap,
  // after the button has been assigned; calling it earlier would throw.
  const start = () => {
    // The state is the one from the last build. A state without a tip goes on to
    // startSelectedWork, and the success toast depends on what succeededOrTip makes of the result.
    const busyTip = busyTips[state];
    if (busyTip) return tip(made.node, busyTip);
    if (succeededOrTip(facility.startSelectedWork(), made.node))
      ToastCenter.show(toast.text, toast.isHighlighted);
  };
  const made = button(parent, busyTexts[state] ?? text, start, {
    name: screen.nodeNames.start,
    width: 480,
    enabled: state === 'idle',
  });
}

/** The panel of the alchemy room, the herb garden, the refining room, the talisman hall and the formation hall. */
export abstract class FacilityPanelView extends PanelView {
  protected abstract readonly screen: FacilityScreen;

  /** Bars, members and stock may all have moved without a change of the facility. */
  override onShownAgain(): void {
    this.requestRefresh();
  }

  getMainQuestGuideTarget(): GuideTarget {
    return getMainQuestProductionTarget(this.node, this.screen);
  }

  protected override async load(): Promise<void> {
    const { kind, paintings, recipes } = this.screen;
    // A painting depends on a slot's level and on whether it works, so the list holds one path per
    // slot as things stand at this moment. The flame frames are added only for a screen with a
    // work effect.
    const paths = [
      ...PLATES.map(getPlatePath),
      ...getFacility(kind).slots.map(slot => paintings.getPath(slot.level, isWorking(slot))),
      ...(paintings.workEffect ? FLAME_FRAMES : []),
      recipes.vacantIcon,
    ];
    // The loads run side by side, and one rejected load rejects the whole.
    await Promise.all(paths.map(path => Assets.loadFrame(path)));
  }

  protected override subscribe(): void {
    // The facility's own signal isn't enough: supplies depend on the stock, the header on the
    // building, and the months left are worked out from the current month, so they go stale when a
    // month passes even if the slot is untouched.
    this.watch(
      getFacility(this.screen.kind).onChanged(this.requestRefresh),
      InventoryRepository.onChanged(this.requestRefresh),
      BuildingRepository.onChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: this.node.name, phase: 'ui' }),
    );
  }

  protected override build(): void {
    const facility = getFacility(this.screen.kind);
    const view = { panel: this.node, screen: this.screen, facility };
    const selected = viewSlot(view, facility.selectedSlot);
    // The last four blocks share one SlotView and so agree on state, recipe and member within a
    // build. The first two take the view of the whole facility, since they cover more than the
    // selected slot.
    workshopPage(this.node, [
      slot => header(slot, view),
      slot => slotSelector(slot, view),
      slot => selectedSlotBlock(slot, selected),
      slot => outlookBlock(slot, selected),
      grow(slot => suppliesBlock(slot, selected)),
      slot => startButton(slot, selected),
    ]);
  }
}
