// Not built yet: beast tides; until then none occurs.
import type { TaskCombatOutcome } from '../../combat/task/TaskCombatResult';
import { getCurrentSave } from '../../core/save/currentSave';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldNpcGroupMember } from '../../world/groups/WorldNpcGroup';
import type { BeastTideGroup } from './WorldBeastTideState';

export class WorldBeastTideService {
  static ensureStarted(_cells: WorldMapCellData): void {}

  /** A group of the current tide. */
  static getGroup(groupId: string): BeastTideGroup | null {
    return getCurrentSave()?.world.beastTide.activeEvent?.groups.find(({ id }) => id === groupId) ?? null;
  }

  static getGroupCombatMembers(_group: BeastTideGroup): WorldNpcGroupMember[] {
    return [];
  }

  /** Defeats the group or lets it march on. False unless it is engaged with this commission. */
  static settleRealtimeBattle(
    _taskId: string,
    _groupId: string,
    _outcome: TaskCombatOutcome,
    _method: '守御' | '阻击',
  ): boolean {
    return false;
  }
}
