/*
 * Scores each recipe by the priority, lower being better, and lets `pickOne` draw among those that
 * tie for the lowest score.
 */
import { pickOne } from '../../base/random';
import type { PeakAutoCraftPriority } from '../../sect/SectSection';
import { getGradeRank } from '../ProductionSlot';
import type { FacilityRecipe } from './FacilityDescription';

/** Draws one of the recipes that rank first by the priority. */
export function pickAutoCraftCandidate<Recipe extends Pick<FacilityRecipe, 'grade' | 'productId'>>(
  recipes: readonly Recipe[],
  priority: PeakAutoCraftPriority,
  getStock: (productId: string) => number,
  random: () => number,
): Recipe | null {
  const scores = recipes.map(({ grade, productId }) => {
    // Negated so that the highest rank scores lowest: ranks 1 and 3 become -1 and -3, and -3 wins.
    if (priority === 'high_grade') return -getGradeRank(grade);
    return priority === 'low_stock' ? getStock(productId) : 0;
  });
  const lowest = Math.min(...scores);
  return (
    pickOne(
      random,
      recipes.filter((_, index) => scores[index] === lowest),
    ) ?? null
  );
}
