import { ListenerSet } from '../../base/ListenerSet';
import type { GameSave, WarehouseState } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { getItemDefinition, type ItemKind } from './ItemCatalog';

export interface InventoryStack {
  readonly id: string;
  readonly quantity: number;
  readonly isNew: boolean;
}

export interface ItemAmount {
  readonly id: string;
  readonly count: number;
}

export interface InventoryChangeEvent {
  /** Empty when a batch touched more than one item. */
  readonly id: string;
  /** Of batches only, in the order of the first touch. */
  readonly ids?: readonly string[];
  /** True when stock became available: pieces came in, or a lock was released. */
  readonly added: boolean;
  readonly batched?: boolean;
  readonly lockChanged?: boolean;
}

/** Raw materials are never locked: no automatic service takes them unasked. */
const LOCKABLE_KINDS: readonly ItemKind[] = ['pill', 'talisman', 'equipment', 'array_plate'];

const listeners = new ListenerSet<InventoryChangeEvent>('InventoryRepository');
const stacks = new Map<string, { quantity: number; isNew: boolean }>();
const lockedIds = new Set<string>();
let boundSave: GameSave | null = null;

function isAmount(count: number): boolean {
  return Number.isFinite(count) && count >= 1;
}

function bind(): void {
  const save = GameSaveService.getCachedCurrentSave();
  if (save === boundSave) return;
  boundSave = save;
  stacks.clear();
  lockedIds.clear();
  const locked: unknown = save?.warehouse?.lockedItemIds;
  for (const id of Array.isArray(locked) ? locked : []) {
    if (typeof id === 'string' && id) lockedIds.add(id);
  }
  for (const [id, stored] of Object.entries(save?.warehouse?.items ?? {})) {
    const quantity = Math.floor(Number(stored?.quantity ?? 0));
    if (isAmount(quantity)) stacks.set(id, { quantity, isNew: stored.isNew === true });
  }
}

function deposit(id: string, count: number, markNew: boolean): void {
  const stack = stacks.get(id) ?? { quantity: 0, isNew: false };
  stack.quantity += count;
  stack.isNew ||= markNew;
  stacks.set(id, stack);
}

function withdraw(id: string, count: number): void {
  const stack = stacks.get(id);
  if (!stack) return;
  stack.quantity -= count;
  if (stack.quantity <= 0) stacks.delete(id);
}

function notifyBatch(ids: readonly string[], added: boolean): void {
  const batched = ids.length > 1;
  listeners.notify({ id: batched ? '' : ids[0], ids, added, batched });
}

/**
 * The sect's countable things, without any limit. Weapons and array plates are pieces of their own elsewhere;
 * only their locks are kept here, under their templates.
 */
export class InventoryRepository {
  static ensureInitialized(): void {
    bind();
  }

  static onChanged(listener: (event: InventoryChangeEvent) => void): () => void {
    return listeners.add(listener);
  }

  /** The section as it should be saved, while the running game is the one whose stacks are held. */
  static toSaveStateIfBound(): WarehouseState | null {
    if (!boundSave || boundSave !== GameSaveService.getCachedCurrentSave()) return null;
    const items = Object.fromEntries([...stacks].map(([id, stack]) => [id, { ...stack }]));
    return lockedIds.size > 0 ? { items, lockedItemIds: [...lockedIds] } : { items };
  }

  static list(): InventoryStack[] {
    bind();
    return [...stacks].map(([id, stack]) => ({ id, ...stack }));
  }

  static getQuantity(id: string): number {
    bind();
    return stacks.get(id)?.quantity ?? 0;
  }

  static has(id: string, count = 1): boolean {
    return InventoryRepository.getQuantity(id) >= count;
  }

  static canLock(id: string): boolean {
    const item = getItemDefinition(id);
    return item !== null && LOCKABLE_KINDS.includes(item.kind);
  }

  static isLocked(id: string): boolean {
    bind();
    return lockedIds.has(id);
  }

  /** What services may take of their own accord. */
  static getAutoUsableQuantity(id: string): number {
    return InventoryRepository.isLocked(id) ? 0 : InventoryRepository.getQuantity(id);
  }

  /** A lock belongs to the item, not to its stack: it outlasts the last piece. */
  static setLocked(id: string, locked: boolean): boolean {
    bind();
    if (!boundSave || !InventoryRepository.canLock(id) || lockedIds.has(id) === locked) return false;
    if (locked) lockedIds.add(id);
    else lockedIds.delete(id);
    if (lockedIds.size > 0) boundSave.warehouse.lockedItemIds = [...lockedIds];
    else delete boundSave.warehouse.lockedItemIds;
    listeners.notify({ id, added: !locked, lockChanged: true });
    return true;
  }

  static add(id: string, count: number, markNew = true): void {
    bind();
    if (!isAmount(count)) return;
    deposit(id, count, markNew);
    listeners.notify({ id, added: true });
  }

  /** Several stacks with one event, so that listeners refresh once. */
  static addMany(entries: readonly ItemAmount[], markNew = true): void {
    bind();
    const touched = new Set<string>();
    for (const { id, count } of entries) {
      if (!isAmount(count)) continue;
      deposit(id, count, markNew);
      touched.add(id);
    }
    if (touched.size > 0) notifyBatch([...touched], true);
  }

  static remove(id: string, count: number, respectLock = false): boolean {
    bind();
    if (respectLock && lockedIds.has(id)) return false;
    if (!isAmount(count) || (stacks.get(id)?.quantity ?? 0) < count) return false;
    withdraw(id, count);
    listeners.notify({ id, added: false });
    return true;
  }

  /** All or nothing. Takes locked items too: what a player orders made or sold, he orders knowingly. */
  static removeMany(entries: readonly ItemAmount[]): boolean {
    bind();
    const totals = new Map<string, number>();
    for (const { id, count } of entries) {
      if (isAmount(count)) totals.set(id, (totals.get(id) ?? 0) + count);
    }
    if (totals.size === 0) return true;
    for (const [id, total] of totals) {
      if ((stacks.get(id)?.quantity ?? 0) < total) return false;
    }
    for (const [id, total] of totals) withdraw(id, total);
    notifyBatch([...totals.keys()], false);
    return true;
  }

  static markSeen(id: string): void {
    const stack = stacks.get(id);
    if (stack) stack.isNew = false;
  }
}
