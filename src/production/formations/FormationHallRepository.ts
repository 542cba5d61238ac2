// Not built yet: the formation hall; until then that section of the save stays as it was loaded.
import type { FormationHallState } from '../../core/save/GameSaveTypes';

export class FormationHallRepository {
  static toSaveStateIfBound(): FormationHallState | null {
    return null;
  }
}
