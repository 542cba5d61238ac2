/*
 * Checks the technique catalog's size, order, texts and lookups, the errors its builders throw,
 * and the months that a switch takes. Order is tested by position: the universal technique sits at
 * 0, followed by six blocks of 61, one for each grade, all in the same series order.
 */
import { describe, expect, it } from 'vitest';
import { GRADES } from '../../base/Grade';
import {
  buildGongfaGrade,
  GONGFA_CATALOG,
  getGongfaDefinition,
  indexGongfa,
  resolveGongfaSwitchDuration,
  UNIVERSAL_FAN_GONGFA,
} from './GongfaCatalog';
import { getGongfaRealmCapName } from './GongfaRules';
import type { GongfaDefinition } from './GongfaTypes';
import { REFINED_GONGFA_TEXTS } from './texts/RefinedGongfaTexts';

const gongfa = (id: string) => getGongfaDefinition(id) as GongfaDefinition;

describe('gongfa catalog', () => {
  it('holds 367 techniques in the order that seeded picks rely on', () => {
    expect(GONGFA_CATALOG).toHaveLength(367);
    // Position 1 opens the common block, 1 + 61 = 62 the refined one, and 366 is the last entry.
    expect([0, 1, 62, 366].map(position => GONGFA_CATALOG[position].id)).toEqual([
      'gongfa_fan_universal',
      'gongfa_fan_gengjin_ruifeng',
      'gongfa_jing_gengjin_ruifeng',
      'gongfa_xian_jiuying_mizhen',
    ]);
    expect(gongfa('gongfa_jing_gengjin_ruifeng')).toMatchObject({
      name: '太白庚金真诀',
      attribute: 'metal',
      focus: 'combat',
      seriesId: 'gongfa_series_gengjin_ruifeng',
    });
  });

  it('gives every series one technique a grade, alike in attribute and focus', () => {
    const seriesByFocus: Record<string, number> = {};
    for (let series = 1; series <= 61; series++) {
      // The universal technique shifts every block by one: series 1 of the spirit grade, index 2,
      // is at 61 × 2 + 1 = 123.
      const members = GRADES.map((_, grade) => GONGFA_CATALOG[61 * grade + series]);
      expect(members.map(({ grade }) => grade)).toEqual(GRADES);
      // Joined into one string, so the set has a single entry only if all three traits agree
      // across the grades.
      const traits = members.map(({ seriesId, attribute, focus }) => `${seriesId} ${attribute} ${focus}`);
      expect(new Set(traits).size).toBe(1);
      seriesByFocus[members[0].focus] = (seriesByFocus[members[0].focus] ?? 0) + 1;
    }
    // The counts add up to 61, so each series is counted once.
    expect(seriesByFocus).toEqual({ combat: 17, crafting: 6, formation: 14, talisman: 17, alchemy: 7 });
  });

  it('describes every technique in one short, unique sentence', () => {
    // Skips the universal technique, whose longer text is checked separately.
    const lores = GONGFA_CATALOG.slice(1).map(({ lore }) => lore);
    expect(new Set(lores).size).toBe(366);
    // Comparing the offending texts with an empty list makes a failure show them.
    expect(lores.filter(lore => !/^.{13,22}。$/u.test(lore))).toEqual([]);
    expect(UNIVERSAL_FAN_GONGFA.lore).toHaveLength(35);
  });

  it('looks up by id, and returns null for unknown ids', () => {
    expect(getGongfaDefinition('gongfa_fan_universal')).toBe(UNIVERSAL_FAN_GONGFA);
    // `toString` would find an inherited method if the index were a plain object.
    expect([getGongfaDefinition(''), getGongfaDefinition(null), getGongfaDefinition('toString')]).toEqual([
      null,
      null,
      null,
    ]);
    expect(getGongfaRealmCapName(gongfa('gongfa_xian_wuying_shajing'))).toBe('大罗金仙大圆满');
    expect(getGongfaRealmCapName(UNIVERSAL_FAN_GONGFA)).toBe('金丹大圆满');
  });

  it('throws on a broken table', () => {
    expect(() => buildGongfaGrade('refined', REFINED_GONGFA_TEXTS.slice(1))).toThrow(
      '[GongfaCatalog] 精级功法数量异常：期望61，实际60',
    );
    // Reversing keeps the count right, so the order check is what throws.
    expect(() => buildGongfaGrade('refined', REFINED_GONGFA_TEXTS.toReversed())).toThrow('次序错误');
    // The entry repeats both id and name, and the id is checked first.
    expect(() => indexGongfa([UNIVERSAL_FAN_GONGFA, UNIVERSAL_FAN_GONGFA])).toThrow(
      '[GongfaCatalog] 重复功法 id：gongfa_fan_universal',
    );
  });
});

describe('switching to another technique', () => {
  // The first three rows switch at once: no current technique, an unknown one, and the target
  // itself. Realm 0 still costs the minimum of one month.
  it.each([
    [null, 5, 'gongfa_fan_lihuo_fenyang', 0],
    ['gongfa_gone', 5, 'gongfa_fan_lihuo_fenyang', 0],
    ['gongfa_fan_lihuo_fenyang', 5, 'gongfa_fan_lihuo_fenyang', 0],
    ['gongfa_fan_universal', 0, 'gongfa_fan_lihuo_fenyang', 1],
    ['gongfa_fan_universal', 5, 'gongfa_fan_lihuo_fenyang', 1],
    ['gongfa_fan_universal', 19, 'gongfa_jing_lihuo_fenyang', 10],
    ['gongfa_fan_universal', 24, 'gongfa_ling_lihuo_fenyang', 26],
    ['gongfa_fan_universal', 10, 'gongfa_xian_lihuo_fenyang', 21],
    ['gongfa_fan_universal', 1, 'gongfa_xian_lihuo_fenyang', 3],
    ['gongfa_fan_universal', 89, 'gongfa_xian_lihuo_fenyang', 180],
  ])('from %s at realm %i to %s takes %i months', (currentGongfaId, realm, target, months) => {
    expect(resolveGongfaSwitchDuration({ currentGongfaId, realm }, gongfa(target)).months).toBe(months);
  });

  it('reports the depth ratio', () => {
    const member = { currentGongfaId: 'gongfa_fan_universal', realm: 19 };
    // 12 × 19 / 24 = 9.5 rounds up to 10 months, while the ratio stays unrounded.
    expect(resolveGongfaSwitchDuration(member, gongfa('gongfa_jing_lihuo_fenyang'))).toEqual({
      months: 10,
      maxMonths: 12,
      depthRatio: 19 / 24,
    });
  });
});
