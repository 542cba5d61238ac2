/*
 * Prepares a large sect with land and sources, lets it run for 12 months, and then measures 240
 * more. Two series are kept apart: the frames timed here around runFrame, and the slices that the
 * jobTimed event reports for PlayerBranchSectService. Both are summarized at the end, beside the
 * number of distinct tasks seen.
 */
import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { Time } from '../../src/engine/Time';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { bootHeadless, passMonths, runFrame, startServices } from '../../src/testing/headless';
import { currentSave } from '../../src/testing/saves';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { createCpuClock } from '../simulation/cpuClock';
import { visitWorldMap } from '../simulation/Simulation';
import { setUpSources, takeLand } from '../simulation/samples/busySect';
import { startLargeSect } from '../simulation/samples/largeSect';
import { summarize } from './figures';

const WARM_UP_MONTHS = 12;
const MONTHS = 240;
const FRAME_LIMIT_MS = 8;

/** Whole frames of logic, and the autonomy's own slices, in a sect with 300 cells, ten branches and six presets. */
export async function benchAutonomy(): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  await startLargeSect();
  await startServices({ land: true });
  visitWorldMap(WorldMapCellData.shared!);
  // Reaches the members who are alive now; those who join later keep the lifespan they come with.
  for (const member of DiscipleRepository.listLiving()) member.lifespan = 5000;
  setUpSources(takeLand(WorldMapCellData.shared!));
  await passMonths(WARM_UP_MONTHS);

  const frames: number[] = [];
  const slices: number[] = [];
  const teams = new Set<string>();
  // Added after the warm-up, so the slices need no clearing.
  MonthSettlement.jobTimed.add(({ label, ms }) => label === 'PlayerBranchSectService' && slices.push(ms));
  await passMonths(MONTHS, async () => {
    const startedAt = Time.now();
    const flushed = runFrame();
    // Read before the await, so a frame counts what runFrame does until it returns its promise,
    // not what is still pending then.
    frames.push(Time.now() - startedAt);
    await flushed;
    // A task stays active over many frames, and the set counts its id once.
    for (const { id } of TaskRepository.getActiveRuntimeView()) teams.add(id);
  });
  return {
    teamsSent: teams.size,
    cellsAtTheEnd: currentSave().world.playerTerritoryCellIds.length,
    ...summarize('slice', slices),
    ...summarize('frame', frames),
    framesOverTheLimit: frames.filter(ms => ms > FRAME_LIMIT_MS).length,
  };
}
