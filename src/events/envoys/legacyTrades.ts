/*
 * Clears scripture deals out of the diplomatic state in one pass: it collects the affected
 * agreements and requests, drops them, then adjusts the expeditions that refer to them by id, and
 * last ends the trade relation where nothing is left of it.
 */
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { type DiplomaticRequest, diplomaticAffairSection } from '../trade/DiplomaticAffairSection';
import { isTechniqueScripture } from '../trade/tradeGoods';
import { startReturn } from './envoyTravel';

function isLegacyProduct(kind: string | undefined, itemId: string | undefined): boolean {
  return kind === 'scripture' || isTechniqueScripture(itemId);
}

function isLegacyRequest(request: DiplomaticRequest | undefined): boolean {
  return (
    request?.kind === 'trade' &&
    isLegacyProduct(request.proposedTradeProductKind, request.proposedTradeItemId)
  );
}

/** Older games could trade scriptures. Their agreements and proposals end silently, and whoever is on the road goes home. */
export function removeLegacyScriptureTrades(): void {
  const { state } = diplomaticAffairSection;
  const agreements = state.tradeAgreements.filter(({ productKind, itemId }) =>
    isLegacyProduct(productKind, itemId),
  );
  // Both lists are kept after the state has been filtered, because the loops below still need the
  // removed ids and forces.
  const requests = state.requests.filter(isLegacyRequest);
  state.tradeAgreements = state.tradeAgreements.filter(each => !agreements.includes(each));
  state.requests = state.requests.filter(each => !requests.includes(each));
  for (const expedition of state.expeditions) {
    const hasLostOrder = agreements.some(({ id }) => id === expedition.tradeAgreementId);
    // An envoy still travelling carries the request in `plannedRequest`, so looking through
    // `state.requests` alone would miss it.
    const hasLostRequest =
      requests.some(({ id }) => id === expedition.requestId) || isLegacyRequest(expedition.plannedRequest);
    if (hasLostOrder) expedition.deliveryLines = [];
    if (hasLostRequest) delete expedition.plannedRequest;
    if (hasLostOrder || hasLostRequest) startReturn(expedition);
  }
  for (const { forceId } of agreements) {
    // A force that keeps another agreement, say for pills, stays a trade partner.
    if (!state.tradeAgreements.some(other => other.forceId === forceId))
      ForceDiplomacyService.endTrade(forceId);
  }
}
