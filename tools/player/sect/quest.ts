/*
 * Plays the opening main quest by calling the game's services directly, without any screen. The
 * guide's function has to run first, while the guide still holds the clock; after that the
 * exported move does the work. Each turn of the move closes a dialogue or claims a reward if it
 * can, and otherwise looks up an action by the quest's current step. Steps that need a product
 * start a batch in the facility the quest is waiting for. Truthy outcomes keep the move going,
 * while null (nothing to do) and false (refused) end it.
 */
import { MemberAutoBreakthroughService } from '../../../src/growth/automation/MemberAutoBreakthroughService';
import { OpeningGuideService } from '../../../src/hud/services/OpeningGuideService';
import type { OpeningMainQuestStep } from '../../../src/hud/services/OpeningMainQuestSection';
import { OpeningMainQuestService as Quest } from '../../../src/hud/services/OpeningMainQuestService';
import {
  getAidRequestEntry,
  getAidRewardScripture,
  getAidRoute,
} from '../../../src/hud/services/quest/aidRequest';
import { getAwaitedFacility, replenishMaterials } from '../../../src/hud/services/quest/questMaterials';
import { SectMemberManagementService } from '../../../src/members/SectMemberManagementService';
import { getMemberSettingsForDisciple } from '../../../src/members/settings/memberRuleGroups';
import { ShanmenRepository } from '../../../src/sect/gate/ShanmenRepository';
import { PeakStewardService } from '../../../src/sect/peaks/PeakStewardService';
import { OPENING_AID_REQUEST_TASK_ID } from '../../../src/tasks/board/openingAid';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import { chooseTalks } from '../../../src/testing/opening/chooseTalks';
import { TrainingGroundRepository } from '../../../src/training/ground/TrainingGroundRepository';
import { audited } from '../../invariants/sect/productionBooks';
import { type Move, type Outcome, type Random, withMember } from '../Move';
import { chooseTeam } from '../teams/commissions';
import { startBatch } from './production';

/** Reports what the screens of the opening guide report. The guide holds the clock, so this comes before any month. */
export function followOpeningGuide(): void {
  // The calls follow the guide's own sequence: world, sect, members, one member. The peak master
  // must exist by then, since his id is read without a check.
  OpeningGuideService.finishDialogue('world_intro');
  OpeningGuideService.notifySectNavigationAccepted();
  OpeningGuideService.finishDialogue('sect_intro');
  OpeningGuideService.notifyMembersNavigationAccepted();
  OpeningGuideService.notifyMemberSelected(OpeningGuideService.getGuidePeakMaster()!.id);
  OpeningGuideService.finishDialogue('member_intro');
}

/**
 * Materials are topped up before the batch starts. Without a recipe id the choice is left to
 * startBatch.
 */
function craft(random: Random, recipeId?: string): Outcome {
  const facility = getAwaitedFacility();
  replenishMaterials();
  return facility && audited('craft for the main quest', () => startBatch(facility, random, recipeId));
}

/**
 * Crafting has priority: training starts only when no facility is awaited any more.
 */
function renewLegacy(random: Random): Outcome {
  if (getAwaitedFacility()) return craft(random);
  return withMember(random, ({ id }) => TrainingGroundRepository.startTraining(id).ok);
}

/**
 * Serves both the fulfilling and the delivering step. The reward scripture is crafted first, and
 * only then is the offer answered: with a team on the 'wu' route, with items on any other.
 */
function answerAidRequest(random: Random): Outcome {
  if (getAwaitedFacility()) return craft(random, getAidRewardScripture()!.id);
  const offer = getAidRequestEntry();
  if (!offer) return null;
  return getAidRoute() === 'wu'
    ? TaskDispatchService.dispatch(offer.id, chooseTeam(offer)).ok
    : TaskDispatchService.submitItemDelivery(offer.id).ok;
}

/**
 * Null when no talks can be held at the moment; otherwise cell, envoy and approach are used
 * exactly as chosen together.
 */
function takeNeighbour(): Outcome {
  const talks = chooseTalks();
  if (!talks) return null;
  const { cell, envoy, approach } = talks;
  return TaskDispatchService.dispatchWorldLocalNegotiation(cell.id, envoy.id, approach.id).ok;
}

/**
 * Writes into the member's settings object and then announces the change, because a plain
 * assignment notifies nobody.
 */
function enableRule(rule: 'autoUseCultivationPills' | 'autoBreakthrough'): Outcome {
  getMemberSettingsForDisciple(Quest.getTargetMember()!)[rule] = true;
  MemberAutoBreakthroughService.notifySettingsChanged();
  return true;
}

/** Reaching Foundation is left to the moves of growth. */
const ACTIONS: Partial<Record<OpeningMainQuestStep, (random: Random) => Outcome>> = {
  // The quest accepts only its own candidate, so the list is searched for that one. He must be
  // among the candidates, or reading his id throws.
  recruit_first_disciple: () =>
    ShanmenRepository.recruit(
      ShanmenRepository.getCandidates().find(({ id }) => Quest.isTargetCandidate(id))!.id,
    ).ok,
  inspect_first_disciple: () => Quest.notifyMemberInspected(Quest.getTargetMember()!.id),
  assign_first_disciple: () =>
    SectMemberManagementService.enlistToPeak(Quest.getTargetMember()!, Quest.getTargetPeak()!).ok,
  enable_peak_steward: () => PeakStewardService.setEnabled(Quest.getTargetPeak()!, true),
  renew_legacy: renewLegacy,
  visit_task_hall: () => Quest.notifyTaskHallOpened(),
  inspect_aid_request: () => Quest.notifyAidRequestInspected(OPENING_AID_REQUEST_TASK_ID),
  fulfill_aid_request: answerAidRequest,
  deliver_aid_request: answerAidRequest,
  claim_adjacent_territory: takeNeighbour,
  enable_auto_cultivation_pills: () => enableRule('autoUseCultivationPills'),
  enable_auto_breakthrough: () => enableRule('autoBreakthrough'),
};

/**
 * Does one thing per call. A finished dialogue short-circuits the claim, so the reward waits for
 * the next call. A step without an entry in ACTIONS gives null, which stops the loop.
 */
function takeQuestStep(random: Random): Outcome {
  if (Quest.finishActiveDialogue() || Quest.claimCurrentTaskReward()) return true;
  return ACTIONS[Quest.getStep()]?.(random) ?? null;
}

export const QUEST_MOVES: readonly Move[] = [
  {
    name: 'follow the main quest',
    timesPerYear: 12,
    /** Goes on until something takes time. */
    play(random) {
      const first = takeQuestStep(random);
      // Relies on each truthy outcome having moved the quest on; an action that succeeded without
      // doing so would repeat forever. For outcomes true, true, null the move reports the first
      // true, not the null that ended it.
      for (let outcome = first; outcome; ) outcome = takeQuestStep(random);
      return first;
    },
  },
];
