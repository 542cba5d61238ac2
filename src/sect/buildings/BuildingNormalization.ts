/*
 * Rebuilds the buildings section from stored data of any shape. It starts from a fresh initial
 * state and copies over values that pass their checks, so unknown ids and fields are left behind.
 * The sect level is settled first, because it sets the peak halls and caps the workshops. Plot
 * levels come last, since they depend on the repaired farmland level and plot count.
 */
import { toWholeNumber } from '../../base/rounding';
import {
  type BuildingsState,
  type BuildingUpgrade,
  createInitialBuildings,
} from '../../core/save/GameSaveTypes';
import { getProfessionalBuildingLevelCap, normalizeSectLevel } from '../SectLevelConfig';
import {
  FARMLAND_PLOT_MIN_LEVEL,
  getBuildingLevelConfig,
  getFarmlandPlotLevelCap,
  getProfessionalPeakForBuilding,
  isProfessionalPeakHall,
  listBuildings,
} from './BuildingCatalog';

/**
 * Keeps the field names but makes every value unknown, which forces a check before use.
 */
type Stored<Fields> = { readonly [Field in keyof Fields]?: unknown };

/**
 * Unlike a typeof test, this also turns away NaN and the infinities.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);

function readField(record: unknown, key: string): unknown {
  return record !== null && typeof record === 'object' && Object.hasOwn(record, key)
    ? (record as Record<string, unknown>)[key]
    : undefined;
}

/** A list as long as there are plots, every level between the first and the cap. */
export function syncPlotLevels(stored: unknown, plots: number, cap: number): number[] {
  const levels: unknown[] = Array.isArray(stored) ? stored : [];
  // Missing or unreadable entries become level 1 and surplus ones are dropped: [99, 'x'] with 3
  // plots and a cap of 3 gives [3, 1, 1].
  return Array.from({ length: Math.max(1, Math.floor(plots)) }, (_, index) => {
    const level = levels[index];
    return isNumber(level)
      ? Math.min(cap, Math.max(FARMLAND_PLOT_MIN_LEVEL, Math.floor(level)))
      : FARMLAND_PLOT_MIN_LEVEL;
  });
}

function readLevel(buildingId: string, stored: unknown): number {
  // A fraction is rounded down, so 3.9 reads as 3. A level outside the list falls back to 1 and
  // not to the nearest valid one.
  return (isNumber(stored) && getBuildingLevelConfig(buildingId, stored)?.level) || 1;
}

/** An upgrade that still leads somewhere; nothing else was ever written for a building. */
function readUpgrade(
  stored: unknown,
  buildingId: string,
  level: number,
  cap: number,
): BuildingUpgrade | null {
  const { targetLevel, startedAtMonth, completesAtMonth } = (stored ?? {}) as Stored<BuildingUpgrade>;
  if (!isNumber(targetLevel) || !isNumber(startedAtMonth) || !isNumber(completesAtMonth)) return null;
  const target = getBuildingLevelConfig(buildingId, targetLevel);
  // A target below the level would tear the building down on the day it is due.
  if (!target || target.level > cap || target.level < level) return null;
  // Stores the level found in the catalog, so a target of 2.5 is saved as 2.
  return {
    targetLevel: target.level,
    startedAtMonth: toWholeNumber(startedAtMonth),
    completesAtMonth: toWholeNumber(completesAtMonth),
  };
}

/** A sound section from whatever a save holds; the sect's level decides how high the peaks may stand. */
export function normalizeBuildings(
  stored: Stored<BuildingsState> | null | undefined,
  storedSectLevel: unknown,
): BuildingsState {
  const sectLevel = normalizeSectLevel(storedSectLevel);
  const facilityCap = getProfessionalBuildingLevelCap(sectLevel);
  const state = createInitialBuildings();
  const plots: Record<string, number> = {};
  for (const { id } of listBuildings()) {
    let level = readLevel(id, readField(stored?.levels, id));
    // A hall's stored level is ignored, as it mirrors the sect level.
    if (isProfessionalPeakHall(id)) level = sectLevel;
    else if (getProfessionalPeakForBuilding(id)) {
      // Capping comes before the upgrade is read, because the target is compared with the repaired
      // level. With a cap of 4, a stored level 6 becomes 4 and an upgrade to 3 is then dropped.
      level = Math.min(level, facilityCap);
      const upgrade = readUpgrade(readField(stored?.upgrades, id), id, level, facilityCap);
      if (upgrade) state.upgrades[id] = upgrade;
    }
    state.levels[id] = level;
    const initialPlots = getBuildingLevelConfig(id, level)?.initialPlots;
    // Buildings without plots get no entry, even if the save holds one for them.
    if (initialPlots === undefined) continue;
    const storedPlots = readField(stored?.plots, id);
    // Plots beyond those of the level are kept, while too few are raised to the level's number.
    plots[id] = Math.max(initialPlots, isNumber(storedPlots) ? Math.floor(storedPlots) : 0);
  }
  state.plots = plots;
  const plotLevelCap = getFarmlandPlotLevelCap(state.levels.lingtian!);
  state.farmlandPlotLevels = syncPlotLevels(stored?.farmlandPlotLevels, plots.lingtian ?? 1, plotLevelCap);
  const boost = stored?.farmlandYieldBoostUntilMonth;
  // A boost that is missing, unreadable or not above zero leaves the field unset.
  if (isNumber(boost) && Math.floor(boost) > 0) state.farmlandYieldBoostUntilMonth = Math.floor(boost);
  return state;
}
