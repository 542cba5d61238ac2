import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { maintainForceRosterPositionsInSave } from '../../world/rosters/ForcePostMaintenance';
import { listForceDefinitions } from '../../world/rosters/ForceRosterGenerator';
import type { ForceRosterMember } from '../../world/rosters/ForceRosterMember';
import { DeadMemberPruning } from './DeadMemberPruning';
import { EvolutionEventHeap } from './EvolutionEventHeap';
import { ForceRecruitment } from './ForceRecruitment';
import { NpcLives } from './NpcLives';
import { getStaggeredCycleMonth } from './RecruitmentRules';

function reportFailure(error: unknown): void {
  console.warn('[WorldNpcEvolution] 本批演化未完成，保留人物与已完成进度，下次结算重试', error);
}

/** A member that fails is left without an event until its record changes or the game is loaded again. */
function runGuarded(work: () => void): void {
  try {
    work();
  } catch (error) {
    reportFailure(error);
  }
}

/** The evolution of one game's rosters. All of its state is rebuilt from the save after a load. */
export class RosterEvolution {
  isInitialized = false;
  private readonly queue = new EvolutionEventHeap();
  private readonly lives: NpcLives;
  private readonly recruitment: ForceRecruitment;
  private readonly pruning: DeadMemberPruning;
  private readonly dirtyForceIds = new Set<string>();
  private work: Steps<void> | null = null;

  constructor(private readonly save: GameSave) {
    this.lives = new NpcLives(save, this.queue);
    this.recruitment = new ForceRecruitment(save, this.queue, this.lives);
    this.pruning = new DeadMemberPruning(save, this.lives);
  }

  /** Call when other code has added members to the force or changed its state. */
  markDirty(forceId: string): void {
    this.dirtyForceIds.add(forceId);
  }

  /** The job that brings the rosters up to the present. It is shared until it has finished. */
  getWork(): Steps<void> {
    this.work ??= this.catchUp();
    return this.work;
  }

  recruitInBackground(deltaSeconds: number): void {
    if (!this.work) this.recruitment.workInBackground(deltaSeconds);
  }

  private *catchUp(): Steps<void> {
    try {
      if (!this.isInitialized) yield* this.initialize();
      yield* this.adoptRosterChanges();
      yield* this.resolveDueEvents();
      yield* this.refillPosts();
      if (this.lives.hasUnreportedChanges) ForceKnowledgeService.notifyRosterChanged();
      this.lives.hasUnreportedChanges = false;
    } catch (error) {
      reportFailure(error);
    } finally {
      this.work = null;
    }
  }

  private *initialize(): Steps<void> {
    const month = this.save.time.totalMonths;
    const forces = listForceDefinitions();
    for (const [index, force] of forces.entries()) {
      if (!this.save.world.forceRosters?.[force.id]) continue;
      runGuarded(() => this.recruitment.enroll(force, getStaggeredCycleMonth(index, forces.length), month));
      yield* this.forEachMember(force.id, member => this.lives.attach(member, month));
    }
    this.isInitialized = true;
    this.lives.hasUnreportedChanges = true;
  }

  private *adoptRosterChanges(): Steps<void> {
    for (const forceId of this.dirtyForceIds) {
      this.dirtyForceIds.delete(forceId);
      yield* this.forEachMember(forceId, member => {
        this.lives.attach(member, GameTimeService.totalMonths);
        this.lives.reschedule(member);
      });
      this.lives.forceIdsWithVacancies.add(forceId);
      this.lives.hasUnreportedChanges = true;
    }
  }

  /** Each event is resolved as of its own month, so that several months at once give the same result as one by one. */
  private *resolveDueEvents(): Steps<void> {
    while ((this.queue.peek()?.month ?? Infinity) <= GameTimeService.totalMonths) {
      const event = this.queue.pop()!;
      if ('member' in event) {
        runGuarded(() => this.lives.resolveEvent(event.member, event.month));
      } else {
        this.recruitment.openPass(event.forceId, event.month);
        yield* this.pruning.prune(event.forceId);
      }
      yield;
    }
  }

  private *refillPosts(): Steps<void> {
    const { forceIdsWithVacancies } = this.lives;
    for (const forceId of forceIdsWithVacancies) {
      forceIdsWithVacancies.delete(forceId);
      runGuarded(() => maintainForceRosterPositionsInSave(this.save, forceId));
      yield;
    }
  }

  private *forEachMember(forceId: string, visit: (member: ForceRosterMember) => void): Steps<void> {
    for (const member of [...ForceKnowledgeService.getForceMembers(forceId)]) {
      runGuarded(() => visit(member));
      yield;
    }
  }
}
