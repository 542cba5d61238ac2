// Not built yet: the refining room; until then that section of the save stays as it was loaded.
import type { RefiningRoomState } from '../../core/save/GameSaveTypes';

export class RefiningRoomRepository {
  static toSaveStateIfBound(): RefiningRoomState | null {
    return null;
  }
}
