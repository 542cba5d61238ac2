/*
 * Gives the rest of the program one entry point for reading and changing loadouts. The player's
 * changes are checked first, then stock and slots are moved, and listeners hear of them at once; a
 * refusal carries its reason and leaves the slots as they were. Automatic changes go through a
 * batch instead: their member ids collect in a shared set, and a single notice follows later. The
 * static fields pass on functions of neighbouring modules unchanged.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { afterCurrentWork } from '../../base/afterCurrentWork';
import { ListenerSet } from '../../base/ListenerSet';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { getActiveShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { isFallen } from '../membership';
import { type AutomaticLoadoutChange, commitAutomaticLoadouts } from './automatic/AutomaticLoadoutCommit';
import { holdWeapon } from './automatic/heldWeapons';
import {
  getEquippedActiveShentong,
  getNoShentongReason,
  getShentongUnavailableReason,
  listAvailableChoices,
  listAvailableShentongChoices,
} from './LoadoutChoices';
import {
  canAutoConfigureLoadout,
  fitsLoadoutSlot,
  getCarriedWeaponProductId,
  getSlotProductId,
  getSlotSelectionId,
  getSupplySlots,
  isLoadoutSlot,
  isUsableInSlot,
  type LoadoutSlotKind,
  type SupplySlotKind,
} from './LoadoutRules';
import {
  applyDeploymentSupplies,
  fillEmptyCombatPillSlots,
  fillEmptyTalismanSlots,
  getDeploymentSupplyShortage,
  listDeploymentSupplyProducts,
} from './LoadoutSupplies';
import { returnLoadout } from './returnLoadout';

/** The value is the id of the product or shentong that the slot held before. */
export type LoadoutChangeResult = ActionResult<string | null>;

/**
 * Immediate and batched notices both go through this set, so a listener gets an array of ids in
 * either case.
 */
const listeners = new ListenerSet<readonly string[]>('MemberLoadoutService');
/** Members whose changes await the batched notification. */
const waitingIds = new Set<string>();

function sendBatchNotice(): void {
  // The ids are copied and the set is emptied before listeners run. A change that a listener
  // reports meanwhile then starts a new batch; clearing afterwards would lose it.
  const ids = [...waitingIds];
  waitingIds.clear();
  listeners.notify(ids);
  DiscipleRepository.notifyRuntimeChanged();
}

/**
 * Manages what members carry into battle: a weapon, an art, talismans and pills. Only this service moves items between
 * members' slots and the sect's stores; carried items are not in the warehouse.
 */
export class MemberLoadoutService {
  // Available choices

  static readonly listAvailableChoices = listAvailableChoices;
  static readonly listAvailableShentongChoices = listAvailableShentongChoices;
  static readonly getEquippedActiveShentong = getEquippedActiveShentong;
  static readonly getShentongUnavailableReason = getShentongUnavailableReason;
  static readonly getNoShentongReason = getNoShentongReason;
  static readonly getSlotProductId = getSlotProductId;
  static readonly getSlotSelectionId = getSlotSelectionId;

  // Helpers for automation and supply plans; none of them notifies listeners

  static readonly canAutoConfigureLoadout = canAutoConfigureLoadout;
  /**
   * After a fill or an applied plan, the caller has to pass the member's id to
   * notifyBatchLoadoutChanged if listeners should know.
   */
  static readonly fillEmptyTalismanSlots = fillEmptyTalismanSlots;
  static readonly fillEmptyCombatPillSlots = fillEmptyCombatPillSlots;
  static readonly applyDeploymentSupplies = applyDeploymentSupplies;
  static readonly getDeploymentSupplyShortage = getDeploymentSupplyShortage;
  static readonly listDeploymentSupplyProducts = listDeploymentSupplyProducts;

  // The player's own changes

  static changeActiveShentong(memberId: string, shentongId: string | null): LoadoutChangeResult {
    const member = DiscipleRepository.getById(memberId);
    if (!member) return refuse('未找到该成员');
    // Unlike a supply or weapon slot, the art can't be removed from a fallen member either.
    if (isFallen(member)) return refuse('陨落成员无法配置神通');
    if (member.status === 'out') return refuse('成员正在执行任务，返宗后方可调整神通');
    const previousId = member.equippedActiveShentongId ?? null;
    // Choosing the present art again succeeds without any check or notice.
    if (previousId === shentongId) return succeed(previousId);
    // Removing an art needs no library, weapon or skill, so null skips these checks.
    if (shentongId !== null) {
      const shentong = getActiveShentongDefinition(shentongId);
      const reason = shentong ? getShentongUnavailableReason(member, shentong) : '该神通不存在';
      if (reason) return refuse(reason);
    }
    member.equippedActiveShentongId = shentongId;
    listeners.notify([member.id]);
    DiscipleRepository.notifyRuntimeChanged();
    return succeed(previousId);
  }

  /** Fills or empties a slot. The player may use locked items. */
  static changeSlot(
    memberId: string,
    kind: LoadoutSlotKind,
    index: number,
    selectionId: string | null,
  ): LoadoutChangeResult {
    const member = DiscipleRepository.getById(memberId);
    if (!member) return refuse('未找到该成员');
    // A null selection passes, so that the belongings of the fallen can still be recovered.
    if (isFallen(member) && selectionId !== null) return refuse('陨落成员只能卸下随身物品');
    if (member.status === 'out') return refuse('成员正在执行任务，返宗后方可调整配置');
    if (!isLoadoutSlot(kind, index)) return refuse('配置槽位无效');
    return kind === 'weapon'
      ? MemberLoadoutService.changeWeaponSlot(member, selectionId)
      : MemberLoadoutService.changeSupplySlot(member, kind, index, selectionId);
  }

  private static changeSupplySlot(
    member: DiscipleRecord,
    kind: SupplySlotKind,
    index: number,
    productId: string | null,
  ): LoadoutChangeResult {
    const previousId = getSlotProductId(member, kind, index);
    // Must come before the stock check: the carried piece is no longer in the warehouse, so
    // choosing it again could be refused for lack of stock.
    if (previousId === productId) return succeed(previousId);
    if (productId !== null) {
      const item = getItemDefinition(productId);
      if (!item || !fitsLoadoutSlot(item, kind)) {
        return refuse(kind === 'pill' ? '该丹药不是战斗用药，不能配置到随身丹药槽' : '物品类型与槽位不符');
      }
      if (!isUsableInSlot(productId, kind, member)) return refuse('该符箓与成员灵根不契合，无法发挥增幅');
      // The last check, because it already takes the item. A refusal placed after it would lose
      // the piece. Unlike the automatic fill, it passes no third argument, and locked items are
      // accepted.
      if (!InventoryRepository.remove(productId, 1)) return refuse('仓库中没有该物品');
    }
    getSupplySlots(member, kind)[index] = productId;
    // Only a product that was really in the slot goes back; an empty slot returns nothing.
    if (previousId) InventoryRepository.add(previousId, 1, false);
    listeners.notify([member.id]);
    DiscipleRepository.notifyRuntimeChanged(member);
    return succeed(previousId);
  }

  /**
   * Moves a single weapon instance between owners. The instance records the roster index of its
   * carrier, and the member records the instance and product ids, so both sides must change
   * together. Whether the member is fallen or out is checked in changeSlot, not here.
   */
  static changeWeaponSlot(member: DiscipleRecord, instanceId: string | null): LoadoutChangeResult {
    const rosterIndex = DiscipleRepository.getRosterIndex(member.id);
    // Compared with null, because 0 can be a roster index.
    if (rosterIndex === null) return refuse('成员名册索引无效');
    const currentId = member.equippedWeaponInstanceId ?? null;
    const previousProductId = getCarriedWeaponProductId(member);
    if (currentId === instanceId) return succeed(previousProductId);

    const wanted = EquipmentInstanceRepository.get(instanceId);
    if (instanceId !== null) {
      // An instance with a roster index is in someone's hands and can't be taken from there.
      if (!wanted || wanted.equippedByRosterIndex !== null) return refuse('该武器已不在库房中');
      if (!getWeaponQipuByProductId(wanted.templateId)) return refuse('武器模板无效');
    }
    // The old weapon is released first. If that fails, nothing has changed yet and the call can
    // simply refuse.
    if (currentId && !EquipmentInstanceRepository.setEquippedBy(currentId, null)) {
      return refuse('当前武器状态异常，无法卸下');
    }
    if (instanceId !== null && !EquipmentInstanceRepository.setEquippedBy(instanceId, rosterIndex)) {
      // The new weapon couldn't be claimed, so the old one is given back to the member, whose
      // record still names it.
      if (currentId) EquipmentInstanceRepository.setEquippedBy(currentId, rosterIndex);
      return refuse('该武器状态已经变化，请重新选择');
    }
    for (const id of [currentId, instanceId]) if (id) holdWeapon(id);
    // Written only after both instance records were updated, so the failures above need no repair
    // here.
    member.equippedWeaponInstanceId = instanceId;
    member.equippedWeaponProductId = wanted?.templateId ?? null;
    listeners.notify([member.id]);
    DiscipleRepository.notifyRuntimeChanged(member);
    return succeed(previousProductId);
  }

  /** Returns the whole loadout of a departing member to the stores. */
  static returnAllLoadoutToStorage(memberId: string): LoadoutChangeResult {
    const member = DiscipleRepository.getById(memberId);
    if (!member) return refuse('未找到该成员');
    // Read before the return, which empties the slot that this id comes from.
    const weaponProductId = getCarriedWeaponProductId(member);
    if (!returnLoadout(member)) return refuse('当前武器状态异常，无法归还库房');
    listeners.notify([member.id]);
    DiscipleRepository.notifyRuntimeChanged();
    return succeed(weaponProductId);
  }

  // Changes by services

  /** Applies all changes or none, and returns how many members changed. */
  static applyAutomaticCombatLoadouts(changes: readonly AutomaticLoadoutChange[]): number {
    const changedIds = commitAutomaticLoadouts(changes);
    // With no changed ids this adds nothing to the batch, so a refused commit causes no notice.
    MemberLoadoutService.notifyBatchLoadoutChanged(changedIds);
    return changedIds.length;
  }

  /** Called with the ids of the members whose slots have changed. */
  static onLoadoutChanged(listener: (memberIds: readonly string[]) => void): () => void {
    // Returns the function that removes the listener again.
    return listeners.add(listener);
  }

  /** Batches the changes of one pass into a single notification, sent in a microtask. */
  static notifyBatchLoadoutChanged(memberIds: readonly string[]): void {
    // Ids already waiting mean that a notice is scheduled, so this must be read before new ones
    // are added. If two ids wait and a third arrives, the set grows to 3 and the same notice
    // carries them all; repeated ids are sent once.
    const isScheduled = waitingIds.size > 0;
    for (const id of memberIds) waitingIds.add(id);
    if (!isScheduled && waitingIds.size > 0) afterCurrentWork('MemberLoadoutService', sendBatchNotice);
  }
}
