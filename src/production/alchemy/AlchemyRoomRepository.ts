// Not built yet: the alchemy room; until then that section of the save stays as it was loaded.
import type { AlchemyRoomState } from '../../core/save/GameSaveTypes';

export class AlchemyRoomRepository {
  static toSaveStateIfBound(): AlchemyRoomState | null {
    return null;
  }
}
