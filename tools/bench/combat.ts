import { IndividualCombatEngine } from '../../src/combat/IndividualCombatEngine';
import { createTestBattle } from '../../src/testing/combat/createTestBattle';
import { createTestMember, loadBareSect } from '../../src/testing/members';

const FIGHTERS_PER_SIDE = 15;
const BATTLES = 300;
const RUNS = 3;
const WARM_UP_BATTLES = 50;
const STALEMATE_DAYS = 3000;

export interface CombatBenchResult {
  fighters: number;
  /** One day of an even battle with weapons, pills and talismans, including the update of the saved state. */
  dayMs: number;
  /** The most expensive day. Each day counts with its fastest run, to exclude GC pauses and other processes. */
  slowestDayMs: number;
  /** The longest day of any run, including such pauses. */
  longestPausedDayMs: number;
  /** One day of two sides that can't hurt each other and heal every month. */
  stalemateDayMs: number;
  /** Starting a battle, from the members' records to the first saved state. */
  startMs: number;
}

interface Measured {
  readonly startMs: number;
  readonly dayMs: readonly number[];
}

function measureBattle(createEngine: () => IndividualCombatEngine, lastDay: number): Measured {
  const startedAt = performance.now();
  const engine = createEngine();
  let state = engine.exportRuntimeState(0);
  const startMs = performance.now() - startedAt;
  const dayMs: number[] = [];
  while (!state.finished && dayMs.length < lastDay) {
    const dayStartedAt = performance.now();
    engine.tick();
    if (dayMs.length % 30 === 0) engine.recoverLivingCombatants(0.15);
    state = engine.syncRuntimeState(state, 0);
    dayMs.push(performance.now() - dayStartedAt);
  }
  return { startMs, dayMs };
}

function measureSeededBattle(seed: number): Measured {
  const { task, players, group } = createTestBattle(seed, {
    players: FIGHTERS_PER_SIDE,
    enemies: FIGHTERS_PER_SIDE,
  });
  return measureBattle(() => new IndividualCombatEngine(task, players, group), Number.POSITIVE_INFINITY);
}

function measureStalemate(): Measured {
  const { task, group } = createTestBattle(1);
  const summon = (prefix: string) =>
    Array.from({ length: FIGHTERS_PER_SIDE }, (_, index) =>
      createTestMember({ id: `${prefix}${index}`, realm: 80, boneRoot: 500, skills: { wudao: 0 } }),
    );
  const members = summon('enemy').map(disciple => ({ disciple }));
  return measureBattle(
    () => new IndividualCombatEngine(task, summon('player'), { ...group, members }),
    STALEMATE_DAYS,
  );
}

const average = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

export function benchCombat(): CombatBenchResult {
  loadBareSect(FIGHTERS_PER_SIDE);
  for (let seed = 1; seed <= WARM_UP_BATTLES; seed++) measureSeededBattle(seed);
  const runs = Array.from({ length: RUNS }, () =>
    Array.from({ length: BATTLES }, (_, index) => measureSeededBattle(WARM_UP_BATTLES + index)),
  );
  const battles = runs.flat();
  const daysOfRuns = runs.map(run => run.flatMap(({ dayMs }) => dayMs));
  const days = daysOfRuns.flat();
  const quickest = daysOfRuns[0]!.map((_, day) => Math.min(...daysOfRuns.map(run => run[day]!)));
  return {
    fighters: 2 * FIGHTERS_PER_SIDE,
    dayMs: average(days),
    slowestDayMs: Math.max(...quickest),
    longestPausedDayMs: Math.max(...days),
    stalemateDayMs: average(measureStalemate().dayMs),
    startMs: average(battles.map(({ startMs }) => startMs)),
  };
}
