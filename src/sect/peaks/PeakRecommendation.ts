/*
 * Scores how well a member suits each professional peak and recommends the best one. A shared
 * evaluation combines skill, craft affinity, cultivation and the best owned technique into one
 * score, with a bonus for the current technique. The full evaluation adds reasons and compares the
 * peaks, while the single-peak one skips the texts. Nothing is stored, and neither the member nor
 * the library list is changed.
 */
import type { Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import { GONGFA_CATALOG, getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import {
  GONGFA_ATTRIBUTE_NAMES,
  GONGFA_SKILL_BY_FOCUS,
  getGongfaRealmCap,
} from '../../catalogs/gongfa/GongfaRules';
import type { GongfaAttribute, GongfaDefinition } from '../../catalogs/gongfa/GongfaTypes';
import {
  getCraftAptitude,
  getSpiritRootById,
  isGongfaAttributeCompatibleWithSpiritRoot,
  type SpiritRootDefinition,
} from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES, SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import { PEAK_SKILLS, PROFESSIONAL_PEAK_IDS, type ProfessionalPeakId } from '../../members/peaks';

/** How well a member fits one peak. All scores run from 0 to 100. */
export interface PeakCandidate {
  peak: ProfessionalPeakId;
  /** Whether the member can practise any technique of the peak, collected or not. */
  eligible: boolean;
  score: number;
  skillScore: number;
  rootScore: number;
  cultivationScore: number;
  inheritanceScore: number;
  hasOwnedInheritance: boolean;
  /** Filled only by the full evaluation, like `reasons`. */
  compatibleAttributes: GongfaAttribute[];
  reasons: string[];
}

export interface PeakRecommendationResult {
  /**
   * Null when no peak is eligible or the spirit root is unknown.
   */
  recommendedPeak: ProfessionalPeakId | null;
  recommendedScore: number;
  /**
   * In peak order, not by score, and including peaks that are not eligible.
   */
  candidates: PeakCandidate[];
  /**
   * True when the runner-up is fewer than 8 points behind: 90 against 83 is close, 90 against 82
   * is not. With a single eligible peak it is false.
   */
  isCloseChoice: boolean;
}

const INHERITANCE_VALUES: Readonly<Record<Grade, number>> = {
  common: 50,
  refined: 60,
  spirit: 70,
  treasure: 80,
  dao: 90,
  immortal: 100,
};

/**
 * Added on top of the weighted sum, whose weights already make up 1.
 */
const CURRENT_TECHNIQUE_BONUS = 5;
const CLOSE_CHOICE_MARGIN = 8;

const toScore = (value: number) => clamp(value, 0, 100);

function evaluatePeak(
  member: DiscipleRecord,
  root: SpiritRootDefinition,
  owned: readonly GongfaDefinition[],
  peak: ProfessionalPeakId,
  withReasons: boolean,
): PeakCandidate {
  const skill = PEAK_SKILLS[peak];
  // The looser test, used alone for the bonus: a universal technique or one whose realm cap the
  // member has outgrown still passes it.
  const suits = (gongfa: GongfaDefinition) =>
    GONGFA_SKILL_BY_FOCUS[gongfa.focus] === skill &&
    isGongfaAttributeCompatibleWithSpiritRoot(root.id, gongfa.attribute);
  // A cap equal to the member's realm still counts as a route.
  const isRoute = (gongfa: GongfaDefinition) =>
    suits(gongfa) && gongfa.attribute !== 'universal' && getGongfaRealmCap(gongfa) >= member.realm;

  // Asks the whole catalog, not the library, so a sect that owns nothing can still recommend a
  // peak; it merely scores no inheritance.
  const eligible = GONGFA_CATALOG.some(isRoute);
  const skillValue = eligible ? toScore(member.skills[skill]) : 0;
  const affinity = eligible ? toScore(getCraftAptitude(root, skill)) : 0;
  const cultivation = toScore(root.cultivation);
  // Only the best owned route counts: a common and a spirit technique give 70, not 120. The 0
  // covers a library without a route, where `Math.max` would otherwise give -Infinity.
  const inheritance = Math.max(0, ...owned.filter(isRoute).map(({ grade }) => INHERITANCE_VALUES[grade]));
  const current = getGongfaDefinition(member.currentGongfaId);
  const bonus = current && suits(current) ? CURRENT_TECHNIQUE_BONUS : 0;
  // With the bonus this can reach 105, so it is clamped before rounding. It uses the unrounded
  // parts, so recomputing it from the rounded scores below may differ by a point.
  const total = 0.45 * skillValue + 0.35 * affinity + 0.1 * cultivation + 0.1 * inheritance + bonus;
  const candidate: PeakCandidate = {
    peak,
    eligible,
    score: eligible ? Math.round(toScore(total)) : 0,
    skillScore: Math.round(skillValue),
    rootScore: Math.round(affinity),
    cultivationScore: Math.round(cultivation),
    inheritanceScore: inheritance,
    hasOwnedInheritance: inheritance > 0,
    compatibleAttributes: [],
    reasons: [],
  };
  // Leaving here spares callers who need only the number a second pass over the catalog.
  if (!withReasons) return candidate;

  const peakName = SECT_PEAK_NAMES[peak];
  if (!eligible) return { ...candidate, reasons: [`${root.name}不存在可修的${peakName}传承路线`] };
  // Many techniques share an attribute; the set names each once, in catalog order.
  const compatibleAttributes = [...new Set(GONGFA_CATALOG.filter(isRoute).map(({ attribute }) => attribute))];
  const attributeNames = compatibleAttributes.map(attribute => GONGFA_ATTRIBUTE_NAMES[attribute]).join('／');
  const reasons = [
    `${root.name}可修${attributeNames}系${peakName}传承`,
    `${DISCIPLE_SKILL_NAMES[skill]}${candidate.skillScore}，灵根专业适性${candidate.rootScore}`,
    inheritance > 0 ? '藏经阁已有匹配功法' : '藏经阁尚缺匹配功法',
  ];
  if (bonus > 0) reasons.push('当前主修与本峰方向一致');
  return { ...candidate, compatibleAttributes, reasons };
}

/** Scores all five peaks, with reasons. `ownedGongfa` are the techniques in the sect's library. */
export function evaluatePeakRecommendation(
  member: DiscipleRecord,
  ownedGongfa: readonly GongfaDefinition[],
): PeakRecommendationResult {
  const root = getSpiritRootById(member.spiritRootId);
  const candidates = root
    ? PROFESSIONAL_PEAK_IDS.map(peak => evaluatePeak(member, root, ownedGongfa, peak, true))
    : [];
  // The sort is stable, so ties keep the peak order.
  const [best, second] = candidates.filter(({ eligible }) => eligible).sort((a, b) => b.score - a.score);
  // `filter` made a new array before the sort, so `candidates` keeps its peak order.
  return {
    recommendedPeak: best?.peak ?? null,
    recommendedScore: best?.score ?? 0,
    candidates,
    isCloseChoice: second !== undefined && best.score - second.score < CLOSE_CHOICE_MARGIN,
  };
}

/** Scores one peak, without reasons; null when the member's spirit root is unknown. */
export function evaluatePeakRecommendationScore(
  member: DiscipleRecord,
  ownedGongfa: readonly GongfaDefinition[],
  peak: ProfessionalPeakId,
): PeakCandidate | null {
  const root = getSpiritRootById(member.spiritRootId);
  return root && evaluatePeak(member, root, ownedGongfa, peak, false);
}
