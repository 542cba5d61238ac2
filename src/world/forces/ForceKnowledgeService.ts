import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { ForceRosterMember } from '../rosters/ForceRosterMember';
import { type ForceDefinition, getForceDefinition, listForces } from './ForceCatalog';

const listeners = new ListenerSet('ForceKnowledgeService');

/** Tracks which forces the player knows, and gives access to their members. */
export class ForceKnowledgeService {
  /** The listener is called after the month's work when forces became known or rosters changed. */
  static onChanged(listener: () => void): () => void {
    return listeners.add(listener);
  }

  static notifyRosterChanged(): void {
    GameTimeService.deferMonthUiTask(() => listeners.notify(), 'npc-roster-changed');
  }

  static markForceKnown(forceId: string): void {
    const save = getCurrentSave();
    if (!save || !getForceDefinition(forceId)) return;
    save.world.knownForceIds ??= [];
    const { knownForceIds } = save.world;
    if (knownForceIds.includes(forceId)) return;
    knownForceIds.push(forceId);
    GameTimeService.deferMonthUiTask(() => {
      if (getCurrentSave() === save) listeners.notify();
    }, `force-known:${forceId}`);
  }

  static isForceKnown(forceId: string): boolean {
    return getCurrentSave()?.world.knownForceIds?.includes(forceId) ?? false;
  }

  static listKnownForces(): ForceDefinition[] {
    const known = new Set(getCurrentSave()?.world.knownForceIds);
    return listForces().filter(force => known.has(force.id));
  }

  static isRegisteredForceOwner(owner: string | null | undefined): boolean {
    return getForceDefinition(owner) !== null;
  }

  /** Returns the stored array, not a copy: modifying it modifies the save. */
  static getForceMembers(forceId: string): ForceRosterMember[] {
    return getCurrentSave()?.world.forceRosters?.[forceId] ?? [];
  }
}
