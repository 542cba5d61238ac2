/**
 * Describes a building on a territory cell, either a mine or a branch sect, with its construction
 * period in game months and, for a branch, its staff, duties and a possible move to another cell.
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
  /**
   * The building counts as complete from this month on, the month itself included.
   */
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
