import { GameTimeService } from '../../core/time/GameTimeService';
import { processCurrentMonth } from '../../events/envoys/diplomaticMonth';
import { sendEnvoyOf } from '../../events/envoys/sendEnvoy';
import { type DiplomaticRequest, diplomaticAffairSection } from '../../events/trade/DiplomaticAffairSection';
import type { MerchantOfferLine } from '../../events/trade/TradeAgreement';
import { listForces } from '../../world/forces/ForceCatalog';

/** A roll that makes a sect's envoy pay a plain visit. */
const VISIT_ROLL = 50;

/** Brings an envoy to the gate at once, each time from another sect. The land must be loaded. */
export function receiveEnvoy(fields: Partial<DiplomaticRequest> = {}): DiplomaticRequest {
  const { state } = diplomaticAffairSection;
  const force = listForces().find(
    ({ id, type }) => type === 'sect' && !(id in state.lastRequestMonthByForce),
  )!;
  if (!sendEnvoyOf(force, VISIT_ROLL)) throw new Error(`${force.id} has no envoy to send.`);
  const expedition = state.expeditions.at(-1)!;
  expedition.arrivalAtMonth = GameTimeService.totalMonths;
  Object.assign(expedition.plannedRequest!, fields);
  processCurrentMonth();
  return state.requests.at(-1)!;
}

/** The fields of an offer of two of each item; the lines cost 200, 400 and 600. */
export function createOffer(
  goods: readonly (readonly [MerchantOfferLine['source'], string])[],
): Partial<DiplomaticRequest> {
  return {
    kind: 'merchant_trade',
    merchantOfferVersion: 5,
    merchantOfferLines: goods.map(([source, itemId], index) => ({
      source,
      itemId,
      itemName: `货物${index + 1}`,
      grade: 'common',
      quantity: 2,
      unitPrice: 100 * (index + 1),
    })),
  };
}
