import { expect, it, onTestFinished, vi } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  addRecruit,
  loadNewSave,
  passMonths,
  readToasts,
  reloadGame,
  startEngine,
  startGame,
} from '../../testing';
import { EconomyLedgerService } from './EconomyLedgerService';

it('writes a summary once the territory is populated, then every 600 months, each under its own month', async () => {
  startEngine();
  const save = loadNewSave();
  EconomyLedgerService.ensureStarted();
  const added = vi.spyOn(RecordRepository, 'addRecent');
  onTestFinished(() => added.mockRestore());
  save.world.territoryPopulation = 0;
  await passMonths(2);
  expect(save.economyLedger).toEqual({});

  save.world.territoryPopulation = 80.5;
  GameTimeService.setSpeed(1);
  GameTimeService.tick(1201 * 1.5);
  GameTimeService.finishMonthSettlementImmediately();
  const months = added.mock.calls.filter(([, code]) => code === 'economy_summary').map(call => call[3]);
  expect(months).toEqual([3, 603, 1203]);
  expect(save.economyLedger).toEqual({ lastRecordMonth: 1203, lastRecordPopulation: 80 });
});

it('warns in a toast and in the log when wages begin to exceed the income, at most once a year', async () => {
  await startGame();
  const readWarnings = () =>
    RecordRepository.list('recent', 'economy')
      .map(({ text }) => text)
      .filter(text => text.startsWith('宗门入不敷出'));
  const recruits: DiscipleRecord[] = [];
  while (readWarnings().length === 0 && recruits.length < 30) {
    recruits.push(addRecruit({ seed: 100 + recruits.length }));
    await passMonths(1);
  }
  const [warning] = readWarnings();
  const [income, expense] = warning.match(/[\d,]+/g)!.map(figure => Number(figure.replaceAll(',', '')));
  expect(expense).toBeGreaterThan(income);
  expect(readToasts()).toContain(`${warning}，明细见宗门总览`);

  for (const { id } of recruits.splice(0, 4)) DiscipleRepository.expelDisciple(id);
  await passMonths(1);
  for (let i = 0; i < 4; i++) addRecruit({ seed: 200 + i });
  await passMonths(1);
  await reloadGame();
  await passMonths(1);
  expect(readWarnings()).toEqual([warning]);
});
