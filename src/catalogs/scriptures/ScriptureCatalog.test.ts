/*
 * Checks the joined scripture catalog against the real data: its size and order, the fields of
 * techniques and recipes, that it is frozen, and the errors for broken input. Sizes and positions
 * are fixed numbers, so adding or moving an entry in a source catalog calls for new numbers here.
 */
import { describe, expect, it } from 'vitest';
import { ZHENTU_CATALOG } from '../recipes/ZhentuCatalog';
import {
  createZhentuScripture,
  getScriptureCatalogOrder,
  getScriptureDefinition,
  indexScriptures,
  listScriptureCatalog,
} from './ScriptureCatalog';

describe('scripture catalog', () => {
  it('joins the catalogs of all six kinds in one fixed order', () => {
    const catalog = listScriptureCatalog();
    expect(catalog).toHaveLength(1186);
    // Samples across the whole list, the last at 1186 - 1 = 1185. One more entry near the front
    // would shift all positions behind it.
    const positions = {
      gongfa_fan_universal: 0,
      shentong_common_sword_metal: 367,
      juqi_danfang: 742,
      weapon_qipu_common_sword_offense: 820,
      fupu_common_empower_metal: 922,
      luanren_zhentu: 1078,
      hongmeng_zhentu: 1185,
    };
    for (const [id, position] of Object.entries(positions)) {
      expect(catalog[position].id).toBe(id);
      expect(getScriptureCatalogOrder(id)).toBe(position);
    }
    // The value of `Number.MAX_SAFE_INTEGER`, which puts unknown ids last.
    expect(getScriptureCatalogOrder('lost')).toBe(9007199254740991);
    expect(getScriptureDefinition('lost')).toBeNull();
  });

  it('gives techniques no requirement, no materials and no product', () => {
    const universal = getScriptureDefinition('gongfa_fan_universal');
    expect(universal).toMatchObject({
      skillRequirement: null,
      craftMonths: 0,
      materials: [],
      gongfaAttribute: 'universal',
      gongfaFocus: 'universal',
      gongfaRealmCap: 19,
      gongfaTotalLayers: 19,
      switchMonths: 3,
    });
    // `toMatchObject` ignores extra fields, so the missing product needs a check of its own.
    expect(universal).not.toHaveProperty('productId');
  });

  it('gives the product of a recipe', () => {
    const sword = getScriptureDefinition('weapon_qipu_common_sword_offense');
    expect(sword?.description).toMatch(/^记载.+炼制之法的凡级剑器谱，成品走破军路线。$/);
    expect(sword?.effect).toBe('攻击+5%、攻速0.74');
    // Recipes begin at position 742, so the slice skips techniques, which have no product.
    for (const { id, kind, productId, skillRequirement, materials } of listScriptureCatalog().slice(742)) {
      // Id and kind are compared with themselves only so that a failure shows which scripture
      // broke the rule.
      expect([id, kind, !!productId, !!skillRequirement, materials.length > 0]).toEqual([
        id,
        kind,
        true,
        true,
        true,
      ]);
    }
  });

  it('is deeply frozen', () => {
    for (const scripture of listScriptureCatalog()) {
      // Some of these are null or undefined, which passes because `Object.isFrozen` is true for
      // anything that isn't an object.
      const parts = [scripture, scripture.skillRequirement, scripture.ampStats, scripture.materials];
      expect([...parts, ...scripture.materials].every(Object.isFrozen)).toBe(true);
    }
  });

  it('throws on a broken catalog', () => {
    // A real definition under an unknown id, so that only the lookup of its plate can fail.
    expect(() => createZhentuScripture({ ...ZHENTU_CATALOG[0], id: 'lost_zhentu' })).toThrow(
      '[ScriptureCatalog] 阵图缺少阵盘定义：lost_zhentu',
    );
    expect(() => indexScriptures([{ id: 'twice' }, { id: 'twice' }])).toThrow(
      '[ScriptureCatalog] 重复典籍 id：twice',
    );
  });
});
