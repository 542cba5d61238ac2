import type { MapPoint } from '../../base/MapPoint';

export interface HeadquartersRelocation {
  fromCellId: string;
  fromName: string;
  targetCellId: string;
  targetName: string;
  targetMapPoint: MapPoint;
  targetAura: number;
  startedAtMonth: number;
  completesAtMonth: number;
  costLingShi: number;
}
