/*
 * Checks that the monthly income is paid exactly once, whatever interrupts it: a boost that ends
 * within a batch, cell data that arrives late, a reload halfway through the rare rolls, or a
 * damaged queue. The tests drive the game clock and compare the warehouse, the save or the booked
 * amounts with figures worked out separately. Several of them write the territory straight into
 * the save, which leaves the stored income out of date on purpose.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  addRecruit,
  currentSave,
  loadNewSave,
  passMonths,
  play,
  readToasts,
  reloadGame,
  startGame,
} from '../../testing';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { SectStewardService } from '../SectStewardService';
import { EconomyRepository } from './EconomyRepository';
import { rollRareMaterial } from './RareMaterialRules';
import { ResourceProductionService as Production } from './ResourceProductionService';

/**
 * Settles all the months as one batch and without awaiting anything, so no pending load can finish
 * in between. At speed 1 a month takes 1.5 of the tick's units.
 */
function passAtOnce(months: number): void {
  GameTimeService.setSpeed(1);
  GameTimeService.tick(months * 1.5);
  GameTimeService.finishMonthSettlementImmediately();
  GameTimeService.pause();
}

/**
 * Picks the first cell of that danger level that yields something each month. The world's cells
 * must be loaded, and a level without such a cell makes the test throw.
 */
function findCell(danger: string): string {
  const cells = WorldMapCellData.shared!;
  const fits = (id: string) => Production.getCellMonthlyResourceIncome(cells, id).length > 0;
  return cells.getCells().find(cell => cells.getResourcePreview(cell).danger === danger && fits(cell.id))!.id;
}

const countItem = (id: string) => currentSave().warehouse.items[id]?.quantity ?? 0;

it('books what it projects, and boosts only the months that the boost covers', async () => {
  await startGame({ edit: save => Object.assign(save.buildings, { farmlandYieldBoostUntilMonth: 6 }) });
  const steward = addRecruit({ seed: 5 });
  // Keeps the expected figures independent of the recruit's talents.
  steward.talents = [];
  SectStewardService.appoint('farmland', steward.id);
  const booked = vi.spyOn(EconomyRepository, 'addMonthlyLingShi');
  onTestFinished(() => booked.mockRestore());
  const getIncome = () => Production.getMonthlyFarmlandIncome() + Production.getMonthlySpiritVeinMineIncome();
  expect(getIncome()).toBe(742);
  passAtOnce(1);
  passAtOnce(12);
  // The second batch starts in month 1, so the boost until month 6 covers 5 of its 12 months. That
  // equals 12 * 495 plus 5 times the boost's 247.
  expect(booked.mock.calls).toEqual([[742], [5 * 742 + 7 * 495]]);
  expect(getIncome()).toBe(495);
});

// Three ways in which the missing count can be made up; the debt must be paid the same in each.
it.each<[string, (save: GameSave, cells: WorldMapCellData) => unknown]>([
  ['the service counts the territory', () => play()],
  [
    'another service counts it first',
    (save, cells) => Production.syncTerritoryMonthlyResourceIncome(cells, save),
  ],
  ['the game is reloaded first', () => reloadGame().then(() => play())],
])('pays the months owed without cell data once, when %s', async (_, resume) => {
  await startGame({ land: true });
  const cells = WorldMapCellData.shared!;
  const cellId = findCell('低');
  const [{ id, quantity }] = Production.getCellMonthlyResourceIncome(cells, cellId);
  // Nothing is awaited until the months have passed, so this game's cells can't have loaded.
  const save = loadNewSave();
  // Written past the sync call, so no stored income matches this territory and the months can only
  // be noted as owed.
  save.world.playerTerritoryCellIds = [cellId];
  const before = countItem(id);
  passAtOnce(3);
  expect([countItem(id), save.world.territoryIncomeOwedMonths]).toEqual([before, 3]);
  await resume(save, cells);
  expect(countItem(id)).toBe(before + 3 * quantity);
  // One more month adds a single quantity, which shows that the three owed months were struck off.
  await passMonths(1);
  expect(countItem(id)).toBe(before + 4 * quantity);
});

it('rolls every month of a dangerous cell once, even across a reload in the middle of the batch', async () => {
  const save = await startGame({ land: true });
  const cellId = findCell('禁区');
  // The second cell yields nothing rare, so it must leave no trace in the finds or in the source
  // grades.
  save.world.playerTerritoryCellIds = [cellId, findCell('低')];
  const months = 3000;
  // Works out the finds directly from the roll, for months 0 to 2999. A month without a find
  // becomes an empty list, which flat removes.
  const expected = Array.from(
    { length: months },
    (_, month) => rollRareMaterial(save.setup.seed, cellId, month, 'immortal') ?? [],
  ).flat();
  // Guards against a seed with hardly any finds, for which the comparison below would prove
  // little.
  expect(expected.length).toBeGreaterThan(1);
  // Queues the whole span by hand, with the end month excluded, instead of letting 3000 months
  // pass.
  save.world.territoryRareMaterials = {
    queuedThroughMonth: months,
    pending: [{ startMonth: 0, endMonth: months, cellIds: [...save.world.playerTerritoryCellIds] }],
  };
  Production.ensureStarted();

  // Stops the work after its first job, as closing the page would.
  const next = vi.spyOn(GameTimeService, 'continueMonthSimulation').mockImplementationOnce(() => {});
  GameTimeService.finishMonthSettlementImmediately();
  next.mockRestore();
  // The first job got through months 0 to 63 and left its place in the save, where the reloaded
  // game picks it up.
  expect(save.world.territoryRareMaterials.pending[0].nextMonth).toBe(64);

  // Watched only from here on, so the grants made after the reload have to add up to the finds of
  // the whole span.
  const granted = vi.spyOn(InventoryRepository, 'addMany');
  onTestFinished(() => granted.mockRestore());
  const resumed = await reloadGame();
  GameTimeService.finishMonthSettlementImmediately();
  // Spells out each count as single ids, so that 2 of an item in one grant equal two separate
  // finds. Both lists are sorted, as the order of the grants doesn't matter here.
  const found = granted.mock.calls.flatMap(([items]) =>
    items.flatMap(({ id, count }) => Array(count).fill(id)),
  );
  expect(found.sort()).toEqual(expected.sort());
  expect(readToasts().at(-1)).toMatch(/^禁区收获：仙级.+×\d，已入库$/);
  expect(resumed.world.territoryRareMaterials).toEqual({
    queuedThroughMonth: months,
    pending: [],
    sourceGrades: { [cellId]: 'immortal' },
  });
});

it('moves on with an empty territory and a damaged queue', async () => {
  const { world } = await startGame();
  // Wrong types in both fields, which the reload has to replace before the queue can be used.
  Object.assign(world, { territoryRareMaterials: { queuedThroughMonth: 'x', pending: 7 } });
  const save = await reloadGame();
  passAtOnce(2);
  // The queue has moved on to the present month, but without any cells there is nothing to roll.
  expect(save.world.territoryRareMaterials).toEqual({ queuedThroughMonth: 2, pending: [] });
  // An empty territory needs no cell data, so it runs up no debt either.
  expect(save.world.territoryIncomeOwedMonths).toBeUndefined();
  expect(save.world.territoryMonthlyResourceIncome).toBeUndefined();
});

// Only the two most dangerous levels have a rare grade; for any other the hint is empty, owned or
// not.
it.each([
  ['凶地', true, '每月低概率获道级材料'],
  ['禁区', false, '占领每月低概率获仙级材料'],
  ['高', true, ''],
])('hints at the finds of %s (owned: %s)', (danger, isOwned, hint) => {
  expect(Production.getRareMaterialRewardHint(danger, isOwned)).toBe(hint);
});
