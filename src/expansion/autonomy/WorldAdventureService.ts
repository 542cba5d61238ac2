// Not built yet: caves and secret realms that presets answer on their own; until then no commission is an adventure.
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';

export class WorldAdventureService {
  /** Null for a commission that isn't an adventure. */
  static getTaskStatus(_task: ActiveTaskEntry): string | null {
    return null;
  }
}
