/*
 * Answers questions about the trade agreements in the state of `diplomaticAffairSection` and
 * decides which goods may be traded at all. Nothing here changes that state.
 */
import { compareIds } from '../../base/collation';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { diplomaticAffairSection } from './DiplomaticAffairSection';
import { isTradeProductKind, type TradeAgreement, type TradeProposal } from './TradeAgreement';
import { isTechniqueScripture } from './tradeGoods';

/** The one that ends first comes first. */
export function listTradeAgreements(): TradeAgreement[] {
  // `toSorted` makes a copy, so the saved list keeps its own order.
  return diplomaticAffairSection.state.tradeAgreements.toSorted(
    (a, b) => a.endsAtMonth - b.endsAtMonth || compareIds(a.id, b.id),
  );
}

export function getTradeAgreement(id: string): TradeAgreement | null {
  return diplomaticAffairSection.state.tradeAgreements.find(agreement => agreement.id === id) ?? null;
}

export function hasAgreementWith(forceId: string): boolean {
  // The end month isn't looked at: an agreement counts for as long as it is in the list.
  return diplomaticAffairSection.state.tradeAgreements.some(agreement => agreement.forceId === forceId);
}

export function getPartnerName({ forceId }: TradeAgreement): string {
  return getForceDefinition(forceId)?.name ?? '对方势力';
}

export function isTradable({ productKind, itemId }: Pick<TradeProposal, 'productKind' | 'itemId'>): boolean {
  // Checked when an agreement is made and again when a caravan settles.
  return isTradeProductKind(productKind) && !isTechniqueScripture(itemId);
}
