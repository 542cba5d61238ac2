// Not built yet: the fields of the herb garden; until then automatic planting is only stored.
import { getCurrentSave } from '../../core/save/currentSave';
import { herbGardenSection } from './HerbGardenSection';

export class HerbGardenRepository {
  static isAutomaticPlantingEnabled(): boolean {
    return herbGardenSection.state.automaticPlanting;
  }

  /** False when no game is loaded. */
  static setAutomaticPlanting(enabled: boolean): boolean {
    if (!getCurrentSave()) return false;
    herbGardenSection.state.automaticPlanting = enabled;
    herbGardenSection.commit();
    return true;
  }
}
