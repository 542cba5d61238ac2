/*
 * Checks where a tribute boost ends, first through a real settlement of several months and then
 * with given months.
 */
import { expect, test, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { loadNewSave, startEngine } from '../../testing';
import { TerritoryTributeService as Tribute } from './TerritoryTributeService';

// Months 1198 and 1199 are boosted, 1200 is not: 120 people pay 1200 a month, plus 600 in each
// boosted one.
test('only the months before the end of the boost pay more', () => {
  startEngine();
  const { world } = loadNewSave({ month: 1198 });
  Object.assign(world, { territoryPopulation: 120, territoryTributeBoostUntilMonth: 1200 });
  Tribute.ensureStarted();
  const credits = vi.spyOn(EconomyRepository, 'addMonthlyLingShi');
  GameTimeService.setSpeed(1);
  GameTimeService.tick(3 * 1.5);
  GameTimeService.finishMonthSettlementImmediately();
  expect(credits.mock.calls).toEqual([[3 * 1200 + 2 * 600]]);
  expect(Tribute.getLastTribute()).toEqual({ lingShi: 1200, population: 120 });
});

// At 900 the first boost still runs, so 1700 stands; at 1700 it is over and a new one starts.
test('a boost lasts a century, and a second one neither extends nor restarts it', () => {
  loadNewSave();
  expect([500, 900].map(month => Tribute.activateTributeBoost(month))).toEqual([1700, 1700]);
  expect([500, 1699, 1700].map(month => Tribute.getTributeBoostRemainingMonths(month))).toEqual([1200, 1, 0]);
  expect(Tribute.activateTributeBoost(1700)).toBe(2900);
});
