import type { GongfaSkill } from '../catalogs/gongfa/GongfaTypes';
import type { DiscipleSkill } from './DiscipleTypes';

export type PeakId = 'main' | 'dan' | 'wu' | 'qi' | 'fu' | 'zhen';
export type ProfessionalPeakId = Exclude<PeakId, 'main'>;
/** The peaks whose workshops can choose their own products. */
export type CraftingPeakId = Exclude<ProfessionalPeakId, 'wu'>;

export const PROFESSIONAL_PEAK_IDS: readonly ProfessionalPeakId[] = ['dan', 'wu', 'qi', 'fu', 'zhen'];
export const PEAK_IDS: readonly PeakId[] = ['main', ...PROFESSIONAL_PEAK_IDS];

export const PEAK_SKILLS: Readonly<Record<ProfessionalPeakId, GongfaSkill>> = Object.freeze({
  dan: 'dandao',
  wu: 'wudao',
  qi: 'lianqi',
  fu: 'fulu',
  zhen: 'zhenfa',
});

/** The peak for people who are best at a skill. */
export const PEAK_BY_SKILL = Object.freeze({
  wudao: 'wu',
  dandao: 'dan',
  yaodao: 'dan',
  lianqi: 'qi',
  zhenfa: 'zhen',
  fulu: 'fu',
  waiwu: null,
} as const satisfies Record<DiscipleSkill, ProfessionalPeakId | null>);
