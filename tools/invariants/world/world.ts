/*
 * Checks the base data that other world checks build on: the lists of owned and known cells, and
 * the force rosters. Rosters are compared with the force catalogue, and full member records are
 * passed on to the check for persons.
 */
import { listForces } from '../../../src/world/forces/ForceCatalog';
import { type Invariant, requireAll, requireUnique } from '../Invariant';
import { checkPerson } from '../members/members';

export const WORLD_INVARIANTS: readonly Invariant[] = [
  {
    name: 'territory',
    *check({ world }) {
      const { playerHeadquartersCellId: headquarters, playerTerritoryCellIds: territory = [] } = world;
      // Joined on purpose: a cell that is both revealed and scouted is a duplicate, so revealing a
      // scouted cell must take it out of the other list.
      const knownCells = [...(world.revealedCellIds ?? []), ...(world.scoutedCellIds ?? [])];
      yield* requireUnique(territory, 'owned cell', id => id);
      yield* requireUnique(knownCells, 'revealed or scouted cell', id => id);
      // A sect that has no headquarters yet passes.
      yield* requireAll(
        { headquarters, territory },
        { 'the sect owns its headquarters': !headquarters || territory.includes(headquarters) },
      );
    },
  },
  {
    name: 'force rosters',
    isSlow: true,
    *check({ world: { forceRosters = {} } }) {
      // Ids must be unique across the forces, not just within one roster.
      yield* requireUnique(Object.values(forceRosters).flat(), 'id', ({ disciple }) => disciple.id);
      // Goes by the catalogue, not by the stored keys, so a force whose roster is missing is
      // noticed.
      for (const { id } of listForces()) {
        yield* requireAll(id, { 'the force has a roster': id in forceRosters });
        for (const member of forceRosters[id] ?? []) {
          yield* requireAll(member, { 'the member is listed under its own force': member.forceId === id });
          // Shortened records skip the full check of a person.
          if (!member.isShortened) yield* checkPerson(member.disciple);
        }
      }
    },
  },
];
