import { isNumber, readFields, readRecord, readWhole } from '../../base/fields';
import { clamp, toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import { getProfessionalBuildingLevelCap, normalizeSectLevel } from '../SectLevelConfig';
import {
  createInitialBuildingLevels,
  FARMLAND_PLOT_MIN_LEVEL,
  getBuildingLevelConfig,
  getFarmlandPlotLevelCap,
  getProfessionalPeakForBuilding,
  isProfessionalPeakHall,
  listBuildings,
} from './BuildingCatalog';

export interface BuildingUpgrade {
  targetLevel: number;
  startedAtMonth: number;
  completesAtMonth: number;
}

export interface BuildingsState {
  levels: Record<string, number>;
  /** Only the peaks' workshops have timed upgrades. */
  upgrades: Record<string, BuildingUpgrade>;
  /** The plot count of each building that has plots. Absent at first, like the plot levels. */
  plots?: Record<string, number>;
  farmlandPlotLevels?: number[];
  /** Absent when the farmland was never boosted. */
  farmlandYieldBoostUntilMonth?: number;
}

export function createInitialBuildings(): BuildingsState {
  return { levels: createInitialBuildingLevels(), upgrades: {} };
}

/** Returns one level per plot, each clamped between 1 and the cap. */
export function syncPlotLevels(stored: unknown, plots: number, cap: number): number[] {
  const levels: unknown[] = Array.isArray(stored) ? stored : [];
  return Array.from({ length: Math.max(1, Math.floor(plots)) }, (_, index) => {
    const level = levels[index];
    return isNumber(level) ? clamp(Math.floor(level), FARMLAND_PLOT_MIN_LEVEL, cap) : FARMLAND_PLOT_MIN_LEVEL;
  });
}

function readLevel(buildingId: string, stored: unknown): number {
  return (isNumber(stored) && getBuildingLevelConfig(buildingId, stored)?.level) || 1;
}

/** Validates a stored upgrade; null when its target level is invalid. */
function readUpgrade(
  stored: unknown,
  buildingId: string,
  level: number,
  cap: number,
): BuildingUpgrade | null {
  const { targetLevel, startedAtMonth, completesAtMonth } = readFields<BuildingUpgrade>(stored);
  if (!isNumber(targetLevel) || !isNumber(startedAtMonth) || !isNumber(completesAtMonth)) return null;
  const target = getBuildingLevelConfig(buildingId, targetLevel);
  // A target below the current level would downgrade the building on completion.
  if (!target || target.level > cap || target.level < level) return null;
  return {
    targetLevel: target.level,
    startedAtMonth: toWholeNumber(startedAtMonth),
    completesAtMonth: toWholeNumber(completesAtMonth),
  };
}

/** Repairs the stored section. The sect level caps the levels of the peaks' buildings. */
function normalizeBuildings(stored: unknown, storedSectLevel: unknown): BuildingsState {
  const fields = readFields<BuildingsState>(stored);
  const sectLevel = normalizeSectLevel(storedSectLevel);
  const facilityCap = getProfessionalBuildingLevelCap(sectLevel);
  const state = createInitialBuildings();
  const plots: Record<string, number> = {};
  for (const { id } of listBuildings()) {
    let level = readLevel(id, readFields(fields.levels)[id]);
    if (isProfessionalPeakHall(id)) level = sectLevel;
    else if (getProfessionalPeakForBuilding(id)) {
      level = Math.min(level, facilityCap);
      const upgrade = readUpgrade(readFields(fields.upgrades)[id], id, level, facilityCap);
      if (upgrade) state.upgrades[id] = upgrade;
    }
    state.levels[id] = level;
    const initialPlots = getBuildingLevelConfig(id, level)?.initialPlots;
    if (initialPlots === undefined) continue;
    plots[id] = toWholeNumber(readFields(fields.plots)[id], initialPlots);
  }
  // Back into the stored order, so that a load leaves the record unchanged.
  state.upgrades = readRecord(fields.upgrades, (_, id) =>
    Object.hasOwn(state.upgrades, id) ? state.upgrades[id] : null,
  );
  state.plots = plots;
  const plotLevelCap = getFarmlandPlotLevelCap(state.levels.lingtian!);
  state.farmlandPlotLevels = syncPlotLevels(fields.farmlandPlotLevels, plots.lingtian ?? 1, plotLevelCap);
  const boostUntil = readWhole(fields.farmlandYieldBoostUntilMonth, null, 1);
  if (boostUntil !== null) state.farmlandYieldBoostUntilMonth = boostUntil;
  return state;
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    buildings: BuildingsState;
  }
}

export const buildingSection: SaveSection<'buildings', BuildingsState> = new SaveSection({
  key: 'buildings',
  create: createInitialBuildings,
  normalize: (stored, save) => normalizeBuildings(stored, save?.sect?.level),
});
