import { createInitialBuildingLevels } from '../../../sect/buildings/BuildingCatalog';

export interface EconomyState {
  lingShi: number;
  shengWang: number;
}

export interface RationState {
  lastSupplies: Record<string, unknown>;
  arrearsMonths: Record<string, number>;
  arrearsNoticeActive: boolean;
}

export interface BuildingUpgrade {
  targetLevel: number;
  startedAtMonth: number;
  completesAtMonth: number;
}

export interface BuildingsState {
  levels: Record<string, number>;
  /** Only workshops of the peaks are raised this way. */
  upgrades: Record<string, BuildingUpgrade>;
  /** All plots of a building that has any; absent at first, like the levels of the plots. */
  plots?: Record<string, number>;
  farmlandPlotLevels?: number[];
  /** Absent when the farmland was never boosted. */
  farmlandYieldBoostUntilMonth?: number;
}

export interface WarehouseStack {
  quantity: number;
  isNew: boolean;
}

export interface WarehouseState {
  items: Record<string, WarehouseStack>;
  /** Absent while nothing is locked. */
  lockedItemIds?: string[];
}

export interface ScriptureState {
  collectedIds: string[];
  unseenIds: string[];
  copyCounts: Record<string, number>;
}

export function createInitialEconomy(bonusLingShi = 0): EconomyState {
  return { lingShi: 100 + Math.max(0, Math.floor(bonusLingShi)), shengWang: 0 };
}

export function createInitialRationState(): RationState {
  return { lastSupplies: {}, arrearsMonths: {}, arrearsNoticeActive: false };
}

export function createInitialBuildings(): BuildingsState {
  return { levels: createInitialBuildingLevels(), upgrades: {} };
}

/** Makes a clean section of whatever a save holds: every id once, unseen ones only if collected, a copy at least of each. */
export function normalizeScriptureSaveState(stored: unknown): ScriptureState {
  const source = (stored ?? {}) as Partial<Record<keyof ScriptureState, unknown>>;
  const texts = (list: unknown): string[] =>
    Array.isArray(list) ? list.filter((id): id is string => typeof id === 'string' && id !== '') : [];

  const collected = new Set(texts(source.collectedIds));
  const storedCounts = (source.copyCounts ?? {}) as Record<string, unknown>;
  const copyCounts: Record<string, number> = {};
  for (const id of collected) {
    const count = Object.hasOwn(storedCounts, id) ? Number(storedCounts[id]) : Number.NaN;
    copyCounts[id] = Number.isFinite(count) ? Math.max(1, Math.floor(count)) : 1;
  }
  return {
    collectedIds: [...collected],
    unseenIds: [...new Set(texts(source.unseenIds))].filter(id => collected.has(id)),
    copyCounts,
  };
}
