// Not built yet: the spot markets of other forces; until then none has goods.
import { type ActionResult, refuse } from '../../base/ActionResult';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { SpotTradeDirection } from './SpotMarketState';
import type { TradeLine } from './TradeAgreement';

export interface SpotTradeRequest {
  readonly direction: SpotTradeDirection;
  readonly lines: readonly Pick<TradeLine, 'itemId' | 'quantity'>[];
}

/** A reserved order. It must be either delivered or rolled back, exactly once. */
export interface SpotTradeOrder {
  readonly direction: SpotTradeDirection;
  readonly lines: readonly TradeLine[];
  readonly total: number;
  readonly restockYear: number;
}

export class MerchantSpotTradeService {
  static getMarketUnavailableReason(forceId: string): string | null {
    const force = getForceDefinition(forceId);
    return force ? `${force.name}当前没有可供交易的现货` : '目标势力不存在';
  }

  /** Whether the force sells finished products and not raw materials. */
  static isProductMarket(_forceId: string): boolean {
    return false;
  }

  /** The word for what the force's market trades. */
  static getGoodsLabel(_forceId: string): string {
    return '材料';
  }

  /** Takes the price or the goods from the sect. */
  static reserveOrder(
    _forceId: string,
    _direction: SpotTradeDirection,
    _lines: SpotTradeRequest['lines'],
  ): ActionResult<SpotTradeOrder> {
    return refuse('交易货单未能冻结');
  }

  static deliverCompletedOrder(_order: SpotTradeOrder): void {}

  static rollbackReservedOrder(_forceId: string, _order: SpotTradeOrder): void {}
}
