/*
 * Keeps the slots of the array nexus in step with the plates assigned to them, and decides what
 * may be done with the selected slot. Player actions check their conditions first, then change
 * plates, materials or money, and last the slot state, which they commit. The slot and the plate's
 * assignment describe the same link from two sides, so both must change together. The running
 * array is just the id of a slot: its effect is worked out from the plate on each request, and
 * both upkeep and battle damage start from that effect.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import type { Grade } from '../../base/Grade';
import { toWholeNumber } from '../../base/rounding';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { RecipeMaterial } from '../../catalogs/recipes/RecipeMaterial';
import { BuildingRepository, type BuildingUpgradeResult } from '../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { findUnlockedSlot, getPlatformLimits, isGradeWithin, type PlatformLimits } from '../PlatformRules';
import { getBlowDamage, getFormationBreakDamage } from './ArrayDamageRules';
import { damageArray, type GuardArrayDamageResult } from './damageArray';
import { type GuardArrayActiveEffect, getPlateEffect, getRepairMaterials } from './GuardArrayRules';
import {
  GUARD_ARRAY_NEXUS_ID,
  type MountainGuardArrayNexusState,
  type MountainGuardArraySlot,
  mountainGuardArrayNexusSection as section,
} from './MountainGuardArrayNexusSection';
import { reconcileInstalledInstances } from './reconcileInstalledInstances';
import { findSectPlate, type SectPlate, toSectPlate } from './SectPlate';

export interface GuardArrayRepairCost extends RecipeMaterial {
  readonly owned: number;
}

/**
 * The amount is the sum over the months paid. The slot ids come from timed repairs that ended, not
 * from repairs the player paid for.
 */
export interface GuardArrayMonthResult {
  readonly maintenancePaid: number;
  readonly closedForInsufficientLingShi: boolean;
  readonly repairedSlotIds: readonly string[];
}

/**
 * Holds the state objects whose slots have been matched with the plates. A state object not seen
 * before is matched at its first use, and the weak set doesn't keep replaced ones in memory.
 */
const reconciledStates = new WeakSet<MountainGuardArrayNexusState>();

function getState(): MountainGuardArrayNexusState {
  const { state } = section;
  if (!reconciledStates.has(state)) {
    // Marked before the work starts, so that a call that comes back here during the reconciliation
    // gets the state instead of starting another one.
    reconciledStates.add(state);
    reconcileInstalledInstances(state);
  }
  return state;
}

function getLimits(): PlatformLimits {
  return getPlatformLimits(GUARD_ARRAY_NEXUS_ID, BuildingRepository.getLevel(GUARD_ARRAY_NEXUS_ID));
}

/**
 * Null for an unknown or locked slot. The actions on the selected slot go through this, whereas
 * findSlot ignores locks.
 */
function findUnlocked(slotId = getState().selectedSlotId): MountainGuardArraySlot | null {
  return findUnlockedSlot(getState().slots, getLimits().slotCount, slotId);
}

function findSlot(slotId: string | null): MountainGuardArraySlot | undefined {
  return getState().slots.find(slot => slot.id === slotId);
}

function isWithinCap(plate: SectPlate): boolean {
  return isGradeWithin(plate.template.grade, getLimits().gradeCap);
}

function commitSuccess(): ActionResult {
  section.commit();
  return succeed();
}

/** Puts a stored plate into the slot. The plate that was there returns to the warehouse. */
function putPlate(slot: MountainGuardArraySlot, instanceId: string): ActionResult {
  // The callers have already checked the lock, the attack and any repair. The new plate is checked
  // before the old one is released, so a refusal here leaves the slot as it was.
  const plate = findSectPlate(instanceId);
  if (!plate || plate.instance.assignmentKind !== null) return refuse('该阵盘当前不可安装');
  if (!isWithinCap(plate)) return refuse('护山阵枢等级不足');
  const previousId = slot.arrayPlateInstanceId;
  if (previousId && !ArrayPlateInstanceRepository.assign(previousId, null, null)) {
    return refuse('原阵盘卸下失败');
  }
  if (!ArrayPlateInstanceRepository.assign(instanceId, 'sect', slot.id)) {
    // The old plate has been released by now, so it gets its assignment back. The slot still names
    // it, because the slot changes only after both assignments have succeeded.
    if (previousId) ArrayPlateInstanceRepository.assign(previousId, 'sect', slot.id);
    return refuse('阵盘装配失败');
  }
  slot.arrayPlateInstanceId = instanceId;
  return commitSuccess();
}

/** Counts down the timed repairs of older saves, and returns the slots whose plates are whole again. */
function advanceTimedRepairs(months: number): string[] {
  const repairedSlotIds: string[] = [];
  for (const slot of getState().slots) {
    if (slot.repairMonthsRemaining === 0) continue;
    // With 5 months left, passing 2 leaves 3, and passing 3 more or any longer time leaves 0. A
    // slot without a plate counts down too, but isn't reported.
    slot.repairMonthsRemaining = Math.max(0, slot.repairMonthsRemaining - months);
    const plate = findSectPlate(slot.arrayPlateInstanceId);
    if (!plate || slot.repairMonthsRemaining > 0) continue;
    ArrayPlateInstanceRepository.setSectDurability(plate.instance.instanceId, plate.durabilityMax);
    repairedSlotIds.push(slot.id);
  }
  return repairedSlotIds;
}

/** The slots of the array nexus. Each holds one sect plate, and at most one of them runs as the sect's guard array. */
export class MountainGuardArrayNexusRepository {
  static onChanged(listener: () => void): () => void {
    return section.onChanged(listener);
  }

  static getState(): Readonly<MountainGuardArrayNexusState> {
    return getState();
  }

  static getUnlockedSlotCount(): number {
    return getLimits().slotCount;
  }

  static getSelectedSlot(): Readonly<MountainGuardArraySlot> {
    // Falls back to the first slot when the selected one isn't unlocked, so callers always get a
    // slot to show.
    return findUnlocked() ?? getState().slots[0];
  }

  static getInstalledPlate(slotId: string): SectPlate | null {
    return findSectPlate(findSlot(slotId)?.arrayPlateInstanceId);
  }

  static selectSlot(slotId: string): boolean {
    if (!findUnlocked(slotId)) return false;
    if (getState().selectedSlotId === slotId) return true;
    getState().selectedSlotId = slotId;
    section.commit();
    return true;
  }

  // Plates

  /** The stored sect plates within the grade cap. */
  static listInstallableSectArrays(): SectPlate[] {
    // Called for its effect: reconciling can change which plates are assigned, so it has to happen
    // before the stored plates are listed.
    getState();
    return ArrayPlateInstanceRepository.listStored()
      .map(toSectPlate)
      .filter(plate => plate !== null)
      .filter(isWithinCap);
  }

  static installSelected(instanceId: string): ActionResult {
    if (getState().underAttack) return refuse('宗门受袭期间不能安装阵盘');
    const slot = findUnlocked();
    if (!slot) return refuse('当前阵位尚未解锁');
    if (slot.repairMonthsRemaining > 0) return refuse('当前阵位正在修复');
    if (slot.arrayPlateInstanceId) return refuse('请先卸下当前阵盘');
    return putPlate(slot, instanceId);
  }

  /** Installs the plate if the slot is empty. */
  static replaceSelected(instanceId: string): ActionResult {
    const slot = findUnlocked();
    // A locked slot takes this path too, and installSelected refuses it with its own reason.
    if (!slot?.arrayPlateInstanceId) return MountainGuardArrayNexusRepository.installSelected(instanceId);
    if (getState().underAttack) return refuse('宗门受袭期间不能更换阵盘');
    if (getState().activeSlotId === slot.id) return refuse('请先关闭当前大阵');
    if (slot.repairMonthsRemaining > 0) return refuse('修复期间不能更换阵盘');
    return putPlate(slot, instanceId);
  }

  static uninstallSelected(): ActionResult {
    if (getState().underAttack) return refuse('宗门受袭期间不能卸下阵盘');
    const slot = findUnlocked();
    if (!slot?.arrayPlateInstanceId) return refuse('当前阵位没有阵盘');
    if (getState().activeSlotId === slot.id) return refuse('请先关闭当前大阵');
    if (slot.repairMonthsRemaining > 0) return refuse('修复期间不能卸下阵盘');
    // The plate is released first. If that fails, the slot still names it and nothing has changed.
    if (!ArrayPlateInstanceRepository.assign(slot.arrayPlateInstanceId, null, null)) {
      return refuse('阵盘卸下失败');
    }
    slot.arrayPlateInstanceId = null;
    return commitSuccess();
  }

  /**
   * Empty for a slot without a plate and for an undamaged plate. The owned quantity can be less
   * than the count needed.
   */
  static getRepairCosts(slotId = getState().selectedSlotId): GuardArrayRepairCost[] {
    const plate = MountainGuardArrayNexusRepository.getInstalledPlate(slotId);
    const materials = plate ? getRepairMaterials(plate) : [];
    return materials.map(line => ({ ...line, owned: InventoryRepository.getQuantity(line.itemId) }));
  }

  /** The repair takes no time. */
  static startRepairSelected(): ActionResult {
    if (getState().underAttack) return refuse('宗门受袭期间不能修复阵盘');
    const slot = findUnlocked();
    const plate = findSectPlate(slot?.arrayPlateInstanceId);
    if (!slot || !plate) return refuse('当前阵位没有可修复阵盘');
    if (getState().activeSlotId === slot.id) return refuse('请先关闭当前大阵');
    if (slot.repairMonthsRemaining > 0) return refuse('阵盘正在修复');
    // A full plate needs no materials, so without this check the empty list would go on to the
    // removal and could pass as a repair.
    if (plate.durability >= plate.durabilityMax) return refuse('阵盘耐久已满');
    const materials = getRepairMaterials(plate).map(({ itemId, count }) => ({ id: itemId, count }));
    // Takes all the materials or none. The durability rises only after this payment.
    if (!InventoryRepository.removeMany(materials)) return refuse('修复材料不足');
    ArrayPlateInstanceRepository.setSectDurability(plate.instance.instanceId, plate.durabilityMax);
    return commitSuccess();
  }

  // The running array

  /** Closes any other running array. A plate's activation fee is paid only the first time. */
  static activateSelected(): ActionResult {
    if (getState().underAttack) return refuse('宗门受袭期间不能切换大阵');
    const slot = findUnlocked();
    const plate = findSectPlate(slot?.arrayPlateInstanceId);
    if (!slot || !plate) return refuse('请先安装护宗阵盘');
    if (slot.repairMonthsRemaining > 0) return refuse('阵盘正在修复');
    if (plate.durability <= 0) return refuse('阵盘耐久为零，请先修复');
    // Checked again although installing checks it, because a load can put a plate into a slot
    // without going through putPlate.
    if (!isWithinCap(plate)) return refuse('护山阵枢等级不足');
    if (!plate.instance.activatedOnce) {
      const fee = plate.diagram.activateSpiritStones;
      if (!EconomyRepository.spendLingShi(fee)) return refuse(`启阵需要${formatNumber(fee)}灵石`);
      // The plate is marked only once the fee is paid, so a failed payment leaves it due. The mark
      // belongs to the plate and goes with it to another slot or the warehouse.
      ArrayPlateInstanceRepository.setActivatedOnce(plate.instance.instanceId);
    }
    getState().activeSlotId = slot.id;
    return commitSuccess();
  }

  static deactivate(): ActionResult {
    if (getState().underAttack) return refuse('宗门受袭期间不能关闭大阵');
    if (!getState().activeSlotId) return refuse('当前没有开启护宗大阵');
    getState().activeSlotId = null;
    return commitSuccess();
  }

  /**
   * Null when no slot runs, its repair isn't over, its plate is gone or the plate has no
   * durability left.
   */
  static getActiveEffect(): GuardArrayActiveEffect | null {
    const slot = findSlot(getState().activeSlotId);
    const plate = slot?.repairMonthsRemaining === 0 && findSectPlate(slot.arrayPlateInstanceId);
    return plate ? getPlateEffect(plate) : null;
  }

  static getProjectedMonthlyUpkeep(): number {
    // The upkeep comes from the diagram itself, which isn't scaled, so a damaged array costs as
    // much as a whole one.
    return MountainGuardArrayNexusRepository.getActiveEffect()?.diagram.monthlyUpkeepSpiritStones ?? 0;
  }

  /** Pays each month's upkeep separately, and closes the array at the first month that the sect can't pay. */
  static resolveMonth(monthsPassed = 1): GuardArrayMonthResult {
    const state = getState();
    const months = toWholeNumber(monthsPassed, 1);
    const repairedSlotIds = state.underAttack ? [] : advanceTimedRepairs(months);
    const upkeep = MountainGuardArrayNexusRepository.getProjectedMonthlyUpkeep();
    let monthsPaid = 0;
    // With 45 in hand and an upkeep of 20, three months pay twice: 40 is spent, 5 stays, and the
    // array closes. An array without upkeep skips the loop and isn't closed.
    while (upkeep > 0 && monthsPaid < months && EconomyRepository.spendLingShi(upkeep)) monthsPaid++;
    const closedForInsufficientLingShi = upkeep > 0 && monthsPaid < months;
    // Set directly, because deactivate refuses during an attack and an unpaid array has to close
    // even then.
    if (closedForInsufficientLingShi) state.activeSlotId = null;
    if (upkeep > 0 || repairedSlotIds.length > 0) section.commit();
    return { maintenancePaid: monthsPaid * upkeep, closedForInsufficientLingShi, repairedSlotIds };
  }

  static startUpgrade(): BuildingUpgradeResult {
    if (getState().underAttack) return refuse('宗门受袭期间不能升级阵枢');
    return BuildingRepository.startUpgrade(GUARD_ARRAY_NEXUS_ID);
  }

  // A battle at the sect

  static setUnderAttack(underAttack: boolean): void {
    if (getState().underAttack === underAttack) return;
    getState().underAttack = underAttack;
    section.commit();
  }

  /**
   * The effect is worked out anew for each blow, so damage from earlier blows has already lowered
   * the formation defense that meets this one.
   */
  static applyIncomingDamage(attack: number, defensePiercePercent = 0): GuardArrayDamageResult {
    return damageArray(MountainGuardArrayNexusRepository.getActiveEffect(), 'direct', effect =>
      getBlowDamage(effect, attack, defensePiercePercent),
    );
  }

  static applyFormationBreakTalisman(talismanGrade: Grade): GuardArrayDamageResult {
    return damageArray(MountainGuardArrayNexusRepository.getActiveEffect(), 'formation_break', effect =>
      getFormationBreakDamage(effect, talismanGrade),
    );
  }
}
