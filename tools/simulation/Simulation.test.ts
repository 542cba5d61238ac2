/*
 * Plays whole simulations to show that a seed repeats its game and that a fault ends the run with
 * a usable report. Faults are planted as month listeners before the run starts, and the
 * simulation's own checks have to find them.
 */
import { describe, expect, it, onTestFinished } from 'vitest';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { currentSave } from '../../src/testing/saves';
import { findDifference } from './compareRecords';
import { Simulation, type SimulationOptions } from './Simulation';

const OPTIONS: SimulationOptions = { months: 48, seed: 7, pursuit: 'demon_slaying', mode: 'relaxed' };

/**
 * The fault strikes only when the clock stands at the given month. What the registration returns
 * goes to vitest, which calls it after the test, so that the listener does not reach into the next
 * one.
 */
function plantFault(month: number, fault: () => void): void {
  onTestFinished(
    GameTimeService.onMonthPassed(() => {
      if (GameTimeService.totalMonths === month) fault();
    }, 'ResourceProductionService'),
  );
}

describe('Simulation', () => {
  it('plays the same game from the same seed, however the work is cut into frames', async () => {
    let ms = 0;
    // No budget ever runs out on the first clock, and every budget does at once on the second.
    const runs = [() => 0, () => (ms += 5)].map(now => new Simulation({ ...OPTIONS, now }));
    // One run after the other, because both games use the same global services and console.
    for (const run of runs) expect(await run.run()).toBeNull();

    const [whole, sliced] = runs.map(({ saveText }) => JSON.parse(saveText));
    expect(findDifference(whole, sliced)).toBeNull();
    // Two runs that stopped early in the same way would also be equal, so the length is checked
    // too.
    expect(whole.time.totalMonths).toBe(48);
    expect(runs[0].player!.counts.filter(({ succeeded }) => succeeded > 0).length).toBeGreaterThan(10);
  });

  it.each<[string, () => void, RegExp]>([
    [
      'a negative stack',
      () => {
        currentSave().warehouse.items.iron_ore = { quantity: -3, isNew: false };
      },
      /"warehouse stacks".*id: 'iron_ore', quantity: -3/s,
    ],
    [
      'NaN in a member',
      () => {
        DiscipleRepository.getSectMaster()!.pillToxicity = Number.NaN;
      },
      /沈无尘\.pillToxicity is NaN/,
    ],
    ['a pause that is never released', () => GameTimeService.acquirePause(), /A pause is held/],
    [
      'a month listener that throws',
      () => {
        throw new Error('planted');
      },
      /logged an error.*planted/,
    ],
  ])('stops at %s and names the seed, the month and the record', async (_, fault, expected) => {
    // Month 3 of 48 is neither the end of a decade nor the last month, so no reload is involved in
    // finding the fault.
    plantFault(3, fault);
    const failure = await new Simulation(OPTIONS).run();
    expect(failure).toMatch(/seed 7 .* month 3 /);
    expect(failure).toMatch(expected);
  });

  it('fails when a reload changes the game', async () => {
    plantFault(2, () => {
      // Loading raises it to the natural lifespan again.
      const master = DiscipleRepository.getSectMaster()!;
      master.lifespan = master.age + 1;
    });
    // With two months the faulty one is also the last, which makes a reload due right after it.
    // The short lifespan is saved, comes back longer, and the comparison names its path.
    expect(await new Simulation({ ...OPTIONS, months: 2 }).run()).toMatch(
      /differs .* save\.disciples\.0\.lifespan/,
    );
  });
});
