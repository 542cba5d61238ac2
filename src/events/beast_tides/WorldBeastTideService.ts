// Not built yet: beast tides; until then the beasts stay in their woods.
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

export class WorldBeastTideService {
  static ensureStarted(_cells: WorldMapCellData): void {}
}
