// Not built yet: wars between the forces of the world; until then there is peace.
import type { WorldMapCellData } from '../world/cells/WorldMapCellData';

export class WorldNpcWarfareService {
  static ensureStarted(_cells: WorldMapCellData): void {}

  /** Whether an army marches on the cell or fights there. */
  static hasActiveWarAtCell(_cellId: string): boolean {
    return false;
  }
}
