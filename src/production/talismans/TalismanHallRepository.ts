// Not built yet: the talisman hall; until then that section of the save stays as it was loaded.
import type { TalismanHallState } from '../../core/save/GameSaveTypes';

export class TalismanHallRepository {
  static toSaveStateIfBound(): TalismanHallState | null {
    return null;
  }
}
