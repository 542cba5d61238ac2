// Where the sect can get pills, and which are on their way.

import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { MerchantSpotTradeService } from '../../events/trade/MerchantSpotTradeService';
import { getFacility } from '../../production/facilities';
import { getSlotTimer, isWorking } from '../../production/facility/WorkSlot';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { type ActiveTaskEntry, isTaskRecalled } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { getWorldDiplomacyUnavailableReason } from './diplomacy';

/** The known pill markets to which the sect can send a caravan now. */
export function listPillMarkets(): ForceDefinition[] {
  return ForceKnowledgeService.listKnownForces().filter(
    ({ id }) =>
      MerchantSpotTradeService.getMarketKind(id) === 'pill' &&
      getWorldDiplomacyUnavailableReason(id, 'spot_trade') === null,
  );
}

/** A caravan that was recalled, or whose deal has failed, comes home without the pill. */
function isDelivering(task: ActiveTaskEntry, productId: string): boolean {
  return (
    task.merchantSpotTradeLines?.some(({ itemId }) => itemId === productId) === true &&
    task.diplomacySucceeded !== false &&
    !isTaskRecalled(task)
  );
}

/** How long until a furnace or a caravan has the pill ready for use; infinite when none is on its way. */
export function getMonthsToDelivery(productId: string): number {
  const room = getFacility('alchemy');
  const batches = room.slots.filter(slot => isWorking(slot) && room.getRecipe(slot)?.productId === productId);
  const caravans = TaskRepository.getActiveRuntimeView().filter(task => isDelivering(task, productId));
  const arrivals = [
    ...batches.map(slot => getSlotTimer(slot)!.completesAtMonth),
    ...caravans.map(({ startMonth, durationMonths }) => startMonth + durationMonths),
  ];
  return Math.min(...arrivals) - GameTimeService.totalMonths;
}

/** Whether the sect has the pill or will soon have it. */
export function isPillProvided(productId: string): boolean {
  return InventoryRepository.has(productId) || getMonthsToDelivery(productId) < Infinity;
}

/** The pills before the first that is provided. */
export function listBetterPills(pills: readonly string[]): readonly string[] {
  const provided = pills.findIndex(isPillProvided);
  return provided < 0 ? pills : pills.slice(0, provided);
}
