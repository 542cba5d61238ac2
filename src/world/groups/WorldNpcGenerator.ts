/*
 * Gathers the functions for groups, local controllers, conquests and injuries under one class,
 * which holds no state of its own. Most members are the imported functions themselves, so calling
 * them here or at their source is the same. Two are small methods: one runs a step generator to
 * its end, the other unwraps a member's record.
 */
import { finishSteps } from '../../core/time/steps';
import { isCombatReady } from '../../members/membership';
import {
  expelLocalController,
  getBeastTideSpeciesName,
  getExistingLocalController,
  getOrCreateLocalControllerSteps,
  resetLocalControllerForUnownedCell,
} from '../controllers/LocalControllers';
import type { WorldLocalController } from '../controllers/WorldLocalController';
import {
  applyExistingInjuryState,
  markConquestMemberInjured,
  markForceMemberInjured,
  markLocalControllerMemberInjured,
  syncConquestGroupToLocalController,
} from './BattleAftermath';
import { getExistingGroup, getGroupCombatPower, getOrCreateCombatGroupSteps } from './CombatGroups';
import {
  getOrCreateConquestGroup,
  getOrCreateForceCaveGroup,
  getOrCreateForceConquestGroup,
} from './ConquestGroups';
import { createBeastTideCombatMember } from './GroupMembers';
import type { WorldNpcGroupMember } from './WorldNpcGroup';

/** The public face of the enemies on the map, for other rooms. The work is in `groups/` and `controllers/`. */
export class WorldNpcGenerator {
  // Groups

  static readonly getExistingGroup = getExistingGroup;
  static readonly getGroupCombatPower = getGroupCombatPower;
  /**
   * Returns steps, not a group. The caller advances them or hands them to `finishSteps`, and has
   * to expect null as the outcome.
   */
  static readonly getOrCreateCombatGroupSteps = getOrCreateCombatGroupSteps;

  // Single fighters

  static readonly createBeastTideCombatMember = createBeastTideCombatMember;

  // Local controllers

  static readonly getExistingLocalController = getExistingLocalController;
  /**
   * For callers that spread the work over time. `getOrCreateLocalController` does the same in one
   * call.
   */
  static readonly getOrCreateLocalControllerSteps = getOrCreateLocalControllerSteps;
  static readonly expelLocalController = expelLocalController;
  static readonly resetLocalControllerForUnownedCell = resetLocalControllerForUnownedCell;
  static readonly getBeastTideSpeciesName = getBeastTideSpeciesName;

  /**
   * Takes its parameters from the step version, so the two signatures can't drift apart. It blocks
   * until the last step is done.
   */
  static getOrCreateLocalController(
    ...request: Parameters<typeof getOrCreateLocalControllerSteps>
  ): WorldLocalController | null {
    return finishSteps(getOrCreateLocalControllerSteps(...request));
  }

  /**
   * Needs just the `disciple` of a member, so callers can ask about a record without building a
   * whole group member.
   */
  static isLocalControllerMemberCombatReady({ disciple }: Pick<WorldNpcGroupMember, 'disciple'>): boolean {
    return isCombatReady(disciple);
  }

  // Conquest and lasting injuries

  static readonly getOrCreateConquestGroup = getOrCreateConquestGroup;
  static readonly getOrCreateForceConquestGroup = getOrCreateForceConquestGroup;
  static readonly getOrCreateForceCaveGroup = getOrCreateForceCaveGroup;
  static readonly syncConquestGroupToLocalController = syncConquestGroupToLocalController;
  static readonly markConquestMemberInjured = markConquestMemberInjured;
  static readonly markForceMemberInjured = markForceMemberInjured;
  static readonly markLocalControllerMemberInjured = markLocalControllerMemberInjured;
  static readonly applyExistingInjuryState = applyExistingInjuryState;
}
