/*
 * Holds the ranges and odds from which NPCs of each aptitude tier are generated. The figures are
 * written as compact rows, which toConfig expands into range objects and weighted lists, adding
 * the realm cap from AptitudeTier. The finished table is checked as soon as it is built, so a row
 * that breaks a rule makes the import of this module throw. When a figure changes, the percentages
 * must still add up to 100 and the skill ranges must stay apart.
 */
import type { Grade } from '../../base/Grade';
import type { Weighted } from '../../base/random';
import type { SpiritRootGrade } from '../cultivation/SpiritRootTable';
import { APTITUDE_TIERS, type AptitudeTier, NPC_REALM_CAPS } from './AptitudeTier';

/** Both limits are inclusive. */
export interface NpcRange {
  readonly min: number;
  readonly max: number;
}

export interface NpcTierConfig {
  /**
   * With more than one grade, the spirit root draw first chooses a grade and then a root within
   * it.
   */
  readonly rootGrades: readonly SpiritRootGrade[];
  /**
   * The maximum also decides which spirit roots are possible, since a root must be able to carry
   * the wanted realm at that value.
   */
  readonly boneRoot: NpcRange;
  readonly otherCoreStat: NpcRange;
  readonly nonSpecialtySkill: NpcRange;
  readonly specialtySkill: NpcRange;
  /** Replaces the previous range for fighters. */
  readonly wudaoSpecialtySkill: NpcRange;
  readonly awakenedCount: readonly Weighted<number>[];
  readonly talentGrade: readonly Weighted<Grade>[];
  readonly realmCap: number;
}

type RangeRow = readonly [min: number, max: number];

/**
 * The short form in which the table is written; tuples stand for inclusive ranges.
 */
interface TierRow {
  readonly roots: readonly SpiritRootGrade[];
  readonly bone: RangeRow;
  readonly core: RangeRow;
  readonly skill: RangeRow;
  readonly specialty: RangeRow;
  readonly wudao: RangeRow;
  /** Percent by number of awakened talents and by grade. */
  readonly awakened: Readonly<Record<number, number>>;
  /**
   * A grade that is left out can't be drawn for the tier.
   */
  readonly grades: Readonly<Partial<Record<Grade, number>>>;
}

/**
 * Neighbouring tiers may overlap, as bone 20 to 50 in T1 and 30 to 60 in T2 do. Within a tier,
 * `skill` must end below the start of both `specialty` and `wudao`: in T1, 45 is below 55 and 60.
 */
const ROWS: Readonly<Record<AptitudeTier, TierRow>> = {
  T1: {
    roots: ['mixed'],
    bone: [20, 50],
    core: [20, 50],
    skill: [20, 45],
    specialty: [55, 65],
    wudao: [60, 85],
    awakened: { 1: 80, 2: 20 },
    grades: { common: 85, refined: 15 },
  },
  T2: {
    roots: ['pseudo'],
    bone: [30, 60],
    core: [30, 60],
    skill: [30, 55],
    specialty: [65, 80],
    wudao: [85, 100],
    awakened: { 1: 40, 2: 60 },
    grades: { common: 20, refined: 65, spirit: 15 },
  },
  T3: {
    roots: ['true'],
    bone: [40, 70],
    core: [40, 70],
    skill: [40, 65],
    specialty: [80, 90],
    wudao: [100, 115],
    awakened: { 2: 70, 3: 30 },
    grades: { refined: 20, spirit: 65, treasure: 15 },
  },
  T4: {
    roots: ['earth'],
    bone: [50, 80],
    core: [50, 80],
    skill: [50, 75],
    specialty: [90, 110],
    wudao: [115, 130],
    awakened: { 2: 20, 3: 60, 4: 20 },
    grades: { spirit: 20, treasure: 65, dao: 15 },
  },
  T5: {
    roots: ['heaven', 'variant'],
    bone: [90, 110],
    core: [60, 90],
    skill: [60, 90],
    specialty: [110, 120],
    wudao: [130, 145],
    awakened: { 3: 20, 4: 60, 5: 20 },
    grades: { treasure: 20, dao: 65, immortal: 15 },
  },
  T6: {
    roots: ['heaven', 'variant'],
    bone: [100, 120],
    core: [70, 100],
    skill: [70, 105],
    specialty: [130, 150],
    wudao: [145, 165],
    awakened: { 4: 20, 5: 80 },
    grades: { dao: 20, immortal: 80 },
  },
};

const toRange = ([min, max]: RangeRow): NpcRange => Object.freeze({ min, max });

/**
 * Object keys are strings, so the talent counts are turned back into numbers: T1's { 1: 80, 2: 20
 * } becomes value 1 with weight 80 and value 2 with weight 20. The root list is frozen in place
 * and shared with its row.
 */
function toConfig(tier: AptitudeTier): NpcTierConfig {
  const row = ROWS[tier];
  return Object.freeze({
    rootGrades: Object.freeze(row.roots),
    boneRoot: toRange(row.bone),
    otherCoreStat: toRange(row.core),
    nonSpecialtySkill: toRange(row.skill),
    specialtySkill: toRange(row.specialty),
    wudaoSpecialtySkill: toRange(row.wudao),
    awakenedCount: Object.entries(row.awakened).map(([count, weight]) => ({ value: Number(count), weight })),
    talentGrade: Object.entries(row.grades).map(([grade, weight]) => ({ value: grade as Grade, weight })),
    realmCap: NPC_REALM_CAPS[tier],
  });
}

/**
 * The cast restores the tier keys, which Object.fromEntries reduces to plain strings.
 */
export const NPC_TIER_CONFIGS = Object.freeze(
  Object.fromEntries(APTITUDE_TIERS.map(tier => [tier, toConfig(tier)])),
) as Readonly<Record<AptitudeTier, NpcTierConfig>>;

function sumWeights(entries: readonly Weighted<unknown>[]): number {
  return entries.reduce((sum, { weight }) => sum + weight, 0);
}

/** Checks the constraints that keep a specialist recognisable. It runs on the table below at load. */
export function assertNpcTierConfigs(configs: Readonly<Record<string, NpcTierConfig>>): void {
  for (const [tier, config] of Object.entries(configs)) {
    // The comparison is exact, which suits whole percentages; fractions could miss 100 through
    // rounding.
    if (sumWeights(config.awakenedCount) !== 100 || sumWeights(config.talentGrade) !== 100) {
      throw new Error(`[NpcGenerator] ${tier}天赋数量或品级概率之和不是100`);
    }
    // Both limits are inclusive, so equal values are refused too: an ordinary skill could
    // otherwise match the specialty. In T4, 75 against 90 passes.
    if (config.nonSpecialtySkill.max >= config.specialtySkill.min) {
      throw new Error(`[NpcGenerator] ${tier}专项技艺下限必须高于非专项上限`);
    }
    // Checked separately because fighters draw their specialty from this range instead.
    if (config.nonSpecialtySkill.max >= config.wudaoSpecialtySkill.min) {
      throw new Error(`[NpcGenerator] ${tier}武道专项下限必须高于非专项上限`);
    }
  }
}

assertNpcTierConfigs(NPC_TIER_CONFIGS);
