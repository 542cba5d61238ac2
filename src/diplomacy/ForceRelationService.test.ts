/*
 * Checks favour records through the relation service and then the pure tier and threshold rules.
 * The service tests load a new save and compare its pair map directly, which shows when a record
 * is created as well as what it holds.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { loadNewSave } from '../testing/saves';
import { getForceDefinition } from '../world/forces/ForceCatalog';
import { canForcePublishTask, relationTierFor } from './ForceRelation';
import { ForceRelationService as Relations } from './ForceRelationService';

const KUNLUN = 'kunlun_shengdi';

test('a pair without a record has its default favour, and reading or repeating it stores nothing', () => {
  const { world } = loadNewSave();
  expect([KUNLUN, 'daluo_mogong', 'bobo_ju', 'nobody', 'player'].map(Relations.getPlayerFavor)).toEqual([
    24, -14, 9, 0, 0,
  ]);
  // None of these three calls may store a record: 24 equals the current favour, the unknown force
  // is refused, and a NaN delta counts as 0.
  Relations.setPlayerFavor(KUNLUN, 24);
  Relations.setPlayerFavor('nobody', 50);
  Relations.changePlayerFavor(KUNLUN, Number.NaN);
  expect(world.forceRelationsByPair).toEqual({});
});

test('changes are rounded, clamped, stored under the sorted pair and announced in call order', () => {
  const { world } = loadNewSave({ month: 7 });
  const listener = vi.fn();
  onTestFinished(Relations.onChanged(listener));
  // Math.round takes halves upward, so 2.5 adds 3 and -2.5 takes only 2: 24, 27, 25. The last call
  // would reach 175 and stops at 100, which is why the announced delta is 75.
  expect([2.5, -2.5, 150].map(delta => Relations.changePlayerFavor(KUNLUN, delta))).toEqual([27, 25, 100]);
  expect(listener).toHaveBeenLastCalledWith({ leftId: 'player', rightId: KUNLUN, favor: 100, delta: 75 });
  Relations.setFavorBetween(KUNLUN, 'daluo_mogong', -30);
  expect(world.forceRelationsByPair).toEqual({
    'kunlun_shengdi|player': { favor: 100, lastChangedMonth: 7 },
    'daluo_mogong|kunlun_shengdi': { favor: -30, lastChangedMonth: 7 },
  });
});

test('a mark stores the default favour and survives later changes', () => {
  const { world } = loadNewSave();
  // A negative month is stored as 0, as the read further down shows.
  expect([Relations.markDiplomaticVisit(KUNLUN, -5.7), Relations.markDiplomaticVisit('nobody')]).toEqual([
    true,
    false,
  ]);
  expect(world.forceRelationsByPair['kunlun_shengdi|player'].favor).toBe(24);
  Relations.changePlayerFavor(KUNLUN, 1);
  expect(Relations.getLastDiplomaticVisitMonth(KUNLUN)).toBe(0);
  expect(Relations.getLastTradeNegotiationMonth(KUNLUN)).toBeNull();
});

test('tiers and the commission threshold round first', () => {
  // 100.4 rounds into the top tier, while -150 and NaN fall through to the lowest.
  const tiers = [0, 1, 21, -20, -21, 100.4, -150, Number.NaN].map(favor => relationTierFor(favor).key);
  expect(tiers).toEqual(['cold', 'neutral', 'kind', 'cold', 'hostile', 'intimate', 'hatred', 'hatred']);
  const force = getForceDefinition(KUNLUN)!;
  // undefined falls back to the default 24; -20.4 rounds to the threshold of -20, and -20.6 to
  // -21, just below it.
  const answers = [undefined, -20.4, -20.6, Number.NaN].map(favor => canForcePublishTask(force, favor));
  expect(answers).toEqual([true, true, false, false]);
});
