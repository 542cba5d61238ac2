// Not built yet: secret realms and their calendar; until then none opens.
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

export class WorldSecretRealmService {
  static ensureStarted(_cells: WorldMapCellData): void {}
}
