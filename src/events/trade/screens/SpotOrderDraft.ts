import { clamp, toWholeNumber } from '../../../base/rounding';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { MerchantSpotTradeService, type SpotTradeQuote } from '../MerchantSpotTradeService';
import type { SpotTradeDirection } from '../SpotMarketState';
import type { TradeLine } from '../TradeAgreement';
import { sumLines } from '../tradeGoods';

/** The order that the player is filling in for one direction. No quantity can be set above the stock or the wallet. */
export class SpotOrderDraft {
  quotes: readonly SpotTradeQuote[] = [];
  private readonly quantities = new Map<string, number>();

  constructor(
    private readonly forceId: string,
    readonly direction: SpotTradeDirection,
  ) {}

  /** Keeps the quantities, which the market checks again when the caravan leaves. */
  readQuotes(): void {
    this.quotes = MerchantSpotTradeService.listQuotes(this.forceId, this.direction);
  }

  /** In the order of the quotes. */
  get lines(): TradeLine[] {
    return this.chosenQuotes.map(quote => ({
      itemId: quote.item.id,
      itemName: quote.item.name,
      quantity: this.getQuantity(quote),
      unitPrice: quote.unitPrice,
    }));
  }

  get chosenQuotes(): SpotTradeQuote[] {
    return this.quotes.filter(quote => this.getQuantity(quote) > 0);
  }

  get total(): number {
    return sumLines(this.lines);
  }

  getQuantity({ item }: SpotTradeQuote): number {
    return this.quantities.get(item.id) ?? 0;
  }

  /** Returns the quantity that was possible. */
  setQuantity(quote: SpotTradeQuote, wanted: number): number {
    this.quantities.delete(quote.item.id);
    const affordable =
      this.direction === 'buy'
        ? toWholeNumber((EconomyRepository.getLingShi() - this.total) / quote.unitPrice)
        : Infinity;
    const quantity = clamp(wanted, 0, Math.min(quote.maxQuantity, affordable));
    this.quantities.set(quote.item.id, quantity);
    return quantity;
  }

  clear(): void {
    this.quantities.clear();
  }

  /** Replaces the order with as much of each quote as possible. When spirit stones are short, the first ones get them. */
  fill(quotes: readonly SpotTradeQuote[]): void {
    this.clear();
    for (const quote of quotes) this.setQuantity(quote, quote.maxQuantity);
  }
}
