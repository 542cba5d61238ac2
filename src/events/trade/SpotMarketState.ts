import { isNumber } from '../../base/fields';
import { each, mapOf, numbers, shape } from '../../base/shapes';
import { ifMap, readEntries, type WorldFields } from '../../world/WorldFields';

/** As seen from the sect. */
export type SpotTradeDirection = 'buy' | 'sell';

/** What a force can still sell in the current restock period. */
export interface SpotMarketState {
  stockRuleVersion: number;
  restockYear: number;
  stockByItemId: Record<string, number>;
}

declare module '../../world/WorldState' {
  interface WorldState {
    merchantSpotTradeByForceId?: Record<string, SpotMarketState>;
  }
}

/** A market without a usable stock draws a new one. */
const isUsableMarket = shape<SpotMarketState>(numbers('restockYear'), each(mapOf(isNumber), 'stockByItemId'));

export const spotMarketFields = {
  merchantSpotTradeByForceId: { read: ifMap(readEntries(isUsableMarket)) },
} satisfies Partial<WorldFields>;
