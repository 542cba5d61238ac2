// Not built yet: the wandering merchant; until then there are no visits and only the prices are implemented.
import { ItemCostService } from '../../catalogs/items/ItemCostService';

export interface WanderingMerchantVisit {
  readonly serial: number;
  readonly arrivedAtMonth: number;
  readonly leavesAtMonth: number;
  readonly remainingMonths: number;
}

export class WanderingMerchantService {
  static ensureStarted(): void {}

  /** The visit that is running. */
  static getVisit(): WanderingMerchantVisit | null {
    return null;
  }

  /** Called when a visit begins or ends. */
  static onChanged(_listener: () => void): () => void {
    return () => {};
  }

  /** The merchant's price per item, which is half its value; null for items that the merchant doesn't buy. */
  static getUnitPrice(itemId: string): number | null {
    const value =
      ItemCostService.getMaterialUnitValue(itemId) ?? ItemCostService.getProductCost(itemId)?.totalCost;
    return value && Number.isFinite(value) && value > 0 ? Math.floor(value / 2) : null;
  }
}
