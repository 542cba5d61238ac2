import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { AuctionLot } from './AuctionEvent';

/** Puts one piece into the sect's stores. Returns whether it could be made. */
export function grantLot({ kind, itemId }: AuctionLot): boolean {
  const origin = { craftedMonth: GameTimeService.totalMonths, isNew: true };
  switch (kind) {
    case 'scripture':
      return ScriptureRepository.addCopies([{ id: itemId, quantity: 1 }]) > 0;
    case 'equipment':
      return EquipmentInstanceRepository.create(itemId, { ...origin, quality: 'middle' }) !== null;
    case 'array_plate':
      return ArrayPlateInstanceRepository.create(itemId, origin) !== null;
    default:
      InventoryRepository.add(itemId, 1);
      return InventoryRepository.has(itemId);
  }
}

/** Weapons and plates count whether they are stored or in use. */
export function getOwnedLotQuantity({ kind, itemId }: AuctionLot): number {
  const isCopy = ({ templateId }: { templateId: string }) => templateId === itemId;
  switch (kind) {
    case 'scripture':
      return ScriptureRepository.getQuantity(itemId);
    case 'equipment':
      return EquipmentInstanceRepository.listAll().filter(isCopy).length;
    case 'array_plate':
      return ArrayPlateInstanceRepository.listAll().filter(isCopy).length;
    default:
      return InventoryRepository.getQuantity(itemId);
  }
}
