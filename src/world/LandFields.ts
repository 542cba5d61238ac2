import { isNumber, isText, readIds } from '../base/fields';
import type { MapPoint } from '../base/MapPoint';
import { numbers, shape } from '../base/shapes';
import { ifSound, type WorldFields } from './WorldFields';
import { getPlayerHeadquartersCellId } from './WorldState';

declare module './WorldState' {
  interface WorldState {
    revealedCellIds: string[];
    scoutedCellIds: string[];
    /** In the order in which the player learned of them. */
    knownForceIds?: string[];
    playerTerritoryCellIds: string[];
    playerStartCellId?: string;
    playerStartMapPoint?: MapPoint;
    playerHeadquartersCellId?: string;
    playerHeadquartersMapPoint?: MapPoint;
    /** The aura of the headquarters cell, from 0 to 100. */
    sectAura?: number;
    territoryPopulation?: number;
  }
}

const isPoint = shape<MapPoint>(numbers('x', 'y'));
const readPoint = ifSound(isPoint);

/** The sect's seat and land, and what it knows of the map. Older records store only where the sect was founded. */
export const landFields = {
  revealedCellIds: { start: [], read: readIds },
  scoutedCellIds: { start: [], read: readIds },
  knownForceIds: { read: stored => (stored === undefined ? undefined : readIds(stored)) },
  playerTerritoryCellIds: {
    start: [],
    read: (stored, { world }) => readIds([...readIds(stored), getPlayerHeadquartersCellId(world)]),
  },
  playerStartCellId: { read: ifSound(isText) },
  playerStartMapPoint: { read: readPoint },
  playerHeadquartersCellId: { read: (_, { world }) => getPlayerHeadquartersCellId(world) ?? undefined },
  playerHeadquartersMapPoint: {
    read: (stored, { world }) => {
      const { playerStartCellId, playerStartMapPoint: start } = world;
      const hasMoved =
        getPlayerHeadquartersCellId(world) !== getPlayerHeadquartersCellId({ playerStartCellId });
      return readPoint(stored) ?? (isPoint(start) && !hasMoved ? { x: start.x, y: start.y } : undefined);
    },
  },
  sectAura: { read: ifSound(isNumber) },
  territoryPopulation: { read: ifSound(isNumber) },
} satisfies Partial<WorldFields>;
