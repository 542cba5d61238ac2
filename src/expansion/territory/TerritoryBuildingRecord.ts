/**
 * Defines how a building on a territory cell is stored: mines and branch sects share one record
 * shape, and `isBranch` narrows it to the type in which the branch fields are required.
 */
export type TerritoryBuildingType = 'spirit_vein_mine' | 'branch_sect';

export interface BranchRelocation {
  targetCellId: string;
  targetName: string;
  targetAura: number;
  startedAtMonth: number;
  completesAtMonth: number;
}

/** The optional fields are set only for a branch sect. */
export interface TerritoryBuildingRecord {
  id: string;
  cellId: string;
  type: TerritoryBuildingType;
  aura: number;
  startedAtMonth: number;
  completesAtMonth: number;
  branchName?: string;
  branchAutonomyEnabled?: boolean;
  branchDefenseEnabled?: boolean;
  branchExplorationEnabled?: boolean;
  branchConquestEnabled?: boolean;
  stationedMemberRosterIndices?: number[];
  nextAutonomousDecisionAtMonth?: number;
  activeAutonomousTaskId?: string;
  relocation?: BranchRelocation;
  nextAutonomousExplorationAtMonth?: number;
}

export type BranchSwitch =
  'branchAutonomyEnabled' | 'branchDefenseEnabled' | 'branchExplorationEnabled' | 'branchConquestEnabled';

export interface BranchSectRecord extends TerritoryBuildingRecord {
  branchName: string;
  /** The master switch: the other three count only while it is on. */
  branchAutonomyEnabled: boolean;
  branchDefenseEnabled: boolean;
  branchExplorationEnabled: boolean;
  branchConquestEnabled: boolean;
  /** Unique and ascending. */
  stationedMemberRosterIndices: number[];
  nextAutonomousDecisionAtMonth: number;
  nextAutonomousExplorationAtMonth: number;
}

/**
 * Looks at `type` alone and not at the branch fields, so these must be filled in before a branch
 * is stored. Accepts null and undefined, which lets the result of a failed search be passed
 * straight in.
 */
export function isBranch(building: TerritoryBuildingRecord | null | undefined): building is BranchSectRecord {
  return building?.type === 'branch_sect';
}
