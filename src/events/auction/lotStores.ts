import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { countOwnedGoods, receiveGoods } from '../trade/tradeGoods';
import type { AuctionLot } from './AuctionEvent';

/** Puts one piece into the sect's stores. Returns whether it could be made. */
export function grantLot({ kind, itemId }: AuctionLot): boolean {
  if (kind === 'scripture') return ScriptureRepository.addCopies([{ id: itemId, quantity: 1 }]) > 0;
  receiveGoods({ itemId, quantity: 1 });
  return countOwnedGoods(itemId) > 0;
}

/** Weapons and plates count whether they are stored or in use. */
export function getOwnedLotQuantity({ kind, itemId }: AuctionLot): number {
  return kind === 'scripture' ? ScriptureRepository.getQuantity(itemId) : countOwnedGoods(itemId);
}
