/*
 * Plays 12 warm-up months and then 120 measured ones in a large sect, and works out what the
 * breakthrough service costs. Its times arrive through the jobTimed event while passMonths and
 * runFrame run, and gather in one array that the listener and the loop share. The totals are
 * divided by the measured months alone.
 */
import { InventoryRepository } from '../../src/catalogs/items/InventoryRepository';
import { PILL_RECIPE_CATALOG } from '../../src/catalogs/recipes/PillRecipeCatalog';
import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { MemberAutoBreakthroughService } from '../../src/growth/automation/MemberAutoBreakthroughService';
import { MemberSettingsService } from '../../src/growth/automation/MemberSettingsService';
import { GROWTH_RULE_KEYS } from '../../src/growth/automation/MemberSettingsTable';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { bootHeadless, passMonths, runFrame } from '../../src/testing/headless';
import { createCpuClock } from '../simulation/cpuClock';
import { startLargeSect } from '../simulation/largeSect';

const WARM_UP_MONTHS = 12;
const MONTHS = 120;
const PILLS_PER_MONTH = 12;
const FRAME_BUDGET_MS = 4;

/** The member automation of a large sect with every rule on. Pills arrive monthly, so every month replans the roster. */
export async function benchAutomation(): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  await startLargeSect();
  const draft = MemberSettingsService.createDraft();
  for (const row of Object.values(draft.peakGroups).flat()) {
    for (const key of GROWTH_RULE_KEYS) row[key] = true;
  }
  await MemberSettingsService.save(draft, 'medicine');

  const frames: number[] = [];
  MonthSettlement.jobTimed.add(({ label, ms }) => {
    if (label === 'MemberAutoBreakthroughService') frames.push(ms);
  });
  let delivered = 0;
  for (let month = 0; month < WARM_UP_MONTHS + MONTHS; month++) {
    // Emptied in place, because the listener pushes to this same array. Months 0 to 11 leave no
    // times behind.
    if (month === WARM_UP_MONTHS) frames.length = 0;
    for (let pill = 0; pill < PILLS_PER_MONTH; pill++) {
      InventoryRepository.add(PILL_RECIPE_CATALOG[delivered++ % PILL_RECIPE_CATALOG.length].productId, 1);
    }
    await passMonths(1);
    // The work that this month set off must end before the next pills arrive, or its cost would
    // run into the next month.
    while (!MemberAutoBreakthroughService.isIdle()) await runFrame(0);
  }
  // Slowest first: of 250 times, index 0 is the maximum and index 2 stands for the 99th
  // percentile. Without any times, both are undefined.
  frames.sort((a, b) => b - a);
  return {
    members: DiscipleRepository.listLiving().length,
    monthMs: frames.reduce((sum, ms) => sum + ms, 0) / MONTHS,
    framesPerMonth: frames.length / MONTHS,
    percentile99FrameMs: frames[Math.floor(frames.length / 100)],
    slowestFrameMs: frames[0],
    framesOverBudget: frames.filter(ms => ms > FRAME_BUDGET_MS).length,
  };
}
