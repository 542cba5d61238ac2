/*
 * Pins down the wallet's arithmetic: rounding, the floor at zero, when listeners are told, and the
 * tribute of a vassal. Each test gets a fresh challenge save with a known balance and reads the
 * result through the repository or straight from the save.
 */
import { expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { loadNewSave } from '../../testing';
import { EconomyRepository } from './EconomyRepository';

function startWith(lingShi: number) {
  const save = loadNewSave({ mode: 'challenge' });
  // Set after loading, so that the starting grant doesn't enter the sums.
  save.economy = { lingShi, shengWang: 0 };
  return save;
}

it('pays whole prices or nothing, and notifies only of real changes', () => {
  const save = startWith(300);
  const changed = vi.fn();
  const stop = EconomyRepository.onChanged(changed);
  // Such prices count as 0, which even an empty wallet can pay, and a change of 0 notifies nobody.
  for (const amount of [0, -5, Number.NaN]) expect(EconomyRepository.spendLingShi(amount)).toBe(true);
  // Rounded down to 0, so the balance stays at 300 and 301 is too much.
  EconomyRepository.addLingShi(0.7);
  expect(EconomyRepository.spendLingShi(301)).toBe(false);
  expect(changed).not.toHaveBeenCalled();
  expect(EconomyRepository.spendLingShi(300)).toBe(true);
  EconomyRepository.addShengWang(12.9);
  EconomyRepository.addLingShi(-1000);
  expect(save.economy).toEqual({ lingShi: 0, shengWang: 12 });
  stop();
});

it('cleans what a save holds and follows the running game', () => {
  const save = startWith(0);
  // The text isn't parsed into 90; like the negative number it reads as 0.
  Object.assign(save.economy, { lingShi: '90', shengWang: -3 });
  expect([EconomyRepository.getLingShi(), EconomyRepository.getShengWang()]).toEqual([0, 0]);
  startWith(55.5);
  expect(EconomyRepository.getLingShi()).toBe(55);
  GameSaveService.replaceCurrentSave(null);
  expect(EconomyRepository.getLingShi()).toBe(0);
});

it('carries over the fractions of a tribute, and pays none outside the challenge mode', () => {
  const save = startWith(0);
  const vassalage = { overlordForceId: 'force_1', startedAtMonth: 3 };
  save.world.playerVassalage = vassalage;
  // A projection leaves the carried tenths alone, or the first balance below would be different.
  expect(EconomyRepository.getProjectedPlayerTribute(1000)).toBe(300);
  const balances = [5, 5, 5].map(income => {
    EconomyRepository.addMonthlyLingShi(income);
    return EconomyRepository.getLingShi();
  });
  // Each 5 owes 15 tenths. The first pays 1 and carries 5, the second has 20 and pays 2, the third
  // again pays 1 and carries 5: 4, then 3, then 4 are left.
  expect(balances).toEqual([4, 7, 11]);
  expect(vassalage).toMatchObject({ totalTributePaid: 4, tributeRemainderTenths: 5 });
  save.setup.mode = 'relaxed';
  // The vassalage is still in the save, yet all 10 arrive: 11 + 10 = 21.
  EconomyRepository.addMonthlyLingShi(10);
  expect(EconomyRepository.getLingShi()).toBe(21);
});
