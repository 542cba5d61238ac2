import { readFields, readFlag, readIds, readRecord, readWhole } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';
import { collectStartingGrants, createWarehouseOf } from '../../sect/StarterContent';

export interface WarehouseStack {
  quantity: number;
  isNew: boolean;
}

export interface WarehouseState {
  items: Record<string, WarehouseStack>;
  /** Absent while nothing is locked. */
  lockedItemIds?: string[];
}

export interface InventoryChangeEvent {
  /** Empty when a batch changed more than one item. */
  readonly id: string;
  /** Set only for batches, in the order in which the items first changed. */
  readonly ids?: readonly string[];
  /** True when stock became available, because items were added or a lock was released. */
  readonly added: boolean;
  readonly batched?: boolean;
  readonly lockChanged?: boolean;
}

function readStack(stored: unknown): WarehouseStack | null {
  const fields = readFields<WarehouseStack>(stored);
  const quantity = readWhole(Number(fields.quantity), null, 1);
  return quantity === null ? null : { quantity, isNew: readFlag(fields.isNew) };
}

function normalizeWarehouse(stored: unknown): WarehouseState {
  const fields = readFields<WarehouseState>(stored);
  const items = readRecord(fields.items, readStack);
  const lockedItemIds = readIds(fields.lockedItemIds);
  return lockedItemIds.length > 0 ? { items, lockedItemIds } : { items };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    warehouse: WarehouseState;
  }
}

export const warehouseSection: SaveSection<'warehouse', WarehouseState, InventoryChangeEvent> =
  new SaveSection({
    key: 'warehouse',
    create: ({ setup }) => createWarehouseOf(setup ? collectStartingGrants(setup).items : []),
    normalize: normalizeWarehouse,
  });
