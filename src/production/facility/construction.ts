/*
 * Builds and upgrades a facility's slots and upgrades its room, all paid in spirit stones and
 * timed in game months. Each start runs through its refusals first, pays last, then writes the
 * target and months into the stored state and commits. The finishing functions compare those
 * months with the current one and raise the level once the time has come. A room upgrade is kept
 * either by the facility's own state or by `BuildingRepository`, depending on whether the
 * description has `ownRoomUpgrade`. Slot timers are stored in the slots themselves, where the
 * status tells a construction from an upgrade.
 */
import { type ActionResult, type Refusal, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getBuildingLevelConfig } from '../../sect/buildings/BuildingCatalog';
import { BuildingRepository, type BuildingUpgradeResult } from '../../sect/buildings/BuildingRepository';
import type { BuildingUpgrade } from '../../sect/buildings/BuildingSection';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { MAX_FACILITY_LEVEL, NO_ROOM_UPGRADE, NO_SLOT_ACTIVITY } from '../ProductionSlot';
import type { Facility } from './Facility';
import type { Price, StoneShortage } from './FacilityDescription';
import {
  getSlotTimer,
  isWorking,
  setContinuous,
  setRecipeId,
  setSlotLevel,
  type Timer,
  type WorkSlot,
} from './WorkSlot';

export interface FinishedConstruction {
  /**
   * Counted from 1, so the slot at index 0 is number 1.
   */
  readonly slotNumber: number;
  /** 1 for a new slot, higher after an upgrade. */
  readonly level: number;
}

/**
 * The refusals that a caller can tell apart by code. The other reasons for refusing a slot upgrade
 * come as text alone.
 */
export type SlotUpgradeObstacle = 'stones' | 'roomTooLow';

/** Pays for work that starts now. */
function pay({ lingShi, months }: Price, describeShortage: StoneShortage): ActionResult<Timer, 'stones'> {
  // Success spends the stones at once, so callers must have all other refusals behind them.
  if (!EconomyRepository.spendLingShi(lingShi)) {
    // With a price of 3000 and 1200 stones at hand, the message gets 3000 and 1800, both
    // formatted.
    const shortfall = lingShi - EconomyRepository.getLingShi();
    return refuse(describeShortage(formatNumber(lingShi), formatNumber(shortfall)), 'stones');
  }
  const startedAtMonth = GameTimeService.totalMonths;
  return succeed({ startedAtMonth, completesAtMonth: startedAtMonth + months });
}

/** The price of raising a building to this level. */
export function getRoomUpgradePrice(buildingId: string, level: number): Price {
  const config = getBuildingLevelConfig(buildingId, level);
  // A level without a config costs nothing and takes one month, so the limit on levels has to be
  // checked by the caller.
  return { lingShi: config?.upgradeLingShiCost ?? 0, months: config?.upgradeMonths ?? 1 };
}

export function getRoomUpgrade({ description }: Facility): BuildingUpgrade | null {
  const state = description.construction.ownRoomUpgrade?.getState();
  // Without a state of its own, the facility leaves the progress to the repository.
  if (!state) return BuildingRepository.getUpgradeProgress(description.buildingId);
  // The target level alone tells whether an upgrade runs. `startRoomUpgrade` writes both months
  // along with it, which is why they are taken as present below.
  if (state.roomUpgradeTargetLevel === null) return null;
  return {
    targetLevel: state.roomUpgradeTargetLevel,
    startedAtMonth: state.roomUpgradeStartedAtMonth!,
    completesAtMonth: state.roomUpgradeCompletesAtMonth!,
  };
}

export function startRoomUpgrade(facility: Facility): BuildingUpgradeResult {
  const { buildingId, construction } = facility.description;
  const own = construction.ownRoomUpgrade;
  // The repository does its own checks and payment here, and the facility only has to commit.
  if (!own) {
    const result = BuildingRepository.startUpgrade(buildingId);
    if (result.ok) facility.commit();
    return result;
  }
  const targetLevel = facility.level + 1;
  if (facility.roomUpgrade) return refuse(own.refusals.running);
  if (targetLevel > MAX_FACILITY_LEVEL) return refuse(own.refusals.atMaximum);
  // The gate is asked before paying, so a refusal costs no stones.
  const gateReason = BuildingRepository.getUpgradeGateReason(buildingId, targetLevel);
  if (gateReason) return refuse(gateReason);
  const paid = pay(getRoomUpgradePrice(buildingId, targetLevel), own.refusals.stones);
  if (!paid.ok) return paid;
  const state = own.getState();
  state.roomUpgradeTargetLevel = targetLevel;
  state.roomUpgradeStartedAtMonth = paid.value.startedAtMonth;
  state.roomUpgradeCompletesAtMonth = paid.value.completesAtMonth;
  facility.commit();
  return succeed({ targetLevel, completesAtMonth: paid.value.completesAtMonth });
}

/** Returns the level reached. An upgrade that the sect's level doesn't allow stays pending. */
export function finishRoomUpgrade(facility: Facility): number | null {
  const { buildingId, construction } = facility.description;
  if (!construction.ownRoomUpgrade) return BuildingRepository.resolveCompletedUpgrade(buildingId);
  const upgrade = facility.roomUpgrade;
  // Due from the completion month itself: an upgrade set to end in month 40 is finished at 40, not
  // 41.
  if (!upgrade || upgrade.completesAtMonth > GameTimeService.totalMonths) return null;
  if (!BuildingRepository.setLevel(buildingId, upgrade.targetLevel)) return null;
  // Cleared only once the level is accepted. Clearing it earlier would lose a paid upgrade that
  // `setLevel` turns down; as it is, a later call tries again.
  Object.assign(construction.ownRoomUpgrade.getState(), NO_ROOM_UPGRADE);
  return upgrade.targetLevel;
}

export function startSlotConstruction(facility: Facility, slot: WorkSlot | null): ActionResult<Timer> {
  const { buildPrice, buildRefusals: refusals } = facility.description.construction;
  if (!slot) return refuse(refusals.missing);
  if (!slot.unlocked) return refuse(refusals.locked);
  if (slot.built) return refuse(refusals.built);
  if (slot.status === 'building') return refuse(refusals.building);
  const paid = pay(buildPrice, refusals.stones);
  if (!paid.ok) return paid;
  // The reset comes before the new status and months, which it would otherwise wipe. Unlike in
  // `finishSlotConstructions`, no member is carried over.
  Object.assign(slot, NO_SLOT_ACTIVITY);
  // The level is 1 already during construction, while `built` is set by `finishSlotConstructions`.
  // The level alone therefore doesn't show that a slot is usable.
  setSlotLevel(slot, 1);
  setRecipeId(slot, null);
  setContinuous(slot, false);
  slot.status = 'building';
  slot.constructionStartedAtMonth = paid.value.startedAtMonth;
  slot.constructionCompletesAtMonth = paid.value.completesAtMonth;
  facility.commit();
  return paid;
}

/**
 * Null means that the upgrade may go ahead. Whether the slot is built and whether the stones
 * suffice is left to the callers.
 */
function checkSlotUpgrade(facility: Facility, slot: WorkSlot): Refusal<'roomTooLow'> | null {
  const refusals = facility.description.construction.upgradeRefusals;
  if (isWorking(slot)) return refuse(refusals.working);
  if (slot.status === 'upgrading') return refuse(refusals.upgrading);
  if (slot.level >= MAX_FACILITY_LEVEL) return refuse(refusals.atMaximum);
  // A slot can rise to the room's level but not above it. In a room of level 3, a slot at 2 may go
  // to 3, and one at 3 is refused with 4 as the level named.
  return slot.level >= facility.level ? refuse(refusals.roomTooLow(slot.level + 1), 'roomTooLow') : null;
}

/** The spirit stones for the slot's next level; null while it can't be upgraded. */
export function getSlotUpgradeCost(facility: Facility, slot: WorkSlot): number | null {
  // The stones at hand play no part, so a price is given even when the sect can't afford it.
  if (!slot.built || checkSlotUpgrade(facility, slot)) return null;
  return facility.description.construction.getUpgradePrice(slot.level + 1).lingShi;
}

/** The slot keeps its recipe, member and continuous flag. */
export function startSlotUpgrade(
  facility: Facility,
  slot: WorkSlot | null,
): ActionResult<BuildingUpgrade, SlotUpgradeObstacle> {
  const { construction } = facility.description;
  if (!slot?.built) return refuse(construction.upgradeRefusals.unbuilt);
  const targetLevel = slot.level + 1;
  // `pay` runs only if the check returns null, so a refused upgrade never takes stones.
  const paid =
    checkSlotUpgrade(facility, slot) ??
    pay(construction.getUpgradePrice(targetLevel), construction.upgradeRefusals.stones);
  if (!paid.ok) return paid;
  slot.status = 'upgrading';
  // The slot's level stays the old one until the upgrade is finished, and this field holds the new
  // one meanwhile.
  slot.upgradeTargetLevel = targetLevel;
  slot.upgradeStartedAtMonth = paid.value.startedAtMonth;
  slot.upgradeCompletesAtMonth = paid.value.completesAtMonth;
  facility.commit();
  return succeed({ targetLevel, ...paid.value });
}

/** Finishes the constructions and upgrades that are due, in slot order. The caller commits. */
export function finishSlotConstructions(facility: Facility): FinishedConstruction[] {
  const finished: FinishedConstruction[] = [];
  for (const [index, slot] of facility.slots.entries()) {
    if (slot.status !== 'building' && slot.status !== 'upgrading') continue;
    // Both statuses that get this far have a timer, so it is taken as present.
    if (getSlotTimer(slot)!.completesAtMonth > GameTimeService.totalMonths) continue;
    // Must precede the reset, which ends the activity that the target belongs to. A new slot has
    // no target and gets level 1.
    setSlotLevel(slot, slot.upgradeTargetLevel ?? 1);
    // The later object wins over the reset. Its member index is read before the assignment begins,
    // so the member survives the reset.
    Object.assign(slot, NO_SLOT_ACTIVITY, {
      built: true,
      status: 'idle',
      discipleRosterIndex: slot.discipleRosterIndex,
    });
    finished.push({ slotNumber: index + 1, level: slot.level });
  }
  return finished;
}
