import { isNumber } from '../../base/fields';
import { clamp } from '../../base/rounding';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { DEFAULT_ENVIRONMENT_AURA } from '../../members/cultivation/CultivationMath';
import { loadWorldCells } from '../../world/cells/loadWorldCells';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';

function toAura(value: number): number {
  return clamp(Math.round(value), 1, 100);
}

function readSavedAura(): number | null {
  const stored = getCurrentSave()?.world.sectAura;
  return isNumber(stored) && stored > 0 ? toAura(stored) : null;
}

const getState = perSave(() => ({ aura: readSavedAura() ?? DEFAULT_ENVIRONMENT_AURA, isResolving: false }));

/** The spirit energy of the headquarters cell, from 1 to 100. */
export class EnvironmentAura {
  static get(): number {
    return getState().aura;
  }

  /** Returns whether the aura changed. The save is left as it is. */
  static set(value: number): boolean {
    const state = getState();
    const previous = state.aura;
    if (isNumber(value)) state.aura = toAura(value);
    return state.aura !== previous;
  }

  /** Takes the aura from the save. Returns false when the save has none yet. */
  static readFromSave(): boolean {
    const saved = readSavedAura();
    if (saved !== null) EnvironmentAura.set(saved);
    return saved !== null;
  }

  /** Looks the aura up in the land and stores it in the save. Resolves to whether the aura changed. */
  static async resolveFromLand(): Promise<boolean> {
    const save = getCurrentSave();
    const cellId = getPlayerHeadquartersCellId(save?.world);
    const state = getState();
    if (!save || !cellId || state.isResolving) return false;

    state.isResolving = true;
    const land = await loadWorldCells().finally(() => {
      state.isResolving = false;
    });
    if (getCurrentSave() !== save || getPlayerHeadquartersCellId(save.world) !== cellId) return false;
    if (!land) {
      console.warn('[CultivationService] world_map 包加载失败，环境灵气暂按默认值结算');
      return false;
    }
    const cell = land.getCellById(cellId);
    if (!cell) {
      console.warn(`[CultivationService] 存档总驻地单元格不存在: ${cellId}`);
      return false;
    }
    save.world.sectAura = land.getResourcePreview(cell).aura;
    return EnvironmentAura.set(save.world.sectAura);
  }
}
