/*
 * Pins the production formulas to exact figures: craft success and duration, weapon quality
 * chances, herb yields, and what work teaches. The proficiency cases share `batch`, a baseline
 * worth 42 points, and override a field or two of it, so a wrong figure points to one rule. Awards
 * write to the member they are given, so each test builds its own.
 */
import { describe, expect, test } from 'vitest';
import type { Grade } from '../base/Grade';
import { createTestMember } from '../testing';
import { calculateCraftMonths, calculateSuccess } from './facility/craftingRules';
import type { FacilityRecipe } from './facility/FacilityDescription';
import { calculateHerbYield, getHerbGardenTalentEntries } from './herbs/HerbGardenRules';
import type { ProductionProficiencySnapshot } from './ProductionSlot';
import {
  awardProductionProficiency,
  calculateProductionProficiencyGain,
  formatProductionProficiencyResult,
} from './proficiency/ProductionProficiencyRules';
import { getProductionProficiencyView } from './proficiency/proficiencyView';
import {
  calculateRefiningQualityChances,
  resolveWeaponQualityByChances,
} from './refining/RefiningCraftingRules';

describe('crafting', () => {
  // The list holds the terms in the key order of `factors`. The first row adds up plainly, 70 + 5
  // - 1 + 6 + 6 = 86, while the fourth comes to 199 and is held at 100. In the last, a skill of
  // 59.5 misses the requirement of 60, which zeroes every term.
  test.each<[number, number, number, number, Grade, number, number[], number]>([
    [100, 80, 70, 40, 'spirit', 3, [70, 5, -1, 6, 6], 86],
    [90, 60, 70, 30, 'spirit', 4, [75, 5, -3, 6, 9], 92],
    [60, 60, 40, 49, 'common', 1, [60, -2, 0, 0, 0], 58],
    [200, 60, 500, 50, 'refined', 2, [80, 113, 0, 3, 3], 100],
    [59.5, 60, 500, 500, 'immortal', 6, [0, 0, 0, 0, 0], 0],
  ])(
    'skill %d against %d, divine sense %d, fortune %d, a %s slot in room %d',
    (effectiveSkill, requirement, divineSense, fortune, slotGrade, roomLevel, terms, chance) => {
      const recipe = { grade: 'refined', requirement } as FacilityRecipe;
      const member = createTestMember({ divineSense, fortune });
      const { factors, total } = calculateSuccess({ recipe, member, effectiveSkill, slotGrade, roomLevel });
      expect([Object.values(factors), total]).toEqual([terms, chance]);
    },
  );

  test('speed shortens a batch by at most 90 percent, to at least a month', () => {
    // Pairs of months and speed percent. 40 months at 120 percent are cut by only 90 percent, to
    // 4; 3 months at 90 percent would be 0.3 but still take 1.
    const cases = [
      [0.5, 0],
      [3, 90],
      [5, 10],
      [3, 50],
      [40, 120],
    ];
    expect(cases.map(([months, speed]) => calculateCraftMonths(months, speed))).toEqual([1, 1, 5, 2, 4]);
  });

  // For 60, `lower` gives up its limit of 45, which lifts `middle` to 52.5; the remaining 15 then
  // drains `middle` to 37.5. At 200 both stop at 5, and at -25 the bonus counts as -10.
  test.each([
    [-25, [60, 25, 12, 3]],
    [-5, [55, 27.5, 13.5, 4]],
    [31, [19, 45.5, 24.3, 11.2]],
    [60, [5, 37.5, 37.5, 20]],
    [200, [5, 5, 57, 33]],
  ])('a quality bonus of %d gives the chances %j', (bonus, chances) => {
    expect(Object.values(calculateRefiningQualityChances(bonus))).toEqual(
      chances.map(chance => expect.closeTo(chance)),
    );
  });

  test('a roll picks its quality from the lowest up', () => {
    const chances = calculateRefiningQualityChances(31);
    // The chances add up to limits of 19, 64.5, 88.8 and 100. A roll equal to a limit belongs to
    // the next quality, so 19 is already `middle`.
    expect([18.9, 19, 70, 90].map(roll => resolveWeaponQualityByChances(roll, chances))).toEqual([
      'lower',
      'middle',
      'upper',
      'supreme',
    ]);
  });
});

test('a harvest adds its terms, then the talent’s share', () => {
  const member = createTestMember({ divineSense: 39, fortune: 80, skills: { yaodao: 40 } });
  expect(calculateHerbYield(1, 'common', member)).toMatchObject({
    fieldBonus: 1,
    yaodaoBonus: 3,
    divineSenseBonus: 0,
    total: 6,
  });
  expect(calculateHerbYield(2, 'spirit', member)).toMatchObject({ fieldBonus: 0, yaodaoBonus: 0, total: 2 });
  member.talents = [{ slot: 1, talentId: 'yaoyuan_zengyi', grade: 'immortal' }];
  // A quarter of the earlier total of 6 is 1.5, which counts as 2.
  expect(calculateHerbYield(1, 'common', member)).toMatchObject({ talentBonus: 2, total: 8 });
  expect(getHerbGardenTalentEntries(member)).toEqual([{ name: '灵植丰盈', description: '收获数量 +25%' }]);
});

describe('proficiency', () => {
  const batch = (fields: Partial<ProductionProficiencySnapshot> = {}): ProductionProficiencySnapshot => ({
    effectiveSkill: 50,
    requiredSkill: 50,
    workMonths: 3,
    mentorshipBonusPercent: 0,
    initialSkill: 80,
    ...fields,
  });

  // The baseline gives 14 * 3 months = 42. A lead of 25 points leaves 75 percent, but
  // `learningSkill` replaces the effective skill when the lead is measured. In the last row the
  // bonus of 80 is capped at 50 and the low initial skill halves the gain: 42 * 1.5 * 0.5 = 31.5.
  test.each<[Partial<ProductionProficiencySnapshot>, number]>([
    [{}, 42],
    [{ effectiveSkill: 75 }, 31.5],
    [{ effectiveSkill: 75, learningSkill: 40 }, 42],
    [{ effectiveSkill: 150 }, 0],
    [{ effectiveSkill: 49 }, 0],
    [{ gongfaLearning: { eligible: false } }, 0],
    [{ mentorshipBonusPercent: 80, initialSkill: 40 }, 31.5],
  ])('a batch with %j teaches %d, and half of it when it fails', (fields, gain) => {
    expect([true, false].map(success => calculateProductionProficiencyGain(batch(fields), success))).toEqual([
      gain,
      gain / 2,
    ]);
  });

  test('one award can raise several points, each at its own threshold', () => {
    const member = createTestMember({ spiritRootAptitudeBonus: 1 });
    // 16 months give 224. The aptitude bonus puts the effective skill one above the base of 50, so
    // the first point costs 105 instead of 100 and the second 110, leaving 9.
    const award = awardProductionProficiency(member, 'yaodao', batch({ workMonths: 16 }), true);
    expect([member.skills.yaodao, member.productionProficiency?.yaodao]).toEqual([52, 224 - 105 - 110]);
    expect(formatProductionProficiencyResult('陆青', 'yaodao', award)).toBe('，陆青基础药道+2（现为52）');
  });

  test('a craft needs its technique, and nothing is gained at the cap', () => {
    const member = createTestMember({ skills: { lianqi: 500 } });
    const withGongfa = batch({ gongfaLearning: { eligible: true } });
    expect(awardProductionProficiency(member, 'dandao', batch(), true).gained).toBe(0);
    expect(awardProductionProficiency(member, 'lianqi', withGongfa, true).gained).toBe(0);
    // Even a failed batch teaches half of 42, and `dandao` keeps its progress in a field of its
    // own.
    awardProductionProficiency(member, 'dandao', withGongfa, false);
    expect(member.alchemyProficiency).toBe(21);
  });

  test.each([
    ['dandao', batch(), true, '旧批次未记录功法，下次开工按新规则积累'],
    ['dandao', batch(), false, '需修炼对应丹道功法才能积累熟练度'],
    ['dandao', batch({ gongfaLearning: { eligible: true } }), true, '本轮预计：成功 +42 / 失败 +21'],
    ['lianqi', batch(), true, '属性已满，不再积累熟练度'],
    ['yaodao', undefined, true, '本轮为旧存档生产，下次开工开始积累'],
    ['yaodao', undefined, false, '选择生产目标后查看熟练度收益'],
    ['yaodao', batch({ effectiveSkill: 49 }), false, '药道不足，无法开工积累熟练度'],
    ['yaodao', batch({ effectiveSkill: 150 }), false, '难度过低，不再增加熟练度'],
  ] as const)('the view of %s explains its gain (case %#)', (skill, snapshot, isRunning, gainText) => {
    // `lianqi` is at the cap here, which the view reports ahead of the missing technique record.
    const member = createTestMember({ skills: { lianqi: 500 } });
    expect(getProductionProficiencyView(member, skill, { snapshot, isRunning, canFail: true }).gainText).toBe(
      gainText,
    );
  });

  test('the view shows progress and the locked rates', () => {
    const member = createTestMember({
      productionProficiency: { lianqi: 0, fulu: 0, zhenfa: 0, yaodao: 25.5 },
    });
    // A lead of 10 leaves 90 percent: 42 * 0.9 * 1.125 = 42.525, shown as 42.53.
    const snapshot = batch({ effectiveSkill: 60, mentorshipBonusPercent: 12.5 });
    expect(
      getProductionProficiencyView(member, 'yaodao', { snapshot, isRunning: true, canFail: false }),
    ).toMatchObject({
      progressText: '药道熟练度 25.5 / 100 · 药道 50',
      ratio: 0.255,
      gainText: '本轮完成预计：熟练度 +42.53',
      rateText: '学习 60/要求50 · 效率 90% · 师授 +12.5% · 初始 ×1 ⓘ',
    });
  });
});
