import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { Time } from '../../src/engine/Time';
import { WorldExplorationCenter } from '../../src/expansion/conquest/WorldExplorationCenter';
import type { BranchSwitch } from '../../src/expansion/territory/TerritoryBuildingRecord';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { TaskDispatchService } from '../../src/tasks/TaskDispatchService';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { addAutonomousBranch, addAutonomousPreset } from '../../src/testing/autonomy';
import { bootHeadless, passMonths, runFrame, startServices } from '../../src/testing/headless';
import { currentSave } from '../../src/testing/saves';
import { getHomeCellId } from '../../src/testing/teams';
import { giveCell } from '../../src/testing/wars';
import { CellNet } from '../../src/world/cells/CellNet';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { createCpuClock } from '../simulation/cpuClock';
import { startLargeSect } from '../simulation/largeSect';
import { visitWorldMap } from '../simulation/Simulation';
import { summarize } from './commissions';

const CELLS = 300;
const BRANCHES = 10;
const PRESETS = 6;
const TEAM_SIZE = 6;
const TEAM_REALM = 40;
const WARM_UP_MONTHS = 12;
const MONTHS = 240;
const FRAME_LIMIT_MS = 8;

/** Gives the sect three in four of the nearest free cells and reveals the others, which become its targets. */
function takeLand(cells: WorldMapCellData): WorldCell[] {
  const net = CellNet.of(cells.getCells());
  const isFree = ({ isWater, owner }: WorldCell) => !isWater && owner === NO_OWNER;
  const land = [...net.walkFrom([net.getById(getHomeCellId())!]).keys()]
    .filter(isFree)
    .filter((_, place) => place % 4 !== 3)
    .slice(0, CELLS);
  for (const cell of land) giveCell(cell, PLAYER_OWNER);
  for (const { id } of net.walkFrom(land, isFree, 1).keys()) WorldExplorationCenter.complete(id);
  return land;
}

/** Only every other source explores, since explorers who are out hold back conquests. */
function setUpSources(land: readonly WorldCell[]): void {
  const free = TaskDispatchService.listAvailableMembers(true);
  for (const member of free) member.realm = TEAM_REALM;
  for (let branch = 0; branch < BRANCHES; branch++) {
    const duties: BranchSwitch[] = ['branchDefenseEnabled', 'branchConquestEnabled'];
    if (branch % 2 === 0) duties.push('branchExplorationEnabled');
    addAutonomousBranch(land[(branch * CELLS) / BRANCHES], free.splice(0, TEAM_SIZE), duties);
  }
  for (let preset = 0; preset < PRESETS; preset++) {
    const settings = { explore: preset % 2 === 0, conquer: true, defend: true, adventure: true };
    addAutonomousPreset(free.splice(0, TEAM_SIZE), settings);
  }
}

/** Whole frames of logic, and the autonomy's own slices, in a sect with 300 cells, ten branches and six presets. */
export async function benchAutonomy(): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  await startLargeSect();
  await startServices({ land: true });
  visitWorldMap(WorldMapCellData.shared!);
  for (const member of DiscipleRepository.listLiving()) member.lifespan = 5000;
  setUpSources(takeLand(WorldMapCellData.shared!));
  await passMonths(WARM_UP_MONTHS);

  const frames: number[] = [];
  const slices: number[] = [];
  const teams = new Set<string>();
  MonthSettlement.jobTimed.add(({ label, ms }) => label === 'PlayerBranchSectService' && slices.push(ms));
  await passMonths(MONTHS, async () => {
    const startedAt = Time.now();
    const flushed = runFrame();
    frames.push(Time.now() - startedAt);
    await flushed;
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
