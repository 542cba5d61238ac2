import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { listFacilities } from '../../src/production/facilities';
import { isWaiting, isWorking, setContinuous } from '../../src/production/facility/WorkSlot';
import { HerbGardenRepository } from '../../src/production/herbs/HerbGardenRepository';
import { PeakAutoCraftService } from '../../src/production/PeakAutoCraftService';
import { bootHeadless, passMonths } from '../../src/testing/headless';
import {
  addWorker,
  grantSlot,
  listAllRecipes,
  stockWorkshop,
  teachCraftGongfa,
} from '../../src/testing/production';
import { PRODUCTION_JOBS } from '../invariants/productionBooks';
import { createCpuClock } from '../simulation/cpuClock';
import { startLargeSect } from '../simulation/largeSect';

const WARM_UP_MONTHS = 36;
const MONTHS = 240;
/** More than are needed, so that no slot stands empty when a member dies. */
const EXTRA_WORKERS = 10;

/** Every recipe is owned and stocked, which is the most work for the automatic choice. */
function equipWorkshops(): void {
  for (const { kind, slots } of listFacilities()) {
    for (const recipe of listAllRecipes(kind)) stockWorkshop(kind, 1000, recipe);
    for (const [index, slot] of slots.entries()) grantSlot(slot, 1 + (index % 6));
    for (let count = 0; count < EXTRA_WORKERS; count++) teachCraftGongfa(kind, addWorker(kind, 250));
  }
  HerbGardenRepository.setAutomaticPlanting(true);
  for (const peak of ['dan', 'qi', 'fu', 'zhen'] as const)
    PeakAutoCraftService.setEnabled(peak, true, 'low_stock');
}

/** A slot whose member has died goes back to automatic work until it has another. */
function keepAllContinuous(): void {
  for (const facility of listFacilities()) {
    for (const slot of facility.slots.filter(isWaiting)) setContinuous(slot, false);
    facility.enableContinuousForActiveSlots();
  }
}

const listWorkingSlots = () => listFacilities().flatMap(({ slots }) => slots.filter(isWorking));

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
    let fewestBusy = Number.POSITIVE_INFINITY;
    while (costs.length < MONTHS) {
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
