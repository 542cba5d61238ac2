// Not built yet: beast tides; until then none occurs.
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

export class WorldBeastTideService {
  static ensureStarted(_cells: WorldMapCellData): void {}
}
