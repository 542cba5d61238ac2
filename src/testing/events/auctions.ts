/*
 * Brings a game to a chosen stage of an auction by letting the calendar run, not by writing the
 * event's status. `startAuctionGame` makes an auction due in the present month, `waitForAuction`
 * then passes months one at a time, and `sendToAuction` chains the two before it dispatches a new
 * member.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import type { AuctionEvent } from '../../events/auction/AuctionEvent';
import { WorldAuctionService } from '../../events/auction/WorldAuctionService';
import { addCultivator } from '../growth';
import { passMonths } from '../headless';
import { currentSave } from '../saves';
import { unwrap } from '../teams';
import { startWarGame } from '../wars';

const LONGEST_WAIT_MONTHS = 80;

/** Passes months until the auction has this status. */
export async function waitForAuction(eventId: string, status: AuctionEvent['status']): Promise<AuctionEvent> {
  // The status is checked before a month passes, so an auction that already has it costs no time.
  // One that still lacks it after 80 months ends in the error.
  for (let months = 0; WorldAuctionService.getById(eventId)!.status !== status; months++) {
    if (months === LONGEST_WAIT_MONTHS) throw new Error(`The auction never became ${status}.`);
    await passMonths(1);
  }
  return WorldAuctionService.getById(eventId)!;
}

/** A rich sect whose first invitation has just set out. */
export async function startAuctionGame(): Promise<AuctionEvent> {
  await startWarGame();
  currentSave().world.nextAuctionAtMonth = GameTimeService.totalMonths;
  WorldAuctionService.ensureStarted();
  return WorldAuctionService.getCurrentEvent()!;
}

/** A rich sect whose representative has just set out. */
export async function sendToAuction() {
  const event = await waitForAuction((await startAuctionGame()).id, 'announced');
  const member = addCultivator({ realm: 30 });
  unwrap(WorldAuctionService.dispatchPlayer(event.id, member.id));
  return { event, member };
}
