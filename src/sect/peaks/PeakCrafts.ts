/*
 * Maps professional peaks to skills and skills back to peaks. The two tables aren't inverses:
 * `yaodao` leads to `dan`, whose own skill is `dandao`, and `waiwu` leads to no peak, so callers
 * must handle null.
 */
import type { GongfaSkill } from '../../catalogs/gongfa/GongfaTypes';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import type { ProfessionalPeakId } from '../SectSection';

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
