/*
 * Checks the chain from material values through product costs to order rewards, mostly on the
 * game's own catalogs. The expected prices are therefore tied to the current tables. Only the
 * cases for faulty recipes use a made-up recipe, passed directly to `buildProductCosts`.
 */
import { describe, expect, it } from 'vitest';
import {
  buildProductCosts,
  type CostedRecipe,
  ItemCostService,
  roundToReadablePrice,
} from './ItemCostService';
import { listMaterialValueDefinitions, MATERIAL_SCARCITY_MULTIPLIER_BY_ID } from './MaterialValueTable';

describe('material values', () => {
  it('follows grade and scarcity', () => {
    // The expected values follow the order in which the scarcity table lists its ids.
    const scarce = Object.keys(MATERIAL_SCARCITY_MULTIPLIER_BY_ID).map(id =>
      ItemCostService.getMaterialUnitValue(id),
    );
    expect(scarce).toEqual([8, 9, 8, 9, 8, 41, 41, 44, 43, 203, 216, 211, 216, 1013, 1051, 1051, 1013, 1079]);
    expect(ItemCostService.getMaterialUnitValue('immortal_peach')).toBe(75000);
    // A finished product has no value as a material, even though it has a cost.
    expect(ItemCostService.getMaterialUnitValue('pill_juqi')).toBeNull();
  });

  it('lists them by grade, ores before herbs', () => {
    const values = listMaterialValueDefinitions();
    expect([0, 6, 14, 59].map(index => values[index].itemId)).toEqual([
      'iron_ore',
      'hemostatic_grass',
      'silver_ore',
      'undying_celestial_herb',
    ]);
  });
});

describe('product costs', () => {
  it('adds materials and labour', () => {
    expect(ItemCostService.getProductCost('pill_juqi')).toMatchObject({
      recipeId: 'juqi_danfang',
      kind: 'pill',
      materialCost: 32,
      laborCost: 225,
      totalCost: 257,
    });
    // The difference between the two figures, 54000, is labour.
    expect(ItemCostService.getProductCost('pill_fengming')).toMatchObject({
      materialCost: 3989,
      totalCost: 57989,
    });
    expect(ItemCostService.getProductCost('iron_ore')).toBeNull();
  });

  it('covers every product, in the order of the recipes', () => {
    // `ore` is a valid kind that no recipe produces, so its list is empty. `undefined` lifts the
    // filter and gives the sum, 78 + 102 + 156 + 108 = 444.
    const counts = ['pill', 'equipment', 'talisman', 'array_plate', 'ore', undefined].map(
      kind => ItemCostService.listProductCosts(kind).length,
    );
    expect(counts).toEqual([78, 102, 156, 108, 0, 444]);
    expect(ItemCostService.listProductCosts()[78].productId).toBe('weapon_common_sword_offense');
  });

  it('refuses worthless materials and a product with two recipes', () => {
    // With no crafting time the total is the materials alone: 2 ores at 8 make 16.
    const recipe: CostedRecipe = {
      id: 'test_danfang',
      name: '试丹方',
      kind: 'danfang',
      grade: 'common',
      productId: 'pill_test',
      productName: '试丹',
      craftMonths: 0,
      materials: [{ itemId: 'iron_ore', count: 2 }],
    };
    expect(buildProductCosts([recipe]).get('pill_test')).toMatchObject({ laborCost: 0, totalCost: 16 });
    expect(() => buildProductCosts([recipe, recipe])).toThrow(
      '[ItemCostService] 成品存在重复配方：pill_test',
    );
    // A product used as an ingredient is refused, since only materials have a unit value.
    expect(() => buildProductCosts([{ ...recipe, materials: [{ itemId: 'pill_juqi', count: 1 }] }])).toThrow(
      '[ItemCostService] 试丹方引用了无法估值的材料：pill_juqi',
    );
  });
});

describe('order rewards', () => {
  // One piece costs 257, and 257 × 1.2 = 308.4 is rounded up to 310. Unusable quantities count as
  // one piece and 2.7 as two: 514 × 1.2 = 616.8 becomes 620. A negative rate counts as zero, so
  // 257 becomes 260.
  it.each([
    [undefined, undefined, 310],
    [3, undefined, 930],
    [0, undefined, 310],
    [-4, undefined, 310],
    [Number.NaN, Number.NaN, 310],
    [1.9, undefined, 310],
    [2.7, undefined, 620],
    [1, -1, 260],
  ])('%s pieces at a rate of %s are worth %i', (quantity, rate, reward) => {
    expect(ItemCostService.getSuggestedOrderReward('pill_juqi', quantity, rate)).toBe(reward);
  });

  it('rounds prices up to round figures', () => {
    // The values sit on and just beyond the bounds where the step changes: 1000 would stay as it
    // is, but 1001 already climbs to 1100.
    const raw = [0, 0.2, 99, 100, 101, 999, 1001, 10001, 100001, 1000001];
    expect(raw.map(roundToReadablePrice)).toEqual([0, 5, 100, 100, 110, 1000, 1100, 11000, 110000, 1100000]);
    expect(ItemCostService.getSuggestedOrderReward('pill_fengming')).toBe(70000);
    expect(ItemCostService.getSuggestedOrderReward('iron_ore')).toBeNull();
  });
});
