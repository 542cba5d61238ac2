/*
 * Lists the moves that change the player's land: building, moving and dismantling mines and
 * branches, relocating the headquarters, and tending fixed formations. Each move derives its
 * candidates from the current save and the shared map when it is played, then passes one to a game
 * service and reports the service's ok flag. Both a loaded save and the map data must therefore
 * exist before a move is played.
 */
import { getCurrentSave } from '../../../src/core/save/currentSave';
import type { FixedFormationRecord } from '../../../src/expansion/formations/FixedFormationRecord';
import { WorldFixedFormationService as Formations } from '../../../src/expansion/formations/WorldFixedFormationService';
import { BranchRelocationService } from '../../../src/expansion/territory/BranchRelocationService';
import { PlayerHeadquartersService as Headquarters } from '../../../src/expansion/territory/PlayerHeadquartersService';
import type { TerritoryBuildingType } from '../../../src/expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService as Buildings } from '../../../src/expansion/territory/WorldTerritoryBuildingService';
import { EnvironmentAura } from '../../../src/growth/cultivation/EnvironmentAura';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import type { WorldCell } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { findBest, type Move, type Outcome, type Random, withOneOf } from '../Move';
import { canSpare } from '../sect/buildings';

/**
 * Looked up on each call instead of being stored at import, when the shared map may not exist yet.
 */
const getLand = () => WorldMapCellData.shared!;
const getAura = (cell: WorldCell) => getLand().getResourcePreview(cell).aura;

/**
 * Ids that the map doesn't know are dropped, so callers only get real cells.
 */
function listOwnCells(): WorldCell[] {
  return getCurrentSave()!.world.playerTerritoryCellIds.flatMap(id => getLand().getCellById(id) ?? []);
}

/**
 * Leaves out the headquarters' cell as well as cells with a building, since the headquarters is
 * checked by its own service.
 */
function listEmptyCells(): WorldCell[] {
  return listOwnCells().filter(
    ({ id }) => id !== Headquarters.getCurrentCellId() && !Buildings.getByCell(id),
  );
}

/**
 * The service answers with a reason when building is impossible, so a cell qualifies when there is
 * none. The result depends on the type: a cell may suit a mine and not a branch.
 */
function listSites(type: TerritoryBuildingType): WorldCell[] {
  return listOwnCells().filter(cell => !Buildings.getConstructionUnavailableReason(getLand(), cell, type));
}

/**
 * Gathers the formations of all owned cells, whatever their state; whether the action applies to
 * the chosen one is left to the service, whose ok flag becomes the outcome.
 */
function withFormation(random: Random, act: (formation: FixedFormationRecord) => { ok: boolean }): Outcome {
  const formations = listOwnCells().flatMap(({ id }) => Formations.listByCell(id));
  return withOneOf(random, formations, formation => act(formation).ok);
}

export const TERRITORY_MOVES: readonly Move[] = [
  {
    name: 'build a mine',
    timesPerYear: 1,
    play: random =>
      withOneOf(
        random,
        listSites('spirit_vein_mine'),
        ({ id }) => Buildings.buildSpiritVeinMine(getLand(), id).ok,
      ),
  },
  {
    name: 'build a branch',
    timesPerYear: 0.15,
    play: random =>
      withOneOf(random, listSites('branch_sect'), ({ id }) => Buildings.buildBranchSect(getLand(), id).ok),
  },
  {
    name: 'move a branch',
    timesPerYear: 0.1,
    // Two nested choices: first the branch, then an empty cell for it. The outcome of the inner
    // choice is passed on as the outcome of the whole move.
    play: random =>
      withOneOf(random, Buildings.listBranches(), branch =>
        withOneOf(
          random,
          listEmptyCells(),
          ({ id }) => BranchRelocationService.startBranchRelocation(getLand(), branch.id, id).ok,
        ),
      ),
  },
  {
    name: 'dismantle a mine or branch',
    timesPerYear: 0.04,
    // Both kinds come from one list, but a branch is dismantled through the task dispatcher and a
    // mine directly through the building service.
    play: random =>
      withOneOf(
        random,
        Buildings.listAll(),
        ({ id, type }) =>
          (type === 'branch_sect' ? Dispatch.dismantleBranch(id) : Buildings.dismantle(id)).ok,
      ),
  },
  {
    name: 'move the headquarters',
    timesPerYear: 0.2,
    play() {
      // Every point of aura makes the whole sect cultivate faster.
      const best = findBest(listEmptyCells(), getAura);
      // The new cell must be strictly better: if the best empty cell has an aura of 30 and the
      // current value is also 30, the move returns null and nothing is spent. The check for a
      // missing cell comes first because getAura needs one.
      if (!best || getAura(best) <= EnvironmentAura.get() || !canSpare(Headquarters.getCostLingShi()))
        return null;
      return Headquarters.startRelocation(getLand(), best.id).ok;
    },
  },
  {
    name: 'switch a fixed formation',
    timesPerYear: 0.2,
    // Flips the state of the chosen formation, so the same move serves for switching on and off.
    play: random =>
      withFormation(random, ({ id, active }) =>
        active ? Formations.deactivate(id) : Formations.activate(id),
      ),
  },
  {
    name: 'repair a fixed formation',
    timesPerYear: 0.2,
    play: random => withFormation(random, ({ id }) => Formations.repair(id)),
  },
  {
    name: 'dismantle a fixed formation',
    timesPerYear: 0.02,
    play: random => withFormation(random, ({ id }) => Formations.dismantle(id)),
  },
];
