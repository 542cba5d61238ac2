import { getCurrentSave } from '../../core/save/currentSave';
import type { SectState } from '../../sect/SectSection';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import type { SectPeakId } from '../DiscipleTypes';
import { isProfessionalPeak } from './SectOffices';

function getStored(): SectState | undefined {
  return getCurrentSave()?.sect;
}

/**
 * The saved markers for the holders of single-seat offices. Members' identities are authoritative: a marker only
 * decides between several claimants, and may refer to a member who has fallen or left.
 */
export class OfficeMarkers {
  static getSectMaster(): DiscipleRecord | null {
    return DiscipleRepository.getMemberByStableRosterIndex(getStored()?.sectMasterRosterIndex);
  }

  static setSectMaster(member: DiscipleRecord | null): void {
    const stored = getStored();
    if (stored) stored.sectMasterRosterIndex = member && DiscipleRepository.getStableIndexOf(member);
  }

  static getPeakMaster(peak: SectPeakId): DiscipleRecord | null {
    if (!isProfessionalPeak(peak)) return null;
    return DiscipleRepository.getMemberByStableRosterIndex(getStored()?.peakMasterRosterIndexByPeak?.[peak]);
  }

  static setPeakMaster(peak: SectPeakId, member: DiscipleRecord | null): void {
    const stored = getStored();
    if (!stored || !isProfessionalPeak(peak)) return;
    stored.peakMasterRosterIndexByPeak ??= {};
    stored.peakMasterRosterIndexByPeak[peak] = member && DiscipleRepository.getStableIndexOf(member);
  }

  /** Clears the marker if it refers to this member. */
  static clearSectMaster(member: DiscipleRecord): void {
    if (OfficeMarkers.getSectMaster() === member) OfficeMarkers.setSectMaster(null);
  }

  static clearPeakMaster(peak: SectPeakId, member: DiscipleRecord): void {
    if (OfficeMarkers.getPeakMaster(peak) === member) OfficeMarkers.setPeakMaster(peak, null);
  }
}
