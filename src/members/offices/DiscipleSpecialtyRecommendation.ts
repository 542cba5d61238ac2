/*
 * Scores how well a disciple suits each skill and turns the two best scores into a short hint.
 * `evaluateDiscipleSpecialty` brings skill, spirit root and talents to a scale of 0 to 100, weighs
 * them 50:30:20 and sorts the results; `formatDiscipleSpecialtyHint` needs nothing but that
 * evaluation. These two leave the member unchanged. `applyOpeningGuidedSpecialty` is separate and
 * overwrites the member's skills in place.
 */
import { clamp } from '../../base/rounding';
import { getSpiritRootById, type SpiritRootDefinition } from '../cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DISCIPLE_SKILL_LIST, type DiscipleSkill } from '../DiscipleTypes';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { resolveTalentValue, type TalentEffect } from '../talents/TalentTypes';

export const DISCIPLE_SPECIALTY_NAMES: Readonly<Record<DiscipleSkill, string>> = Object.freeze({
  wudao: '武道',
  dandao: '炼丹',
  lianqi: '炼器',
  zhenfa: '阵法',
  fulu: '制符',
  yaodao: '灵植',
  waiwu: '外务',
});
const SHORT_NAMES: Readonly<Record<DiscipleSkill, string>> = {
  wudao: '武',
  dandao: '丹',
  lianqi: '器',
  zhenfa: '阵',
  fulu: '符',
  yaodao: '药',
  waiwu: '务',
};

/** Scores are whole numbers from 0 to 100. */
export interface SpecialtyCandidate {
  readonly specialty: DiscipleSkill;
  readonly score: number;
  readonly skillScore: number;
  readonly rootScore: number;
  readonly talentScore: number;
}

export interface SpecialtyEvaluation {
  /**
   * Null when the spirit root is unknown; the list of candidates is then empty too.
   */
  readonly primary: SpecialtyCandidate | null;
  readonly secondary: SpecialtyCandidate | null;
  readonly isCloseChoice: boolean;
  /** Best first. */
  readonly candidates: readonly SpecialtyCandidate[];
}

const toPercent = (value: number) => clamp(value, 0, 100);

/** The specialty that a talent effect counts toward, and the value at which it earns full credit. */
function getTalentCredit(effect: TalentEffect): readonly [DiscipleSkill, fullValue: number] | null {
  switch (effect.kind) {
    case 'skill_points':
      // The second number is a divisor: a bonus of 6 skill points earns 6 / 15 = 40% of the talent
      // score, and 15 or more earns all of it.
      return [effect.skill, 15];
    case 'craft_save':
      return [effect.craft, 40];
    case 'craft_speed':
      return [effect.craft, 50];
    case 'craft_double':
      return [effect.craft, 10];
    case 'formation_strength':
      return ['zhenfa', 25];
    case 'garden_yield':
    case 'lingtian_yield':
      return ['yaodao', 25];
    case 'weapon_attack':
      return ['wudao', 55];
    case 'weapon_shentong':
    case 'attribute_shentong':
    case 'universal_shentong':
      return ['wudao', 30];
    case 'root_stat':
      return ['wudao', 16];
    case 'travel_relief':
      return ['waiwu', 50];
    default:
      // Effects of other kinds say nothing about a specialty and leave the scores as they are.
      return null;
  }
}

type Candidate = Pick<DiscipleRecord, 'spiritRootId' | 'skills' | 'talents'>;

function getTalentAffinities(member: Candidate): Partial<Record<DiscipleSkill, number>> {
  const affinities: Partial<Record<DiscipleSkill, number>> = {};
  for (const { talentId, grade } of member.talents) {
    // A talent without a grade, or with an id that the catalog doesn't know, gives no effect and
    // is skipped.
    const effect = grade && getTalentDefinition(talentId)?.effect;
    const credit = effect && getTalentCredit(effect);
    if (!credit) continue;
    const [specialty, fullValue] = credit;
    const share = toPercent((resolveTalentValue(effect, grade) / fullValue) * 100);
    // Talents for the same specialty add up, but the sum is capped: shares of 60 and 70 count as
    // 100, not 130. Without the cap, talents could outweigh their fifth of the score.
    affinities[specialty] = toPercent((affinities[specialty] ?? 0) + share);
  }
  return affinities;
}

function getRootAffinities(root: SpiritRootDefinition): Record<DiscipleSkill, number> {
  // The weights in each mixed row add up to 1, so a mix stays within the range of the root's own
  // values. An offense of 60, guard of 40, agility of 20 and survival of 20 give 30 + 8 + 3 + 3 =
  // 44 for `wudao`. Keep the sums at 1 when changing a weight, or the specialties can no longer be
  // compared fairly.
  return {
    wudao: 0.5 * root.offense + 0.2 * root.guard + 0.15 * root.agility + 0.15 * root.survival,
    dandao: 0.8 * root.alchemy + 0.12 * root.herbalism + 0.08 * root.healing,
    lianqi: root.crafting,
    zhenfa: root.formation,
    fulu: root.talisman,
    yaodao: 0.7 * root.herbalism + 0.3 * root.healing,
    waiwu: 0.7 * root.exploration + 0.3 * root.eventAffinity,
  };
}

/** A smaller lead counts as a close choice. */
const CLEAR_LEAD = 6;

/** What a member or candidate should be trained for, from skills, spirit root and talents. */
export function evaluateDiscipleSpecialty(member: Candidate): SpecialtyEvaluation {
  const root = getSpiritRootById(member.spiritRootId);
  // Without a root there is no recommendation at all, however high the skills are.
  if (!root) return { primary: null, secondary: null, isCloseChoice: false, candidates: [] };

  const talentAffinities = getTalentAffinities(member);
  const rootAffinities = getRootAffinities(root);
  const candidates = DISCIPLE_SKILL_LIST.map((specialty): SpecialtyCandidate => {
    // Skills above 100 bring no further advantage here.
    const skill = toPercent(member.skills[specialty]);
    const rootAffinity = toPercent(rootAffinities[specialty]);
    const talent = talentAffinities[specialty] ?? 0;
    // The total is rounded from the unrounded parts, so adding up the displayed parts can give a
    // slightly different number. A skill of 60, a root of 40 and talents of 50 make 30 + 12 + 10 =
    // 52.
    return {
      specialty,
      score: Math.round(0.5 * skill + 0.3 * rootAffinity + 0.2 * talent),
      skillScore: Math.round(skill),
      rootScore: Math.round(rootAffinity),
      talentScore: Math.round(talent),
    };
  }).sort((a, b) => b.score - a.score);
  // Sorting is stable, so equal scores keep the order of `DISCIPLE_SKILL_LIST` and the earlier
  // skill becomes primary.
  const [primary, secondary] = candidates;
  // The lead is taken between rounded scores: 24.5 and 19.4 become 25 and 19, a lead of 6, which
  // is no longer close although the real difference is 5.1.
  return { primary, secondary, isCloseChoice: primary.score - secondary.score < CLEAR_LEAD, candidates };
}

export function formatDiscipleSpecialtyHint(evaluation: SpecialtyEvaluation): string {
  const { primary, secondary, isCloseChoice } = evaluation;
  if (!primary) return '倾向 · 均衡';
  if (isCloseChoice && secondary) {
    // Names both specialties, the better one first, in their one-character form.
    return `兼擅 · ${SHORT_NAMES[primary.specialty]}／${SHORT_NAMES[secondary.specialty]}`;
  }
  return `擅长 · ${DISCIPLE_SPECIALTY_NAMES[primary.specialty]}`;
}

/** Makes the first recruit of a new game excel in the promised specialty and in no other. */
export function applyOpeningGuidedSpecialty(
  member: Pick<DiscipleRecord, 'skills'>,
  specialty: DiscipleSkill,
): void {
  for (const skill of DISCIPLE_SKILL_LIST) {
    // The cap only lowers: a skill of 45 becomes 20, while one of 7 stays 7. The promised
    // specialty becomes 100 whatever it was before.
    member.skills[skill] = skill === specialty ? 100 : Math.min(20, member.skills[skill]);
  }
}
