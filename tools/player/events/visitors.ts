/*
 * Wandering cultivators get a random answer, and the wandering merchant is sold surplus pieces and
 * stored goods. Pieces are grouped by template so that a few of each kind stay behind, whereas
 * goods are sold by halves. Sales carry the serial of the current visit, and without a visit there
 * is nothing to try.
 */
import { groupBy } from '../../../src/base/groupBy';
import { ArrayPlateInstanceRepository } from '../../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../../src/catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../src/catalogs/items/InventoryRepository';
import { getCurrentSave } from '../../../src/core/save/currentSave';
import { WanderingCultivatorArrivalService as Wanderers } from '../../../src/events/visitors/WanderingCultivatorArrivalService';
import { WanderingMerchantService as Merchant } from '../../../src/events/visitors/WanderingMerchantService';
import { type Move, type Outcome, withOneOf } from '../Move';

const SPARES_KEPT = 2;

/** Automatic crafting never stops, and every piece is a record of its own. */
function sellSurplus(
  instanceSource: 'equipment' | 'array_plate',
  stored: readonly { templateId: string; instanceId: string }[],
): Outcome {
  const visit = Merchant.getVisit();
  const lines = [...groupBy(stored, ({ templateId }) => templateId)]
    .filter(([, pieces]) => pieces.length > SPARES_KEPT)
    .map(([id, pieces]) => {
      const instanceIds = pieces.map(({ instanceId }) => instanceId);
      // The item describes the whole stack with all its instance ids, while the line's quantity
      // says how many of them are sold. Five pieces of one template make a stack of 5, of which 3
      // are sold.
      const item = { id, templateId: id, name: id, quantity: pieces.length, instanceSource, instanceIds };
      return { item, quantity: pieces.length - SPARES_KEPT };
    });
  // No visit and no surplus both give null, so neither counts as a refused sale.
  return visit && lines.length > 0 ? Merchant.sell(lines, visit.serial, getCurrentSave()).ok : null;
}

export const VISITOR_MOVES: readonly Move[] = [
  {
    name: 'answer a wandering cultivator',
    timesPerYear: 2,
    play: random =>
      withOneOf(
        random,
        Wanderers.listPending(),
        ({ id }) => Wanderers[random() < 0.7 ? 'accept' : 'decline'](id).ok,
      ),
  },
  {
    name: 'sell spare weapons',
    timesPerYear: 2,
    play: () => sellSurplus('equipment', EquipmentInstanceRepository.listStored()),
  },
  {
    name: 'sell spare plates',
    timesPerYear: 2,
    play: () => sellSurplus('array_plate', ArrayPlateInstanceRepository.listStored()),
  },
  {
    name: 'sell to the wandering merchant',
    timesPerYear: 2,
    play(random) {
      const visit = Merchant.getVisit();
      if (!visit) return null;
      return withOneOf(random, InventoryRepository.list(), ({ id, quantity }) => {
        const item = { id, templateId: id, name: id, quantity };
        // Rounding up sells 3 of 5, and also the last single item, so a line never has a quantity
        // of 0 while there is stock.
        return Merchant.sell([{ item, quantity: Math.ceil(quantity / 2) }], visit.serial, getCurrentSave())
          .ok;
      });
    },
  },
];
