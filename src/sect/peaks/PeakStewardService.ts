// Not built yet: stewards who bring disciples to the peaks that suit them; until then everybody stays.
import type { ProfessionalPeakId } from '../../core/save/GameSaveTypes';
import { GameTimeService } from '../../core/time/GameTimeService';

export interface PeakStewardMove {
  peak: ProfessionalPeakId;
  memberId: string;
  memberName: string;
  score: number;
}

export class PeakStewardService {
  static ensureStarted(): void {}

  static processAllEnabledPeaks(_month = GameTimeService.totalMonths): PeakStewardMove[] {
    return [];
  }
}
