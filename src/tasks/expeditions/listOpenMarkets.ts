import { MerchantSpotTradeService } from '../../events/trade/MerchantSpotTradeService';
import type { SpotMarketKind } from '../../events/trade/spotMarketRules';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { getWorldDiplomacyUnavailableReason } from './diplomacy';

/** The known forces with such a market to which the sect can send a caravan now. */
export function listOpenMarkets(kind: SpotMarketKind): ForceDefinition[] {
  return ForceKnowledgeService.listKnownForces().filter(
    ({ id }) =>
      MerchantSpotTradeService.getMarketKind(id) === kind &&
      getWorldDiplomacyUnavailableReason(id, 'spot_trade') === null,
  );
}
