/*
 * Holds the saved state of envoys, caravans and trade agreements, and rebuilds it from whatever a
 * save contains. Reading runs from the section's `normalize` through one reader for each list; a
 * reader gives null for an entry that cannot be used and otherwise repairs it. `readExpedition`
 * hands the request that an envoy still carries to `readRequest`, so a planned request follows the
 * same rules as a presented one. A new game gets its state from the factory that also supplies the
 * fallbacks for a damaged one.
 */
import {
  isNumber,
  isOneOf,
  readFields,
  readIds,
  readList,
  readNumber,
  readRecord,
  readText,
  readWhole,
} from '../../base/fields';
import { type Grade, isGrade } from '../../base/Grade';
import { toWholeNumber } from '../../base/rounding';
import { dropUnsoundFields, each, listOf, numbers, optional, shape, texts } from '../../base/shapes';
import { SaveSection } from '../../core/save/SaveSection';
import {
  ANNUAL_PURCHASE_QUANTITY,
  isTradeProductKind,
  type MerchantOfferLine,
  readTradeAgreement,
  type TradeAgreement,
  type TradeDeliveryLine,
  type TradeProductKind,
} from './TradeAgreement';

/**
 * These tuples give the types below their unions and the readers their runtime checks, so a new
 * value has to be added here to survive loading.
 */
const REQUEST_KINDS = ['visit', 'gift', 'trade', 'merchant_trade'] as const;
const EXPEDITION_PURPOSES = ['incoming_request', 'trade_collection'] as const;
const EXPEDITION_STATUSES = ['travelling', 'waiting', 'returning', 'returned'] as const;

/** The `proposed` fields are set only for `trade`, the `merchantOffer` fields only for `merchant_trade`. */
export interface DiplomaticRequest {
  id: string;
  forceId: string;
  envoyMemberId: string;
  envoyName: string;
  kind: (typeof REQUEST_KINDS)[number];
  createdAtMonth: number;
  expiresAtMonth: number;
  /**
   * Unset counts as not yet acknowledged, so a request read without this field is offered again as
   * a pending notice.
   */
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
  purpose: (typeof EXPEDITION_PURPOSES)[number];
  status: (typeof EXPEDITION_STATUSES)[number];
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
  /**
   * A count of total months since the calendar began, not a month within a year.
   */
  nextRequestAtMonth: number;
  lastRequestMonthByForce: Record<string, number>;
  sequence: number;
}

/**
 * With no month given, the first request falls due in month 12; a start in month 30 puts it in
 * month 42.
 */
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

/**
 * Shared by merchant offers and caravan deliveries, which have these four fields in common. The
 * grade belongs to offers alone and has its own check below.
 */
const isLine = shape<TradeDeliveryLine>(texts('itemId', 'itemName'), numbers('quantity', 'unitPrice'));
const hasGrade = shape<MerchantOfferLine>(optional(each(isGrade, 'grade')));

/**
 * Null only without an id or a force id. Otherwise the request is kept: unsound optional fields
 * are dropped, and an unknown kind or a missing month gets a default.
 */
function readRequest(value: unknown): DiplomaticRequest | null {
  const stored = readFields<DiplomaticRequest>(value);
  if (!readText(stored.id, null) || !readText(stored.forceId, null)) return null;
  // Each check names the fields that it covers, and a field that fails is removed without refusing
  // the request. For `merchantOfferLines` the list is one field, so a single bad line drops the
  // whole offer, which then also loses its version.
  const request = dropUnsoundFields(
    { ...stored, envoyName: readText(stored.envoyName, '') } as DiplomaticRequest,
    numbers('giftLingShi', 'proposedDurationMonths', 'proposedTradeIntervalMonths', 'proposedTradeUnitPrice'),
    numbers('merchantOfferTotalPrice', 'merchantOfferSectLevelSnapshot', 'merchantOfferFavorSnapshot'),
    texts('proposedTradeItemId', 'proposedTradeItemName'),
    // Requests for scriptures end when the envoys' service starts.
    each(kind => kind === 'scripture' || isTradeProductKind(readText(kind, '')), 'proposedTradeProductKind'),
    each(
      listOf(line => isLine(line) && hasGrade(line)),
      'merchantOfferLines',
    ),
    each(isGrade, 'merchantOfferSectGradeCap', 'merchantOfferRelationGradeCap'),
    each(isGrade, 'merchantOfferEffectiveGradeCap'),
  );
  // An offer without a version is drawn up again.
  if (!request.merchantOfferLines || !request.merchantOfferTotalPrice) delete request.merchantOfferVersion;
  // Falls back to the kind that needs no gift, trade or offer fields. It has to come before the
  // `trade` check below, which reads the repaired kind.
  if (!isOneOf(stored.kind, REQUEST_KINDS)) request.kind = 'visit';
  // A request without a deadline lapses at once instead of waiting for ever.
  request.expiresAtMonth = readNumber(stored.expiresAtMonth, 0);
  request.createdAtMonth = readNumber(stored.createdAtMonth, 0);
  // The stored quantities are overwritten, not checked: a proposal saved with a maximum of 500
  // comes back as 1 to 300. Without a product kind they stay as they were stored.
  if (request.kind === 'trade' && request.proposedTradeProductKind) {
    request.proposedTradeQuantityMin = 1;
    request.proposedTradeQuantityMax = ANNUAL_PURCHASE_QUANTITY;
  }
  return request;
}

/** Drops an expedition that could never end, since it would keep every later envoy at home. */
function readExpedition(value: unknown): DiplomaticExpedition | null {
  const stored = readFields<DiplomaticExpedition>(value);
  // The return month may be absent, and `?? 0` lets that pass. If it is present but not a number,
  // the whole expedition is refused, just as for a bad start or arrival month.
  const isSound =
    readText(stored.id, null) &&
    isOneOf(stored.purpose, EXPEDITION_PURPOSES) &&
    isOneOf(stored.status, EXPEDITION_STATUSES) &&
    [stored.startedAtMonth, stored.arrivalAtMonth, stored.returnArrivalAtMonth ?? 0].every(isNumber);
  if (!isSound) return null;
  const envoyName = readText(stored.envoyName, '');
  const expedition = dropUnsoundFields(
    { ...stored, envoyName, memberIds: readIds(stored.memberIds) } as DiplomaticExpedition,
    numbers('returnStartedAtMonth', 'playerHeadquartersMapX', 'playerHeadquartersMapY'),
    each(listOf(isLine), 'deliveryLines'),
  );
  // An absent request also reads as null. The spread above has copied the raw stored value, so it
  // must be either replaced or deleted here.
  const plannedRequest = readRequest(stored.plannedRequest);
  if (plannedRequest) expedition.plannedRequest = plannedRequest;
  else delete expedition.plannedRequest;
  return expedition;
}

/**
 * The month matters only when `nextRequestAtMonth` cannot be read; the next request is then due 12
 * months after it.
 */
function normalizeDiplomaticAffairs(value: unknown, month: number): DiplomaticAffairState {
  const stored = readFields<DiplomaticAffairState>(value);
  const fresh = createInitialDiplomaticAffairState(month);
  return {
    requests: readList(stored.requests, readRequest),
    tradeAgreements: readList(stored.tradeAgreements, readTradeAgreement),
    expeditions: readList(stored.expeditions, readExpedition),
    nextRequestAtMonth: toWholeNumber(readNumber(stored.nextRequestAtMonth, fresh.nextRequestAtMonth)),
    lastRequestMonthByForce: readRecord(stored.lastRequestMonthByForce, last => readNumber(last, null)),
    sequence: readWhole(stored.sequence, fresh.sequence, 1),
  };
}

/**
 * Adds the key to the save's type, so that the core module need not import this one.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    diplomaticAffairs: DiplomaticAffairState;
  }
}

export const diplomaticAffairSection: SaveSection<'diplomaticAffairs', DiplomaticAffairState> =
  new SaveSection({
    key: 'diplomaticAffairs',
    create: ({ month }) => createInitialDiplomaticAffairState(month),
    // A save without a time counts from month 0, which puts the fallback for the next request in
    // month 12.
    normalize: (stored, save) => normalizeDiplomaticAffairs(stored, save?.time?.totalMonths ?? 0),
  });
