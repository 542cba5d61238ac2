/*
 * Holds the numeric rules for sect tasks: grade odds by sect level, the choice between near and
 * far sources, and limits on rewards. The functions keep no state and work from their arguments
 * and the constants here. Chance enters through the random function given to the source picker,
 * which defaults to Time.random.
 */
import { GRADES, type Grade } from '../base/Grade';
import { clamp } from '../base/rounding';
import { Time } from '../engine/Time';
import { isUnincorporatedLandOwner, PLAYER_OWNER } from '../world/cells/WorldCell';
import type { TaskCategory, TaskContentType } from './catalog/SectTaskPrototype';
import type { TaskSourceType } from './TaskEntry';

export type TaskDistanceRegion = 'nearby' | 'remote';
export type TaskRewardGrade = Exclude<Grade, 'dao' | 'immortal'>;

/** In cell steps from the headquarters. */
export const SECT_TASK_NEARBY_MAX_DISTANCE = 5;
/**
 * Relative weights: the picker divides by their sum, so they need not add up to 100.
 */
export const SECT_TASK_DISTANCE_REGION_WEIGHTS = Object.freeze({ nearby: 70, remote: 30 });
export const SECT_TASK_SCRIPTURE_REWARD_CHANCE = 0.3;
/** This many craft commissions in a row without a scripture guarantee one. */
export const SECT_TASK_SCRIPTURE_PITY_COMPLETIONS = 10;
export const SECT_TASK_WU_ITEM_REWARD_CHANCE = 0.1;
export const SECT_TASK_MAX_ITEM_REWARD_GRADE = 'treasure';

const DOUBLE_PRESTIGE_SECT_LEVEL = 8;

/** One row per sect level, one column per grade. */
const GRADE_WEIGHTS = [
  [100, 0, 0, 0, 0, 0],
  [85, 15, 0, 0, 0, 0],
  [65, 30, 5, 0, 0, 0],
  [50, 32, 14, 4, 0, 0],
  [38, 36, 19, 7, 0, 0],
  [25, 38, 27, 10, 0, 0],
  [0, 50, 32, 14, 4, 0],
  [0, 38, 36, 19, 7, 0],
  [0, 25, 38, 27, 10, 0],
  [0, 0, 50, 32, 14, 4],
  [0, 0, 38, 36, 19, 7],
  [0, 0, 25, 35, 28, 12],
];

const REWARD_SCRIPTURES = {
  general: null,
  wu: null,
  dan: { kind: 'danfang', name: '丹方' },
  qi: { kind: 'qipu', name: '器谱' },
  fu: { kind: 'fupu', name: '符谱' },
  zhen: { kind: 'zhentu', name: '阵图' },
} as const;

export function getSectTaskPlayerGradeWeights(sectLevel: number): Record<Grade, number> {
  // Levels below 1 use the first row and levels past the table use the last; 3.7 is floored to 3
  // and gives 65, 30, 5.
  const row = GRADE_WEIGHTS[clamp(Math.floor(sectLevel), 1, GRADE_WEIGHTS.length) - 1];
  // Columns are matched to GRADES by position, so reordering that list shifts the odds. The cast
  // would hide a grade that has no column.
  return Object.fromEntries(GRADES.map((grade, index) => [grade, row[index]])) as Record<Grade, number>;
}

/**
 * The limit is inclusive: 5 steps is nearby, 6 is remote.
 */
export function getSectTaskDistanceRegion(distance: number): TaskDistanceRegion {
  return distance <= SECT_TASK_NEARBY_MAX_DISTANCE ? 'nearby' : 'remote';
}

/** Draws a region by weight, then one of its sources evenly. */
export function pickSectTaskSourceByDistanceRegion<Source extends { distanceFromSect: number }>(
  sources: readonly Source[],
  random: () => number = Time.random,
): Source | null {
  if (sources.length === 0) return null;
  const [nearby, remote] = (['nearby', 'remote'] as const).map(region =>
    sources.filter(source => getSectTaskDistanceRegion(source.distanceFromSect) === region),
  );
  const weights = SECT_TASK_DISTANCE_REGION_WEIGHTS;
  // A draw of 0.69 gives 69, below 70, and prefers nearby; 0.8 prefers remote.
  const prefersNearby = random() * (weights.nearby + weights.remote) < weights.nearby;
  // An empty region yields to the other one. Since sources is not empty, the chosen region has at
  // least one entry.
  const region = remote.length === 0 || (prefersNearby && nearby.length > 0) ? nearby : remote;
  // The clamp keeps the index valid even if a supplied random function returns 1.
  return region[clamp(Math.floor(random() * region.length), 0, region.length - 1)];
}

/** With a martial focus the first half of a refill is martial; null leaves the category to chance. */
export function createWuTaskRefreshCategoryPlan(count: number, hasMartialFocus: boolean): ('wu' | null)[] {
  const length = Math.max(0, Math.floor(count));
  // Odd counts round in favour of martial tasks: with 5, indexes 0, 1 and 2 lie below 2.5.
  return Array.from({ length }, (_, index) => (hasMartialFocus && index < length / 2 ? 'wu' : null));
}

export function isSectTaskItemRewardGradeAllowed(grade: Grade): grade is TaskRewardGrade {
  return grade !== 'dao' && grade !== 'immortal';
}

export function getSectTaskItemRewardGrade(grade: Grade): TaskRewardGrade {
  return isSectTaskItemRewardGradeAllowed(grade) ? grade : SECT_TASK_MAX_ITEM_REWARD_GRADE;
}

export function getSectTaskPrestigeReward(
  base: number,
  sectLevel: number,
  contentType: TaskContentType,
  multiplier = 1,
): number {
  // Content types starting with "world_" are never doubled, whatever the sect level.
  const isDoubled = sectLevel >= DOUBLE_PRESTIGE_SECT_LEVEL && !contentType.startsWith('world_');
  // Rounding down comes before doubling, so base 5 with multiplier 1.5 gives 7 and then 14, not
  // 15. Negative results become 0.
  return Math.max(0, Math.floor(base * multiplier)) * (isDoubled ? 2 : 1);
}

/**
 * Null for the general and wu categories, which have no scripture.
 */
export function getSectTaskRewardScriptureKind(category: TaskCategory) {
  return REWARD_SCRIPTURES[category]?.kind ?? null;
}

export function getSectTaskRewardScriptureTypeName(category: TaskCategory): string | null {
  return REWARD_SCRIPTURES[category]?.name ?? null;
}

/** The sect's own settlements publish work on the sect's land; everybody else on land that nobody owns. */
export function isSectTaskTargetOwnerAllowed(sourceType: TaskSourceType, owner: string | null): boolean {
  // Whether a null owner counts as nobody's land is left to isUnincorporatedLandOwner.
  return sourceType === 'player_territory_settlement'
    ? owner === PLAYER_OWNER
    : isUnincorporatedLandOwner(owner);
}
