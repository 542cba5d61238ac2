/*
 * Picks the techniques a member could change to and words the reason for each. The collected
 * techniques are filtered by `canSwitchTo`, reduced to one per series, then sorted with the best
 * first. The served skill's value feeds both the sort and the description.
 */
import { compareNames } from '../../../base/collation';
import {
  GONGFA_DISPLAYED_SKILL_NAMES,
  GONGFA_SKILL_BY_FOCUS,
  getGongfaRealmCap,
} from '../../../catalogs/gongfa/GongfaRules';
import type { GongfaDefinition } from '../../../catalogs/gongfa/GongfaTypes';
import { GONGFA_GRADE_RANK } from '../../../catalogs/gongfa/PeakGongfaSelector';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';

const getRank = ({ grade }: GongfaDefinition) => GONGFA_GRADE_RANK[grade];

/** Null for the universal focus, which serves no skill. */
function getServedSkillValue(member: DiscipleRecord, { focus }: GongfaDefinition): number | null {
  // Reads the member's stored skill, not the effective value that the skills grid shows.
  const skill = GONGFA_SKILL_BY_FOCUS[focus];
  return skill ? member.skills[skill] : null;
}

/**
 * A technique whose realm cap equals the member's realm still passes.
 */
function canSwitchTo(member: DiscipleRecord, gongfa: GongfaDefinition): boolean {
  return (
    gongfa.id !== member.currentGongfaId &&
    gongfa.id !== member.pendingGongfaId &&
    getGongfaRealmCap(gongfa) >= member.realm &&
    isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, gongfa.attribute)
  );
}

/** The highest collected technique of each series that the member can switch to: by grade, then by the skill served. */
export function listGongfaCandidates(member: DiscipleRecord): GongfaDefinition[] {
  const bestOfSeries = new Map<string, GongfaDefinition>();
  for (const gongfa of ScriptureRepository.listGongfa()) {
    const best = bestOfSeries.get(gongfa.seriesId);
    // Eligibility is tested before grade, so a barred version of rank 3 does not hide an eligible
    // one of rank 2. At equal rank the version listed first stays.
    if (canSwitchTo(member, gongfa) && (!best || getRank(gongfa) > getRank(best))) {
      bestOfSeries.set(gongfa.seriesId, gongfa);
    }
  }
  // A universal technique counts as 0 in the tie-break between equal grades.
  const getFit = (gongfa: GongfaDefinition) => getServedSkillValue(member, gongfa) ?? 0;
  return [...bestOfSeries.values()].sort(
    (a, b) => getRank(b) - getRank(a) || getFit(b) - getFit(a) || compareNames(a.name, b.name),
  );
}

/**
 * The text states root fit and highest version as given, so pass in results of
 * `listGongfaCandidates`.
 */
export function describeGongfaRecommendation(member: DiscipleRecord, gongfa: GongfaDefinition): string {
  const value = getServedSkillValue(member, gongfa);
  const fit = value === null ? '路数均衡' : `${GONGFA_DISPLAYED_SKILL_NAMES[gongfa.focus]} ${value}`;
  return `灵根契合 · ${fit} · 同谱系最高已藏版本`;
}
