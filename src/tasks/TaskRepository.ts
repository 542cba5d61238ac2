// Not built yet: the commissions; until then that section of the save stays as it was loaded.
import type { SectTaskState } from '../core/save/GameSaveTypes';

export class TaskRepository {
  static toSaveStateIfBound(): SectTaskState | null {
    return null;
  }
}
