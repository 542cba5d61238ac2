import { ListenerSet } from '../../base/ListenerSet';
import { once } from '../../base/once';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import type { InventoryChangeEvent } from '../../catalogs/items/WarehouseSection';
import { perSave } from '../../core/save/currentSave';
import { GameTimeDriver } from '../../core/time/GameTimeDriver';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isResting } from '../../members/memberRest';
import type { MemberSettingsState } from '../../members/settings/MemberSettingsSection';
import {
  getBreakthroughRuleGroup,
  getMemberSettingsForDisciple,
} from '../../members/settings/memberRuleGroups';
import { onHomecoming } from '../../members/whereabouts';
import { getPillBreakthroughEffect } from '../cultivation/BreakthroughPillTable';
import { type BreakthroughResult, BreakthroughService } from '../cultivation/BreakthroughService';
import { FULL_CULTIVATION } from '../cultivation/CultivationProgress';
import { CultivationService } from '../cultivation/CultivationService';
import { getCultivationPillDefinition } from '../pills/CultivationPillRules';
import { CultivationPillService } from '../pills/CultivationPillService';
import { PillToxicityService } from '../pills/PillToxicityService';
import { AutomationQueue } from './AutomationQueue';
import { isAutomaticMemberPill } from './automaticPillChoice';
import { ALL_RULES, MEMBER_PILL_RULES, MemberRule } from './MemberRule';

/** The frame that ends a month's settlement may have no time left for the automation. */
const FULL_FRAME_MS = 3;

const getQueue = perSave(save => (save ? new AutomationQueue() : null));

function request(member: DiscipleRecord, mask: number): void {
  getQueue()?.request(member, mask);
}

function handleBreakthrough({ disciple, succeeded }: BreakthroughResult): void {
  request(disciple, MEMBER_PILL_RULES | (succeeded ? MemberRule.cultivationPill : 0));
  const retryMonths = getQueue()?.runner.retryMonths;
  // A failure that leaves the bar full causes no later advance, so nothing else would prompt another attempt.
  const needsRetry =
    !succeeded &&
    disciple.cultivation >= FULL_CULTIVATION &&
    MemberAutoBreakthroughService.isAutoBreakthroughEnabled(disciple);
  if (needsRetry) retryMonths?.set(disciple, GameTimeService.totalMonths + 1);
  else retryMonths?.delete(disciple);
}

function handleStockChange({ id, ids = [id], added }: InventoryChangeEvent): void {
  const queue = getQueue();
  if (!added || !queue) return;
  if (ids.some(each => getPillBreakthroughEffect(each))) queue.requestWaitingBreakthroughs();
  if (ids.some(each => getCultivationPillDefinition(each))) queue.requestForAll(MemberRule.cultivationPill);
  if (ids.some(isAutomaticMemberPill)) queue.requestForAll(MEMBER_PILL_RULES);
}

/**
 * Makes breakthroughs and gives pills as the members' rule groups allow. Events only request work; it runs in small
 * steps after each frame's update, and never during a month settlement.
 */
export class MemberAutoBreakthroughService {
  private static readonly settingsChanged = new ListenerSet('MemberAutoBreakthroughService');

  static readonly ensureStarted = once(() => {
    const { breakthrough, cultivationPill, recovery } = MemberRule;
    let isSkipping = false;
    Time.on('afterUpdate', () => {
      if (GameTimeService.isMonthSettlementInProgress()) return;
      // Never twice in a row, or a device on which every frame is full would get no automation at all.
      isSkipping = !isSkipping && GameTimeDriver.frameWorkMs >= FULL_FRAME_MS;
      if (!isSkipping) getQueue()?.runFrame();
    });
    GameTimeService.onMonthPassed(() => getQueue()?.requestDueRules(), 'MemberAutoBreakthroughService');
    CultivationService.onAdvance(({ disciple, reachedGate }) =>
      request(disciple, cultivationPill | (reachedGate ? breakthrough : 0)),
    );
    CultivationService.onReadyForCultivation(member => request(member, breakthrough | cultivationPill));
    DiscipleRepository.onStarredChanged(member => request(member, breakthrough));
    CultivationPillService.onApplied(member => getQueue()?.runner.trackPillExpiry(member));
    BreakthroughService.onResult(handleBreakthrough);
    InventoryRepository.onChanged(handleStockChange);
    onHomecoming(MemberAutoBreakthroughService.tryAutoUseHealingPills);
    PillToxicityService.onChanged(member => {
      if (!getQueue()?.runner.isUsingMemberPill) request(member, recovery);
    });
  });

  static isIdle(): boolean {
    return getQueue()?.isIdle ?? true;
  }

  static isAutoBreakthroughEnabled(member: DiscipleRecord): boolean {
    return getBreakthroughRuleGroup(member).autoBreakthrough;
  }

  /** With the previous settings, only the rules that changed for a member run again; without them, all do. */
  static notifySettingsChanged(previous?: MemberSettingsState): void {
    MemberAutoBreakthroughService.ensureStarted();
    if (previous) getQueue()?.requestChangesSince(previous);
    else getQueue()?.requestForAll(ALL_RULES);
    MemberAutoBreakthroughService.settingsChanged.notify();
  }

  static onSettingsChanged(listener: () => void): () => void {
    return MemberAutoBreakthroughService.settingsChanged.add(listener);
  }

  /** Runs for every member who comes back from a task. */
  static tryAutoUseHealingPills(member: DiscipleRecord): void {
    if (isResting(member) && getMemberSettingsForDisciple(member).autoUseHealingPills) {
      request(member, MemberRule.recovery);
    }
  }

  /** Call after the player has awakened, promoted or reshaped one of the member's talents. */
  static notifyTalentChanged(member: DiscipleRecord): void {
    request(member, MemberRule.talentPromotion);
  }
}
