import { compareIds } from '../../base/collation';
import { GRADES, type Grade } from '../../base/Grade';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../../members/cultivation/SpiritRootTable';
import type { GongfaAttribute, GongfaElement, GongfaFocus } from './GongfaTypes';

export const GONGFA_GRADE_RANK = Object.freeze(
  Object.fromEntries(GRADES.map((grade, rank) => [grade, rank])),
) as Readonly<Record<Grade, number>>;

interface PeakPreference {
  readonly focus: GongfaFocus;
  /** In order of preference; exactly the attributes that have a series with this focus. */
  readonly attributes: readonly GongfaElement[];
}

function prefer(focus: GongfaFocus, attributes: string): PeakPreference {
  return { focus, attributes: attributes.split(' ') as GongfaElement[] };
}

/** The main peak has no specialty, hence no entry. */
export const PEAK_GONGFA_PREFERENCES: Readonly<Record<string, PeakPreference | undefined>> = Object.freeze({
  dan: prefer('alchemy', 'fire wood earth water metal poison blood'),
  wu: prefer(
    'combat',
    'thunder fire metal wind ice earth water wood light dark blood poison soul star sound dream shadow',
  ),
  qi: prefer('crafting', 'fire metal earth thunder wood water'),
  fu: prefer(
    'talisman',
    'wood metal water fire earth thunder wind ice light dark poison blood soul star sound dream shadow',
  ),
  zhen: prefer('formation', 'earth water wood metal fire star soul wind ice light dark sound dream shadow'),
});

/** The scripture fields used for selection. Candidates may be scriptures of any kind. */
export interface GongfaCandidate {
  readonly id: string;
  readonly kind: string;
  readonly grade: Grade;
  readonly gongfaAttribute?: GongfaAttribute;
  readonly gongfaFocus?: GongfaFocus;
  readonly gongfaRealmCap?: number;
}

interface Practitioner {
  readonly spiritRootId: string;
  readonly realm: number;
}

function isUsable(member: Practitioner, entry: GongfaCandidate): boolean {
  return (
    entry.kind === 'gongfa' &&
    entry.gongfaAttribute !== undefined &&
    (entry.gongfaRealmCap ?? -1) >= member.realm &&
    isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, entry.gongfaAttribute)
  );
}

/** The id of the best candidate. A positive comparison means that the first argument is better. */
function pickBest(
  candidates: readonly GongfaCandidate[],
  compareFirst: (a: GongfaCandidate, b: GongfaCandidate) => number,
): string | null {
  let best: GongfaCandidate | undefined;
  for (const entry of candidates) {
    if (!best || compareFirst(entry, best) > 0) best = entry;
  }
  return best?.id ?? null;
}

const byGrade = (a: GongfaCandidate, b: GongfaCandidate) =>
  GONGFA_GRADE_RANK[a.grade] - GONGFA_GRADE_RANK[b.grade];
const byCapThenId = (a: GongfaCandidate, b: GongfaCandidate) =>
  (a.gongfaRealmCap ?? -1) - (b.gongfaRealmCap ?? -1) || compareIds(b.id, a.id);

/** The best technique for a professional peak's specialty; null for the main peak. */
export function selectDefaultPeakGongfaId(
  member: Practitioner,
  peakId: string,
  entries: readonly GongfaCandidate[],
): string | null {
  const preference = PEAK_GONGFA_PREFERENCES[peakId];
  if (!preference) return null;
  const { focus, attributes } = preference;
  const priority = (entry: GongfaCandidate) => {
    const index = attributes.indexOf(entry.gongfaAttribute as GongfaElement);
    return index < 0 ? attributes.length : index;
  };
  const candidates = entries.filter(
    entry => entry.gongfaFocus === focus && entry.gongfaAttribute !== 'universal' && isUsable(member, entry),
  );
  return pickBest(candidates, (a, b) => byGrade(a, b) || priority(b) - priority(a) || byCapThenId(a, b));
}

/** The highest-grade technique that the member can practise, regardless of its focus. */
export function selectHighestGradeGongfaId(
  member: Practitioner,
  entries: readonly GongfaCandidate[],
): string | null {
  const candidates = entries.filter(entry => isUsable(member, entry));
  return pickBest(candidates, (a, b) => byGrade(a, b) || byCapThenId(a, b));
}
