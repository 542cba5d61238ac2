// Not built yet: stewards who bring disciples to the peaks that suit them; until then everybody stays.

import { GameTimeService } from '../../core/time/GameTimeService';
import type { ProfessionalPeakId } from '../SectSection';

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
