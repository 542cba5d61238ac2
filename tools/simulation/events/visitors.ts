/*
 * Reports the two kinds of wandering visitor in a row each. Cultivators may be pending in any
 * number, but the merchant has at most one visit.
 */
import { WanderingCultivatorArrivalService as Wanderers } from '../../../src/events/visitors/WanderingCultivatorArrivalService';
import { WanderingMerchantService as Merchant } from '../../../src/events/visitors/WanderingMerchantService';
import type { EventRow } from '../EventRow';

export const VISITOR_EVENTS: readonly EventRow[] = [
  {
    name: 'wandering cultivators',
    listRunning: () => Wanderers.listPending().map(({ id }) => id),
    states: { wanderer: () => Wanderers.listPending().length > 0 },
  },
  {
    name: 'wandering merchants',
    // No visit gives an empty list; a visit with serial 7 gives ['7'].
    listRunning: () => [Merchant.getVisit() ?? []].flat().map(({ serial }) => String(serial)),
    states: { merchant: () => Merchant.getVisit() !== null },
  },
];
