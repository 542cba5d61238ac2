import { readNumber } from '../../../base/fields';
import { toWholeNumber } from '../../../base/rounding';
import { getBuildingLevelConfig } from '../../../sect/buildings/BuildingCatalog';
import type { SaveSummary, SlotIndex } from '../files/SaveSlots';
import type { GameSave } from '../GameSave';

/** What a new game inherited from an earlier one, written once into its record. */
export interface FarmlandInheritance {
  sourceSaveKey: string;
  inheritedPlots: number;
}

export type SaveWithInheritance = GameSave & { farmlandInheritance?: FarmlandInheritance };

const MONTHS_BEFORE_LEGACY = 60_000;
const MAX_INHERITED_PLOTS = 200;
const PLOTS_WITHOUT_CONFIG = 3;

/** Identifies a game, even when its record is copied elsewhere. */
export function getFarmlandInheritanceSaveKey(save: Pick<GameSave, 'createdAt' | 'setup'>): string {
  return `${save.createdAt}:${save.setup.seed}`;
}

function getInitialPlots(save: SaveSummary): number {
  const level = save.buildings?.levels?.lingtian ?? 1;
  return getBuildingLevelConfig('lingtian', level)?.initialPlots ?? PLOTS_WITHOUT_CONFIG;
}

function getPlots(save: SaveSummary): number {
  return toWholeNumber(save.buildings?.plots?.lingtian, getInitialPlots(save));
}

/** What the next game inherits from the newest existing one. `saves` must be in slot order. */
export function chooseFarmlandInheritance(
  index: SlotIndex,
  saves: readonly SaveSummary[],
): FarmlandInheritance | undefined {
  // While the last grant is unconfirmed, another one could give the same land twice.
  if (index.farmlandInheritance?.pending || saves.length === 0) return undefined;
  const giver = saves.reduce((newest, save) => (save.createdAt > newest.createdAt ? save : newest));
  const sourceSaveKey = getFarmlandInheritanceSaveKey(giver);
  const isOldEnough = readNumber(giver.time?.totalMonths, 0) > MONTHS_BEFORE_LEGACY;
  const hasGiven =
    index.farmlandInheritance?.consumedSourceKeys.includes(sourceSaveKey) ||
    saves.some(save => save.farmlandInheritance?.sourceSaveKey === sourceSaveKey);
  if (!isOldEnough || hasGiven) return undefined;
  const inheritedPlots = Math.min(MAX_INHERITED_PLOTS, Math.floor((getPlots(giver) * 3) / 10));
  return inheritedPlots > 0 ? { sourceSaveKey, inheritedPlots } : undefined;
}

export function applyFarmlandInheritance(save: SaveWithInheritance, inheritance: FarmlandInheritance): void {
  const plots = Math.max(getInitialPlots(save), inheritance.inheritedPlots);
  save.farmlandInheritance = inheritance;
  save.buildings.plots = { ...save.buildings.plots, lingtian: plots };
  save.buildings.farmlandPlotLevels = Array.from({ length: plots }, () => 1);
}

/** Called before the new game is written, so that an interrupted write neither loses the land nor grants it twice. */
export function notePendingGrant(
  index: SlotIndex,
  save: GameSave,
  { sourceSaveKey }: FarmlandInheritance,
): void {
  const grants = (index.farmlandInheritance ??= { consumedSourceKeys: [] });
  grants.consumedSourceKeys.push(sourceSaveKey);
  grants.pending = {
    sourceSaveKey,
    targetSaveKey: getFarmlandInheritanceSaveKey(save),
    targetSlotId: save.slotId,
  };
}

/** Settles a pending grant by what its target slot holds now. */
export async function settlePendingGrant(
  index: SlotIndex,
  target: SaveSummary | null,
  writeIndex: (index: SlotIndex) => Promise<void>,
): Promise<void> {
  const grants = index.farmlandInheritance;
  const pending = grants?.pending;
  if (!grants || !pending) return;
  const stands =
    target !== null &&
    getFarmlandInheritanceSaveKey(target) === pending.targetSaveKey &&
    target.farmlandInheritance?.sourceSaveKey === pending.sourceSaveKey;
  const consumedBefore = grants.consumedSourceKeys;
  if (!stands) grants.consumedSourceKeys = consumedBefore.filter(key => key !== pending.sourceSaveKey);
  delete grants.pending;
  try {
    await writeIndex(index);
  } catch (error) {
    Object.assign(grants, { consumedSourceKeys: consumedBefore, pending });
    throw error;
  }
}
