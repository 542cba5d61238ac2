import { once } from '../../base/once';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { MemberAutoBreakthroughService } from '../../growth/automation/MemberAutoBreakthroughService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { ProfessionalPeakId } from '../../members/peaks';
import { batchesFinished } from '../../production/facility/settleFacility';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { type RecruitEvent, ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { PeakStewardService } from '../../sect/peaks/PeakStewardService';
import { OPENING_AID_REQUEST_TASK_ID } from '../../tasks/board/openingAid';
import { TaskRepository } from '../../tasks/TaskRepository';
import { membersTrained } from '../../training/ground/trainMembers';
import type { GuideDialogueLine } from './GuideDialogueLine';
import { openingGuideSection } from './OpeningGuideSection';
import {
  hasReached,
  type LegacyActivity,
  OPENING_MAIN_QUEST_STEPS,
  type OpeningMainQuestStep,
  openingMainQuestSection,
} from './OpeningMainQuestSection';
import { ensureAidRequestCreated, getAidRewardScripture } from './quest/aidRequest';
import { ACTIVITY_BY_FACILITY, getLegacy, getLegacyActivity, grantLegacyScripture } from './quest/legacy';
import { getTargetPeakMaster, QUEST_DIALOGUES } from './quest/QuestDialogueTable';
import { QUEST_TASKS, type QuestReward, type QuestTask } from './quest/QuestTaskTable';
import {
  adoptRecruit,
  beginRecruiting,
  getTargetMember,
  getTargetSkillName,
  isCandidateLost,
  replaceLostTarget,
} from './quest/questTarget';

/** What the tracker shows. */
export interface MainQuestView {
  readonly step: OpeningMainQuestStep;
  readonly title: string;
  readonly objective: string;
  /** Empty for a step that is done for the second time. */
  readonly reward: string;
}

const NO_REWARD: QuestReward = { lingShi: 0, shengWang: 0 };

function getStep(): OpeningMainQuestStep {
  return getCurrentSave() ? openingMainQuestSection.state.step : 'complete';
}

function isWaitingAt(step: OpeningMainQuestStep): boolean {
  return getStep() === step && !openingMainQuestSection.state.readyToClaim;
}

function isStepPaid(): boolean {
  const { step, lastPaidStep } = openingMainQuestSection.state;
  return lastPaidStep !== undefined && hasReached(lastPaidStep, step);
}

/** Returns true, for the notifications to hand on. */
function markReady(): true {
  openingMainQuestSection.state.readyToClaim = true;
  openingMainQuestSection.commit();
  return true;
}

/** Checks the open objective against the game. Returns whether the state changed; the caller commits. */
function checkProgress(): boolean {
  const { state } = openingMainQuestSection;
  if (!QUEST_TASKS[getStep()] || state.readyToClaim) return false;
  const hasNewTarget = replaceLostTarget();
  const task = QUEST_TASKS[state.step]!;
  if (!task.isMet?.(state)) return hasNewTarget;
  task.onMet?.();
  state.readyToClaim = true;
  return true;
}

function reviewProgress(): void {
  if (checkProgress()) openingMainQuestSection.commit();
}

/** Goes to the next step first, so that whatever `conclude` sets off can't meet the old one again. */
function advance(conclude?: () => void): void {
  const { state } = openingMainQuestSection;
  state.step = OPENING_MAIN_QUEST_STEPS[OPENING_MAIN_QUEST_STEPS.indexOf(state.step) + 1];
  state.readyToClaim = false;
  state.rewardClaimed = state.step === 'complete';
  conclude?.();
  checkProgress();
  openingMainQuestSection.commit();
}

function describeReward({ reward }: QuestTask): string {
  if (reward === 'scripture') return `随机一份未拥有的${getLegacy().rewardName}`;
  if (reward.itemId) return `${reward.itemName} ×${reward.itemQuantity}`;
  return `灵石 ${reward.lingShi} · 声望 ${reward.shengWang}`;
}

function pay({ reward }: QuestTask): QuestReward {
  if (reward === 'scripture') {
    const { id, name } = grantLegacyScripture();
    return { ...NO_REWARD, scriptureId: id, scriptureName: name };
  }
  EconomyRepository.addLingShi(reward.lingShi);
  EconomyRepository.addShengWang(reward.shengWang);
  if (reward.itemId) InventoryRepository.add(reward.itemId, reward.itemQuantity ?? 1);
  return reward;
}

function handleRecruit({ member, candidateId }: RecruitEvent): void {
  if (!OpeningMainQuestService.isTargetCandidate(candidateId)) return;
  adoptRecruit(member);
  markReady();
}

/** A request that has failed or was given up is posted again, and the quest goes back to answering it. */
function handleCommissionEnd(taskId: string, succeeded = false): void {
  const step = getStep();
  if (taskId !== OPENING_AID_REQUEST_TASK_ID) return;
  if (step !== 'fulfill_aid_request' && step !== 'deliver_aid_request') return;
  const { state } = openingMainQuestSection;
  state.aidRequestCompleted = succeeded;
  if (!succeeded) {
    state.step = 'fulfill_aid_request';
    state.readyToClaim = false;
    ensureAidRequestCreated();
  }
  checkProgress();
  openingMainQuestSection.commit();
}

/**
 * The main quest of the first years, which follows the opening guide: a chain of tasks, each ended by a claim on the
 * tracker, with a dialogue before every later chapter. The chapters' rules and texts are in `quest/`.
 */
export class OpeningMainQuestService {
  /** Called before the workshops start, long before `ensureStarted`. */
  static readonly subscribe = once(() => {
    batchesFinished.add(({ kind, batches }) => {
      const made = batches.filter(({ count }) => count > 0);
      for (const { productName } of made) OpeningMainQuestService.notifyAidProductCrafted(productName);
      // A failed attempt at a craft counts as well.
      if (made.length > 0 || kind !== 'gardening') {
        OpeningMainQuestService.notifyLegacyActivityCompleted(ACTIVITY_BY_FACILITY[kind]);
      }
    });
    membersTrained.add(() => OpeningMainQuestService.notifyLegacyActivityCompleted('training'));
    ShanmenRepository.onRecruited(handleRecruit);
    TaskRepository.onTaskCompleted(handleCommissionEnd);
    TaskRepository.onTaskAbandoned(handleCommissionEnd);
    TaskRepository.onBoardChanged(reviewProgress);
    DiscipleRepository.onChanged(reviewProgress);
    PeakStewardService.onChanged(reviewProgress);
    WorldConquestCenter.onCellConquered(reviewProgress);
    MemberAutoBreakthroughService.onSettingsChanged(reviewProgress);
  });

  /** Every call catches up with the loaded game. */
  static ensureStarted(): void {
    OpeningMainQuestService.subscribe();
    if (openingGuideSection.state.step === 'complete' && OpeningMainQuestService.beginAfterOpeningGuide())
      return;
    if (OpeningMainQuestService.isInAidChapter()) ensureAidRequestCreated();
    reviewProgress();
  }

  /** False when the quest is under way already, or when the gate finds no candidate. */
  static beginAfterOpeningGuide(): boolean {
    if (getStep() !== 'locked' && !isCandidateLost()) return false;
    if (!beginRecruiting()) return false;
    openingMainQuestSection.commit();
    return true;
  }

  static onChanged(listener: () => void): () => void {
    return openingMainQuestSection.onChanged(listener);
  }

  /** `complete` while no game is loaded. */
  static getStep(): OpeningMainQuestStep {
    return getStep();
  }

  static isInAidChapter(): boolean {
    return hasReached(this.getStep(), 'aid_request_dialogue') && !this.areRoutineCommissionsUnlocked();
  }

  /** Until then the task hall shows only the aid request, and its steward rests. */
  static areRoutineCommissionsUnlocked(): boolean {
    return hasReached(getStep(), 'territory_expansion_dialogue');
  }

  // Tasks

  /** Null before and after the quest and during its dialogues. */
  static getView(): MainQuestView | null {
    const step = getStep();
    const task = QUEST_TASKS[step];
    if (!task) return null;
    const reward = isStepPaid() ? '' : `任务奖励：${describeReward(task)}`;
    return { step, title: `主线 · ${task.title}`, objective: task.describe(), reward };
  }

  static isReadyToClaim(): boolean {
    return openingMainQuestSection.state.readyToClaim;
  }

  /** Pays the reward and goes to the next step. Null unless the objective is met. */
  static claimCurrentTaskReward(): QuestReward | null {
    const { state } = openingMainQuestSection;
    const task = QUEST_TASKS[getStep()];
    if (!task || !state.readyToClaim) return null;
    let reward = NO_REWARD;
    if (!isStepPaid()) {
      state.lastPaidStep = state.step;
      reward = pay(task);
    }
    advance(task.onClaimed);
    return reward;
  }

  // Dialogues

  static isMainQuestDialogueActive(): boolean {
    return getStep() in QUEST_DIALOGUES;
  }

  /** Empty unless the step is a dialogue. */
  static getActiveDialogue(): GuideDialogueLine[] {
    return QUEST_DIALOGUES[getStep()]?.getLines() ?? [];
  }

  static finishActiveDialogue(): boolean {
    const dialogue = QUEST_DIALOGUES[getStep()];
    if (dialogue) advance(dialogue.onFinished);
    return dialogue !== undefined;
  }

  static getDialogueSpeakerMember(speaker: GuideDialogueLine['speaker']): DiscipleRecord | null {
    if (speaker === 'sect_master') return DiscipleRepository.getSectMaster();
    return speaker === 'target_peak_master' ? getTargetPeakMaster() : null;
  }

  // What the panels mark

  static isTargetCandidate(candidateId: string): boolean {
    return (
      isWaitingAt('recruit_first_disciple') && candidateId === openingMainQuestSection.state.targetCandidateId
    );
  }

  static getTargetSkillName(): string {
    return getTargetSkillName();
  }

  static getTargetMember(): DiscipleRecord | null {
    return getTargetMember();
  }

  static isTargetMember(memberId: string): boolean {
    return getTargetMember()?.id === memberId;
  }

  static getTargetPeak(): ProfessionalPeakId | null {
    return openingMainQuestSection.state.targetPeak;
  }

  static isOpeningAidRequestTask(taskId: string): boolean {
    return taskId === OPENING_AID_REQUEST_TASK_ID;
  }

  // Reports of screens and services; each returns whether it met the objective

  static notifyMemberInspected(memberId: string): boolean {
    return isWaitingAt('inspect_first_disciple') && this.isTargetMember(memberId) && markReady();
  }

  static notifyLegacyActivityCompleted(activity: LegacyActivity): boolean {
    return isWaitingAt('renew_legacy') && activity === getLegacyActivity() && markReady();
  }

  static notifyTaskHallOpened(): boolean {
    if (!isWaitingAt('visit_task_hall')) return false;
    ensureAidRequestCreated();
    return openingMainQuestSection.state.aidRequestTaskId !== null && markReady();
  }

  static notifyAidRequestInspected(taskId: string): boolean {
    return isWaitingAt('inspect_aid_request') && this.isOpeningAidRequestTask(taskId) && markReady();
  }

  static notifyAidProductCrafted(productName: string): boolean {
    return (
      isWaitingAt('fulfill_aid_request') &&
      productName === getAidRewardScripture()?.productName &&
      markReady()
    );
  }
}
