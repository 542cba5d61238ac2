/*
 * Plays a large sect headless for 276 months and adds up the processor time of its growth jobs.
 * Each month gets a `GrowthCosts` before it is played, because the `jobTimed` listener books every
 * job on the newest one. `playMonth` hands out pills and journeys, then runs frames and closes the
 * books after each. The warm-up months are played like the others but cut off before the figures
 * are worked out.
 */
import { InventoryRepository } from '../../src/catalogs/items/InventoryRepository';
import { PILL_RECIPE_CATALOG } from '../../src/catalogs/recipes/PillRecipeCatalog';
import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { MemberAutoBreakthroughService } from '../../src/growth/automation/MemberAutoBreakthroughService';
import { MemberSettingsService } from '../../src/growth/automation/MemberSettingsService';
import { TRAINING_DIRECTIONS, TRAINING_YEARS } from '../../src/growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../src/growth/journeys/DiscipleTrainingService';
import { DaoPartnerService } from '../../src/growth/kinship/DaoPartnerService';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { GROWTH_RULE_KEYS } from '../../src/members/settings/MemberSettingsTable';
import { bootHeadless, passMonths, runFrame, startServices } from '../../src/testing/headless';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { establishSeat } from '../../src/worldmap/services/PlayerSeat';
import { createCpuClock } from '../simulation/cpuClock';
import { startLargeSect } from '../simulation/samples/largeSect';

const WARM_UP_MONTHS = 36;
const MONTHS = 240;
const TRAVELLERS = 60;
const PILLS_PER_MONTH = 12;
const FRAME_BUDGET_MS = 4;

/** The job labels of the growth services, by the figure that they count toward. */
const JOBS = {
  stipendMs: ['CultivationRationService'],
  cultivationMs: ['CultivationService'],
  kinshipMs: ['DaoPartnerService', 'SectOffspringService'],
  journeysMs: ['DiscipleTrainingService', 'DiscipleTrainingBatch', 'DiscipleTrainingDispatch'],
  automationMs: ['MemberAutoBreakthroughService'],
  noticesMs: ['GrowthToast', 'GrowthMemberChanges', 'training-changed', 'training-returned'],
};

/** What the growth services cost. The jobs of other services in the same frames are left out. */
class GrowthCosts {
  /**
   * Holds only frames in which a listed growth job took time, so its length isn't the number of
   * frames that ran.
   */
  readonly frames: number[] = [];
  /**
   * Every figure starts at 0, so the lookups with `!` find a number even for a service that never
   * ran.
   */
  readonly totals = new Map(Object.keys(JOBS).map(figure => [figure, 0]));
  private frameMs = 0;

  addJob(label: string, ms: number): void {
    // A label in none of the lists yields no figure, and its time then counts neither for the
    // month nor for the frame.
    const [figure] = Object.entries(JOBS).find(([, labels]) => labels.includes(label)) ?? [];
    if (!figure) return;
    this.totals.set(figure, this.totals.get(figure)! + ms);
    this.frameMs += ms;
  }

  closeFrame(): void {
    if (this.frameMs > 0) this.frames.push(this.frameMs);
    this.frameMs = 0;
  }
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** Talent pills stay off: each one makes the game write its whole save, which the `save` bench measures. */
export async function switchAutomationOn(): Promise<void> {
  const draft = MemberSettingsService.createDraft();
  for (const row of Object.values(draft.peakGroups).flat()) {
    // Switches on each rule whose key doesn't contain "Talent" and switches the others off,
    // whatever the draft held before.
    for (const key of GROWTH_RULE_KEYS) row[key] = !key.includes('Talent');
  }
  await MemberSettingsService.save(draft, 'medicine');
  DaoPartnerService.setNaturalMatchingEnabled(true);
}

/** New pills make the automation replan the whole roster. */
export function deliverPills(month: number): void {
  // The count runs on from month to month: month 0 gives pills 0 to 11, month 1 gives 12 to 23.
  // The remainder wraps it round the catalog, so all recipes get their turn.
  for (let pill = month * PILLS_PER_MONTH; pill < (month + 1) * PILLS_PER_MONTH; pill++) {
    InventoryRepository.add(PILL_RECIPE_CATALOG[pill % PILL_RECIPE_CATALOG.length].productId, 1);
  }
}

/** Replaces the travellers who have come home. */
function dispatchTravellers(month: number): void {
  // Fills only the free places: with 45 members away, at most 15 of those without a block reason
  // are sent.
  const ids = DiscipleRepository.listLiving()
    .map(({ id }) => id)
    .filter(id => !DiscipleTrainingService.getStartBlockReason(id))
    .slice(0, TRAVELLERS - DiscipleTrainingService.listActive().length);
  if (ids.length === 0) return;
  // Direction and length each step on by one a month and wrap at the end of their own list.
  const direction = TRAINING_DIRECTIONS[month % TRAINING_DIRECTIONS.length];
  DiscipleTrainingService.enqueueDispatch(ids, direction, TRAINING_YEARS[month % TRAINING_YEARS.length]);
}

async function playMonth(month: number, costs: GrowthCosts): Promise<void> {
  // Closing the books right after each frame keeps the jobs of two frames from being added
  // together as one slow frame.
  const frame = async (seconds?: number) => {
    await runFrame(seconds);
    costs.closeFrame();
  };
  deliverPills(month);
  dispatchTravellers(month);
  // The queue is emptied before the month begins, so that the new travellers are already
  // dispatched when time moves on.
  while (DiscipleTrainingService.getDispatchQueue()) await frame(0);
  await passMonths(1, frame);
  // Waits for the automation to finish, or its remaining work would be booked on the next month.
  while (!MemberAutoBreakthroughService.isIdle()) await frame(0);
}

/** All growth services of a large sect, with a third of its members on journeys and the automation on. */
export async function benchGrowth(): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  await startLargeSect();
  await startServices({ land: true });
  establishSeat(WorldMapCellData.shared!);
  await switchAutomationOn();

  const months: GrowthCosts[] = [];
  // Jobs that report before the first month is pushed find no entry and are ignored.
  MonthSettlement.jobTimed.add(({ label, ms }) => months.at(-1)?.addJob(label, ms));
  for (let month = 0; month < WARM_UP_MONTHS + MONTHS; month++) {
    months.push(new GrowthCosts());
    await playMonth(month, months[month]);
  }

  const measured = months.slice(WARM_UP_MONTHS);
  // Slowest first, so index 0 is the slowest frame. Of 1000 frames, index 10 is taken as the 99th
  // percentile, with ten slower ones before it.
  const frames = measured.flatMap(({ frames }) => frames).sort((a, b) => b - a);
  const getMean = (figure: string) => sum(measured.map(({ totals }) => totals.get(figure)!)) / MONTHS;
  return {
    members: DiscipleRepository.listLiving().length,
    travellers: DiscipleTrainingService.listActive().length,
    ...Object.fromEntries(Object.keys(JOBS).map(figure => [figure, getMean(figure)])),
    meanMonthMs: sum(frames) / MONTHS,
    slowestMonthMs: Math.max(...measured.map(({ frames }) => sum(frames))),
    frames: frames.length,
    percentile99FrameMs: frames[Math.floor(frames.length / 100)],
    slowestFrameMs: frames[0],
    framesOverBudget: frames.filter(ms => ms > FRAME_BUDGET_MS).length,
  };
}
