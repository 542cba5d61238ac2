import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { bindNpcGrowth, unbindNpcGrowth } from '../../members/npc/NpcGrowthBinding';
import { notifyNpcLifeEnded } from '../../members/npc/NpcGrowthRules';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { type ForceRosterMember, isLivingMember } from '../../world/rosters/ForceRosterMember';
import { type EvolutionEventHeap, getMemberEventKey } from './EvolutionEventHeap';
import { resolveGrowth } from './growthRecords';
import {
  attemptBreakthrough,
  dieOfOldAge,
  type GrowingMember,
  getDeathMonth,
  getNextGrowthMonth,
  isGrowing,
  planCultivation,
} from './NpcLifeRules';
import { removeDeadFromActiveGroups } from './removeDeadFromActiveGroups';

/**
 * The members of all forces in one game. Each living one has a single event in the queue, at the next month in which
 * something can happen to it; until then its record computes its values from the clock.
 */
export class NpcLives {
  /** Includes the fallen. */
  readonly membersById = new Map<string, ForceRosterMember>();
  /** The forces whose posts may have to be refilled. */
  readonly forceIdsWithVacancies = new Set<string>();
  /** Set when a member has changed in a way that screens show. Whoever tells them clears it. */
  hasUnreportedChanges = false;
  /** Set while a member is being handled. Records then read as of this month, which may lie behind the clock. */
  private eventMonth: number | null = null;

  constructor(
    private readonly save: GameSave,
    private readonly queue: EvolutionEventHeap,
  ) {}

  /** Starts the member's growth, unless it has already started. */
  attach(member: ForceRosterMember, month: number): void {
    const { disciple } = member;
    if (this.membersById.get(disciple.id) === member) return;
    this.membersById.set(disciple.id, member);
    if (!isLivingMember(member)) return;

    const growth = resolveGrowth(member, month);
    const needsPlan = growth !== member.growth || growth.nextAttemptMonth <= 0;
    member.growth = growth;
    bindNpcGrowth(disciple, growth, member.aptitudeTier, this.now, () => this.handleOutsideChange(member));
    this.asOf(month, () => this.schedule(member, month, needsPlan));
  }

  detach({ disciple }: ForceRosterMember): void {
    this.membersById.delete(disciple.id);
    this.queue.remove(getMemberEventKey(disciple.id));
  }

  /** Call when the member's circumstances have changed. */
  reschedule(member: ForceRosterMember): void {
    this.schedule(member, this.now(), true);
  }

  resolveEvent(member: ForceRosterMember, month: number): void {
    if (!isGrowing(member)) return;
    this.asOf(month, () => {
      if (month >= getDeathMonth(member)) {
        this.endLife(member, month);
        return;
      }
      const forceLevel = this.getStandingForceLevel(member);
      if (forceLevel !== null && attemptBreakthrough(member, month, forceLevel)) {
        this.noteChange(member);
      }
      this.reschedule(member);
    });
  }

  /** The records of a game that is no longer loaded stay at its stored month. */
  private readonly now = (): number =>
    getCurrentSave() === this.save
      ? (this.eventMonth ?? GameTimeService.totalMonths)
      : this.save.time.totalMonths;

  private asOf(month: number, work: () => void): void {
    this.eventMonth = month;
    try {
      work();
    } finally {
      this.eventMonth = null;
    }
  }

  private handleOutsideChange(member: ForceRosterMember): void {
    if (this.eventMonth !== null || getCurrentSave() !== this.save) return;
    this.reschedule(member);
    this.noteChange(member);
  }

  /** Only a death can vacate a post. Looking for vacancies after every change would double the cost of a month. */
  private noteChange(member: ForceRosterMember): void {
    this.hasUnreportedChanges = true;
    if (!isLivingMember(member)) this.forceIdsWithVacancies.add(member.forceId);
  }

  /** Null for a defeated or unknown force, whose members only age. */
  private getStandingForceLevel({ forceId }: ForceRosterMember): number | null {
    return ForceSettlementService.isDefeated(forceId) ? null : (getForceDefinition(forceId)?.level ?? null);
  }

  private schedule(member: ForceRosterMember, month: number, needsPlan: boolean): void {
    const key = getMemberEventKey(member.disciple.id);
    if (!isGrowing(member)) {
      this.queue.remove(key);
      return;
    }
    const forceLevel = this.getStandingForceLevel(member);
    if (needsPlan || (forceLevel === null && member.growth.cultivationRate > 0)) {
      planCultivation(member, month, forceLevel);
    }
    const growthMonth = forceLevel === null ? Infinity : getNextGrowthMonth(member, month);
    const dueMonth = Math.min(getDeathMonth(member), member.growth.nextAttemptMonth, growthMonth);
    this.queue.set({ key, member, month: Math.max(month, dueMonth) });
  }

  private endLife(member: GrowingMember, month: number): void {
    dieOfOldAge(member, month);
    unbindNpcGrowth(member.disciple);
    delete (member as ForceRosterMember).growth;
    this.noteChange(member);
    removeDeadFromActiveGroups(this.save.world, member, this.membersById);
    notifyNpcLifeEnded(member.disciple.id);
  }
}
