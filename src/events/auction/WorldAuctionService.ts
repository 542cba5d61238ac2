// Not built yet: auctions of the world; until then none is held.
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

export class WorldAuctionService {
  static ensureStarted(_cells: WorldMapCellData): void {}
}
