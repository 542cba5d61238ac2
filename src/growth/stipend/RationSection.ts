import { isNumberFrom, readFields, readFlag, readObject, readRecord, readWhole } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';

/** One member's stipend in one month. */
export interface RationSupplyRecord {
  month: number;
  /** Not for lookups: founders get a new id at every load, and this is only its lasting part. */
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

function readSupply(stored: unknown): RationSupplyRecord | null {
  const record = readFields<RationSupplyRecord>(stored);
  const { promisedLingShi, deliveredLingShi, fulfillmentRatio, realmDemand, realmSatisfactionRatio } = record;
  const amounts = [promisedLingShi, deliveredLingShi, fulfillmentRatio, realmDemand, realmSatisfactionRatio];
  const isSound = typeof record.discipleId === 'string' && amounts.every(amount => isNumberFrom(0, amount));
  return isSound ? (stored as RationSupplyRecord) : null;
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    ration: RationState;
  }
}

export const rationSection: SaveSection<'ration', RationState> = new SaveSection({
  key: 'ration',
  create: createInitialRationState,
  normalize: stored =>
    readObject<RationState>(stored, {
      lastSupplies: value => readRecord(value, readSupply),
      arrearsMonths: value => readRecord(value, months => readWhole(months, null)),
      arrearsNoticeActive: readFlag,
    }),
});
