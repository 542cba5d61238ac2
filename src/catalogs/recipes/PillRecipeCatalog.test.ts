/*
 * Checks the finished pill catalog against values written out by hand, and the row builder against
 * rows that are broken on purpose. Importing the catalog already builds and checks the whole
 * table, so a bad row there stops these tests before any expectation runs. Broken rows are
 * therefore passed straight to the builder.
 */
import { describe, expect, it } from 'vitest';
import { getPillUsageCategory, isNegativePillProductId } from '../items/PillUsage';
import { getRawMaterial } from '../items/RawMaterialTable';
import { buildPillRecipe, PILL_RECIPE_CATALOG } from './PillRecipeCatalog';

/**
 * Takes the key of a row, so 'juqi' finds juqi_danfang. A wrong key gives undefined in spite of
 * the type, and the test then fails where the result is used.
 */
function recipe(key: string) {
  return PILL_RECIPE_CATALOG.find(entry => entry.id === `${key}_danfang`)!;
}

describe('pill recipes', () => {
  it('follows the rules of its grade', () => {
    expect(recipe('juqi')).toMatchObject({
      name: '聚气丹方',
      productId: 'pill_juqi',
      productName: '聚气丹',
      grade: 'common',
      skillRequirement: { skill: 'dandao', value: 60 },
      craftMonths: 3,
      toxicity: 5,
      summary: '修炼速度+10%，持续12个月（不限境界）',
      description: '记载聚气丹炼制之法的凡级丹方。',
    });
    expect(recipe('jiuzhuanjindan')).toMatchObject({
      name: '九转金丹方',
      productName: '九转金丹',
      skillRequirement: { value: 220 },
      craftMonths: 24,
      toxicity: 35,
    });
    const harmless = PILL_RECIPE_CATALOG.filter(entry => entry.toxicity === 0).map(
      entry => entry.productName,
    );
    expect(harmless).toEqual(['润脉丹', '化浊丹', '净脉丹', '无垢丹']);
  });

  it('asks more skill than the grade only where the recipe itself does', () => {
    // Only the skill differs between the two calls: 60 is the minimum of the common grade itself,
    // while 75 lies above it and must survive.
    const row = (dandao: number) => ['juqi', '聚气丹', dandao, '宁神花2 清心草1 山参1'] as const;
    expect(buildPillRecipe('common', row(60)).skillRequirement.value).toBe(60);
    expect(buildPillRecipe('common', row(75)).skillRequirement.value).toBe(75);
  });

  it('refuses materials that do not exist or do not fit the grade', () => {
    // Returns a function instead of calling the builder, because toThrow has to make the call
    // itself. It looks for part of the message, so the prefix in brackets is left out below.
    const build = (materials: string) => () => buildPillRecipe('common', ['juqi', '聚气丹', 53, materials]);
    expect(build('宁神花2 清心草1 人参果1')).toThrow('聚气丹引用了不存在的材料：人参果');
    // The amounts make 2 + 1 + 1 = 4, the right total for this grade, so only the repeated herb is
    // wrong.
    expect(build('宁神花2 清心草1 宁神花1')).toThrow('聚气丹重复使用同一材料');
    expect(build('宁神花2 清心草1')).toThrow('聚气丹的材料总数不合凡级规制：3');
    // The total is 4 again, so this row passes that check and reaches the one on the grade of the
    // first material.
    expect(build('灵芝2 清心草1 山参1')).toThrow('聚气丹的主材不是凡级材料');
  });

  it('is made of herbs, but for a little cinnabar and gold', () => {
    const withOre = PILL_RECIPE_CATALOG.filter(entry =>
      entry.materials.some(line => getRawMaterial(line.itemId)?.kind === 'ore'),
    );
    expect(withOre.map(entry => entry.productName)).toEqual(['筑基丹', '暴血丹', '结金丹', '渡厄丹']);
  });

  it('promotes a talent with what awakens one', () => {
    for (const [promotion, awakening] of [
      ['talent_upgrade_spirit', 'lingtaiqiqiao'],
      ['talent_upgrade_dao', 'lingtaixianzhen'],
      ['talent_upgrade_immortal', 'taiyiyanming'],
    ]) {
      // Compares items, amounts and order, so a change to one row of a pair has to be made in the
      // other too.
      expect(recipe(promotion).materials).toEqual(recipe(awakening).materials);
    }
  });

  it('sorts every pill by what it is taken for', () => {
    const counts: Record<string, number> = {};
    for (const { productId } of PILL_RECIPE_CATALOG) {
      const category = getPillUsageCategory(productId);
      counts[category] = (counts[category] ?? 0) + 1;
    }
    // The numbers add up to 78, the size of the catalog, so a new pill changes one of them.
    expect(counts).toEqual({
      cultivation: 4,
      breakthrough: 6,
      combat: 20,
      longevity: 6,
      revive: 6,
      special: 10,
      enhancement: 26,
    });
    expect(getPillUsageCategory('pill_jiuyehuisheng')).toBe('enhancement');
    // An id that is no pill also gets enhancement, so this answer does not prove that an item is a
    // pill.
    expect(getPillUsageCategory('iron_ore')).toBe('enhancement');
    expect(isNegativePillProductId('pill_mihun')).toBe(true);
    expect(isNegativePillProductId('pill_juqi')).toBe(false);
    expect(isNegativePillProductId('')).toBe(false);
  });
});
