import { getCurrentSave } from '../../core/save/currentSave';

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

export function listDeployments(): ForceDefenseDeployment[] {
  return Object.values(getCurrentSave()?.world.forceDefenseDeployments ?? {});
}
