/*
 * Compares the monthly cost of production under automatic and continuous work. Both passes use the
 * same sect, one after the other, so the second starts 276 months later with whatever the first
 * has left. A listener adds the production jobs to `monthMs`, which `measure` resets before each
 * month and reads after it.
 */
import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { listFacilities } from '../../src/production/facilities';
import { isWaiting, setContinuous } from '../../src/production/facility/WorkSlot';
import { bootHeadless, passMonths } from '../../src/testing/headless';
import { PRODUCTION_JOBS } from '../invariants/sect/productionBooks';
import { createCpuClock } from '../simulation/cpuClock';
import { equipWorkshops, listWorkingSlots } from '../simulation/samples/busySect';
import { startLargeSect } from '../simulation/samples/largeSect';

const WARM_UP_MONTHS = 36;
const MONTHS = 240;

/** A slot whose member has died goes back to automatic work until it has another. */
function keepAllContinuous(): void {
  for (const facility of listFacilities()) {
    // Waiting slots are released first; the call after the loop then puts the active ones on
    // continuous work.
    for (const slot of facility.slots.filter(isWaiting)) setContinuous(slot, false);
    facility.enableContinuousForActiveSlots();
  }
}

/** The production services of a large sect whose 75 slots are all busy: by automatic choice, then on continuous work. */
export async function benchProduction(): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  await startLargeSect();
  equipWorkshops();
  let monthMs = 0;
  MonthSettlement.jobTimed.add(({ label, ms }) => {
    if (PRODUCTION_JOBS.includes(label)) monthMs += ms;
  });

  const measure = async (name: string, prepareMonth?: () => void) => {
    prepareMonth?.();
    await passMonths(WARM_UP_MONTHS);
    const costs: number[] = [];
    // Lowest number of working slots at any month's end, which shows whether the load held up
    // during the measurement.
    let fewestBusy = Number.POSITIVE_INFINITY;
    while (costs.length < MONTHS) {
      // Prepares before the reset, so that jobs reported during preparation don't count toward the
      // month.
      prepareMonth?.();
      monthMs = 0;
      await passMonths(1);
      costs.push(monthMs);
      fewestBusy = Math.min(fewestBusy, listWorkingSlots().length);
    }
    return {
      [`${name}FewestBusy`]: fewestBusy,
      [`${name}MeanMonthMs`]: costs.reduce((total, ms) => total + ms, 0) / MONTHS,
      [`${name}SlowestMonthMs`]: Math.max(...costs),
    };
  };
  const automatic = await measure('automatic');
  const continuous = await measure('continuous', keepAllContinuous);
  return { members: DiscipleRepository.listLiving().length, ...automatic, ...continuous };
}
