// Puts everything that the large sect can do by itself to work, for the benchmarks.
import { WorldExplorationCenter } from '../../../src/expansion/conquest/WorldExplorationCenter';
import type { BranchSwitch } from '../../../src/expansion/territory/TerritoryBuildingRecord';
import { listFacilities } from '../../../src/production/facilities';
import { isWorking } from '../../../src/production/facility/WorkSlot';
import { HerbGardenRepository } from '../../../src/production/herbs/HerbGardenRepository';
import { PeakAutoCraftService } from '../../../src/production/PeakAutoCraftService';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import {
  addWorker,
  grantSlot,
  listAllRecipes,
  stockWorkshop,
  teachCraftGongfa,
} from '../../../src/testing/production/production';
import { addAutonomousBranch, addAutonomousPreset } from '../../../src/testing/tasks/autonomy';
import { getHomeCellId } from '../../../src/testing/teams';
import { giveCell } from '../../../src/testing/wars';
import { CellNet } from '../../../src/world/cells/CellNet';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../../src/world/cells/WorldCell';
import type { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';

export const CELLS = 300;
const BRANCHES = 10;
const PRESETS = 6;
const TEAM_SIZE = 6;
const TEAM_REALM = 40;
/** More than are needed, so that no slot stands empty when a member dies. */
const EXTRA_WORKERS = 10;

/** Gives the sect three in four of the nearest free cells and reveals the others, which become its targets. */
export function takeLand(cells: WorldMapCellData): WorldCell[] {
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
export function setUpSources(land: readonly WorldCell[]): void {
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

/** Every recipe is owned and stocked, which is the most work for the automatic choice. */
export function equipWorkshops(): void {
  for (const { kind, slots } of listFacilities()) {
    for (const recipe of listAllRecipes(kind)) stockWorkshop(kind, 1000, recipe);
    for (const [index, slot] of slots.entries()) grantSlot(slot, 1 + (index % 6));
    for (let count = 0; count < EXTRA_WORKERS; count++) teachCraftGongfa(kind, addWorker(kind, 250));
  }
  HerbGardenRepository.setAutomaticPlanting(true);
  for (const peak of ['dan', 'qi', 'fu', 'zhen'] as const)
    PeakAutoCraftService.setEnabled(peak, true, 'low_stock');
}

export const listWorkingSlots = () => listFacilities().flatMap(({ slots }) => slots.filter(isWorking));
