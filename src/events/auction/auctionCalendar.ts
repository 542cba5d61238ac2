/*
 * Works out the month in which the next auction is due and stores it in the world beside the
 * version of the rule that set it. Both ways of choosing a month end in setDueMonth, so the month
 * and its version change together here.
 */
import { isNumber } from '../../base/fields';
import { rollBetweenByKey } from '../../base/random';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { WorldState } from '../../world/WorldState';
import type { AuctionEvent } from './AuctionEvent';
import { findLatest, listAuctions } from './auctionRecords';

const SCHEDULE_RULE_VERSION = 5;
const WAIT_MONTHS = [60, 120] as const;
/** The first auction is due between the fifth year and the end of the tenth. */
const FIRST_DUE_MONTHS = [60, 131] as const;

function setDueMonth(world: WorldState, month: number): void {
  world.nextAuctionAtMonth = month;
  world.auctionScheduleRuleVersion = SCHEDULE_RULE_VERSION;
}

/** Five to ten years after this auction's invitation arrived. */
export function scheduleNextAuction(world: WorldState, { id, appearedAtMonth }: AuctionEvent): void {
  const wait = rollBetweenByKey(`${id}:${appearedAtMonth}:next-auction:v5`, WAIT_MONTHS);
  setDueMonth(world, appearedAtMonth + wait);
}

export function ensureSchedule({ world, setup }: GameSave): void {
  // A month set under another rule version is rolled again, from the latest auction if one is
  // stored.
  if (world.auctionScheduleRuleVersion === SCHEDULE_RULE_VERSION && isNumber(world.nextAuctionAtMonth))
    return;
  const latest = findLatest(listAuctions());
  if (latest) {
    scheduleNextAuction(world, latest);
    return;
  }
  const key = `${setup.seed}:first-merchant-auction:formal-year-5-to-10:v5`;
  // A roll that already lies in the past becomes the present month: 72 rolled at month 200 gives
  // 200.
  setDueMonth(world, Math.max(GameTimeService.totalMonths, rollBetweenByKey(key, FIRST_DUE_MONTHS)));
}
