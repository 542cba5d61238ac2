import { finishSteps } from '../../core/time/steps';
import {
  createLocalControllerName,
  getBeastTideSpeciesName,
  getExistingLocalController,
  getOrCreateLocalControllerSteps,
  resetLocalControllerForUnownedCell,
  resolveLocalControllerKind,
  selectLocalControllerBeastSpecies,
} from '../controllers/LocalControllers';
import type { WorldLocalController } from '../controllers/WorldLocalController';
import {
  applyExistingInjuryState,
  isCombatReady,
  markConquestMemberInjured,
  markForceMemberInjured,
  markLocalControllerMemberInjured,
  syncConquestGroupToLocalController,
  syncForceConquestGroupToRoster,
} from './BattleAftermath';
import { getExistingGroup, getGroupCombatPower, getOrCreateCombatGroupSteps } from './CombatGroups';
import {
  getOrCreateConquestGroup,
  getOrCreateForceCaveGroup,
  getOrCreateForceConquestGroup,
} from './ConquestGroups';
import {
  createBeastTideCombatant,
  createBeastTideCombatMember,
  generateMemberAtRealm,
  generateMemberAtRealmSteps,
  generateMemberSteps,
  generateNonhumanMemberSteps,
} from './GroupMembers';
import { assignLoadout } from './NpcLoadout';
import {
  generateBalancedTaskMembersSteps,
  generateBossTaskMembersSteps,
  generateOpeningAidTutorialMembers,
  hasBalancedTaskCombatPower,
  normalizeBalancedCombatProfiles,
} from './TaskLineups';
import type { WorldNpcGroup, WorldNpcGroupMember } from './WorldNpcGroup';

export type { LocalControllerOptions } from '../controllers/LocalControllers';
export type { CellFacts } from './CellFacts';
export type { CombatGroupOptions, TaskFormation } from './CombatGroups';

/** The facade for enemies on the map, from generation to injuries. The other files in `groups/` do the work. */
export class WorldNpcGenerator {
  // Groups

  static readonly getExistingGroup = getExistingGroup;
  static readonly getGroupCombatPower = getGroupCombatPower;
  static readonly getOrCreateCombatGroupSteps = getOrCreateCombatGroupSteps;

  static getOrCreateCombatGroup(
    ...request: Parameters<typeof getOrCreateCombatGroupSteps>
  ): WorldNpcGroup | null {
    return finishSteps(getOrCreateCombatGroupSteps(...request));
  }

  // Single fighters

  static readonly generateMemberSteps = generateMemberSteps;
  static readonly generateMemberAtRealmSteps = generateMemberAtRealmSteps;
  static readonly generateMemberAtRealm = generateMemberAtRealm;
  static readonly generateNonhumanMemberSteps = generateNonhumanMemberSteps;
  static readonly assignLoadout = assignLoadout;
  static readonly createBeastTideCombatMember = createBeastTideCombatMember;
  static readonly createBeastTideCombatant = createBeastTideCombatant;

  static generateMember(...request: Parameters<typeof generateMemberSteps>): WorldNpcGroupMember | null {
    return finishSteps(generateMemberSteps(...request));
  }

  static generateNonhumanMember(
    ...request: Parameters<typeof generateNonhumanMemberSteps>
  ): WorldNpcGroupMember | null {
    return finishSteps(generateNonhumanMemberSteps(...request));
  }

  // The enemies of commissions

  static readonly generateBalancedTaskMembersSteps = generateBalancedTaskMembersSteps;
  static readonly generateBossTaskMembersSteps = generateBossTaskMembersSteps;
  static readonly generateOpeningAidTutorialMembers = generateOpeningAidTutorialMembers;
  static readonly normalizeBalancedCombatProfiles = normalizeBalancedCombatProfiles;
  static readonly hasBalancedTaskCombatPower = hasBalancedTaskCombatPower;

  // Local controllers

  static readonly getExistingLocalController = getExistingLocalController;
  static readonly getOrCreateLocalControllerSteps = getOrCreateLocalControllerSteps;
  static readonly resetLocalControllerForUnownedCell = resetLocalControllerForUnownedCell;
  static readonly resolveLocalControllerKind = resolveLocalControllerKind;
  static readonly selectLocalControllerBeastSpecies = selectLocalControllerBeastSpecies;
  static readonly createLocalControllerName = createLocalControllerName;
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
  static readonly syncForceConquestGroupToRoster = syncForceConquestGroupToRoster;
  static readonly markConquestMemberInjured = markConquestMemberInjured;
  static readonly markForceMemberInjured = markForceMemberInjured;
  static readonly markLocalControllerMemberInjured = markLocalControllerMemberInjured;
  static readonly applyExistingInjuryState = applyExistingInjuryState;
}
