import { GameTimeService } from '../../core/time/GameTimeService';
import { MonthSettlement } from '../../core/time/MonthSettlement';
import type { Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  type MemberSettingsState,
  memberSettingsSection,
} from '../../members/settings/MemberSettingsSection';
import { getMemberBreakthroughGroupIndex } from '../../members/settings/memberRuleGroups';
import { ALL_RULES, getChangedRules, MemberRule } from './MemberRule';
import { isCurrentMember, MemberRuleRunner } from './MemberRuleRunner';
import { TalentPillSaver } from './TalentPillSaver';

const MAX_STEPS_PER_FRAME = 32;
const MAX_ACTIONS_PER_FRAME = 4;
const FRAME_BUDGET_MS = 2;
/** While the queue is busy, screens are told of changed members at most this often. */
const NOTIFICATION_INTERVAL_MS = 200;

/** Each step ends with an action (a pill or a breakthrough) or with the end of a member's rules. */
type Work = Steps<void, 'action' | 'member'>;

/** The requested automation work of one loaded game. Nothing is saved: a new queue starts with every rule for everyone. */
export class AutomationQueue {
  private readonly saver = new TalentPillSaver();
  readonly runner = new MemberRuleRunner(() => this.saver.request());

  private work: Work | null = null;
  private rosterMask = ALL_RULES;
  /** In the order of the first request. */
  private readonly memberMasks = new Map<DiscipleRecord, number>();
  /** The settings as they were when the roster was last planned, if they have changed since. */
  private previousSettings: MemberSettingsState | null = null;
  private lastNotifiedAt = 0;

  get isIdle(): boolean {
    return !this.work && this.rosterMask === 0 && !this.previousSettings && this.memberMasks.size === 0;
  }

  requestForAll(mask: number): void {
    this.rosterMask |= mask;
  }

  request(member: DiscipleRecord, mask: number): void {
    if (isCurrentMember(member)) this.memberMasks.set(member, (this.memberMasks.get(member) ?? 0) | mask);
  }

  requestChangesSince(settings: MemberSettingsState): void {
    this.previousSettings ??= settings;
  }

  requestWaitingBreakthroughs(): void {
    for (const member of this.runner.waitingForPill) this.request(member, MemberRule.breakthrough);
    this.runner.waitingForPill.clear();
  }

  requestDueRules(): void {
    this.requestDue(this.runner.expiryMonths, MemberRule.cultivationPill);
    this.requestDue(this.runner.retryMonths, MemberRule.breakthrough);
  }

  runFrame(): void {
    if (!this.isIdle) this.runSteps();
    if (this.isIdle) this.saver.saveIfDue();
  }

  private requestDue(dueMonths: Map<DiscipleRecord, number>, rule: number): void {
    for (const [member, month] of dueMonths) {
      if (month > GameTimeService.totalMonths) continue;
      dueMonths.delete(member);
      this.request(member, rule);
    }
  }

  private runSteps(): void {
    const startedAt = Time.now();
    DiscipleRepository.deferRuntimeNotifications(() => {
      let actions = 0;
      for (let steps = 0; steps < MAX_STEPS_PER_FRAME && actions < MAX_ACTIONS_PER_FRAME; steps++) {
        if (this.step() === 'action') actions++;
        if (this.isIdle || Time.now() - startedAt >= FRAME_BUDGET_MS) return;
      }
    });
    if (this.isIdle || Time.now() - this.lastNotifiedAt >= NOTIFICATION_INTERVAL_MS) {
      this.lastNotifiedAt = Time.now();
      DiscipleRepository.flushDeferredRuntimeNotifications();
    }
    MonthSettlement.jobTimed.notify({ label: 'MemberAutoBreakthroughService', ms: Time.now() - startedAt });
  }

  private step(): 'action' | 'member' | null {
    this.work ??=
      this.rosterMask !== 0 || this.previousSettings ? this.serveRoster() : this.serveNextMember();
    try {
      const step = this.work.next();
      if (!step.done) return step.value;
    } catch (error) {
      console.warn('[MemberAutoBreakthroughService] 自动配置步骤失败，已停止该步骤', error);
    }
    this.work = null;
    return null;
  }

  /** Serves the members by rank, so that scarce pills go to the most important ones. */
  private *serveRoster(): Work {
    const { rosterMask, previousSettings } = this;
    this.rosterMask = 0;
    this.previousSettings = null;
    const settings = memberSettingsSection.state;
    const plan = DiscipleRepository.getLivingGrowthSnapshot().map(member => ({
      member,
      rank: getMemberBreakthroughGroupIndex(member),
      mask: rosterMask | (previousSettings ? getChangedRules(member, previousSettings, settings) : 0),
    }));
    for (const { member, mask } of plan.filter(({ mask }) => mask !== 0).sort((a, b) => a.rank - b.rank)) {
      yield 'member';
      yield* this.serve(member, mask);
    }
  }

  private serveNextMember(): Work {
    const [member] = this.memberMasks.keys();
    return this.serve(member, 0);
  }

  /** Runs the given rules together with those requested for the member alone. */
  private *serve(member: DiscipleRecord, mask: number): Work {
    const rules = mask | (this.memberMasks.get(member) ?? 0);
    this.memberMasks.delete(member);
    try {
      for (const _ of this.runner.run(member, rules)) yield 'action';
    } catch (error) {
      console.warn(`[MemberAutoBreakthroughService] ${member.id}自动用丹失败，跳过本次安排`, error);
    }
  }
}
