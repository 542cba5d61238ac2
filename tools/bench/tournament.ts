import { createKunlunCompetition } from '../../src/events/tournament/competition/createKunlunCompetition';
import { KunlunTournamentService } from '../../src/events/tournament/KunlunTournamentService';
import { bootHeadless, startStoredGame } from '../../src/testing/headless';
import { listForces } from '../../src/world/forces/ForceCatalog';
import { readSaveText } from '../simulation/samples/sampleSaves';

export interface TournamentBenchResult {
  teams: number;
  persons: number;
  totalMs: number;
  /** The longest uninterruptible step. A month settlement has 4 ms in a frame. */
  longestStepMs: number;
  /** The last step, which plays the qualifying and the whole bracket. */
  bracketMs: number;
}

/**
 * Measures deciding a duelling edition, whose scores are the costliest, in the fullest division. The members of all
 * forces are dealt out to its sects, which is far more than a game can bring together.
 */
export async function benchTournament(): Promise<TournamentBenchResult> {
  bootHeadless();
  const save = await startStoredGame(await readSaveText('kunlun'), { forceRosters: true });
  const state = KunlunTournamentService.getInvitation()!;
  const countSects = KunlunTournamentService.getEligibleSectCount;
  const [level] = Array.from({ length: 10 }, (_, index) => index + 1).sort(
    (a, b) => countSects(b) - countSects(a),
  );
  const sects = listForces().filter(force => force.type === 'sect' && force.level === level);
  const everybody = Object.values(save.world.forceRosters!).flat();
  for (const [place, { id }] of sects.entries()) {
    save.world.forceRosters![id] = everybody.filter((_, index) => index % sects.length === place);
  }

  const steps = createKunlunCompetition(save, { ...state, kind: 'wu', divisionLevel: level });
  const durations: number[] = [];
  let step: ReturnType<typeof steps.next>;
  do {
    const startedAt = performance.now();
    step = steps.next();
    durations.push(performance.now() - startedAt);
  } while (!step.done);
  return {
    teams: step.value.teams.length,
    persons: everybody.length,
    totalMs: durations.reduce((sum, each) => sum + each),
    longestStepMs: Math.max(...durations),
    bracketMs: durations.at(-1)!,
  };
}
