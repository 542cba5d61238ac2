import { getCurrentSave } from '../../core/save/currentSave';
import { getItemDefinition, type ItemKind } from './ItemCatalog';
import { type InventoryChangeEvent, type WarehouseStack, warehouseSection } from './WarehouseSection';

export interface InventoryStack {
  readonly id: string;
  readonly quantity: number;
  readonly isNew: boolean;
}

export interface ItemAmount {
  readonly id: string;
  readonly count: number;
}

/** Raw materials can't be locked, because no automatic service takes them without an order. */
const LOCKABLE_KINDS: readonly ItemKind[] = ['pill', 'talisman', 'equipment', 'array_plate'];

function isAmount(count: number): boolean {
  return Number.isFinite(count) && count >= 1;
}

function findStack(id: string): WarehouseStack | null {
  const { items } = warehouseSection.state;
  return Object.hasOwn(items, id) ? items[id] : null;
}

function deposit(id: string, count: number, markNew: boolean): void {
  const stack = findStack(id) ?? { quantity: 0, isNew: false };
  stack.quantity += count;
  stack.isNew ||= markNew;
  warehouseSection.state.items[id] = stack;
}

function withdraw(id: string, count: number): void {
  const stack = findStack(id);
  if (!stack) return;
  stack.quantity -= count;
  if (stack.quantity <= 0) delete warehouseSection.state.items[id];
}

function notifyBatch(ids: readonly string[], added: boolean): void {
  const batched = ids.length > 1;
  warehouseSection.commit({ id: batched ? '' : ids[0], ids, added, batched });
}

/**
 * The sect's stackable items, with no capacity limit. Weapons and array plates are stored as instances elsewhere; only
 * their locks are kept here, by template id.
 */
export class InventoryRepository {
  static ensureInitialized(): void {
    warehouseSection.load();
  }

  static onChanged(listener: (event: InventoryChangeEvent) => void): () => void {
    return warehouseSection.onChanged(listener);
  }

  static list(): InventoryStack[] {
    return Object.entries(warehouseSection.state.items).map(([id, stack]) => ({ id, ...stack }));
  }

  static getQuantity(id: string): number {
    return findStack(id)?.quantity ?? 0;
  }

  static has(id: string, count = 1): boolean {
    return InventoryRepository.getQuantity(id) >= count;
  }

  static canLock(id: string): boolean {
    const item = getItemDefinition(id);
    return item !== null && LOCKABLE_KINDS.includes(item.kind);
  }

  static isLocked(id: string): boolean {
    return warehouseSection.state.lockedItemIds?.includes(id) ?? false;
  }

  /** The quantity that automatic services may use. */
  static getAutoUsableQuantity(id: string): number {
    return InventoryRepository.isLocked(id) ? 0 : InventoryRepository.getQuantity(id);
  }

  /** A lock belongs to the item, not to its stack, so it persists when the stack is emptied. */
  static setLocked(id: string, locked: boolean): boolean {
    if (!getCurrentSave() || !InventoryRepository.canLock(id) || InventoryRepository.isLocked(id) === locked)
      return false;
    const { state } = warehouseSection;
    const others = state.lockedItemIds?.filter(lockedId => lockedId !== id) ?? [];
    state.lockedItemIds = locked ? [...others, id] : others;
    if (state.lockedItemIds.length === 0) delete state.lockedItemIds;
    warehouseSection.commit({ id, added: !locked, lockChanged: true });
    return true;
  }

  static add(id: string, count: number, markNew = true): void {
    if (!isAmount(count)) return;
    deposit(id, count, markNew);
    warehouseSection.commit({ id, added: true });
  }

  /** Adds several stacks with one event, so that listeners refresh once. */
  static addMany(entries: readonly ItemAmount[], markNew = true): void {
    const touched = new Set<string>();
    for (const { id, count } of entries) {
      if (!isAmount(count)) continue;
      deposit(id, count, markNew);
      touched.add(id);
    }
    if (touched.size > 0) notifyBatch([...touched], true);
  }

  static remove(id: string, count: number, respectLock = false): boolean {
    if (respectLock && InventoryRepository.isLocked(id)) return false;
    if (!isAmount(count) || (findStack(id)?.quantity ?? 0) < count) return false;
    withdraw(id, count);
    warehouseSection.commit({ id, added: false });
    return true;
  }

  /** Removes all entries or none. Ignores locks, because it serves the player's explicit orders. */
  static removeMany(entries: readonly ItemAmount[]): boolean {
    const totals = new Map<string, number>();
    for (const { id, count } of entries) {
      if (isAmount(count)) totals.set(id, (totals.get(id) ?? 0) + count);
    }
    if (totals.size === 0) return true;
    for (const [id, total] of totals) {
      if ((findStack(id)?.quantity ?? 0) < total) return false;
    }
    for (const [id, total] of totals) withdraw(id, total);
    notifyBatch([...totals.keys()], false);
    return true;
  }

  static markSeen(id: string): void {
    const stack = findStack(id);
    if (stack) stack.isNew = false;
  }
}
