/*
 * Guards the table of forces and the functions that read it: the table must validate, lookups must
 * accept only forces, and chosen rows must give the expected labels, weapons, surnames and
 * colours. The last case feeds the validator a broken table, which shows that the empty result in
 * the first case means something.
 */
import { describe, expect, it } from 'vitest';
import { validateForceTable } from '../../testing/tableChecks';
import {
  FORCE_COLORS,
  type ForceDefinition,
  getForceClassificationLabel,
  getForceDefinition,
  listForces,
  resolveForceSurname,
  resolveForceWeapon,
} from './ForceCatalog';

const force = (id: string) => getForceDefinition(id)!;

describe('the catalog of forces', () => {
  it('passes validation and describes every force', () => {
    expect(validateForceTable()).toEqual([]);
    const descriptions = listForces().map(({ description }) => description);
    expect(new Set(descriptions).size).toBe(120);
    // A force without a description reads as an empty string and fails here. The pattern asks for
    // at least ten characters before a single full stop at the end.
    for (const description of descriptions) expect(description).toMatch(/^[^。]{10,}。$/);
  });

  it('lists copies in a fixed order and knows no other owners', () => {
    const forces = listForces();
    expect([forces.length, forces[0].id, forces[119].id]).toEqual([120, 'kunlun_shengdi', 'yunfan_biaoju']);
    forces.length = 0;
    expect(listForces()).toHaveLength(120);
    // `toString` would be found on a plain object; the map behind the lookup has no inherited
    // keys.
    for (const owner of ['player', 'none', '', 'toString', null])
      expect(getForceDefinition(owner)).toBeNull();
  });

  it.each([
    ['kunlun_shengdi', '武宗·剑', 'sword', undefined],
    ['canghai_mozong', '器宗', undefined, undefined],
    ['tianji_shanghui', '商会', 'saber', undefined],
    ['lingxi_shijia', '武宗·剑', 'sword', '洛'],
    ['baishi_shijia', '器宗', undefined, '萧'],
    ['nantian_wangchao', '武宗·剑', 'sword', '叶'],
    ['hongye_gu', '武宗·剑', 'sword', '叶'],
  ])('labels %s', (id, label, weapon, surname) => {
    // A merchant's label shows only its type, though its weapon still resolves, as with
    // `tianji_shanghui`.
    expect(getForceClassificationLabel(force(id))).toBe(label);
    expect(resolveForceWeapon(force(id))).toBe(weapon);
    expect(resolveForceSurname(force(id))).toBe(surname);
  });

  it('paints the smaller forces by their place in the list', () => {
    expect(FORCE_COLORS.kunlun_shengdi).toBe(0xc9a227);
    // Hue 17, saturation 0.46, lightness 0.4.
    expect(FORCE_COLORS.taiyi_xuanmen).toBe(0x955237);
  });

  it('finds what is wrong with a table', () => {
    const sect = force('luofu_jianpai');
    const broken = [
      sect,
      { ...sect, name: '重号' },
      { ...sect, id: 'a', name: '无色', weaponBranch: undefined },
      { ...sect, id: 'b', name: '占地', cellCount: 50, tradition: 'fulu' },
      { ...sect, id: 'c', name: '无姓', type: 'family', level: 1, landmass: '蓬莱' },
    ] as ForceDefinition[];
    const colors = { luofu_jianpai: 1, b: 1, c: 2 };
    // Three entries with the sect's own 38 cells and one with 50 make 164. `无姓` is not in the sum,
    // since its landmass is unknown.
    expect(validateForceTable(broken, colors)).toEqual([
      '势力 id 重复: luofu_jianpai',
      '重号 颜色与其他势力重复',
      '无色 缺少专属颜色',
      '无色 武宗缺少 weaponBranch',
      '占地 颜色与其他势力重复',
      '占地 非武宗不应填写 weaponBranch',
      '占地 占地 50 超 罗浮岛 容量 43',
      '无姓 世家/王朝缺少 surname',
      '无姓 驻地未知: 蓬莱',
      '罗浮岛 势力合计 164 超容量 43',
    ]);
  });
});
