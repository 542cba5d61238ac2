// Not built yet: the training ground; until then that section of the save stays as it was loaded.
import type { TrainingGroundState } from '../core/save/GameSaveTypes';

export class TrainingGroundRepository {
  static ensureStarted(): void {}

  static toSaveStateIfBound(): TrainingGroundState | null {
    return null;
  }
}
