// Not built yet: the peak expansions earned with the sect level; until then only what a new sect starts with.
import type { PeakId, ProfessionalPeakId } from '../core/GameSaveTypes';

export const PROFESSIONAL_PEAK_IDS: readonly ProfessionalPeakId[] = ['dan', 'wu', 'qi', 'fu', 'zhen'];

export const ROUTE_FIRST_PEAK: Readonly<Partial<Record<string, ProfessionalPeakId>>> = {
  alchemy: 'dan',
  crafting: 'qi',
  demon_slaying: 'wu',
  path_formation: 'zhen',
  path_talisman: 'fu',
};

export function createInitialUnlockedPeaks(pursuit?: string | null): PeakId[] {
  if (pursuit === 'recruitment') return ['main', ...PROFESSIONAL_PEAK_IDS];
  const firstPeak =
    pursuit && Object.hasOwn(ROUTE_FIRST_PEAK, pursuit) ? ROUTE_FIRST_PEAK[pursuit] : undefined;
  return firstPeak ? ['main', firstPeak] : ['main'];
}
