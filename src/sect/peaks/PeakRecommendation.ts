// Not built yet: the weighing of a member against the five peaks; until then no peak is recommended to anybody.
import type { GongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { ProfessionalPeakId } from '../SectSection';

export interface PeakRecommendationResult {
  recommendedPeak: ProfessionalPeakId | null;
  recommendedScore: number;
  candidates: readonly unknown[];
  isCloseChoice: boolean;
}

export function evaluatePeakRecommendation(
  _member: DiscipleRecord,
  _ownedGongfa: readonly GongfaDefinition[],
): PeakRecommendationResult {
  return { recommendedPeak: null, recommendedScore: 0, candidates: [], isCloseChoice: false };
}
