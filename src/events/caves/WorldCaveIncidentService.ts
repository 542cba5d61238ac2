// Not built yet: caves that open in the world; until then none does.
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { CaveIncident } from './CaveIncident';

export const WORLD_CAVE_EXPEDITION_MEMBER_LIMIT = 5;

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

  static getById(_id: string): CaveIncident | null {
    return null;
  }

  static attachPlayerTask(_caveId: string, _taskId: string): void {}

  /** After a victory the cave grants its reward and turns the commission back into an exploration. */
  static onPlayerCombatResolved(_taskId: string, _result: TaskCombatResult): void {}
}
