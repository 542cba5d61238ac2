// Not built yet: branch sects; until then the sect has none.
import type { WorldMapCellData } from '../world/cells/WorldMapCellData';

export class PlayerBranchSectService {
  static ensureStarted(_cells: WorldMapCellData): void {}
}
