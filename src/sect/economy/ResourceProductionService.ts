// Not built yet: the monthly harvest of farmland and territory; until then nothing comes in.
import type { GameSave } from '../../core/save/GameSave';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

export interface MonthlyResource {
  readonly id: string;
  readonly name: string;
  readonly quantity: number;
}

export class ResourceProductionService {
  static ensureStarted(): void {}

  /** Works out anew what the territory yields each month, and notes it in the save. */
  static syncTerritoryMonthlyResourceIncome(_cells: WorldMapCellData, _save: GameSave): void {}

  /** The first kinds by name and quantity, and how many there are when not all are named. */
  static formatMonthlyResourceIncome(resources: readonly MonthlyResource[], most = 6): string {
    if (resources.length === 0) return '无草药或矿石';
    const named = resources.slice(0, Math.max(1, most));
    const words = named.map(({ name, quantity }) => `${name}×${quantity}`).join('、');
    return named.length < resources.length ? `${words}等${resources.length}种资源` : words;
  }
}
