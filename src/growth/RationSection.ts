import { SaveSection } from '../core/save/SaveSection';

/** One member's stipend in one month. */
export interface RationSupplyRecord {
  month: number;
  discipleId: string;
  promisedLingShi: number;
  deliveredLingShi: number;
  /** Delivered divided by promised. */
  fulfillmentRatio: number;
  realmDemand: number;
  /** Delivered divided by the realm's demand. */
  realmSatisfactionRatio: number;
  stoneSpeedModifier: number;
  consumedPillId: null;
}

/** Both maps are keyed by stable roster index. */
export interface RationState {
  lastSupplies: Record<string, RationSupplyRecord>;
  /** Consecutive months in which the member got less than promised. */
  arrearsMonths: Record<string, number>;
  arrearsNoticeActive: boolean;
}

export function createInitialRationState(): RationState {
  return { lastSupplies: {}, arrearsMonths: {}, arrearsNoticeActive: false };
}

export const rationSection: SaveSection<'ration', RationState> = new SaveSection({
  key: 'ration',
  create: createInitialRationState,
});
