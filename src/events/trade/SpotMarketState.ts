/** As seen from the sect. */
export type SpotTradeDirection = 'buy' | 'sell';

/** What a force can still sell in the current restock period. */
export interface SpotMarketState {
  stockRuleVersion: number;
  restockYear: number;
  stockByItemId: Record<string, number>;
}
