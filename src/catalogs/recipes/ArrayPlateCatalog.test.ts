/*
 * Checks the diagrams and the plates made from them against known entries of the real catalogs:
 * names, copied or dropped fields, derived material counts and id lookups. For the failure cases
 * it calls buildArrayPlates with small lists of its own, because the real catalog is built on
 * import and a fault there would stop the tests from starting.
 */
import { describe, expect, it } from 'vitest';
import {
  ARRAY_PLATE_CATALOG,
  buildArrayPlates,
  getArrayPlateByZhentuId,
  getArrayPlateDefinition,
} from './ArrayPlateCatalog';
import { getFormationIconPath, getZhentuDefinition, ZHENTU_CATALOG } from './ZhentuCatalog';

/**
 * The non-null assertion lets a mistyped name fail at the first property read, not as a readable
 * mismatch.
 */
function plateNamed(name: string) {
  return ARRAY_PLATE_CATALOG.find(plate => plate.name === name)!;
}

describe('formation diagrams and their plates', () => {
  it('names diagram and plate after the formation', () => {
    // Diagram and plate share a key and differ in the suffix of the id, so each pair is looked up
    // from one word.
    const names = ['luanren', 'lianfeng', 'shanhe', 'zhuxian', 'ziqi', 'zhichi'].map(key => [
      getZhentuDefinition(`${key}_zhentu`)?.name,
      getArrayPlateDefinition(`${key}_array_plate`)?.name,
    ]);
    expect(names).toEqual([
      ['乱刃杀阵图', '乱刃杀阵盘'],
      ['连锋合击阵图', '连锋合击阵盘'],
      ['山河镇宗阵图', '山河镇宗阵盘'],
      ['诛仙剑阵图', '诛仙剑阵盘'],
      ['紫气东来阵图', '紫气东来阵盘'],
      ['咫尺天涯阵图', '咫尺天涯阵盘'],
    ]);
  });

  it('keeps durability, costs and strength where the class has them', () => {
    expect(getZhentuDefinition('luanren_zhentu')).toMatchObject({
      zhenfaRequirement: 60,
      attack: 80,
      percentEffect: 10,
      description: '记载乱刃杀阵布设之法的凡级杀阵阵图。阵图仅用于学习解锁，布阵时不消耗。',
      effectDescription:
        '阵攻80，每日攻击1名阵内敌人。耐久1000（受损减效），阵防50；启阵10000灵石，月耗100灵石。',
    });
    // A team diagram carries no materials of its own; its plate borrows them from a fixed
    // formation.
    expect(getZhentuDefinition('lianfeng_zhentu')).toMatchObject({
      materials: [],
      durabilityMax: null,
      activateSpiritStones: 0,
      percentEffect: 10,
      effectDescription: '全体成员攻击+10%。',
    });
    expect(getZhentuDefinition('hongmeng_zhentu')).toMatchObject({
      resonanceChancePercent: 80,
      maxGuardMembers: 60,
      effectDescription:
        '每日80%概率：全员主动神通+1。未破阵阻敌入宗；耐久2430000、阵防12150、守阵60人；启阵600/月耗120灵石。',
    });
    expect(getArrayPlateDefinition('luanren_array_plate')).toMatchObject({ craftMonths: 4 });
    expect(getArrayPlateDefinition('shanhe_array_plate')?.durabilityMax).toBe(10000);
    // The same fixed formation has a durability of 1000 on its diagram but null on its plate,
    // since only sect plates take the value over.
    expect(getArrayPlateDefinition('tiebi_array_plate')?.durabilityMax).toBeNull();
    expect(getZhentuDefinition('tiebi_zhentu')?.durabilityMax).toBe(1000);
  });

  it('has a strength in percent except for traps, concealment, sieges, attack and resonance', () => {
    const without = ZHENTU_CATALOG.filter(zhentu => zhentu.percentEffect === null);
    // One diagram without a percentage is enough to put its class and type in the set.
    const types = new Set(without.map(zhentu => `${zhentu.formationClass} ${zhentu.formationType}`));
    // A set keeps the order of first insertion, so this also pins the order in which these types
    // first appear in the catalog.
    expect([...types]).toEqual([
      'fixed trap',
      'fixed conceal',
      'team siege',
      'sect attack',
      'sect resonance',
    ]);
  });

  it('makes a war formation from a quarter of the ores of its fixed counterpart, rounded up', () => {
    const materials = (name: string) =>
      plateNamed(name)
        .materials.map(({ itemId, count }) => `${itemId} ${count}`)
        .join(', ');
    // Rounding up hides the exact source: 5 iron ore here stands for 17 to 20 in the fixed
    // formation.
    expect(materials('连锋合击阵盘')).toBe('iron_ore 5, copper_ore 3, zinc_ore 3, quartz_ore 3');
    expect(materials('磐石守御阵盘')).toBe('iron_ore 5, lead_ore 4, zinc_ore 3, quartz_ore 2');
    expect(materials('流云疾行阵盘')).toBe('quartz_ore 6, copper_ore 3, tin_ore 3, zinc_ore 2');
    expect(materials('陷仙神锋阵盘')).toBe(
      'azure_celestial_crystal 20, primordial_chaos_stone 11, taisu_immortal_crystal 6, divine_fire_sand 6',
    );
    expect(materials('仙庭玉阙阵盘')).toBe(
      'primordial_chaos_stone 780, moon_soul_jade 420, azure_celestial_crystal 240, kunyuan_earth_soul 240',
    );
  });

  it('refuses a war formation without its counterpart and a diagram listed twice', () => {
    const [kill] = ZHENTU_CATALOG;
    const unite = getZhentuDefinition('lianfeng_zhentu')!;
    // The list holds the team diagram alone, so the search for a fixed one of the same grade finds
    // nothing.
    expect(() => buildArrayPlates([unite])).toThrow(
      '[ArrayPlateCatalog] 战阵阵盘缺少参考固定阵盘：lianfeng_zhentu',
    );
    // Both copies yield the same product id, and that check runs before the one for diagram ids,
    // so the message names the plate.
    expect(() => buildArrayPlates([kill, kill])).toThrow(
      '[ArrayPlateCatalog] 重复阵盘 productId：luanren_array_plate',
    );
    // A fixed diagram hands over its own materials unchanged, so an empty list reaches the check
    // for empty recipes.
    expect(() => buildArrayPlates([{ ...kill, materials: [] }])).toThrow(
      '[ArrayPlateCatalog] 阵盘配方不得为空：luanren_array_plate',
    );
  });

  it('keeps the ids of plates and diagrams apart', () => {
    expect(getArrayPlateByZhentuId('luanren_zhentu')?.productId).toBe('luanren_array_plate');
    // Neither lookup accepts the other's kind of id; a mix-up gives null, not the matching
    // partner.
    expect(getArrayPlateByZhentuId('luanren_array_plate')).toBeNull();
    expect(getArrayPlateDefinition('luanren_zhentu')).toBeNull();
    expect(getFormationIconPath('array_plate', 'sect', 'defense')).toBe(
      'textures/formation/icons/array_plate/sect_defense',
    );
  });
});
