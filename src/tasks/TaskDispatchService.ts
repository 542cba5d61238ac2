import * as availability from './dispatch/availability';
import * as branches from './dispatch/branches/branchRecall';
import * as departure from './dispatch/departure';
import * as mapPosition from './dispatch/mapPosition';
import * as recalls from './dispatch/recall';
import * as delivery from './dispatch/results/delivery';
import * as reports from './dispatch/results/reports';
import * as team from './dispatch/team';
import * as travel from './dispatch/travel';
import { advanceTasks, runOperation } from './dispatch/upkeep';
import * as adventures from './expeditions/adventures';
import * as beastTides from './expeditions/beastTides';
import * as diplomacy from './expeditions/diplomacy';
import * as negotiation from './expeditions/localNegotiation';
import * as redirect from './expeditions/redirect';
import * as territory from './expeditions/territory';
import * as garrisons from './kinds/garrisons';
import { TaskRepository } from './TaskRepository';

/** Every commission is brought up to the present before the call and after it. */
function operation<Args extends unknown[], Result>(work: (...args: Args) => Result) {
  return (...args: Args): Result =>
    runOperation(() => {
      // Inside an operation this only asks for a pass, which runs once the call has returned.
      advanceTasks();
      return work(...args);
    });
}

/**
 * The life of every commission, from the dispatch of its team to its settlement. `dispatch/` holds the shared life
 * cycle, `kinds/` what differs from kind to kind, and `expeditions/` the commissions that the sect gives itself on the
 * map. To recall or redirect a team, which may be in a battle, use `WorldRealtimeCombatService`.
 */
export class TaskDispatchService {
  static ensureStarted(): void {
    advanceTasks();
  }

  // Choosing a team
  static readonly checkAvailability = availability.checkAvailability;
  static readonly getDispatchUnavailableReason = availability.getDispatchUnavailableReason;
  static readonly listMembersForDispatch = availability.listMembersForDispatch;
  static readonly listAvailableMembers = availability.listAvailableMembers;
  static readonly getTeamFormationUnavailableReason = availability.getTeamFormationUnavailableReason;
  static readonly getTeamCombatPower = availability.getTeamCombatPower;
  static readonly estimateRoundTripMonths = travel.estimateRoundTripMonths;
  static readonly estimateTaskRoundTripMonths = travel.estimateTaskRoundTripMonths;
  static readonly estimateBranchRoundTripMonths = travel.estimateBranchRoundTripMonths;
  static readonly getTaskWorkMonths = departure.getTaskWorkMonths;

  // The board

  static readonly dispatch = operation(departure.dispatch);
  static readonly submitItemDelivery = operation(delivery.submitItemDelivery);

  // Expeditions
  static readonly hasActiveWorldGarrison = garrisons.hasActiveWorldGarrison;
  static readonly dispatchWorldExploration = operation(territory.dispatchWorldExploration);
  static readonly dispatchWorldConquest = operation(territory.dispatchWorldConquest);
  static readonly dispatchWorldGarrison = operation(territory.dispatchWorldGarrison);
  static readonly dispatchWorldFixedFormation = operation(territory.dispatchWorldFixedFormation);
  static readonly dispatchWorldSecretRealmExpedition = operation(
    adventures.dispatchWorldSecretRealmExpedition,
  );
  static readonly dispatchWorldCaveExpedition = operation(adventures.dispatchWorldCaveExpedition);
  static readonly dispatchWorldBeastTideIntercept = operation(beastTides.dispatchWorldBeastTideIntercept);
  static readonly resolveWorldBeastTideDefense = operation(beastTides.resolveWorldBeastTideDefense);

  // Envoys
  static readonly getWorldDiplomacyUnavailableReason = diplomacy.getWorldDiplomacyUnavailableReason;
  static readonly getDiplomaticVisitCooldownRemainingMonths =
    diplomacy.getDiplomaticVisitCooldownRemainingMonths;
  static readonly checkLocalNegotiation = negotiation.checkLocalNegotiation;
  static readonly getWorldLocalNegotiationUnavailableReason =
    negotiation.getWorldLocalNegotiationUnavailableReason;
  static readonly getWorldLocalNegotiationPreview = negotiation.getWorldLocalNegotiationPreview;
  static readonly dispatchWorldDiplomacy = operation(diplomacy.dispatchWorldDiplomacy);
  static readonly dispatchWorldLocalNegotiation = operation(negotiation.dispatchWorldLocalNegotiation);

  // Teams under way
  static readonly listAttachedMembers = team.listAttachedMembers;
  static readonly getTaskMapProgress = mapPosition.getTaskMapProgress;
  static readonly onTaskTeamWiped = reports.onTaskTeamWiped;
  static readonly getRecallUnavailableReason = recalls.getRecallUnavailableReason;
  static readonly getWorldTeamMoveUnavailableReason = redirect.getWorldTeamMoveUnavailableReason;
  static readonly validateWorldTeamRetask = redirect.validateWorldTeamRetask;
  static readonly listRecallableHeadquartersGarrisons = recalls.listRecallableHeadquartersGarrisons;
  static readonly recallAllHeadquartersGarrisons = operation(recalls.recallAllHeadquartersGarrisons);

  static getAttachedMemberCount(taskId: string): number {
    const task = TaskRepository.getActiveById(taskId);
    return task ? team.listAttachedMembers(task).length : 0;
  }

  // Branch sects
  /** For the team that a branch sect assembles, which is never in a battle. */
  static readonly redirectWorldTeam = operation(redirect.redirectWorldTeam);
  static readonly recallBranchMember = operation(branches.recallBranchMember);
  static readonly recallBranchMembers = operation(branches.recallBranchMembers);
  static readonly leaveBranch = operation(branches.leaveBranch);
  static readonly dismantleBranch = operation((branchId: string) => branches.closeBranch(branchId, false));
  static readonly destroyBranch = operation((branchId: string) => branches.closeBranch(branchId, true));
}
