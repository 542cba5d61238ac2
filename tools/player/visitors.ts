/*
 * Deals with visitors: answers wandering cultivators who are waiting and sells goods to the
 * merchant while he is there. Each play handles one visitor or one kind of item, so a longer queue
 * takes several plays.
 */
import { InventoryRepository } from '../../src/catalogs/items/InventoryRepository';
import { getCurrentSave } from '../../src/core/save/currentSave';
import { WanderingCultivatorArrivalService as Wanderers } from '../../src/events/visitors/WanderingCultivatorArrivalService';
import { WanderingMerchantService as Merchant } from '../../src/events/visitors/WanderingMerchantService';
import { type Move, withOneOf } from './Move';

export const VISITOR_MOVES: readonly Move[] = [
  {
    name: 'answer a wandering cultivator',
    timesPerYear: 2,
    // The answer is drawn after the visitor: seven in ten are accepted.
    play: random =>
      withOneOf(
        random,
        Wanderers.listPending(),
        ({ id }) => Wanderers[random() < 0.7 ? 'accept' : 'decline'](id).ok,
      ),
  },
  {
    name: 'sell to the wandering merchant',
    timesPerYear: 2,
    play(random) {
      const visit = Merchant.getVisit();
      if (!visit) return null;
      return withOneOf(random, InventoryRepository.list(), ({ id, quantity }) => {
        // The inventory entry has no name or template of its own here, so its id stands in for
        // both.
        const item = { id, templateId: id, name: id, quantity };
        // Sells half the stock, rounded up: 3 of 5, and a single item whole, so the amount is
        // never 0 for an item in stock. The serial ties the sale to the current visit.
        return Merchant.sell([{ item, quantity: Math.ceil(quantity / 2) }], visit.serial, getCurrentSave())
          .ok;
      });
    },
  },
];
