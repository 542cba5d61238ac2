/*
 * Pins down the talent catalog: its order, its size per category, the lookup by id and the values
 * per grade. The tests read the real catalog, so an edit of its rows or value tables can break
 * them.
 */
import { describe, expect, it } from 'vitest';
import { getTalentDefinition, indexTalents, TALENT_CATALOG } from './TalentCatalog';
import { resolveTalentValue } from './TalentTypes';

describe('talent catalog', () => {
  it('holds 56 talents in the order that draws rely on', () => {
    // The first and last positions and three between them: a row inserted or removed shifts at
    // least one of these ids.
    const ids = [0, 15, 29, 45, 55].map(position => TALENT_CATALOG[position].id);
    expect(ids).toEqual([
      'qinxiu_buchuo',
      'wanfa_ronghui',
      'wudao_tongshen',
      'zhenfa_zengxiao',
      'lingzhi_miaofa',
    ]);
    const counts: Record<string, number> = {};
    for (const { category } of TALENT_CATALOG) counts[category] = (counts[category] ?? 0) + 1;
    expect(counts).toEqual({ cultivation: 5, combat: 24, craft: 18, fate: 8, economy: 1 });
    const pending = TALENT_CATALOG.filter(talent => talent.pendingSystem);
    expect(pending.map(talent => talent.name)).toEqual(['地脉通灵']);
  });

  it('gives the value of a grade, and nothing for what it does not know', () => {
    const effect = getTalentDefinition('jianxin_tongming')?.effect;
    expect(effect).toMatchObject({ kind: 'weapon_attack', weapon: 'sword' });
    // The lowest and the highest grade take the first and the last number of the kind's list.
    expect([resolveTalentValue(effect, 'common'), resolveTalentValue(effect, 'immortal')]).toEqual([10, 55]);
    expect([resolveTalentValue(effect, null), resolveTalentValue(null, 'dao')]).toEqual([0, 0]);
    expect([getTalentDefinition('none'), getTalentDefinition(null)]).toEqual([null, null]);
  });

  it('rejects a duplicate id', () => {
    // The same definition given twice is enough, since only the ids are compared.
    const twice = [TALENT_CATALOG[0], TALENT_CATALOG[0]];
    expect(() => indexTalents(twice)).toThrow('[TalentCatalog] 重复天赋 id：qinxiu_buchuo');
  });
});
