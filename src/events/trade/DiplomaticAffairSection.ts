import type { Grade } from '../../base/Grade';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';
import type {
  MerchantOfferLine,
  TradeAgreement,
  TradeDeliveryLine,
  TradeProductKind,
} from './TradeAgreement';

/** The `proposed` fields are set only for `trade`, the `merchantOffer` fields only for `merchant_trade`. */
export interface DiplomaticRequest {
  id: string;
  forceId: string;
  envoyMemberId: string;
  envoyName: string;
  kind: 'visit' | 'gift' | 'trade' | 'merchant_trade';
  createdAtMonth: number;
  expiresAtMonth: number;
  appearanceNoticeAcknowledged?: boolean;
  /** The gift that the force asks for. */
  giftLingShi?: number;
  proposedDurationMonths?: number;
  proposedTradeProductKind?: TradeProductKind;
  proposedTradeItemId?: string;
  proposedTradeItemName?: string;
  proposedTradeQuantityMin?: number;
  proposedTradeQuantityMax?: number;
  proposedTradeIntervalMonths?: number;
  proposedTradeUnitPrice?: number;
  merchantOfferLines?: MerchantOfferLine[];
  merchantOfferTotalPrice?: number;
  merchantOfferSectGradeCap?: Grade;
  merchantOfferRelationGradeCap?: Grade;
  merchantOfferEffectiveGradeCap?: Grade;
  merchantOfferSectLevelSnapshot?: number;
  merchantOfferFavorSnapshot?: number;
  merchantOfferVersion?: number;
}

/** An envoy who brings a request, or a caravan that collects the goods of a trade agreement. */
export interface DiplomaticExpedition {
  id: string;
  forceId: string;
  memberIds: string[];
  envoyName: string;
  purpose: 'incoming_request' | 'trade_collection';
  status: 'travelling' | 'waiting' | 'returning' | 'returned';
  startedAtMonth: number;
  arrivalAtMonth: number;
  returnStartedAtMonth?: number;
  returnArrivalAtMonth?: number;
  /** Taken at departure, so that the route stays in place when the headquarters moves. */
  playerHeadquartersMapX?: number;
  playerHeadquartersMapY?: number;
  plannedRequest?: DiplomaticRequest;
  requestId?: string;
  tradeAgreementId?: string;
  deliveryLines?: TradeDeliveryLine[];
}

export interface DiplomaticAffairState {
  /** Presented at the gate and not yet answered. */
  requests: DiplomaticRequest[];
  tradeAgreements: TradeAgreement[];
  expeditions: DiplomaticExpedition[];
  nextRequestAtMonth: number;
  lastRequestMonthByForce: Record<string, number>;
  sequence: number;
}

export function createInitialDiplomaticAffairState(currentMonth = 0): DiplomaticAffairState {
  return {
    requests: [],
    tradeAgreements: [],
    expeditions: [],
    nextRequestAtMonth: toWholeNumber(currentMonth) + 12,
    lastRequestMonthByForce: {},
    sequence: 1,
  };
}

export const diplomaticAffairSection: SaveSection<'diplomaticAffairs', DiplomaticAffairState> =
  new SaveSection({
    key: 'diplomaticAffairs',
    create: ({ month }) => createInitialDiplomaticAffairState(month),
  });
