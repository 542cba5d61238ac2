import { isNumber, readIds } from '../../base/fields';
import { ifSound, type WorldFields } from '../../world/WorldFields';

declare module '../../world/WorldState' {
  interface WorldState {
    /** Cells explored while no cell data was loaded; their neighbours are still to be scouted. */
    pendingExplorationScoutOriginIds: string[];
    territoryTributeBoostUntilMonth?: number;
  }
}

export const conquestFields = {
  pendingExplorationScoutOriginIds: { start: [], read: readIds },
  territoryTributeBoostUntilMonth: { read: ifSound(isNumber) },
} satisfies Partial<WorldFields>;
