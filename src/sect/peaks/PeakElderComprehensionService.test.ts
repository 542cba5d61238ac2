/*
 * Checks the monthly chances of elders to comprehend scriptures, and one full run from the roll to
 * the toast. The chances are read with a candidate who would take a seat, and the run leaves a
 * single recipe to be found.
 */
import { expect, it, onTestFinished } from 'vitest';
import { isNegativePillProductId } from '../../catalogs/items/PillUsage';
import { listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { SceneDirector, Time } from '../../engine';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  addRecruit,
  createTestMember,
  enterScene,
  loadNewSave,
  passMonths,
  readToasts,
  startGame,
} from '../../testing';
import { PeakElderComprehensionService as Comprehension } from './PeakElderComprehensionService';

function appointDanElder(seed: number) {
  const elder = addRecruit({ seed, spiritRootId: 'fire' });
  elder.skills.dandao = 100;
  DiscipleRepository.assignDiscipleToPeak(elder.id, 'dan');
  return DiscipleRepository.appointPeakElder(elder.id, 'dan')!;
}

// The figures fit three seats. At level 1, realm 15 gives 2/3 + 40/30 + 4/3 = 10/3, and realm 89
// gives no more because the tier is capped at 2.
it.each([
  [1, 15, [10 / 3]],
  [1, 89, [10 / 3]],
  [1, 9, [2]],
  [4, 15, [10 / 3, 22 / 15, 0.6, 0]],
])(
  'at sect level %i an elder of realm %i with aptitude 100 has the chances %j',
  (sectLevel, realm, chances) => {
    loadNewSave({ pursuit: 'demon_slaying', sectLevel });
    const candidate = createTestMember({ realm, skills: { dandao: 100 } });
    const percents = Comprehension.getCurrentGradeChances('dan', candidate).map(each => each.chancePercent);
    expect(percents).toEqual(chances.map(chance => expect.closeTo(chance)));
  },
);

it('ignores a candidate who could not take the seat', () => {
  loadNewSave({ pursuit: 'alchemy' });
  // Three elders fill the office, so even an outsider with far better values must leave the
  // chances unchanged.
  for (const seed of [1, 2, 3]) appointDanElder(seed);
  const outsider = createTestMember({ peak: 'dan', insight: 200, skills: { dandao: 200 } });
  expect(Comprehension.getCurrentGradeChances('dan', outsider)).toEqual(
    Comprehension.getCurrentGradeChances('dan'),
  );
  expect(Comprehension.getSupremeElderGongfaChances(outsider)).toEqual(
    Comprehension.getSupremeElderGongfaChances(),
  );
});

it('comprehends what is missing except harmful pills, and announces it in the next scene', async () => {
  await startGame({ pursuit: 'alchemy' });
  const elder = appointDanElder(1);
  const [last, ...others] = listScriptureCatalog().filter(
    each =>
      each.kind === 'danfang' &&
      !isNegativePillProductId(each.productId) &&
      !ScriptureRepository.has(each.id),
  );
  // Collects all but one of the missing harmless recipes, so two months of lucky rolls can add
  // only one.
  ScriptureRepository.collectMany(others.map(({ id }) => id));
  const countBefore = ScriptureRepository.list().length;
  await enterScene();
  // With no scene running, the notice has to wait in its queue until the next scene opens.
  SceneDirector.clear();
  onTestFinished(Time.replace({ random: () => 0 }));
  await passMonths(2);
  expect(ScriptureRepository.list()).toHaveLength(countBefore + 1);
  expect(Comprehension.getCurrentGradeChances('dan')).toEqual([]);

  const toast = `丹峰长老·${elder.name}悟得凡级丹方《${last.name}》`;
  expect(readToasts()).not.toContain(toast);
  await enterScene();
  expect(readToasts()).toContain(toast);
});
