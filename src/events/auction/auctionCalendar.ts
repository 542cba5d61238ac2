import { isNumber } from '../../base/fields';
import { fnv1a32 } from '../../base/random';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { WorldState } from '../../world/WorldSection';
import type { AuctionEvent } from './AuctionEvent';
import { findLatest, listAuctions } from './auctionRecords';

const SCHEDULE_RULE_VERSION = 5;
const SHORTEST_WAIT_MONTHS = 60;

function setDueMonth(world: WorldState, month: number): void {
  world.nextAuctionAtMonth = month;
  world.auctionScheduleRuleVersion = SCHEDULE_RULE_VERSION;
}

/** Five to ten years after this auction's invitation arrived. */
export function scheduleNextAuction(world: WorldState, { id, appearedAtMonth }: AuctionEvent): void {
  const delay = fnv1a32(`${id}:${appearedAtMonth}:next-auction:v5`) % 61;
  setDueMonth(world, appearedAtMonth + SHORTEST_WAIT_MONTHS + delay);
}

export function ensureSchedule({ world, setup }: GameSave): void {
  if (world.auctionScheduleRuleVersion === SCHEDULE_RULE_VERSION && isNumber(world.nextAuctionAtMonth))
    return;
  const latest = findLatest(listAuctions());
  if (latest) {
    scheduleNextAuction(world, latest);
    return;
  }
  const delay = fnv1a32(`${setup.seed}:first-merchant-auction:formal-year-5-to-10:v5`) % 72;
  setDueMonth(world, Math.max(GameTimeService.totalMonths, SHORTEST_WAIT_MONTHS + delay));
}
