// Not built yet: the herb garden; until then that section of the save stays as it was loaded.
import type { HerbGardenState } from '../../core/save/GameSaveTypes';

export class HerbGardenRepository {
  static toSaveStateIfBound(): HerbGardenState | null {
    return null;
  }
}
