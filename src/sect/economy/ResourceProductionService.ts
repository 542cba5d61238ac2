import { GRADE_NAMES } from '../../base/Grade';
import { once } from '../../base/once';
import { clamp } from '../../base/rounding';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { loadWorldCells } from '../../world/cells/loadWorldCells';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldState } from '../../world/WorldState';
import { BuildingRepository } from '../buildings/BuildingRepository';
import { SectStewardService } from '../SectStewardService';
import { EconomyRepository } from './EconomyRepository';
import { getRareMaterialGradeForDanger } from './RareMaterialRules';
import {
  collectIncome,
  getCellIncome,
  type MonthlyResource,
  payIncome,
  readTerritoryYield,
  storeIncome,
} from './TerritoryIncome';
import { TerritoryRareMaterials } from './TerritoryRareMaterials';

/** The boost may end in the middle of the span. */
function getFarmlandIncome(firstMonth: number, months: number): number {
  const plain = SectStewardService.applyFarmlandYield(BuildingRepository.getFarmlandBaseMonthlyIncome());
  const boosted = BuildingRepository.applyFarmlandYieldBoost(plain, firstMonth);
  const boostedMonths = clamp(BuildingRepository.getFarmlandYieldBoostRemainingMonths(firstMonth), 0, months);
  return plain * months + (boosted - plain) * boostedMonths;
}

function needsCellData(world: WorldState): boolean {
  if (TerritoryRareMaterials.isWaitingForCells(world)) return true;
  const { cellIds, rareSources } = readTerritoryYield(world);
  return cellIds.length > 0 && !rareSources;
}

function recount(cells: WorldMapCellData, save: GameSave): void {
  // Without the gifts around the start cell, the yields would differ from what the map shows.
  const startCellId = save.world.playerStartCellId;
  if (startCellId) cells.applyPlayerStartResourceGuarantee(startCellId, save.setup.pursuit);
  ResourceProductionService.syncTerritoryMonthlyResourceIncome(cells, save);
}

async function recountWhenLoaded(save: GameSave): Promise<void> {
  const cells = await loadWorldCells();
  if (getCurrentSave() !== save || !needsCellData(save.world)) return;
  if (cells) recount(cells, save);
  else console.warn('[ResourceProductionService] world_map 包加载失败，领地资源将在下次重试补算');
}

/** Pays the territory's yield and resumes the rare rolls. A stored income that is out of date is counted again. */
function settleTerritory(save: GameSave, monthsPassed: number): void {
  payIncome(save.world, monthsPassed);
  TerritoryRareMaterials.startWork(save.world);
  if (!needsCellData(save.world)) return;
  const cells = WorldMapCellData.shared;
  if (cells) recount(cells, save);
  else void recountWhenLoaded(save);
}

function settleMonths(monthsPassed: number): void {
  const now = GameTimeService.totalMonths;
  const firstMonth = Math.max(0, now - monthsPassed);
  EconomyRepository.addMonthlyLingShi(
    getFarmlandIncome(firstMonth, monthsPassed) +
      WorldTerritoryBuildingService.getLingShiIncomeForElapsedMonths(monthsPassed),
  );
  const save = getCurrentSave();
  if (!save) return;
  TerritoryRareMaterials.queueMonths(save.world, firstMonth, now);
  settleTerritory(save, monthsPassed);
}

/** The sect's monthly income: spirit stones from farmland and mines, and the territory's herbs, ores and rare finds. */
export class ResourceProductionService {
  private static readonly subscribe = once(() =>
    GameTimeService.onMonthPassed(settleMonths, 'ResourceProductionService'),
  );

  static ensureStarted(): void {
    InventoryRepository.ensureInitialized();
    EconomyRepository.ensureInitialized();
    BuildingRepository.ensureInitialized();
    ResourceProductionService.subscribe();
    const save = getCurrentSave();
    if (save) settleTerritory(save, 0);
  }

  /** What the next settlement books for the farmland, with the steward's bonus and the boost. */
  static getMonthlyFarmlandIncome(): number {
    return getFarmlandIncome(GameTimeService.totalMonths, 1);
  }

  static getMonthlySpiritVeinMineIncome(): number {
    return WorldTerritoryBuildingService.getTotalMonthlyLingShiIncome();
  }

  static getCellMonthlyResourceIncome(cells: WorldMapCellData, cellId: string): MonthlyResource[] {
    return getCellIncome(cells, cellId);
  }

  static collectTerritoryMonthlyResourceIncome(
    cells: WorldMapCellData,
    cellIds: Iterable<string>,
  ): MonthlyResource[] {
    return collectIncome(cells, cellIds);
  }

  /** Call it whenever the territory changes. It also pays the months that were owed while the income was out of date. */
  static syncTerritoryMonthlyResourceIncome(cells: WorldMapCellData, save: GameSave): MonthlyResource[] {
    const income = storeIncome(cells, save.world);
    TerritoryRareMaterials.storeSources(cells, save.world);
    if (save === getCurrentSave()) {
      payIncome(save.world, 0);
      TerritoryRareMaterials.startWork(save.world);
    }
    return income;
  }

  /** Names the first `limit` kinds, and says how many there are when some are left out. */
  static formatMonthlyResourceIncome(resources: readonly MonthlyResource[], limit = 6): string {
    if (resources.length === 0) return '无草药或矿石';
    const named = resources.slice(0, Math.max(1, limit));
    const words = named.map(({ name, quantity }) => `${name}×${quantity}`).join('、');
    return named.length < resources.length ? `${words}等${resources.length}种资源` : words;
  }

  /** Empty for a danger level that yields nothing rare. */
  static getRareMaterialRewardHint(danger: string, isOwned: boolean): string {
    const grade = getRareMaterialGradeForDanger(danger);
    return grade ? `${isOwned ? '每月' : '占领每月'}低概率获${GRADE_NAMES[grade]}材料` : '';
  }
}
