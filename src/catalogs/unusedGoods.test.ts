/*
 * Checks the list of goods without effect against the item and scripture catalogs and the tables
 * of pill effects. The first test goes by pill ids, the second by totals and by the remark in the
 * effect texts.
 */
import { expect, it } from 'vitest';
import { BREAKTHROUGH_PILLS } from '../growth/cultivation/BreakthroughPillTable';
import { CULTIVATION_SPEED_PILLS } from '../growth/pills/CultivationPillRules';
import { ENLIGHTENMENT_PILL_ID } from '../growth/pills/EnlightenmentPillService';
import { MEMBER_PILLS } from '../growth/pills/MemberPillCatalog';
import { COMBAT_PILLS } from '../members/loadout/CombatPillTable';
import { getItemDefinition, listItemDefinitions } from './items/ItemCatalog';
import { getPillUsageCategory } from './items/PillUsage';
import { listScriptureCatalog } from './scriptures/ScriptureCatalog';
import { isUnused } from './unusedGoods';

it('holds exactly the pills that no table of effects names', () => {
  const used = new Set([
    ENLIGHTENMENT_PILL_ID,
    ...BREAKTHROUGH_PILLS.keys(),
    ...[...CULTIVATION_SPEED_PILLS, ...MEMBER_PILLS, ...COMBAT_PILLS].map(({ productId }) => productId),
  ]);
  for (const { id, kind } of listItemDefinitions()) {
    // Revival pills are skipped, so this test says nothing about them.
    if (kind !== 'pill' || getPillUsageCategory(id) === 'revive') continue;
    // Comparing pairs puts the id of the offending pill into the failure message.
    expect([id, isUnused(id)]).toEqual([id, !used.has(id)]);
  }
});

it('is told by the goods and by their recipes', () => {
  // The final dot demands some effect text after the remark.
  const remark = /^（暂无效用）./;
  const unused = listItemDefinitions().filter(({ id }) => isUnused(id));
  const count = (wanted: string) => unused.filter(({ kind }) => kind === wanted).length;
  // A misspelt key in the list matches no item and would lower these totals.
  expect(['pill', 'talisman', 'array_plate'].map(count)).toEqual([14, 12, 6]);
  for (const { effect } of unused) expect(effect).toMatch(remark);
  for (const { productId, effect } of listScriptureCatalog()) {
    expect(remark.test(effect)).toBe(isUnused(productId));
  }
  expect(getItemDefinition('pill_juqi')!.effect).not.toMatch(remark);
});
