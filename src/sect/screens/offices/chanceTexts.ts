import { roundDecimal } from '../../../base/rounding';
import type { GradeChance } from '../../peaks/PeakElderComprehensionService';

/** At most two decimals and no trailing zeros: 1.5, 3, 0.13. */
export function formatChancePercent(value: number): string {
  return String(roundDecimal(Math.max(0, value) * 100) / 100);
}

/** 0 for a grade that isn't listed. */
export function getChanceOfGrade(chances: readonly GradeChance[], grade: GradeChance['grade']): number {
  return chances.find(chance => chance.grade === grade)?.chancePercent ?? 0;
}

/** "1.5% → 2%" */
export function formatChanceChange(before: number, after: number): string {
  return `${formatChancePercent(before)}% → ${formatChancePercent(after)}%`;
}

/** The monthly chance for the highest grade that is left. `target` is what the elders comprehend, such as "功法". */
export function formatBestChance(chances: readonly GradeChance[], target: string): string {
  const best = chances.at(-1);
  return best
    ? `当前最高${best.gradeName}${target}领悟率：${formatChancePercent(best.chancePercent)}%`
    : `当前没有可领悟的${target}`;
}
