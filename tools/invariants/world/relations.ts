/*
 * Checks how the forces stand to each other and to the sect. Favour is stored per pair of forces
 * and drifts yearly, while the diplomatic state is stored per force and has to agree with what
 * became of that force. Both checks read the saved world, with the clock, the map and the overlord
 * taken from services.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { ForceDiplomacyService as Diplomacy } from '../../../src/diplomacy/ForceDiplomacyService';
import { FORCE_DIPLOMACY_NAMES } from '../../../src/diplomacy/ForceRelation';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { type Invariant, isWhole, requireAll } from '../Invariant';

/** With many strong neighbours, since a simulated month has few frames and each surveys a few people. */
const LONGEST_SURVEY_YEARS = 10;

export const RELATION_INVARIANTS: readonly Invariant[] = [
  {
    name: 'favour',
    *check({ world }) {
      for (const [pair, record] of Object.entries(world.forceRelationsByPair)) {
        // Sorting gives each pair a single key: 'a|b' passes, while 'b|a' and 'a|a' fail. Without
        // a separator `right` is undefined and the comparison is false.
        const [left, right] = pair.split('|');
        yield* requireAll(
          { pair, ...record },
          {
            'the pair is sorted': left < right,
            'the favour is whole and in range': isWhole(record.favor, -100, 100),
            'the last change is not in the future': isWhole(
              record.lastChangedMonth,
              0,
              GameTimeService.totalMonths,
            ),
          },
        );
      }
      // Challenge mode waits for its power surveys.
      const { year } = GameTimeService.getDate();
      const settledYear = world.lastAnnualForceRelationYear;
      // In year 30 the drift may have been settled for any year from 20 to 30. A later year fails
      // as well as an older one, and without the map the rule is waived.
      yield* requireAll(
        { year, settledYear },
        {
          'the yearly drift keeps up':
            !WorldMapCellData.shared || isWhole(settledYear, year - LONGEST_SURVEY_YEARS, year),
        },
      );
    },
  },
  {
    name: 'diplomatic states',
    *check({ world }) {
      for (const [forceId, state] of Object.entries(world.forceDiplomacyById)) {
        // Undefined for a force without a runtime entry, which then passes the last rule below.
        const status = world.forceRuntimeById[forceId]?.status;
        // War needs the force in the known list, so a missing list fails too. A defeated force may
        // keep its state if another force defeated it; that entry can be read without `?.` because
        // the status came from it.
        yield* requireAll(
          { forceId, state, status },
          {
            'the state is a known one': state in FORCE_DIPLOMACY_NAMES,
            'an enemy is known to the player':
              state !== 'war' || Boolean(world.knownForceIds?.includes(forceId)),
            'the sect is not at war with its overlord':
              state !== 'war' || !Diplomacy.isPlayerOverlord(forceId),
            'a force that the sect destroyed has no ties':
              status !== 'defeated' ||
              state === 'none' ||
              Boolean(world.forceRuntimeById[forceId].defeatedByForceId),
          },
        );
      }
    },
  },
];
