// Where the sect can get pills, and which are on their way.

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

export const isPillComing = (productId: string) => getMonthsToDelivery(productId) < Infinity;
