/*
 * Gives the large sect a territory and writes it as a sample save. Land is chosen around the home
 * cell, explored and taken, then divided into mine sites and sites for branches and formations.
 * Time passes once in between: what is started before it can be finished, and what is started
 * after it stays under construction. The order of the cells matters throughout, because the roles
 * are handed out by position in the lists.
 */
import { InventoryRepository } from '../../../src/catalogs/items/InventoryRepository';
import {
  FIXED_FORMATION_TYPE_NAMES,
  type FixedFormationType,
} from '../../../src/catalogs/recipes/FormationTypes';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { isForceHeadquarters } from '../../../src/diplomacy/wars/targets';
import { WorldExplorationCenter } from '../../../src/expansion/conquest/WorldExplorationCenter';
import { getFormationDiagram } from '../../../src/expansion/formations/FixedFormationRules';
import { WorldFixedFormationService } from '../../../src/expansion/formations/WorldFixedFormationService';
import { BRANCH_SECT_DEFINITION } from '../../../src/expansion/territory/WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService as Buildings } from '../../../src/expansion/territory/WorldTerritoryBuildingService';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import { bootHeadless, passMonths, startServices } from '../../../src/testing/headless';
import { getHomeCellId } from '../../../src/testing/teams';
import {
  foundBranch,
  holdCell,
  isMineSite,
  layFormation,
  startBuilding,
  stockFixedPlate,
} from '../../../src/testing/territory';
import { CellNet } from '../../../src/world/cells/CellNet';
import { NO_OWNER, type WorldCell } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { visitWorldMap } from '../Simulation';
import { startLargeSect, writeSample } from './largeSect';

const CELL_COUNT = 60;
const MINE_SITES = 4;
const FREE_LAND_STEPS = 2;
/** How far beyond its border the sect has explored. */
const KNOWN_STEPS = 3;
const BRANCH_TEAM_SIZES = [8, 5, 3, 0];
const FORMATION_TYPES = Object.keys(FIXED_FORMATION_TYPE_NAMES) as FixedFormationType[];

/** The ways to the nearest sites for mines, filled up with other land, free land first. No force loses its seat. */
function chooseLand(net: CellNet, home: WorldCell): WorldCell[] {
  // Walks over land from home, going around water and the headquarters of forces. The order of
  // this list is used again for finding the ways and for the result.
  const reachable = [...net.walkFrom([home], cell => !cell.isWater && !isForceHeadquarters(cell)).keys()];
  const free = net.walkFrom([home], cell => !cell.isWater && cell.owner === NO_OWNER, FREE_LAND_STEPS).keys();
  const land = new Set([home]);
  for (const site of reachable.filter(isMineSite).slice(0, MINE_SITES)) {
    // Traces the way back from the site: each step goes to the earliest reached neighbour, until
    // it meets land already chosen. Home is in the set from the start, so the ways join up with it
    // or with one another.
    for (let cell = site; !land.has(cell); ) {
      land.add(cell);
      cell = reachable.find(({ neighbors }) => neighbors.includes(cell.index))!;
    }
  }
  // The limit is tested for each cell, and the set ignores duplicates. The ways to the mines are
  // already in, so they count towards the sixty but are never cut short by it.
  for (const cell of [...free, ...reachable]) if (land.size < CELL_COUNT) land.add(cell);
  // Restores the order of the walk, which `startTerritorySect` needs in order to take home from
  // the front.
  return reachable.filter(cell => land.has(cell));
}

function takeLand(cells: WorldMapCellData): WorldCell[] {
  const net = CellNet.of(cells.getCells());
  const land = chooseLand(net, cells.getCellById(getHomeCellId())!);
  // Explores the chosen land and a belt of three steps around it, whatever the terrain or owner,
  // before the cells are taken.
  for (const { id } of net.walkFrom(land, undefined, KNOWN_STEPS).keys()) WorldExplorationCenter.complete(id);
  land.forEach(holdCell);
  return land;
}

/** The first branch may act on its own, and the last is empty. */
function foundBranches(sites: WorldCell[]): void {
  const free = TaskDispatchService.listAvailableMembers().filter(
    ({ identity }) => identity !== 'sect_master',
  );
  // `splice` removes the members it hands out, so no one serves in two branches. The teams take 8,
  // 5 and 3 members, 16 in all, and the last gets none.
  const [first] = BRANCH_TEAM_SIZES.map((size, index) => foundBranch(sites[index], free.splice(0, size)));
  for (const key of ['branchAutonomyEnabled', 'branchDefenseEnabled', 'branchExplorationEnabled'] as const) {
    Buildings.setBranchPreference(first.id, key, true);
  }
}

/** Every type stands on a cell of its own. Of the three at the headquarters, one is worn and one switched off. */
function layFormations(home: WorldCell, sites: WorldCell[]): void {
  // Needs at least as many sites as there are formation types.
  for (const [index, type] of FORMATION_TYPES.entries()) {
    layFormation(sites[index].id, type, 'refined');
    stockFixedPlate(type);
  }
  layFormation(home.id, 'spirit_gather', 'spirit');
  WorldFixedFormationService.deactivate(layFormation(home.id, 'kill').id);
  const worn = layFormation(home.id, 'guard', 'treasure');
  // Leaves 40 percent, rounded down: a maximum of 125 becomes 50. The materials in the diagram are
  // then stocked for this same formation.
  worn.currentDurability = Math.floor(worn.maxDurability * 0.4);
  for (const { itemId, count } of getFormationDiagram(worn).materials) InventoryRepository.add(itemId, count);
}

/** Starts the large sect with sixty cells, mines, branches and formations. One mine and one branch are unfinished. */
async function startTerritorySect(): Promise<void> {
  await startLargeSect();
  await startServices({ land: true });
  const cells = WorldMapCellData.shared!;
  visitWorldMap(cells);
  const [home, ...land] = takeLand(cells);
  // The first mine site is built late, the second is skipped and stays without a mine, and the
  // others are built now.
  const [lateMine, , ...mines] = land.filter(isMineSite);
  // Takes every fourth of the remaining cells, at indexes 3, 7, 11 and so on, which spreads the
  // sites out. With 55 such cells that makes 13: one for the late branch and 12 others.
  const [lateBranch, ...sites] = land.filter(cell => !isMineSite(cell)).filter((_, index) => index % 4 === 3);
  for (const cell of mines) startBuilding(cell, 'spirit_vein_mine');
  await passMonths(BRANCH_SECT_DEFINITION.constructionMonths);
  // The branches are placed from the far end of the list and the formations from its start, so
  // they share cells only when the sites are few.
  foundBranches(sites.toReversed());
  startBuilding(lateMine, 'spirit_vein_mine');
  startBuilding(lateBranch, 'branch_sect');
  layFormations(home, sites);
  for (const { itemId, quantity } of BRANCH_SECT_DEFINITION.costItems)
    InventoryRepository.add(itemId, 10 * quantity);
  visitWorldMap(cells);
  // Completes the settlement of the month before the save is written.
  GameTimeService.finishMonthSettlementImmediately();
}

bootHeadless();
await startTerritorySect();
writeSample();
