/*
 * Runs the real clock against a new save and watches which months the log entries are dated.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { loadNewSave, passMonths, startEngine } from '../../testing';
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
  // Month 2 has passed already, so 1201 more at 1.5 each end at month 1203, and several summaries
  // fall due at one go.
  GameTimeService.tick(1201 * 1.5);
  GameTimeService.finishMonthSettlementImmediately();
  // The fourth argument is the entry's own month, not the month in which the settlement ran.
  const months = added.mock.calls.filter(([, code]) => code === 'economy_summary').map(call => call[3]);
  expect(months).toEqual([3, 603, 1203]);
  expect(save.economyLedger).toEqual({ lastRecordMonth: 1203, lastRecordPopulation: 80 });
});
