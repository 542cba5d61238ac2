// Not built yet: the mountain guard array; until then that section of the save stays as it was loaded.
import type { MountainGuardArrayNexusState } from '../../core/save/GameSaveTypes';

export class MountainGuardArrayNexusRepository {
  static toSaveStateIfBound(): MountainGuardArrayNexusState | null {
    return null;
  }
}
