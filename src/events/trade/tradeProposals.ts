import { compareIds } from '../../base/collation';
import { getItemDefinition, type ItemDefinition } from '../../catalogs/items/ItemCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { getForceTravelMonths } from '../envoys/envoyTravel';
import {
  ANNUAL_PURCHASE_QUANTITY,
  TRADE_PRODUCTS,
  type TradeProductKind,
  type TradeProposal,
} from './TradeAgreement';
import { getTradeUnitPrice, listStoredGoods } from './tradeGoods';

/** Assumed while the force has nobody to send, or the land isn't loaded. */
const UNKNOWN_TRAVEL_MONTHS = 6;

/** The products of one kind that the sect has in store or has the recipe for. */
export function listPlayerTradeProducts(kind: TradeProductKind): ItemDefinition[] {
  const craftable = ScriptureRepository.listOfKind(TRADE_PRODUCTS[kind].recipeKind).flatMap(
    ({ productId }) => getItemDefinition(productId) ?? [],
  );
  return [...new Set([...craftable, ...listStoredGoods(kind)])].sort((a, b) => compareIds(a.id, b.id));
}

/** The caravan's round trip in whole years, so that it is home before the next one has to leave. */
function getCollectionIntervalMonths(forceId: string): number {
  const roundTrip = 2 * (getForceTravelMonths(forceId) ?? UNKNOWN_TRAVEL_MONTHS);
  return MONTHS_PER_YEAR * Math.max(1, Math.ceil(roundTrip / MONTHS_PER_YEAR));
}

export function listPlayerTradeProposals(forceId: string): TradeProposal[] {
  if (!getForceDefinition(forceId) || !getCurrentSave()) return [];
  const terms = {
    quantityMin: 1,
    quantityMax: ANNUAL_PURCHASE_QUANTITY,
    intervalMonths: getCollectionIntervalMonths(forceId),
  };
  return (Object.keys(TRADE_PRODUCTS) as TradeProductKind[]).flatMap((productKind): TradeProposal[] => {
    const products = listPlayerTradeProducts(productKind);
    if (productKind === 'equipment')
      return products.length > 0 ? [{ productKind, itemName: '随机武器', ...terms }] : [];
    return products.map(({ id, name }) => ({
      productKind,
      itemId: id,
      itemName: name,
      ...terms,
      unitPrice: getTradeUnitPrice(id),
    }));
  });
}

/** Null when the sect has nothing to offer. */
export function buildTradeProposal(forceId: string, roll: number): TradeProposal | null {
  const proposals = listPlayerTradeProposals(forceId);
  return proposals[roll % proposals.length] ?? null;
}
