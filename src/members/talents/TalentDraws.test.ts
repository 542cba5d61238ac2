/*
 * Tests which talents fit a spirit root, which can be held together, and how slots are drawn for
 * new people and for children. Most draws run on a fixed cycle of numbers, so a test also fixes
 * how many random numbers are used and in what order. One test goes through many seeds instead, to
 * see which grades can occur.
 */
import { describe, expect, it } from 'vitest';
import type { Grade } from '../../base/Grade';
import { mulberry32 } from '../../base/random';
import { getTalentDefinition, TALENT_CATALOG } from './TalentCatalog';
import {
  GONGFA_ATTRIBUTES_BY_FOCUS,
  generateInheritedTalents,
  generateTalents,
  isTalentCompatibleWithSpiritRoot,
  listTalentCandidates,
} from './TalentDraws';

const talent = (id: string) => getTalentDefinition(id)!;
const cycle = (...values: number[]) => {
  let next = 0;
  return () => values[next++ % values.length];
};

describe('talents and spirit roots', () => {
  it('know in which attributes each art can be practised', () => {
    const sizes = ['combat', 'talisman', 'formation', 'crafting', 'alchemy'] as const;
    expect(sizes.map(focus => GONGFA_ATTRIBUTES_BY_FOCUS.get(focus)?.size)).toEqual([17, 17, 14, 6, 7]);
  });

  // A root of several elements fits when one of them does: 'metal_wood_water' can hold the metal
  // talent but not the fire one.
  it.each([
    ['danxin_miaoshou', 'thunder', false],
    ['liandan_jiasu', 'thunder', false],
    ['danxin_miaoshou', 'poison', true],
    ['qiaoduo_tiangong', 'thunder', true],
    ['qiaoduo_tiangong', 'ice', false],
    ['zhenfa_zengxiao', 'blood', false],
    ['jinxi_shentong', 'metal_wood_water', true],
    ['huoxi_shentong', 'metal_wood_water', false],
    ['huoxi_shentong', 'five_element_mixed', true],
    ['caomu_qinhe', 'dream', true],
  ])('let %s sit on %s: %s', (talentId, rootId, fits) => {
    expect(isTalentCompatibleWithSpiritRoot(talent(talentId), rootId)).toBe(fits);
  });

  it('exclude a second cultivation, fate or weapon talent', () => {
    const held = ['jianxin_tongming', 'xinwu_pangwu', 'tiansheng_daogu'].map(talent);
    const candidates = listTalentCandidates('fire', held);
    const weapons = candidates.flatMap(({ effect }) => ('weapon' in effect ? [effect.weapon] : []));
    // The one weapon talent left is 'jianfa_tongshen': it is for the sword as well, so it may join
    // 'jianxin_tongming', which is itself excluded as already held.
    expect(weapons).toEqual(['sword']);
    expect(candidates.some(({ category }) => category === 'cultivation' || category === 'fate')).toBe(false);
  });
});

describe('talent draws', () => {
  // The limits are exclusive: 0.59 lies below 0.6 and gives one talent, while 0.6 itself already
  // gives two and 0.9 three.
  it.each([
    [0.59, 1],
    [0.6, 2],
    [0.9, 3],
  ])('awaken by the first number: %s gives %s', (roll, count) => {
    const slots = generateTalents(cycle(roll, 0.1, 0.2), 'fire');
    // All five slots are returned, the sleeping ones with a null talent.
    expect(slots.map(({ slot }) => slot)).toEqual([1, 2, 3, 4, 5]);
    expect(slots.map(({ talentId }) => talentId !== null)).toEqual(
      [1, 2, 3, 4, 5].map(slot => slot <= count),
    );
  });

  it('never give a fresh talent above treasure', () => {
    const grades = new Set<string | null>();
    for (let seed = 0; seed < 300; seed++) {
      for (const { grade } of generateTalents(mulberry32(seed), 'five_element_mixed')) grades.add(grade);
    }
    // The null comes from sleeping slots, since at most three of the five awaken.
    expect([...grades].sort()).toEqual(['common', null, 'refined', 'spirit', 'treasure'].sort());
  });

  it.each<[Grade, number, Grade]>([
    ['immortal', 0.5, 'treasure'],
    ['dao', 0.7, 'treasure'],
    ['treasure', 0.7, 'spirit'],
    ['treasure', 0.95, 'treasure'],
    ['common', 0.7, 'common'],
    ['common', 0.95, 'refined'],
  ])('pass %s on at a roll of %s as %s', (grade, roll, inherited) => {
    const father = [{ slot: 1, talentId: 'qinxiu_buchuo', grade }];
    // The numbers are used in this order: 0 awakens one slot, 0 is below 0.7 and so chooses
    // inheritance, 0 picks the father's talent, and the roll decides the grade. From 0.65 the
    // grade drops by one, from 0.9 it rises by one, within common and treasure.
    const [first] = generateInheritedTalents(cycle(0, 0, 0, roll), 'fire', father, []);
    expect(first).toEqual({ slot: 1, talentId: 'qinxiu_buchuo', grade: inherited });
  });

  it('draw afresh, without asking first, what the root of a child cannot hold', () => {
    const mother = [{ slot: 1, talentId: 'danxin_miaoshou', grade: 'dao' as const }];
    // No gift is left to inherit, so no number is spent on that question: 0 awakens one slot, 0
    // picks the first candidate and 0.95 falls on the last entry of the grade pool.
    const [first] = generateInheritedTalents(cycle(0, 0, 0.95), 'thunder', [], mother);
    expect(first).toEqual({ slot: 1, talentId: TALENT_CATALOG[0].id, grade: 'treasure' });
  });
});
