// Not built yet: caves that open in the world; until then none does.
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { CaveIncident } from './CaveIncident';

export type CaveChangeKind = 'appearance' | 'phase' | 'resolved' | 'progress' | 'decision';

export class WorldCaveIncidentService {
  static ensureStarted(_cells: WorldMapCellData): void {}

  static onChanged(_listener: (incident: CaveIncident, kind: CaveChangeKind) => void): () => void {
    return () => {};
  }

  /** The latest incident, whether open or not. */
  static getCurrentIncident(): CaveIncident | null {
    return null;
  }

  static isVisibleOnMap(_incident: CaveIncident): boolean {
    return false;
  }

  /** From 0 to 255; the marker fades out after the incident ends. */
  static getMapMarkerOpacity(_incident: CaveIncident): number {
    return 255;
  }

  static getRemainingProtectionMonths(_incident: CaveIncident): number {
    return 0;
  }

  static getRemainingDisappearMonths(_incident: CaveIncident): number {
    return 0;
  }
}
