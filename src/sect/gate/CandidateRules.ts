import { pickOne, pickWeighted, rollBetween, type Weighted } from '../../base/random';
import { clamp } from '../../base/rounding';
import {
  listSpiritRootsByGrade,
  type SpiritRootDefinition,
  type SpiritRootGrade,
} from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_LIST, type DiscipleSkill } from '../../members/DiscipleTypes';
import { evaluateDiscipleSpecialty } from '../../members/offices/DiscipleSpecialtyRecommendation';
import { buildRecruitedMember } from '../../members/roster/RecruitedMembers';
import type { RecruitCandidate } from './ShanmenSection';

const BATCH = { smallest: 2, largest: 10, inhabitantsPerCandidate: 150 };
const AGES = { youngest: 8, oldest: 12 };
const MAX_GATE_LEVEL = 12;

/** Per thousand: the weight at gate level 1, and what each further level adds. */
const GRADE_WEIGHT_STEPS: readonly (readonly [SpiritRootGrade, first: number, perLevel: number])[] = [
  ['mixed', 561, -38],
  ['pseudo', 330, -15],
  ['true', 90, 20],
  ['earth', 15, 25],
  ['heaven', 2, 5],
  ['variant', 2, 3],
];

/** One row for each gate level, from level 1. */
export const SHANMEN_SPIRIT_ROOT_GRADE_WEIGHTS: readonly (readonly Weighted<SpiritRootGrade>[])[] =
  Object.freeze(
    Array.from({ length: MAX_GATE_LEVEL }, (_, index) =>
      GRADE_WEIGHT_STEPS.map(([value, first, perLevel]) => ({ value, weight: first + perLevel * index })),
    ),
  );

const OPENING_TARGET_SKILLS: ReadonlyMap<string, DiscipleSkill> = new Map([
  ['alchemy', 'dandao'],
  ['crafting', 'lianqi'],
  ['path_formation', 'zhenfa'],
  ['path_talisman', 'fulu'],
  ['demon_slaying', 'wudao'],
]);
const OPENING_ROOT_DRAWS = 64;
/** How far the first recruit's best skill must be ahead of the second best. */
const OPENING_SKILL_LEAD = 8;

export function getBatchSize(population: number, hasSteward: boolean): number {
  const attracted = Math.floor(population / BATCH.inhabitantsPerCandidate);
  return clamp(BATCH.smallest + attracted, BATCH.smallest, BATCH.largest) + (hasSteward ? 1 : 0);
}

export function drawCandidateRoot(random: () => number, gateLevel: number): SpiritRootDefinition {
  const weights = SHANMEN_SPIRIT_ROOT_GRADE_WEIGHTS[clamp(Math.floor(gateLevel), 1, MAX_GATE_LEVEL) - 1]!;
  return pickOne(random, listSpiritRootsByGrade(pickWeighted(random, weights)!))!;
}

/** Never a mixed root, which would keep the first recruit from the main quest's realm. */
export function drawOpeningRoot(random: () => number, gateLevel: number): SpiritRootDefinition {
  for (let draw = 0; draw < OPENING_ROOT_DRAWS; draw++) {
    const root = drawCandidateRoot(random, gateLevel);
    if (root.grade !== 'mixed') return root;
  }
  return listSpiritRootsByGrade('pseudo')[0]!;
}

export function createCandidate(random: () => number, seed: number, spiritRootId: string): RecruitCandidate {
  const age = rollBetween(random, AGES.youngest, AGES.oldest);
  return { id: `cand_${seed.toString(36)}`, seed, spiritRootId, age };
}

/** The member that the candidate would become, except that a name already in use is replaced on joining. */
export function buildCandidatePreview(candidate: RecruitCandidate): DiscipleRecord {
  return { ...buildRecruitedMember(candidate, 0, new Set()), id: candidate.id, loyalty: null };
}

/** The skill that the first recruit must excel in; null when the founding pursuit has none. */
export function getOpeningTargetSkill(pursuit: string): DiscipleSkill | null {
  return OPENING_TARGET_SKILLS.get(pursuit) ?? null;
}

/** Whether the candidate has one clear strength: the target skill, or without a target any skill that a peak teaches. */
export function isOpeningSpecialtyMatch(candidate: DiscipleRecord, target: DiscipleSkill | null): boolean {
  const { skills } = candidate;
  const [best, second] = DISCIPLE_SKILL_LIST.toSorted((a, b) => skills[b] - skills[a]);
  if (skills[best] - skills[second] < OPENING_SKILL_LEAD) return false;
  const { primary, isCloseChoice } = evaluateDiscipleSpecialty(candidate);
  if (isCloseChoice || primary?.specialty !== best) return false;
  return target ? best === target : best !== 'waiwu';
}
