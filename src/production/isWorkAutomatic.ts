import type { Facility } from './facility/Facility';
import { HerbGardenRepository } from './herbs/HerbGardenRepository';
import { PeakAutoCraftService } from './PeakAutoCraftService';

/** Whether the player leaves the facility's idle slots to automatic work. */
export function isWorkAutomatic({ kind, description }: Facility): boolean {
  return kind === 'gardening'
    ? HerbGardenRepository.isAutomaticPlantingEnabled()
    : PeakAutoCraftService.isEnabled(description.staff.peak);
}
