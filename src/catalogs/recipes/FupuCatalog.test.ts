/*
 * Checks the finished talisman catalog by sampling recipes across grades and types: effects, craft
 * times, materials, texts and id lookups. Importing the catalog already runs its own checks on
 * materials and numbering, so these tests fix the concrete values. The last test hands altered
 * copies of real entries to indexFupu to reach its errors.
 */
import { describe, expect, it } from 'vitest';
import { FUPU_CATALOG, getFupuDefinition, getFupuDefinitionByProductId, indexFupu } from './FupuCatalog';

describe('talisman recipes', () => {
  it('carries the effect that the rules read', () => {
    const effects = [
      'common_empower_universal',
      'refined_attack_fire',
      'dao_seal',
      'immortal_seal',
      'spirit_formation_break',
      'immortal_explore',
    ].map(key => getFupuDefinition(`fupu_${key}`)?.effect);
    // Compares only the fields listed, so an effect may carry others without failing here.
    expect(effects).toMatchObject([
      { kind: 'shentong_power_extra_percent', value: 10, universalOnly: true },
      { kind: 'normal_attack_ratio', value: 1.2, attackSpeedValue: 100, fallbackRootOnly: false },
      { kind: 'seal_spiritual_power', durationMonths: 24, maxTargetRealm: 'tribulation' },
      { kind: 'seal_spiritual_power', durationMonths: 60, maxTargetRealm: null },
      {
        kind: 'formation_strength_damage',
        baseValue: 10,
        grandFormationBaseValue: 2,
        maxTargetGrade: 'spirit',
      },
      {
        kind: 'explore',
        timeReduction: 100,
        completesImmediately: true,
        hiddenLocationChancePoints: 50,
      },
    ]);
  });

  // The three cases use the three craft-time ladders: attack is quick, formation_break slow, and
  // blink has its own. The counts also add up to the unit tables: 2 + 1 + 1 ore and 2 + 2 herb
  // make the 4+4 of a refined attack talisman.
  it.each([
    ['fupu_refined_attack_thunder', 2, 'silver_ore 2 gold_ore 1 cinnabar_ore 1 danshen 2 moonlight_grass 2'],
    ['fupu_common_blink', 3, 'quartz_ore 3 tin_ore 1 water_heart_grass 4 tranquil_flower 4'],
    [
      'fupu_immortal_formation_break',
      10,
      'azure_celestial_crystal 4 primordial_chaos_stone 3 taisu_immortal_crystal 3 undying_celestial_herb 4 ' +
        'immortal_peach 3 azure_celestial_moss 2 moon_osmanthus 2',
    ],
  ])('%s takes %i months and its materials', (id, months, materials) => {
    const fupu = getFupuDefinition(id)!;
    expect(fupu.craftMonths).toBe(months);
    expect(fupu.materials.map(line => `${line.itemId} ${line.count}`).join(' ')).toBe(materials);
  });

  it('leaves the herbs of an element to its own talismans', () => {
    // Names each user by its element or, where it has none, by its talisman type, so a universal
    // attack talisman would show up as attack. The set folds repeats across recipes into one
    // entry.
    const users = (itemId: string) => [
      ...new Set(
        FUPU_CATALOG.filter(fupu => fupu.materials.some(line => line.itemId === itemId)).map(
          fupu => fupu.attribute ?? fupu.talismanType,
        ),
      ),
    ];
    // An exact list, so a single recipe of another element using this herb would fail the test.
    expect(users('desert_thorn_grass')).toEqual(['fire']);
    expect(users('bitter_cold_grass')).toEqual(['ice']);
    expect(users('detox_grass')).toEqual(['poison']);
    expect(users('water_heart_grass')).toEqual(['blink']);
    expect(users('fire_tinder_flower')).toEqual(['fire']);
    expect(users('scarlet_flame_flower')).toEqual(['fire']);
  });

  it('has a summary and a full description', () => {
    // The required skill of 60 shows the grade's minimum at work: the ladder for common empower
    // talismans gives only 55.
    expect(getFupuDefinition('fupu_common_empower_metal')).toMatchObject({
      name: '锐金加持符谱',
      fuluRequirement: 60,
      outputCount: 1,
      description: '记载锐金加持符制作之法的凡级符谱，每次制作产出1张。',
      effectDescription: '施展凡级金属性主动神通时同时消耗，使本次神通威力额外增幅10%。',
    });
    const summaries = ['refined_attack_universal', 'common_attack_fire', 'dao_explore', 'treasure_guard'].map(
      key => getFupuDefinition(`fupu_${key}`)?.summary,
    );
    expect(summaries).toEqual([
      '灵力化光攻击，造成普通攻击120%伤害',
      '火灵根弟子注入灵力，造成普通攻击110%伤害',
      '探索耗时-90%、发现概率+20%，必定勘破低级隐藏阵法',
      '抵挡下一次伤害（最多自身防御160%）',
    ]);
    // The two formation_break texts cover different grades because the listed steps grow with the
    // talisman's grade: the refined one names two target grades, the dao one five.
    const texts = [
      'common_attack_poison',
      'refined_formation_break',
      'dao_formation_break',
      'immortal_explore',
    ].map(key => getFupuDefinition(`fupu_${key}`)?.effectDescription);
    expect(texts).toEqual([
      '拥有毒属性灵根的弟子可注入自身灵力，释放毒息攻击一名目标，造成普通攻击110%的伤害。攻速1.0，本次攻击为主动神通积累1次充能；首版不附加中毒。',
      '在破阵操作中使用：对精／凡级普通固定阵法或队伍战阵分别降低10／20点阵势，对精／凡级护宗大阵分别降低2／4点阵势；不能作用于灵级及以上阵法。',
      '在破阵操作中使用：对道／宝／灵／精／凡级普通固定阵法或队伍战阵分别降低10／20／30／40／50点阵势，对道／宝／灵／精／凡级护宗大阵分别降低2／4／6／8／10点阵势；不能作用于仙级阵法。',
      '开始探索1个未知地段时消耗，使本次探索立即完成，并使本次探索发现隐藏地点的概率增加50个百分点。探索期间必定勘破低于本符品级的隐藏阵法，并有50%概率勘破同级隐藏阵法。一次探索最多使用1张。',
    ]);
  });

  it('finds recipes and products under ids of their own', () => {
    expect(getFupuDefinitionByProductId('talisman_immortal_explore')?.catalogNumber).toBe(156);
    // Recipe and product ids differ only in their prefix, so each lookup must give null for the
    // other kind.
    expect(getFupuDefinition('talisman_immortal_explore')).toBeNull();
    expect(getFupuDefinitionByProductId('fupu_immortal_explore')).toBeNull();
  });

  it('stops at the first row that is out of order or listed twice', () => {
    const [first, second] = FUPU_CATALOG;
    // Position 2 expects number 2, so the altered 3 fails before any id is compared.
    expect(() => indexFupu([first, { ...second, catalogNumber: 3 }])).toThrow(
      '[FupuCatalog] 策划编号不连续：期望2，实际3',
    );
    // The copy keeps its own number and product id, so the numbering check passes and the recipe
    // id is the only clash.
    expect(() => indexFupu([first, { ...second, id: first.id }])).toThrow(
      '[FupuCatalog] 重复符谱ID：fupu_common_empower_metal',
    );
    // Here only the product id is repeated, which gets past the recipe index and fails in the
    // second one.
    expect(() => indexFupu([first, { ...second, productId: first.productId }])).toThrow(
      '[FupuCatalog] 重复符箓成品ID：talisman_common_empower_metal',
    );
  });
});
