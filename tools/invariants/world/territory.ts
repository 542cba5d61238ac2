/*
 * Checks what has been built on the land: branches and other buildings, pending moves, and fixed
 * formations. Buildings and moves are judged together, because a move reserves its target cell
 * before anything stands there. Formations share one generator for the sect and for the other
 * forces, called with a flag that selects the owner and changes the lowest durability allowed.
 */
import { WORLD_FIXED_FORMATION_SLOT_COUNT } from '../../../src/expansion/formations/FixedFormationRules';
import { isBranch } from '../../../src/expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../../../src/expansion/territory/WorldTerritoryBuildingService';
import { PLAYER_OWNER } from '../../../src/world/cells/WorldCell';
import type { WorldState } from '../../../src/world/WorldState';
import { type Invariant, isWhole, requireAll, requireUnique, type Violation } from '../Invariant';

/**
 * The same rules serve two invariants, so that the larger set, the forces' formations, can be
 * marked slow while the sect's isn't.
 */
function* checkFormations(world: WorldState, isOwn: boolean): Generator<Violation> {
  const formations = Object.values(world.fixedFormations).filter(
    ({ ownerForceId }) => (ownerForceId === PLAYER_OWNER) === isOwn,
  );
  for (const field of ['slotIndex', 'formationType'] as const) {
    // The key joins owner, cell and value. Slot 0 may thus recur on another cell or under another
    // owner, but not twice for one owner on one cell; the second pass asks the same of the
    // formation type.
    yield* requireUnique(formations, field, each => `${each.ownerForceId} ${each.cellId} ${each[field]}`);
  }
  for (const formation of formations) {
    const { active, activatedOnce, currentDurability, maxDurability, slotIndex } = formation;
    // Slots count from 0, so the last is the count less one. Durability may be 0 just for an
    // inactive formation of another force; the sect's own and active ones need at least 1.
    yield* requireAll(formation, {
      'its slot exists': isWhole(slotIndex, 0, WORLD_FIXED_FORMATION_SLOT_COUNT - 1),
      "only a force's inactive formation is a ruin": isWhole(
        currentDurability,
        isOwn || active ? 1 : 0,
        maxDurability,
      ),
      'it is active only after its fee is paid': activatedOnce || !active,
    });
  }
}

export const TERRITORY_INVARIANTS: readonly Invariant[] = [
  {
    name: 'territory buildings',
    *check({ world, time }) {
      const buildings = Object.values(world.territoryBuildings);
      const branches = buildings.filter(isBranch);
      // The headquarters and the branches keep their moves in different places. Absent ones are
      // dropped here, so that the code below can read a target from each entry.
      const moves = [world.headquartersRelocation, ...branches.map(({ relocation }) => relocation)].filter(
        move => move !== undefined,
      );
      // A branch that moves from A to B takes up both cells until it arrives, so a building on B
      // or a second move to B is a duplicate.
      const sites = [
        ...buildings.map(({ cellId }) => cellId),
        ...moves.map(({ targetCellId }) => targetCellId),
      ];
      yield* requireUnique(sites, 'built or reserved cell', id => id);
      yield* requireUnique(
        branches.flatMap(branch => branch.stationedMemberRosterIndices),
        'stationed member',
        index => index,
      );
      for (const move of moves) {
        // In month 20 a move due in month 21 passes and one due in month 20 fails: moves have to
        // be completed and cleared before the check.
        yield* requireAll(move, { 'the move is not overdue': move.completesAtMonth > time.totalMonths });
      }
      for (const building of buildings) {
        // The lookup by cell has to come back to the same building, which fails if the service
        // finds nothing or another building there.
        yield* requireAll(building, {
          'its cell leads to it':
            WorldTerritoryBuildingService.getByCell(building.cellId)?.id === building.id,
          'no branch stands at the headquarters':
            !isBranch(building) || building.cellId !== world.playerHeadquartersCellId,
        });
      }
      // Counts branches alone; other territory buildings don't use up the limit.
      yield* requireAll(branches, {
        'the branches are within the limit':
          branches.length <= WorldTerritoryBuildingService.getBranchLimit(),
      });
    },
  },
  { name: "the sect's fixed formations", check: ({ world }) => checkFormations(world, true) },
  { name: "the forces' fixed formations", isSlow: true, check: ({ world }) => checkFormations(world, false) },
];
