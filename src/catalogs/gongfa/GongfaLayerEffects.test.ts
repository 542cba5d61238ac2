/*
 * Checks the stats, skill bonus and effect text of techniques against numbers written out by hand.
 * The helpers turn an id and a layer into a row of four stats, going through
 * resolveGongfaLayerEffect, which clamps the layer to the grade's cap, fetches the rounded stats
 * and applies the scale last. A change to the point table, the layer segments or the rounding
 * order shows up here as a changed row.
 */
import { describe, expect, it } from 'vitest';
import { GONGFA_CATALOG, getGongfaDefinition } from './GongfaCatalog';
import {
  FAN_GONGFA_FINAL_STATS,
  formatGongfaEffect,
  formatGongfaStats,
  type GongfaStats,
  resolveGongfaLayerEffect,
} from './GongfaLayerEffects';
import { getGongfaRealmCap } from './GongfaRules';
import type { GongfaDefinition } from './GongfaTypes';

const gongfa = (id: string) => getGongfaDefinition(id) as GongfaDefinition;
const row = ({ hp, attack, defense, speed }: GongfaStats) => [hp, attack, defense, speed];
const statsAt = (id: string, layer: number, scale?: number) =>
  row(resolveGongfaLayerEffect(gongfa(id), layer, scale).fixedStats);

const FAN_METAL = 'gongfa_fan_gengjin_ruifeng';
const JING_METAL = 'gongfa_jing_gengjin_ruifeng';
const XIAN_METAL = 'gongfa_xian_gengjin_ruifeng';

describe('what a technique gives', () => {
  // At layer 13 the common factor is 0.55 + 3 × 0.025 = 0.625, so 9, 12, 6, 3 become 6, 8, 4, 2;
  // layer 60 is clamped to 19. Refined layer 10 multiplies the rounded common row 5, 7, 3, 2 by
  // 1.3, which gives 7 health, while 9 × 0.55 × 1.3 = 6.435 in one step would give 6.
  it.each([
    [FAN_METAL, 0, [0, 0, 0, 0]],
    [FAN_METAL, 1, [0, 1, 0, 0]],
    [FAN_METAL, 13, [6, 8, 4, 2]],
    [FAN_METAL, 60, [9, 12, 6, 3]],
    [JING_METAL, 10, [7, 9, 4, 3]],
    [JING_METAL, 19, [12, 16, 8, 4]],
    [JING_METAL, 20, [23, 30, 15, 8]],
    [JING_METAL, 24, [27, 36, 18, 9]],
    ['gongfa_ling_baicao_yundan', 25, [150, 23, 30, 8]],
    ['gongfa_ling_baicao_yundan', 34, [400, 60, 80, 20]],
    [XIAN_METAL, 10, [21, 27, 12, 9]],
    [XIAN_METAL, 64, [42120, 56160, 28080, 14040]],
    [XIAN_METAL, 65, [45000, 60000, 30000, 15000]],
    [XIAN_METAL, 89, [1980000, 2640000, 1320000, 660000]],
    ['gongfa_fan_universal', 9, [5, 4, 2, 2]],
    ['gongfa_fan_universal', 19, [13, 9, 6, 4]],
  ])('%s at layer %i: %j', (id, layer, expected) => {
    expect(statsAt(id, layer)).toEqual(expected);
  });

  it('raises the skill evenly from layer to layer, the universal technique never', () => {
    const rate = (id: string, layer: number) => resolveGongfaLayerEffect(gongfa(id), layer).skillBonusRate;
    expect(rate(FAN_METAL, 0)).toBe(0);
    expect(rate(FAN_METAL, 1)).toBeCloseTo(0.1 / 19, 12);
    expect(rate(JING_METAL, 12)).toBe(0.125);
    expect(rate(XIAN_METAL, 89)).toBe(1.05);
    expect(rate('gongfa_fan_universal', 19)).toBe(0);
  });

  it('scales, a negative scale giving nothing', () => {
    // The scale acts on stats that are already rounded, and the result is rounded again: half of
    // 27 and of 9 is 13.5 and 4.5, hence 14 and 5.
    expect(statsAt(JING_METAL, 24, 0.5)).toEqual([14, 18, 9, 5]);
    expect(resolveGongfaLayerEffect(gongfa(JING_METAL), 24, 0.5).skillBonusRate).toBe(0.125);
    const nothing = resolveGongfaLayerEffect(gongfa(JING_METAL), 24, -1);
    expect([...row(nothing.fixedStats), nothing.skillBonusRate]).toEqual([0, 0, 0, 0, 0]);
  });

  it('rounds exact halves consistently in the common table', () => {
    // Points of 210, 30, 45 and 15 times 0.0962 are 20.202, 2.886, 4.329 and 1.443 before
    // rounding.
    expect(row(FAN_GONGFA_FINAL_STATS.wood.support)).toEqual([20, 3, 4, 1]);
    expect(row(FAN_GONGFA_FINAL_STATS.sound.combat)).toEqual([9, 6, 6, 6]);
  });

  it('reaches its full-layer stats, and shows them in its text, exactly at the realm cap', () => {
    for (const definition of GONGFA_CATALOG) {
      const effect = resolveGongfaLayerEffect(definition, getGongfaRealmCap(definition));
      expect(effect.progress).toBe(1);
      expect(formatGongfaEffect(definition)).toContain(`满层属性：${formatGongfaStats(effect.fixedStats)}；`);
    }
    // Progress follows the stat factors, not the layer count: 7.5 at layer 25 over 17.5 + 4 ×
    // 0.625 = 20 at layer 34.
    expect(resolveGongfaLayerEffect(gongfa('gongfa_ling_baicao_yundan'), 25).progress).toBe(0.375);
  });

  it('produces the expected effect texts', () => {
    // The percentages are the common factors at layers 9, 10, 14, 15 and 19; for layer 9, 0.05 + 8
    // × 0.04375 = 0.4.
    const milestones = '炼气九层40%、筑基初期55%、筑基大圆满65%、金丹初期85%、金丹大圆满100%。';
    expect(formatGongfaEffect(gongfa(FAN_METAL))).toBe(
      `满层属性：生命+9、攻击+12、防御+6、速度+3；武道+10%基础技艺（按功法层数进度缩放）。满层属性随境界自动生效：${milestones}`,
    );
    expect(formatGongfaEffect(gongfa('gongfa_fan_universal'))).toBe(
      `满层属性：生命+13、攻击+9、防御+6、速度+4；不附带任何技艺加成。加成随境界自动生效：${milestones}`,
    );
    expect(formatGongfaEffect(gongfa(JING_METAL))).toBe(
      '满层属性：生命+27、攻击+36、防御+18、速度+9；武道+25%基础技艺（按功法层数进度缩放）。',
    );
  });
});
