/*
 * Describes the detachments that forces send, adds them to the world state and sets how they are
 * read from a save. `forceDefenseFields` starts with no detachments and gives `readEntries` the
 * test for an entry along with the optional numbers of the way back. `listDeployments` then reads
 * the records from the current save.
 */
import { isText } from '../../base/fields';
import { each, listOf, numbers, oneOf, shape, texts } from '../../base/shapes';
import { getCurrentSave } from '../../core/save/currentSave';
import { readEntries, type WorldFields } from '../../world/WorldFields';

/** A detachment that a force sends against one of the player's conquests. Months may have fractions. */
export interface ForceDefenseDeployment {
  id: string;
  playerTaskId: string;
  forceId: string;
  targetCellId: string;
  targetCellName: string;
  sourceType: 'stronghold' | 'headquarters';
  sourceStrongholdId?: string;
  sourceCellId: string;
  /** Strongest first. */
  memberIds: string[];
  power: number;
  startedAtMonth: number;
  startedAtMonthProgress: number;
  travelMonths: number;
  arrivalAtMonth: number;
  status: 'travelling' | 'stationed' | 'returning';
  stationedAtMonth?: number;
  returnStartedAtMonth?: number;
  /** How far along its route the detachment turned back, from 0 to 1. */
  returnStartedRouteProgress?: number;
  returnTravelMonths?: number;
  returnArrivalAtMonth?: number;
}

/**
 * Gives an empty list when no save is loaded. The array is new but its records are those of the
 * save, so changing one changes the world state.
 */
export function listDeployments(): ForceDefenseDeployment[] {
  return Object.values(getCurrentSave()?.world.forceDefenseDeployments ?? {});
}

declare module '../../world/WorldState' {
  interface WorldState {
    forceDefenseDeployments: Record<string, ForceDefenseDeployment>;
  }
}

/**
 * A status added to the interface must be added here too, or saved detachments that have it fail
 * this test.
 */
const isUsableDeployment = shape<ForceDefenseDeployment>(
  texts('id', 'playerTaskId', 'forceId', 'targetCellId', 'targetCellName', 'sourceCellId'),
  each(oneOf('travelling', 'stationed', 'returning'), 'status'),
  each(listOf(isText), 'memberIds'),
  numbers('power', 'startedAtMonth', 'startedAtMonthProgress', 'travelMonths', 'arrivalAtMonth'),
);

export const forceDefenseFields = {
  forceDefenseDeployments: {
    start: {},
    read: readEntries(
      isUsableDeployment,
      numbers('returnStartedAtMonth', 'returnStartedRouteProgress'),
      numbers('returnTravelMonths', 'returnArrivalAtMonth'),
    ),
  },
} satisfies Partial<WorldFields>;
