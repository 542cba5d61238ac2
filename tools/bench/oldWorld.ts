import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { bootHeadless, startNewGame, startStoredGame } from '../../src/testing/headless';
import { currentSave, getSaveText } from '../../src/testing/saves';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { isLivingMember } from '../../src/world/rosters/ForceRosterMember';
import { createCpuClock } from '../simulation/cpuClock';
import { visitWorldMap } from '../simulation/Simulation';
import { passUnattendedMonths } from '../simulation/unattended';

/** The measured years lie on both sides of the named one. They span one tournament and four recruitment cycles. */
const MEASURED_YEARS = 40;
/** Both ages are measured in turn, and the best round counts, so that neither profits from warmer code or a calmer machine. */
const ROUNDS = 3;
const WORLD = { land: true, forceRosters: true };
const MONTH_RATIO_LIMIT = 1.5;
const RECORD_RATIO_LIMIT = 2;

const runUntilYear = (year: number) =>
  passUnattendedMonths(year * MONTHS_PER_YEAR - GameTimeService.totalMonths);

const measureRecord = () => Buffer.byteLength(getSaveText()) / 1e6;

async function saveBefore(year: number): Promise<string> {
  await runUntilYear(year - MEASURED_YEARS / 2);
  return getSaveText();
}

async function measureMonth(saveText: string): Promise<number> {
  await startStoredGame(saveText, WORLD);
  const months = MEASURED_YEARS * MONTHS_PER_YEAR;
  const now = createCpuClock();
  await passUnattendedMonths(months);
  return now() / months;
}

/** Whole months, with all services, of a new game that is left alone for a thousand years. */
export async function benchOldWorld(): Promise<object> {
  bootHeadless();
  await startNewGame(WORLD);
  visitWorldMap(WorldMapCellData.shared!);
  const megabytesAtTheStart = measureRecord();
  const young = await saveBefore(50);
  const old = await saveBefore(1000);

  let [youngMonthMs, oldMonthMs] = [Infinity, Infinity];
  for (let round = 0; round < ROUNDS; round++) {
    youngMonthMs = Math.min(youngMonthMs, await measureMonth(young));
    oldMonthMs = Math.min(oldMonthMs, await measureMonth(old));
  }
  const megabytesAtTheEnd = measureRecord();
  return {
    monthInYear50Ms: youngMonthMs,
    monthInYear1000Ms: oldMonthMs,
    monthRatio: { value: oldMonthMs / youngMonthMs, limit: MONTH_RATIO_LIMIT },
    megabytesAtTheStart,
    megabytesAtTheEnd,
    recordRatio: { value: megabytesAtTheEnd / megabytesAtTheStart, limit: RECORD_RATIO_LIMIT },
    livingNpcsAtTheEnd: Object.values(currentSave().world.forceRosters!).flat().filter(isLivingMember).length,
  };
}
