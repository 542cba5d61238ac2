/*
 * Checks the sums, limits and texts that the effect service derives from a member's talent slots.
 * The expected numbers come from the value lists of the real catalog, so a change of balance there
 * has to be carried over here. The last tests compare the exact wording shown for an effect and
 * list the talents reported as waiting.
 */
import { describe, expect, it } from 'vitest';
import type { Grade } from '../../base/Grade';
import type { DiscipleStatus } from '../DiscipleTypes';
import { getTalentDefinition, TALENT_CATALOG } from './TalentCatalog';
import {
  describeTalentActivationStatus,
  describeTalentEffect,
  getCraftTalentBonuses,
  getShentongExtraMultiplier,
  getTalentAdjustedHealingMonths,
  getTalentFarmlandYieldBonusPercent,
  getTalentRootStatBonus,
  getTalentSpeedEntries,
  getTalentTravelRelief,
  getWeaponAttackMultiplier,
} from './TalentEffectService';
import { resolveTalentValue } from './TalentTypes';

/**
 * Builds the part of a member that the queries read, with slots numbered from 1 in the order
 * given. A null grade makes a sleeping slot.
 */
function gifted(...gifts: [talentId: string, grade: Grade | null][]) {
  const talents = gifts.map(([talentId, grade], index) => ({ slot: index + 1, talentId, grade }));
  return { talents, status: 'cultivating' as DiscipleStatus };
}

describe('talent queries', () => {
  it('list what speeds cultivation up', () => {
    const member = gifted(
      ['qinxiu_buchuo', 'spirit'],
      ['xinwu_pangwu', 'common'],
      ['lingqi_qinhe', 'immortal'],
    );
    // The highest grade multiplies the environment bonus by 1.4; the bonus here is 60, and the
    // talent adds the 24 beyond it. The seclusion talent is listed at 0, as the member is not
    // secluded.
    expect(getTalentSpeedEntries(member, 80)).toEqual([
      { name: '勤修不辍', value: 10 },
      { name: '心无旁骛', value: 0 },
      { name: '灵气亲和', value: 24 },
    ]);
    member.status = 'secluded';
    // The default aura gives no bonus to multiply, so the environment talent has no entry, while
    // seclusion now counts with its 10.
    expect(getTalentSpeedEntries(member).map(entry => entry.value)).toEqual([10, 10]);
    expect(getTalentSpeedEntries(member, 20).map(entry => entry.name)).toEqual(['勤修不辍', '心无旁骛']);
  });

  it('shorten an injury, never below a month', () => {
    // A treasure grade heals 30 percent faster: 6 / 1.3 is about 4.6, rounded up to 5.
    expect(getTalentAdjustedHealingMonths(gifted(['hunyuan_ziyu', 'treasure']), 6)).toBe(5);
    expect(getTalentAdjustedHealingMonths(gifted(), 0.2)).toBe(1);
  });

  it('count only talents for the weapon, art or craft in question', () => {
    const fighter = gifted(
      ['jianxin_tongming', 'spirit'],
      ['jianfa_tongshen', 'common'],
      ['huoxi_shentong', 'refined'],
      ['wanfa_ronghui', 'dao'],
      ['huti_tiancheng', 'dao'],
    );
    expect(getWeaponAttackMultiplier(fighter, 'sword')).toBe(1.2);
    expect(getWeaponAttackMultiplier(fighter, 'saber')).toBe(1);
    const multiplierOf = (weaponType: 'sword' | 'spear', rootAttribute: 'fire' | 'ice' | null) =>
      getShentongExtraMultiplier(fighter, { weaponType, rootAttribute });
    // 5 for the sword, 10 for fire and 25 for the universal talent add up to 40 percent; they are
    // summed, not multiplied.
    expect(multiplierOf('sword', 'fire')).toBe(1.4);
    // An art without an attribute loses the 10 for fire.
    expect(multiplierOf('sword', null)).toBe(1.3);
    // Neither the sword nor the fire talent applies, which leaves the universal 25.
    expect(multiplierOf('spear', 'ice')).toBe(1.25);
    // A trait that no talent raises gives 0 and no error.
    expect([getTalentRootStatBonus(fighter, 'guard'), getTalentRootStatBonus(fighter, 'risk')]).toEqual([
      13, 0,
    ]);

    const crafter = gifted(
      ['lianqi_jiasu', 'common'],
      ['liandan_jiasu', 'dao'],
      ['lianqi_shuangbei', 'spirit'],
    );
    // The alchemy talent has the higher grade, yet adds nothing to another craft.
    expect(getCraftTalentBonuses(crafter, 'lianqi')).toEqual({
      materialSaveChancePercent: 0,
      speedPercent: 10,
      doubleYieldChancePercent: 4,
    });
  });

  it('count neither sleeping nor unknown talents', () => {
    // One slot sleeps, one counts, and one holds an id that the catalog lacks.
    const member = gifted(['xinglu_wudao', null], ['lingzhi_miaofa', 'dao'], ['nothing', 'dao']);
    expect(getTalentTravelRelief(member)).toBe(0);
    expect(getTalentFarmlandYieldBonusPercent(member)).toBe(10);
  });
});

// The number in a text isn't always the stored value: a travel relief of 15 reads as 50 - 15 = 35,
// and a weapon bonus of 55 as the factor 1.55.
it.each<[string, Grade, string]>([
  ['qinxiu_buchuo', 'spirit', '修炼速度 +10 个百分点（无条件）'],
  ['xinglu_wudao', 'common', '外出任务减半惩罚减轻：减半 → 减 35%'],
  ['lingqi_qinhe', 'common', '环境灵气加成 ×1.10'],
  ['jianxin_tongming', 'immortal', '剑类武器攻击增幅 ×1.55。'],
  ['gunfa_tongshen', 'common', '棍类主动神通：额外伤害 +5%（按超出普攻的部分结算）。'],
  ['yingxi_shentong', 'dao', '影属性专属主动神通：额外伤害 +25%（按超出普攻的部分结算）。'],
  ['fulu_shengliao', 'common', '制符时 8% 几率少消耗 1 份材料'],
  ['lingtai_qingming', 'refined', '天资 +5 点'],
  ['fuyi_tongling', 'refined', '符箓 +5 点'],
  ['shengcun_tiancheng', 'refined', '灵根生存 +5 点'],
])('describes %s at %s', (id, grade, text) => {
  const { effect } = getTalentDefinition(id)!;
  expect(describeTalentEffect(effect, resolveTalentValue(effect, grade))).toBe(text);
});

it('says which talents wait for a part of the game that does not exist', () => {
  const waiting = TALENT_CATALOG.filter(({ effect, pendingSystem }) =>
    describeTalentActivationStatus(effect, pendingSystem).includes('实装后'),
  );
  // The first waits because of its effect kind, the second because of its pendingSystem flag.
  expect(waiting.map(({ name }) => name)).toEqual(['心无旁骛', '地脉通灵']);
});
