/*
 * Pins down the generated catalog: its order, the fields and texts of sample arts, the damage
 * rules and the checks on the table. Importing the catalog already builds and indexes it, so a
 * broken table fails the whole suite before a test runs. The later tests look arts up by id or
 * pass altered catalogs to the index function.
 */
import { describe, expect, it } from 'vitest';
import {
  ACTIVE_SHENTONG_CATALOG,
  formatActiveShentongEffect,
  getActiveShentongDefinition,
  indexShentong,
  resolveActiveShentongDamageMultiplier,
  type ShentongDefinition,
} from './ShentongCatalog';

const shentong = (id: string) => getActiveShentongDefinition(id) as ShentongDefinition;

describe('shentong catalog', () => {
  it('keeps the order that seeded picks rely on', () => {
    expect(ACTIVE_SHENTONG_CATALOG).toHaveLength(375);
    // The common grade has 15 arts per weapon, so position 15 is the first saber art, and 374 is
    // the last of all.
    expect([0, 15, 374].map(position => ACTIVE_SHENTONG_CATALOG[position].id)).toEqual([
      'shentong_common_sword_metal',
      'shentong_common_saber_metal',
      'shentong_immortal_hammer_universal_01',
    ]);
    const refinedSpears = ACTIVE_SHENTONG_CATALOG.filter(
      ({ grade, weaponType }) => grade === 'refined' && weaponType === 'spear',
    );
    expect(refinedSpears.map(({ id }) => id.replace('shentong_refined_spear_', '')).join(' ')).toBe(
      'metal fire ice thunder wind dark poison blood shadow ' +
        'universal_01 universal_02 universal_03 universal_04 universal_05',
    );
  });

  it('describes bound and open arts in full', () => {
    expect(shentong('shentong_common_sword_metal')).toEqual({
      id: 'shentong_common_sword_metal',
      name: '庚金裂锋剑法',
      grade: 'common',
      weaponType: 'sword',
      affinityKind: 'exclusive',
      rootAttribute: 'metal',
      gradeExclusiveDamageMultiplier: 1.2,
      damageMultiplier: 1.2,
      mismatchedRootDamageMultiplier: 1.12,
      chargeAttacks: 5,
      wudaoRequirement: 60,
      description: '引庚金锐气附于剑锋，出剑刚直凝练，锋芒专破护体与甲胄。',
    });
    // The exclusive multiplier of the grade, 2.3, is present even on a universal art, whose own
    // damage is 1.91.
    expect(shentong('shentong_immortal_hammer_universal_01')).toMatchObject({
      name: '混元开天锤法',
      rootAttribute: null,
      gradeExclusiveDamageMultiplier: 2.3,
      damageMultiplier: 1.91,
      mismatchedRootDamageMultiplier: null,
      wudaoRequirement: 220,
      description: '锤势取“混元开天”之意，沉腰蓄力，将浑厚锤势集中于一点砸落。',
    });
    expect(shentong('shentong_refined_sword_fire').description).toMatch(
      /.+，随剑锋化作一线寒芒，直取敌身。$/,
    );
  });

  it('has a text for every art, no two alike', () => {
    const texts = ACTIVE_SHENTONG_CATALOG.map(({ description }) => description);
    expect(new Set(texts).size).toBe(375);
    // A missing attribute phrase would put "undefined" at the start of a text that still ends
    // correctly, so the ending alone isn't enough to check.
    expect(texts.filter(text => !text.endsWith('。') || text.includes('undefined'))).toEqual([]);
  });

  it('weakens a bound art for a mismatched root, but never a universal art', () => {
    const bound = shentong('shentong_spirit_saber_fire');
    const open = shentong('shentong_spirit_saber_universal_01');
    const factors = [bound, open].flatMap(art =>
      [true, false].map(matches => resolveActiveShentongDamageMultiplier(art, matches)),
    );
    // In order: bound with a matching root, bound without, then the universal art twice,
    // unaffected by the root.
    expect(factors).toEqual([1.6, 1.36, 1.42, 1.42]);
  });

  // In floating point, 100 * 1.12 gives 112.00000000000001 and 100 * 1.14 gives
  // 113.99999999999999.
  it('formats percentages without floating-point noise', () => {
    expect(formatActiveShentongEffect(shentong('shentong_common_sword_metal'))).toBe(
      '同属性弟子使用时，攻击一名目标，造成普通攻击120%的伤害；非同属性弟子使用时，造成普通攻击112%的伤害。',
    );
    expect(formatActiveShentongEffect(shentong('shentong_common_sword_universal_01'))).toBe(
      '凝聚剑势，攻击一名目标，造成普通攻击114%的伤害。',
    );
    expect(formatActiveShentongEffect(shentong('shentong_immortal_hammer_universal_01'))).toBe(
      '蓄积锤势，攻击一名目标，造成普通攻击191%的伤害。',
    );
  });

  it('returns null for unknown ids and throws on a broken table', () => {
    expect([getActiveShentongDefinition(''), getActiveShentongDefinition('剑法')]).toEqual([null, null]);
    // Dropping the first art leaves 74 common ones; the other grades are still complete.
    expect(() => indexShentong(ACTIVE_SHENTONG_CATALOG.slice(1))).toThrow(
      '[ShentongCatalog] common 数量错误：期望 75，实际 74',
    );
    // This catalog also repeats a name and has wrong counts, but the id check runs first.
    expect(() => indexShentong([ACTIVE_SHENTONG_CATALOG[0], ACTIVE_SHENTONG_CATALOG[0]])).toThrow(
      '[ShentongCatalog] 重复神通 id：shentong_common_sword_metal',
    );
  });
});
