// Not built yet: declaring war and making peace; until then only the lookup of a stored war.
import { getCurrentSave } from '../core/save/currentSave';

export class ForceDiplomacyService {
  static isAtWar(forceId: string): boolean {
    return getCurrentSave()?.world.forceDiplomacyById[forceId] === 'war';
  }
}
