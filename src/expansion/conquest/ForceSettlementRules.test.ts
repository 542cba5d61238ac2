/*
 * Pins down the loot of a destroyed force: exact amounts of money and materials for levels inside
 * and outside the table, and scriptures that change with the seed.
 */
import { expect, test } from 'vitest';
import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import {
  formatLootItems,
  getDefeatLootItems,
  getDefeatLootLingShi,
  getDefeatScriptureLoot,
} from './ForceSettlementRules';

// Levels are floored and held between 1 and 12, so 0 pays like 1 (24 × 300 = 7200), 7.9 like 7 and
// 15 like 12. The rarest material never drops below one: 0.25 × 3 rounds down to 0 and still gives
// 1.
test.each([
  ['wudao', 0, 7200, '铁矿×30、铜矿×12、灵铁矿×4、玄铁矿×1'],
  ['dandao', 3, 60_000, '止血草×90、灵芝×36、凝元草×12、九叶灵芝×1'],
  ['lianqi', 7.9, 1_680_000, '铁矿×210、银矿×84、灵铁矿×28、玄铁矿×1'],
  ['zhenfa', 8, 3_600_000, '石英矿×240、玉石矿×96、灵玉矿×32、地髓晶×2'],
  ['fulu', 15, 120_000_000, '丹砂矿×360、宁神花×144、赤铜矿×48、养魂花×3'],
] as const)('the loot of a %s force of level %d', (tradition, level, lingShi, items) => {
  expect(getDefeatLootLingShi(level)).toBe(lingShi);
  expect(formatLootItems(getDefeatLootItems(tradition, level))).toBe(items);
  const sources = getDefeatScriptureLoot('force', tradition, level, 1).map(({ source }) => source);
  // A set keeps the order of first appearance, so this also checks that the professional
  // scriptures come first.
  expect([...new Set(sources)]).toEqual(['professional', 'gongfa']);
});

test('looted scriptures suit the force, and only the seed changes which they are', () => {
  const loot = (seed: number) => getDefeatScriptureLoot('force', 'dandao', 4, seed).map(({ id }) => id);
  expect(loot(1)).toEqual(loot(1));
  expect(loot(2)).not.toEqual(loot(1));
  expect(loot(2)).toHaveLength(loot(1).length);
  for (const scripture of loot(1).map(id => getScriptureDefinition(id)!)) {
    expect(['common', 'refined', 'spirit']).toContain(scripture.grade);
    expect(scripture.kind === 'gongfa' ? scripture.gongfaFocus : scripture.kind).toMatch(
      /^(alchemy|danfang)$/,
    );
  }
});
