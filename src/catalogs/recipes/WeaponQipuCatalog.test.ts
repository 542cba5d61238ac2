/*
 * Compares the built weapon catalog with tables worked out by hand: bonuses, ore totals, the split
 * of the ore into lines, ids and effect texts. Weapons are found by display name or by a product
 * id put together from grade, type and direction, so a change to either breaks the tests that rely
 * on it.
 */
import { describe, expect, it } from 'vitest';
import { GRADES } from '../../base/Grade';
import { describeWeaponEffect } from '../instances/WeaponAmpRules';
import { getWeaponQipuByProductId, WEAPON_QIPU_CATALOG } from './WeaponQipuCatalog';

/**
 * A name that is not in the catalog gives undefined in spite of the type, and the caller then
 * throws when it reads a field.
 */
function byName(name: string) {
  return WEAPON_QIPU_CATALOG.find(qipu => qipu.productName === name)!;
}

function materialsOf(name: string): string {
  return byName(name)
    .materials.map(({ itemId, count }) => `${itemId} ${count}`)
    .join(', ');
}

describe('weapon recipes', () => {
  it('gives up attack for defence and health at the agreed rate in every grade', () => {
    // Each group is attack/defence/health in percent, one for each grade from common to immortal.
    // The 17 keys in 6 grades cover all 102 weapons; only swords have the balanced and fortress
    // directions.
    const expected: Record<string, string> = {
      sword_offense: '5/0/0 7/0/0 9/0/0 11/0/0 13/0/0 19/0/0',
      sword_guard: '4/2/0 5/3/0 7/4/0 8/5/0 10/6/0 14/10/0',
      sword_vitality: '4/0/2 5/0/3 7/0/3 8/0/4 10/0/4 14/0/6',
      sword_balanced: '3/1/2 5/1/2 6/2/3 7/2/4 9/2/4 13/3/5',
      sword_fortress: '3/3/0 4/5/0 5/7/0 6/9/0 7/11/0 10/17/0',
      saber_offense: '9/0/0 11/0/0 13/0/0 15/0/0 17/0/0 23/0/0',
      saber_guard: '7/3/0 8/5/0 10/5/0 11/7/0 13/7/0 17/11/0',
      saber_vitality: '7/0/3 8/0/5 10/0/4 11/0/5 13/0/5 17/0/7',
      spear_offense: '8/0/0 10/0/0 12/0/0 14/0/0 16/0/0 22/0/0',
      spear_guard: '6/3/0 8/3/0 9/5/0 11/5/0 12/7/0 17/10/0',
      spear_vitality: '6/0/3 8/0/3 9/0/4 11/0/4 12/0/5 17/0/6',
      staff_offense: '14/0/0 16/0/0 18/0/0 20/0/0 21/0/0 27/0/0',
      staff_guard: '11/4/0 12/6/0 14/6/0 15/8/0 16/9/0 20/12/0',
      staff_vitality: '11/0/5 12/0/6 14/0/5 15/0/6 16/0/6 20/0/7',
      hammer_offense: '20/0/0 21/0/0 23/0/0 25/0/0 26/0/0 32/0/0',
      hammer_guard: '15/6/0 16/6/0 17/8/0 19/9/0 20/10/0 24/13/0',
      hammer_vitality: '15/0/7 16/0/7 17/0/7 19/0/7 20/0/7 24/0/8',
    };
    const actual = Object.fromEntries(
      Object.keys(expected).map(key => [
        key,
        GRADES.map(grade => {
          const { attackAmp, defenseAmp, hpAmp } = getWeaponQipuByProductId(
            `weapon_${grade}_${key}`,
          )!.ampStats;
          return `${attackAmp}/${defenseAmp}/${hpAmp}`;
        }).join(' '),
      ]),
    );
    expect(actual).toEqual(expected);
  });

  it('needs the ore amount of its type, whatever the direction', () => {
    // The Set folds equal totals within a grade into one. If two directions needed different
    // amounts, that grade would give two numbers and the list would be longer than six.
    const totals = (type: string) =>
      GRADES.flatMap(grade => [
        ...new Set(
          WEAPON_QIPU_CATALOG.filter(qipu => qipu.grade === grade && qipu.weaponType === type).map(qipu =>
            qipu.materials.reduce((sum, line) => sum + line.count, 0),
          ),
        ),
      ]);
    // Common ores add up to 30 before scaling and spirit ores to 66. For a sword, 30 × 0.8 = 24,
    // and 66 × 0.8 = 52.8 is rounded to 53.
    expect(totals('sword')).toEqual([24, 36, 53, 72, 96, 132]);
    expect(totals('saber')).toEqual([26, 40, 58, 79, 106, 145]);
    expect(totals('spear')).toEqual([30, 45, 66, 90, 120, 165]);
    expect(totals('staff')).toEqual([35, 52, 77, 104, 139, 191]);
    expect(totals('hammer')).toEqual([43, 65, 95, 130, 173, 238]);
  });

  it('gives what rounding leaves over to the largest remainders, the earlier line first', () => {
    // 15, 6, 6 and 3 scaled to a total of 24 give shares of 12, 4.8, 4.8 and 2.4. Rounded down
    // they make 22, and the two units left go to the lines with .8.
    expect(materialsOf('青锋剑')).toBe('iron_ore 12, copper_ore 5, tin_ore 5, quartz_ore 2');
    expect(materialsOf('百炼刀')).toBe('iron_ore 13, copper_ore 5, zinc_ore 5, tin_ore 3');
    // The shares are 17.5, 10.5, 3.5 and 3.5, so all remainders tie and the two units left go to
    // the first two lines.
    expect(materialsOf('乌铁盘龙棍')).toBe('iron_ore 18, copper_ore 11, zinc_ore 3, quartz_ore 3');
    expect(materialsOf('裂岩锤')).toBe('iron_ore 21, lead_ore 9, copper_ore 9, zinc_ore 4');
    // Three units are left over. One goes to the share of 52.8 and two to the shares of 17.6, so
    // the later share of 9.6 stays at 9.
    expect(materialsOf('天青诛仙剑')).toBe(
      'azure_celestial_crystal 53, taisu_immortal_crystal 18, taiyi_gold_essence 26, star_sand 18, ' +
        'refined_gold_ore 9, mithril_ore 8',
    );
  });

  it('finds weapons by recipe and by product, which are separate ids', () => {
    expect(WEAPON_QIPU_CATALOG[0]).toMatchObject({
      id: 'weapon_qipu_common_sword_offense',
      name: '青锋剑器谱',
      productId: 'weapon_common_sword_offense',
      craftMonths: 3,
      lianqiRequirement: 60,
    });
    expect(WEAPON_QIPU_CATALOG.at(-1)).toMatchObject({
      id: 'weapon_qipu_immortal_hammer_vitality',
      productName: '太素蕴元锤',
      craftMonths: 24,
      lianqiRequirement: 220,
    });
    expect(getWeaponQipuByProductId('weapon_common_sword_balanced')?.productName).toBe('和光剑');
    // Sabers have no balanced direction, so this id is well formed but belongs to no weapon.
    expect(getWeaponQipuByProductId('weapon_common_saber_balanced')).toBeNull();
  });

  it('says what a weapon does, leaving out what it does not', () => {
    const effect = (name: string) => describeWeaponEffect(byName(name).ampStats, byName(name).attackSpeed);
    // The speed of 74 is shown as 0.74, and the bonuses of zero are left out.
    expect(effect('青锋剑')).toBe('攻击+5%、攻速0.74');
    expect(effect('和光剑')).toBe('攻击+3%、防御+1%、生命+2%、攻速0.74');
  });

  it('never makes a fighter slower with a weapon than with bare hands', () => {
    // Multiplies speed by the attack bonus, so a slow weapon can make up for its speed with harder
    // hits. The lowest values are the common guard and vitality hammers, with 65 × 1.15 = 74.75.
    const slowest = Math.min(
      ...WEAPON_QIPU_CATALOG.map(qipu => qipu.attackSpeed * (1 + qipu.ampStats.attackAmp / 100)),
    );
    expect(slowest).toBeCloseTo(74.75);
  });
});
