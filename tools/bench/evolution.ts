import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { GameTimeDriver } from '../../src/core/time/GameTimeDriver';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { WorldNpcEvolutionService } from '../../src/diplomacy/evolution/WorldNpcEvolutionService';
import { bootHeadless, FRAME_SECONDS } from '../../src/testing/headless';
import { loadNewSave } from '../../src/testing/saves';
import { isLivingMember } from '../../src/world/rosters/ForceRosterMember';
import { ensureForceRostersInSave } from '../../src/world/rosters/ForceRosterRepository';
import { createCpuClock } from '../simulation/cpuClock';

/** Two whole recruitment cycles. */
const MEASURED_YEARS = 20;

export interface EvolutionBenchResult {
  /** Binding all members to their growth, as every load does, spread over frames. */
  startMs: number;
  /** The mean over the twenty years before, recruitment included. */
  monthInYear50Ms: number;
  monthInYear1000Ms: number;
  livingInYear1000: number;
}

function runUntilYear(year: number): void {
  while (GameTimeService.totalMonths < year * MONTHS_PER_YEAR) GameTimeDriver.update(FRAME_SECONDS);
}

/** Measures the lives of the other forces' members over a thousand years at top speed, with no other service. */
export function benchEvolution(): EvolutionBenchResult {
  bootHeadless();
  const now = createCpuClock();
  const save = loadNewSave();
  ensureForceRostersInSave(save);
  const measure = (work: () => void) => {
    const startedAt = now();
    work();
    return now() - startedAt;
  };
  const measureMonth = (year: number) => {
    runUntilYear(year - MEASURED_YEARS);
    return measure(() => runUntilYear(year)) / (MEASURED_YEARS * MONTHS_PER_YEAR);
  };

  WorldNpcEvolutionService.ensureStarted();
  GameTimeService.setSpeed(3);
  return {
    startMs: measure(GameTimeService.finishMonthSettlementImmediately),
    monthInYear50Ms: measureMonth(50),
    monthInYear1000Ms: measureMonth(1000),
    livingInYear1000: Object.values(save.world.forceRosters!).flat().filter(isLivingMember).length,
  };
}
