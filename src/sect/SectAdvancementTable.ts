/**
 * Lists what each sect level from 2 to 12 demands and which buildings rise along with the sect.
 * The rows and both lists are frozen, so readers can share them without copying.
 */
export interface SectAdvancementRequirement {
  readonly targetLevel: number;
  readonly requiredPrestige: number;
  readonly requiredCombatPower: number;
}

/**
 * Each triple is target level, prestige and combat power. Level 1 has no row, because a sect
 * starts there.
 */
export const SECT_ADVANCEMENT_REQUIREMENTS: readonly SectAdvancementRequirement[] = Object.freeze(
  [
    [2, 100, 5_000],
    [3, 300, 20_000],
    [4, 1_000, 80_000],
    [5, 3_000, 300_000],
    [6, 10_000, 1_000_000],
    [7, 30_000, 3_000_000],
    [8, 100_000, 10_000_000],
    [9, 300_000, 25_000_000],
    [10, 1_000_000, 62_500_000],
    [11, 3_000_000, 125_000_000],
    [12, 8_000_000, 250_000_000],
  ].map(([targetLevel, requiredPrestige, requiredCombatPower]) =>
    Object.freeze({ targetLevel, requiredPrestige, requiredCombatPower }),
  ),
);

/** The buildings whose level is the sect's, in the order in which an advancement raises them. */
export const SECT_LEVEL_BUILDING_IDS: readonly string[] = Object.freeze([
  'mainHall',
  'jusuo',
  'cangjingge',
  'lingtian',
  'kufang',
  'renwutang',
  'shanmen',
  'danPeakHall',
  'wuPeakHall',
  'qiPeakHall',
  'fuPeakHall',
  'zhenPeakHall',
]);

export function getSectAdvancementRequirement(targetLevel: number): SectAdvancementRequirement | null {
  // A fraction is floored, so 2.9 finds the row of level 2; 1 and 13 find nothing.
  return SECT_ADVANCEMENT_REQUIREMENTS.find(row => row.targetLevel === Math.floor(targetLevel)) ?? null;
}
