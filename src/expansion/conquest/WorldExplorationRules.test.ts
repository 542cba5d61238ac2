/*
 * Runs the duration formula from danger, trait, unrevealed cells and talismans to the final
 * months, and checks which slot supplied the talisman. The trait is mocked, while the talismans
 * are real catalog entries looked up by grade.
 */
import { expect, test, vi } from 'vitest';
import { FUPU_CATALOG } from '../../catalogs/recipes/FupuCatalog';
import * as stats from '../../members/stats/DiscipleEffectiveStats';
import { createTestMember } from '../../testing';
import type { DangerLevel } from '../../world/terrain/DangerLevel';
import { resolveWorldExplorationDuration } from './WorldExplorationRules';

/**
 * A grade without a match gives null, which stands for an empty slot and still counts in the slot
 * index.
 */
const findTalisman = (grade: string | null) =>
  FUPU_CATALOG.find(fupu => fupu.effect.kind === 'explore' && fupu.grade === grade)?.productId ?? null;

// Trait 130 is cut to 100, so 15 months become 15 * 0.5 = 7.5, rounded to 8. Without a talisman
// the slot is undefined, hence the optional last column.
test.each<
  [
    danger: DangerLevel,
    trait: number,
    unrevealed: number,
    grades: (string | null)[],
    months: number,
    slot?: number,
  ]
>([
  ['中', 50, 0, [], 15],
  ['中', 130, 0, [], 8],
  ['中', 0, 0, [], 23],
  ['高', 50, 6, [], 30],
  ['中', 50, 0, ['common'], 8, 0],
  ['低', 50, 0, ['spirit'], 4, 0],
  ['中', 50, 0, [null, 'refined', null, 'refined'], 6, 1],
  ['中', 50, 0, [null, 'refined', null, 'refined', 'dao'], 2, 4],
  ['禁区', 0, 9, ['dao', 'immortal'], 0, 1],
])(
  'danger %s, trait %i, %i more cells and the talismans %j take %i months',
  (danger, trait, unrevealed, grades, months, slot) => {
    const member = createTestMember({ equippedTalismanProductIds: grades.map(findTalisman) });
    vi.spyOn(stats, 'getEffectiveSpiritRootTrait').mockReturnValue(trait);
    const { workMonths, talisman } = resolveWorldExplorationDuration(danger, member, unrevealed);
    expect([workMonths, talisman?.slotIndex]).toEqual([months, slot]);
  },
);
