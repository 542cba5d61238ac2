/*
 * Fills the rosters of forces up to their capacity, a little in each background frame. `enroll`
 * and `openPass` put a force's next recruitment month into the shared event heap, and a pass that
 * is open waits in `pending`. `workInBackground` turns elapsed seconds into steps, and each step
 * advances one generator for the first waiting force. The save holds the schedule, the sequence
 * and the pending flag, but the half-run generator lives only in memory, so `enroll` restarts an
 * unfinished pass from its beginning.
 */
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { maintainForceRosterPositionsInSave } from '../../world/rosters/ForcePostMaintenance';
import { generateForceRecruitSteps } from '../../world/rosters/ForceRosterGenerator';
import { type ForceRosterMember, isLivingMember } from '../../world/rosters/ForceRosterMember';
import { toRosterMember } from '../../world/rosters/ForceRosterRepository';
import { type EvolutionEventHeap, getForceEventKey } from './EvolutionEventHeap';
import type { ForceEvolutionRecord } from './ForceEvolutionRecord';
import type { NpcLives } from './NpcLives';
import { getNextRecruitMonth, getRecruitSeed, getRecruitTier, getRosterCapacity } from './RecruitmentRules';

const RECRUIT_STEP_SECONDS = 0.05;

/** The recruitment passes of one game. They fall due with the months and are carried out in background frames. */
export class ForceRecruitment {
  /** In the order in which the forces are served. */
  private readonly pending = new Map<string, ForceEvolutionRecord>();
  /**
   * The running pass of the first force in `pending`. Setting a key that is already in the map
   * keeps its place, so reopening a pass can't pair this generator with another force.
   */
  private work: Steps<void> | null = null;
  private dueSteps = 0;
  /**
   * No force is served before this month. A failure moves it to the month after.
   */
  private retryMonth = 0;

  constructor(
    private readonly save: GameSave,
    private readonly queue: EvolutionEventHeap,
    private readonly lives: NpcLives,
  ) {}

  /** Takes up the force's stored schedule, or starts one in the cycle that includes `cycleMonth`. */
  enroll(force: ForceDefinition, cycleMonth: number, month: number): void {
    const records = (this.save.world.forceEvolutionById ??= {});
    // The record is shared with the save, so later changes to it are stored without being written
    // back.
    const record = (records[force.id] ??= { capacity: 0, nextRecruitMonth: 0, recruitSequence: 0 });
    record.capacity = getRosterCapacity(force);
    const { recruitScheduleVersion, nextRecruitMonth } = record;
    if (
      recruitScheduleVersion !== 1 ||
      !Number.isSafeInteger(nextRecruitMonth) ||
      nextRecruitMonth <= month
    ) {
      record.nextRecruitMonth = getNextRecruitMonth(cycleMonth, month);
      record.recruitScheduleVersion = 1;
    }
    if (record.pendingRecruitment) this.pending.set(force.id, record);
    this.queuePass(force.id, record);
  }

  /** Opens the pass that fell due in `month` and schedules the next one. Missed cycles are not made up for. */
  openPass(forceId: string, month: number): void {
    const record = this.save.world.forceEvolutionById?.[forceId];
    if (!record) return;
    // Scheduled before the check for defeat, so a defeated force keeps its place in the heap and
    // can recruit again if it is no longer defeated when a later month falls due.
    record.nextRecruitMonth = getNextRecruitMonth(month, GameTimeService.totalMonths);
    this.queuePass(forceId, record);
    if (ForceSettlementService.isDefeated(forceId)) return;
    record.pendingRecruitment = true;
    this.pending.set(forceId, record);
  }

  /** A device with few background frames takes several steps in each, or its rosters would die out. */
  workInBackground(seconds: number): void {
    // The fraction carries over: 0.12 seconds are 2.4 steps, so two are taken and 0.4 is left.
    // Steps are also used up while nothing waits, so idle time doesn't build up into a burst.
    this.dueSteps += seconds / RECRUIT_STEP_SECONDS;
    for (; this.dueSteps >= 1; this.dueSteps--) {
      if (this.pending.size > 0 && GameTimeService.totalMonths >= this.retryMonth) this.step();
    }
  }

  private queuePass(forceId: string, { nextRecruitMonth }: ForceEvolutionRecord): void {
    this.queue.set({ key: getForceEventKey(forceId), forceId, month: nextRecruitMonth });
  }

  private step(): void {
    // Needs at least one waiting force; the caller checks that.
    const [[forceId, record]] = this.pending;
    try {
      this.work ??= this.runPass(forceId, record);
      if (!this.work.next().done) return;
      record.pendingRecruitment = false;
      this.pending.delete(forceId);
    } catch (error) {
      console.warn('[WorldNpcEvolution] 本次招新暂停，下月继续', error);
      this.retryMonth = GameTimeService.totalMonths + 1;
      // The same seed would fail again, and a force that always fails must not hold up the others.
      record.recruitSequence++;
      this.pending.delete(forceId);
      this.pending.set(forceId, record);
    }
    // Reached when a pass has finished or failed, so the next step begins a new generator.
    this.work = null;
  }

  private *runPass(forceId: string, record: ForceEvolutionRecord): Steps<void> {
    const { save } = this;
    const force = getForceDefinition(forceId)!;
    const getRoster = () => save.world.forceRosters?.[forceId];
    // Zero also stands for a missing roster or a defeated force, which ends the pass. The dead
    // take up no place.
    const countFreePlaces = () => {
      const roster = getRoster();
      if (!roster || ForceSettlementService.isDefeated(forceId)) return 0;
      return record.capacity - roster.filter(isLivingMember).length;
    };

    const firstSequence = record.recruitSequence;
    for (let freePlaces = countFreePlaces(); freePlaces > 0; freePlaces--) {
      const sequence = record.recruitSequence + 1;
      const recruit = yield* this.generateRecruit(force, sequence);
      // Months may have passed during the generation.
      freePlaces = countFreePlaces();
      if (freePlaces <= 0) break;
      getRoster()!.push(recruit);
      this.lives.attach(recruit, GameTimeService.totalMonths);
      // Advanced only once the recruit has joined, so a recruit dropped for lack of a place leaves
      // its number to be used again.
      record.recruitSequence = sequence;
      yield;
    }
    // Without a new member the posts need no upkeep and nobody has to be notified.
    if (record.recruitSequence === firstSequence) return;
    maintainForceRosterPositionsInSave(save, forceId);
    yield;
    ForceKnowledgeService.notifyRosterChanged();
  }

  private *generateRecruit(force: ForceDefinition, sequence: number): Steps<ForceRosterMember> {
    const seed = getRecruitSeed(force.id, this.save.setup?.seed ?? 0, sequence);
    const npc = yield* generateForceRecruitSteps(force, seed, getRecruitTier(force, seed));
    // The sequence keeps ids unique within a force, so it must never be set back.
    npc.disciple.id = `npc_recruit_${force.id}_${sequence}`;
    npc.disciple.cultivation = 0;
    npc.disciple.location = `${force.name}驻地`;
    return { ...toRosterMember(npc), origin: 'generated', joinedAtMonth: GameTimeService.totalMonths };
  }
}
