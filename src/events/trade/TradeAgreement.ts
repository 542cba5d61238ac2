import { readFields, readNumber, readText, readWhole } from '../../base/fields';
import type { Grade } from '../../base/Grade';
import { toWholeNumber } from '../../base/rounding';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';

/** The most units of one product that a force buys in a year. */
export const ANNUAL_PURCHASE_QUANTITY = 300;

export const TRADE_TERM_MONTHS = 120;

/** What a sect can sell under an agreement, in the order in which it is proposed. */
export const TRADE_PRODUCTS = {
  pill: { name: '丹药', unit: '枚', recipeKind: 'danfang', peak: 'dan' },
  equipment: { name: '武器', unit: '把', recipeKind: 'qipu', peak: 'qi' },
  talisman: { name: '符箓', unit: '张', recipeKind: 'fupu', peak: 'fu' },
  array_plate: { name: '阵盘', unit: '座', recipeKind: 'zhentu', peak: 'zhen' },
} as const;

export type TradeProductKind = keyof typeof TRADE_PRODUCTS;

/** Older games also stored the kind `scripture`, or none. */
export function isTradeProductKind(kind: string | undefined): kind is TradeProductKind {
  return kind !== undefined && Object.hasOwn(TRADE_PRODUCTS, kind);
}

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
  /** Set once the player has been told that a caravan left with nothing. */
  hasReportedEmptyCaravan?: boolean;
}

/** A product that the sect can offer for an agreement. Its quantities are those of one year. */
export type TradeProposal = Pick<
  TradeAgreement,
  'productKind' | 'itemId' | 'itemName' | 'quantityMin' | 'quantityMax' | 'intervalMonths' | 'unitPrice'
>;

/** Null when at least one caravan can come within the term. */
export function getDistanceRefusal(
  { intervalMonths }: Pick<TradeProposal, 'intervalMonths'>,
  termMonths = TRADE_TERM_MONTHS,
): string | null {
  if (intervalMonths <= termMonths) return null;
  const years = Math.ceil(intervalMonths / MONTHS_PER_YEAR);
  return `相距过远，商队往返一次需${years}年，协约期内无法到访`;
}

export function readInterval(months: unknown): number {
  return toWholeNumber(readNumber(months, MONTHS_PER_YEAR), 1);
}

/** Repairs the interval, and makes each caravan's order cover the years that the interval spans. */
export function normalizeTradeAgreementQuantity(agreement: TradeAgreement): void {
  agreement.intervalMonths = readInterval(agreement.intervalMonths);
  agreement.quantityMin = 1;
  agreement.quantityMax = ANNUAL_PURCHASE_QUANTITY * Math.ceil(agreement.intervalMonths / MONTHS_PER_YEAR);
}

/** A missing product or collection month is left for the month's step, which can see what the sect produces. */
export function readTradeAgreement(value: unknown): TradeAgreement | null {
  const stored = readFields<TradeAgreement>(value);
  if (!readText(stored.id, null) || !readText(stored.forceId, null)) return null;
  const agreement = {
    ...stored,
    itemName: readText(stored.itemName, ''),
    startedAtMonth: readNumber(stored.startedAtMonth, 0),
    // An agreement without a term ends at once instead of running for ever.
    endsAtMonth: readNumber(stored.endsAtMonth, 0),
    deliverySequence: readWhole(stored.deliverySequence, 1, 1),
    totalDelivered: readWhole(stored.totalDelivered, 0),
    totalLingShiEarned: readWhole(stored.totalLingShiEarned, 0),
  } as TradeAgreement;
  normalizeTradeAgreementQuantity(agreement);
  return agreement;
}
