import type { Grade } from '../../base/Grade';

export type TradeProductKind = 'pill' | 'equipment' | 'talisman' | 'array_plate';

export interface TradeLine {
  itemId: string;
  itemName: string;
  quantity: number;
  unitPrice: number;
}

export interface TradeDeliveryLine extends TradeLine {
  source: 'inventory' | 'equipment' | 'array_plate';
}

export interface MerchantOfferLine extends TradeLine {
  grade: Grade;
  /** The store that a bought unit goes to. */
  source: TradeDeliveryLine['source'] | 'scripture';
}

/** A force's standing order for one of the sect's products. */
export interface TradeAgreement {
  id: string;
  forceId: string;
  /** The accepted request, or the commission that negotiated the agreement. */
  requestId: string;
  startedAtMonth: number;
  endsAtMonth: number;
  productKind: TradeProductKind;
  /** Absent, like `unitPrice`, when the order is for random weapons. */
  itemId?: string;
  itemName: string;
  quantityMin: number;
  quantityMax: number;
  intervalMonths: number;
  nextCollectionAtMonth: number;
  unitPrice?: number;
  deliverySequence: number;
  totalDelivered: number;
  totalLingShiEarned: number;
}
