// Not built yet: the affairs list; until then that section of the save stays as it was loaded.
import type { SectAffairState } from '../core/save/GameSaveTypes';

export class AffairRepository {
  static onChanged(_listener: () => void): () => void {
    return () => {};
  }

  static toSaveStateIfBound(): SectAffairState | null {
    return null;
  }
}
