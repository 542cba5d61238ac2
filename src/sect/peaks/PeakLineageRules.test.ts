/*
 * Runs `chooseLineagePaths` on one list of techniques in which each selection rule decides at
 * least one case.
 */
import { expect, it } from 'vitest';
import { chooseLineagePaths, type GongfaScripture } from './PeakLineageRules';

const technique = (
  id: string,
  gongfaAttribute: string,
  grade = 'spirit',
  gongfaRealmCap = 20,
  gongfaFocus = 'crafting',
) => ({ id, gongfaAttribute, grade, gongfaRealmCap, gongfaFocus }) as GongfaScripture;

it('keeps the best technique of each attribute, in the order of the peak, and counts who can learn it', () => {
  const owned = [
    technique('unlisted', 'star'),
    technique('b', 'water'),
    technique('a', 'water'),
    technique('low cap', 'metal'),
    technique('high cap', 'metal', 'spirit', 30),
    technique('high grade', 'fire', 'treasure', 10),
    technique('low grade', 'fire', 'spirit', 40),
    technique('universal', 'universal'),
    technique('other focus', 'earth', 'dao', 50, 'alchemy'),
  ];
  // The mixed root counts for fire, metal and water, the second root for fire and water, which
  // gives 2, 1 and 2. Fire goes to the higher grade despite its lower realm cap, and `a` beats `b`
  // by id alone.
  const disciples = [{ spiritRootId: 'five_element_mixed' }, { spiritRootId: 'water_fire' }] as const;
  const paths = chooseLineagePaths('qi', owned, disciples);
  expect(paths.map(({ definition, suitableCount }) => [definition.id, suitableCount])).toEqual([
    ['high grade', 2],
    ['high cap', 1],
    ['a', 2],
    ['unlisted', 0],
  ]);
});
