/*
 * Hands presets and branch sects over to their own automation, and staffs the branches. Branch
 * moves go through one wrapper that draws a completed branch and passes it on with the random
 * source. Switch changes share a helper that also asks for an evaluation at once, so that a branch
 * reacts to its new settings without waiting.
 */
import { pickOne, rollBetween } from '../../../src/base/random';
import { PlayerBranchSectService } from '../../../src/expansion/autonomy/PlayerBranchSectService';
import type {
  BranchSectRecord,
  BranchSwitch,
} from '../../../src/expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService as Buildings } from '../../../src/expansion/territory/WorldTerritoryBuildingService';
import { isHeldAtCeiling } from '../../../src/growth/cultivation/isHeldAtCeiling';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { DianjiangPlatformRepository as Platform } from '../../../src/training/deployment/DianjiangPlatformRepository';
import { type Move, type Outcome, type Random, withOneOf } from '../Move';

const BRANCH_SWITCHES: readonly BranchSwitch[] = [
  'branchAutonomyEnabled',
  'branchDefenseEnabled',
  'branchExplorationEnabled',
  'branchConquestEnabled',
];
/**
 * Used twice: a branch with this many members gets no more, and it is the upper bound for the size
 * of a new team. It doesn't cap the sum of the two.
 */
const WELL_STAFFED = 4;

/**
 * Turns an action on a branch into a play function. The branches are listed at play time, not when
 * the moves are defined, so new ones are found and unfinished ones are left out.
 */
const withBranch =
  (act: (branch: BranchSectRecord, random: Random) => Outcome): Move['play'] =>
  random =>
    withOneOf(random, Buildings.listBranches().filter(Buildings.isComplete), branch => act(branch, random));

function setSwitches({ id }: BranchSectRecord, keys: readonly BranchSwitch[], isOn: boolean): boolean {
  // Stops at the first refused switch. Those set before it stay set, and the result is false.
  const isSet = keys.every(key => Buildings.setBranchPreference(id, key, isOn).ok);
  // Requested even after a refusal, since some of the switches may have changed.
  PlayerBranchSectService.requestImmediateEvaluation();
  return isSet;
}

export const AUTONOMY_MOVES: readonly Move[] = [
  {
    name: 'let a preset act alone',
    timesPerYear: 0.2,
    // The spread keeps any other settings of the preset. Exploring is drawn anew, so a preset that
    // explored before may stop doing so.
    play: random =>
      withOneOf(random, Platform.listPresets(), ({ id, autonomy }) =>
        Platform.setAutonomy(id, {
          ...autonomy,
          enabled: true,
          explore: random() < 0.7,
          conquer: true,
          defend: true,
          adventure: true,
        }),
      ),
  },
  {
    name: 'staff a branch',
    timesPerYear: 0.3,
    play: withBranch(({ cellId, stationedMemberRosterIndices }, random) => {
      // Only members held at their ceiling are posted, so those who can still grow aren't tied to
      // a branch. With ten of them and a roll of 3, the first three in the list go.
      const team = Dispatch.listAvailableMembers()
        .filter(member => isHeldAtCeiling(member))
        .slice(0, rollBetween(random, 1, WELL_STAFFED));
      // Null, not false: without people or without need, nothing was attempted.
      if (team.length === 0 || stationedMemberRosterIndices.length >= WELL_STAFFED) return null;
      return Dispatch.dispatchWorldGarrison(
        cellId,
        team.map(({ id }) => id),
      ).ok;
    }),
  },
  {
    name: "call a branch's member home",
    timesPerYear: 0.1,
    play: withBranch((branch, random) =>
      withOneOf(
        random,
        PlayerBranchSectService.getStationedMembers(branch),
        ({ id }) => Dispatch.recallBranchMember(branch.id, id).ok,
      ),
    ),
  },
  {
    name: 'let a branch act alone',
    timesPerYear: 0.3,
    play: withBranch(branch => setSwitches(branch, BRANCH_SWITCHES, true)),
  },
  {
    name: "switch off a branch's duty",
    timesPerYear: 0.1,
    play: withBranch((branch, random) => setSwitches(branch, [pickOne(random, BRANCH_SWITCHES)!], false)),
  },
];
