import { finishSteps } from '../../core/time/steps';
import {
  getBeastTideSpeciesName,
  getExistingLocalController,
  getOrCreateLocalControllerSteps,
  resetLocalControllerForUnownedCell,
} from '../controllers/LocalControllers';
import type { WorldLocalController } from '../controllers/WorldLocalController';
import {
  isCombatReady,
  markConquestMemberInjured,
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

/** The facade for enemies on the map, from generation to injuries. The other files in `groups/` do the work. */
export class WorldNpcGenerator {
  // Groups

  static readonly getExistingGroup = getExistingGroup;
  static readonly getGroupCombatPower = getGroupCombatPower;
  static readonly getOrCreateCombatGroupSteps = getOrCreateCombatGroupSteps;

  // Single fighters

  static readonly createBeastTideCombatMember = createBeastTideCombatMember;

  // Local controllers

  static readonly getExistingLocalController = getExistingLocalController;
  static readonly resetLocalControllerForUnownedCell = resetLocalControllerForUnownedCell;
  static readonly getBeastTideSpeciesName = getBeastTideSpeciesName;

  static getOrCreateLocalController(
    ...request: Parameters<typeof getOrCreateLocalControllerSteps>
  ): WorldLocalController | null {
    return finishSteps(getOrCreateLocalControllerSteps(...request));
  }

  static isLocalControllerMemberCombatReady({ disciple }: Pick<WorldNpcGroupMember, 'disciple'>): boolean {
    return isCombatReady(disciple);
  }

  // Conquest and lasting injuries

  static readonly getOrCreateConquestGroup = getOrCreateConquestGroup;
  static readonly getOrCreateForceConquestGroup = getOrCreateForceConquestGroup;
  static readonly getOrCreateForceCaveGroup = getOrCreateForceCaveGroup;
  static readonly syncConquestGroupToLocalController = syncConquestGroupToLocalController;
  static readonly markConquestMemberInjured = markConquestMemberInjured;
}
