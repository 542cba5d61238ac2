import { ListenerSet } from '../../base/ListenerSet';
import { perSave } from '../../core/save/currentSave';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { MemberAutoBreakthroughService } from '../automation/MemberAutoBreakthroughService';
import { BreakthroughService } from './BreakthroughService';

const getAcknowledged = perSave(() => new Set<DiscipleRecord>());

/** The member can break through, and the automation won't attempt it. */
export function waitsForPlayer(member: DiscipleRecord): boolean {
  return (
    BreakthroughService.canBreakthrough(member) &&
    (!MemberAutoBreakthroughService.isAutoBreakthroughEnabled(member) ||
      BreakthroughService.getAutomaticBlockReason(member) !== null)
  );
}

/** The member screen's reminder dots. Kept separate, so that the hub can read them without loading that screen. */
export class BreakthroughReminders {
  private static readonly changed = new ListenerSet('BreakthroughReminders');

  static isUnread(member: DiscipleRecord): boolean {
    return !getAcknowledged().has(member) && waitsForPlayer(member);
  }

  /**
   * Also forgets the acknowledgements of members who no longer wait, so that their next wait is reported again. The hub
   * asks after every advance, attempt and change of the automation settings.
   */
  static hasUnread(): boolean {
    const acknowledged = getAcknowledged();
    for (const member of acknowledged) if (!waitsForPlayer(member)) acknowledged.delete(member);
    return DiscipleRepository.getLivingGrowthSnapshot().some(BreakthroughReminders.isUnread);
  }

  /** Call when the player looks at the member. */
  static acknowledge(member: DiscipleRecord): void {
    if (!BreakthroughReminders.isUnread(member)) return;
    getAcknowledged().add(member);
    BreakthroughReminders.changed.notify();
  }

  static onChanged(listener: () => void): () => void {
    return BreakthroughReminders.changed.add(listener);
  }
}
