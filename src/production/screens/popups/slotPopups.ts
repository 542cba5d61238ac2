/*
 * Opens the popups for building a slot, upgrading a slot and upgrading the facility's room. For
 * slots, the two exported functions gather names, prices and obstacles into a SlotWork,
 * describeWork turns that into facts, cost and a confirm button, and openSlotOffer adds the
 * preview and opens the popup. The same popup also serves work already under way, showing the time
 * left and a disabled button. Prices and obstacles are read when the popup opens; the facility's
 * start call decides whether work really begins.
 */
import type { ActionResult } from '../../../base/ActionResult';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { getBuildingDefinition } from '../../../sect/buildings/BuildingCatalog';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import {
  AT_TOP_LEVEL,
  describePaidPrice,
  openBuildingUpgradePopup,
} from '../../../sect/screens/buildingUpgradePopup';
import { succeededOrTip } from '../../../sect/screens/offices/succeededOrTip';
import {
  openUpgradePopup,
  UPGRADE_PREVIEW_HEIGHT,
  type UpgradeOffer,
} from '../../../sect/screens/upgradePopup';
import { column, type Fact, palette, row, text, tip } from '../../../ui';
import type { Price } from '../../facility/FacilityDescription';
import { MAX_FACILITY_LEVEL } from '../../ProductionSlot';
import { type FacilityView, getLevelGradeName, type SlotView } from '../facility/SlotView';
import { slotPainting } from '../facility/slotPainting';

/** Building or upgrading a slot. */
interface SlotWork {
  /**
   * Also used as the button's caption: 升级 gives 开始升级 before the work and 升 级 中 during it.
   */
  readonly verb: string;
  readonly price: Price;
  readonly durationName: string;
  readonly isRunning: boolean;
  /** Takes precedence over a lack of spirit stones. */
  readonly obstacle?: string | false;
  /** The toast, up to the duration. */
  readonly startedText: string;
  start(): ActionResult<unknown>;
}

type SlotOffer = Pick<UpgradeOffer, 'name' | 'title' | 'headline' | 'facts' | 'note' | 'cost' | 'confirm'> & {
  /** Under the slot's number. */
  readonly subtitle?: string;
};

export function openRoomUpgrade({ panel, screen, facility }: FacilityView): void {
  openBuildingUpgradePopup(panel, {
    ...screen.roomUpgrade,
    buildingId: facility.description.buildingId,
    running: facility.roomUpgrade,
    // The arrow keeps facility as the receiver of the call, which passing the bare method would
    // not.
    start: () => facility.startRoomUpgrade(),
    showRefusal: tip,
  });
}

/** Adds the duration to the facts, and gives the price and the button. */
function describeWork(view: SlotView, facts: readonly Fact[], work: SlotWork) {
  const { verb, price, isRunning } = work;
  // The first reason that holds becomes the button's label: work already running, then the
  // caller's obstacle, then too few spirit stones. Running has to come first, because stones
  // already spent on this work could otherwise make it look unaffordable. Holding exactly the
  // price is enough.
  const obstacle =
    (isRunning && [...`${verb}中`].join(' ')) ||
    work.obstacle ||
    (EconomyRepository.getLingShi() < price.lingShi && '灵石不足');
  // False tells the caller that nothing was started. The obstacle is tested before start is
  // called, and start's own result is tested after it, since the state may have changed while the
  // popup was open. The toast appears after a success alone.
  const run = (button: GameNode) => {
    if (obstacle || !succeededOrTip(work.start(), button)) return false;
    ToastCenter.show(`${work.startedText}，预计${price.months}个月完成`, true);
    return true;
  };
  // Work under way shows the months left on this slot; work not yet begun shows the full duration
  // from the price.
  const duration = isRunning
    ? { name: '剩余工期', value: `${view.monthsLeft}个月` }
    : { name: work.durationName, value: `${price.months}个月` };
  return {
    facts: [...facts, duration],
    cost: isRunning ? describePaidPrice(price.lingShi) : price.lingShi,
    confirm: { label: obstacle || `开始${verb}`, enabled: !obstacle, run },
  };
}

/** Shows the slot as it will be at this level. */
function openSlotOffer(
  { panel, screen, slotNumber }: SlotView,
  level: number,
  { subtitle, ...offer }: SlotOffer,
): void {
  // The place and the preview describe the slot, while name, headline, facts and button pass
  // through unchanged from the offer. Subtitle is taken out first because it belongs to the
  // preview.
  const place = screen.formatSlotNumber(slotNumber);
  openUpgradePopup({
    ...offer,
    owner: panel,
    cross: true,
    closesOutside: false,
    // The painting uses the level passed in, not the slot's present one, so an upgrade from 2 to 3
    // previews level 3.
    preview: parent =>
      row(parent, { gap: 30, justify: 'center' }, [
        slot => slotPainting(slot, screen.paintings, level, UPGRADE_PREVIEW_HEIGHT),
        slot =>
          column(slot, { height: 0, gap: 8, align: 'start' }, [
            slot => text(slot, place, { style: 'label', color: palette.accent }),
            subtitle !== undefined && (slot => text(slot, subtitle, { style: 'detail' })),
          ]),
      ]),
  });
}

export function openSlotConstruction(view: SlotView): void {
  const { screen, facility, slot, state } = view;
  const { verb, subtitle, facts, getStartedText } = screen.construction;
  const { slotNoun, buildPrice } = facility.description.construction;
  // A new slot starts at level 1, so the preview, the headline and slotNames[0] all stand for that
  // level.
  openSlotOffer(view, 1, {
    name: 'SlotConstructionPopup',
    title: `${verb}${slotNoun}`,
    headline: `${screen.slotNames[0]}  Lv.1`,
    subtitle,
    ...describeWork(view, facts, {
      verb,
      price: buildPrice,
      durationName: `${verb}时间`,
      isRunning: state === 'building',
      startedText: getStartedText(view.slotNumber),
      start: () => facility.startSlotConstruction(slot.id),
    }),
  });
}

export function openSlotUpgrade(view: SlotView): void {
  const { screen, facility, slot, state, gradeName } = view;
  const { limitName, limitSuffix, getBonus, notes, workingText } = screen.slotUpgrade;
  const { buildingId, construction } = facility.description;
  const present = `${view.name}  Lv.${slot.level}`;
  const grade = { name: `${construction.slotNoun}品级`, value: gradeName };
  const common = { name: 'SlotUpgradePopup', title: `升级${construction.slotNoun}`, note: notes.join('\n') };
  // At the top level the popup still opens, with a disabled button and no next values. Returning
  // here keeps the code below from asking for the name, grade and price of a level past the
  // maximum.
  if (slot.level >= MAX_FACILITY_LEVEL) {
    openSlotOffer(view, slot.level, {
      ...common,
      headline: present,
      facts: [
        grade,
        { name: limitName, value: gradeName + limitSuffix },
        AT_TOP_LEVEL,
        { name: '升级工期', value: '--' },
      ],
      cost: AT_TOP_LEVEL,
      confirm: { label: AT_TOP_LEVEL.value, enabled: false, run: () => false },
    });
    return;
  }
  // slotNames starts at index 0 for level 1, so a slot at level 2 has target 3 and takes
  // slotNames[2].
  const target = slot.level + 1;
  const targetName = screen.slotNames[target - 1];
  const next = getLevelGradeName(target);
  // A slot may not outgrow its room: going from level 2 to 3 needs a facility of at least level 3.
  // The value is false when the room is high enough, which describeWork takes as no obstacle.
  const roomTooLow = facility.level < target && `需${getBuildingDefinition(buildingId)!.name}Lv.${target}`;
  // A slot that is working reports that before a room that is too low, because the conditional
  // picks one of the two. The grade and limit rows carry both the present value and the next one.
  openSlotOffer(view, target, {
    ...common,
    headline: `${present}  →  ${targetName}  Lv.${target}`,
    ...describeWork(view, [{ ...grade, next }, { name: limitName, value: gradeName, next }, getBonus(view)], {
      verb: '升级',
      price: construction.getUpgradePrice(target),
      durationName: '升级工期',
      isRunning: state === 'upgrading',
      obstacle: state === 'working' ? workingText : roomTooLow,
      startedText: `${screen.formatSlotNumber(view.slotNumber)}开始升级为${targetName}`,
      start: () => facility.startSlotUpgrade(slot.id),
    }),
  });
}
