import { getCurrentSave } from '../../core/save/currentSave';
import { getFacility } from '../facilities';
import { startAutomaticWork } from '../facility/automaticWork';
import { herbGardenSection } from './HerbGardenSection';

/** The garden's own switch for automatic planting. Its fields are those of `getFacility('gardening')`. */
export class HerbGardenRepository {
  static isAutomaticPlantingEnabled(): boolean {
    return herbGardenSection.state.automaticPlanting;
  }

  /** Switching on plants at once. False when no game is loaded. */
  static setAutomaticPlanting(enabled: boolean): boolean {
    if (!getCurrentSave()) return false;
    herbGardenSection.state.automaticPlanting = enabled;
    herbGardenSection.commit();
    HerbGardenRepository.startAutomaticCultivations();
    return true;
  }

  /** Returns the number of fields planted. */
  static startAutomaticCultivations(): number {
    return HerbGardenRepository.isAutomaticPlantingEnabled()
      ? startAutomaticWork(getFacility('gardening'), 'random')
      : 0;
  }
}
