import { PEAK_IDS, type PeakId, type ProfessionalPeakId } from '../../members/peaks';
import { normalizeSectLevel } from '../SectLevelConfig';

/** Each of these sect levels allows one more peak to be opened. */
export const PEAK_EXPANSION_SECT_LEVELS: readonly number[] = [2, 4, 6, 8];

export const ROUTE_FIRST_PEAK: Readonly<Partial<Record<string, ProfessionalPeakId>>> = {
  alchemy: 'dan',
  crafting: 'qi',
  demon_slaying: 'wu',
  path_formation: 'zhen',
  path_talisman: 'fu',
};

export function createInitialUnlockedPeaks(pursuit?: string | null): PeakId[] {
  if (pursuit === 'recruitment') return [...PEAK_IDS];
  const firstPeak =
    pursuit && Object.hasOwn(ROUTE_FIRST_PEAK, pursuit) ? ROUTE_FIRST_PEAK[pursuit] : undefined;
  return firstPeak ? ['main', firstPeak] : ['main'];
}

/** The next sect level that allows another peak; null after the last one. */
export function getNextPeakExpansionLevel(sectLevel: unknown): number | null {
  const level = normalizeSectLevel(sectLevel);
  return PEAK_EXPANSION_SECT_LEVELS.find(needed => needed > level) ?? null;
}

export function getEarnedPeakExpansionCount(sectLevel: unknown): number {
  const level = normalizeSectLevel(sectLevel);
  return PEAK_EXPANSION_SECT_LEVELS.filter(needed => needed <= level).length;
}
