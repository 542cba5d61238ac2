import { GameTimeService } from '../../core/time/GameTimeService';
import { PlayerBranchSectService } from '../../expansion/autonomy/PlayerBranchSectService';
import type { BranchSectRecord, BranchSwitch } from '../../expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService as Buildings } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { type DeploymentAutonomySettings, readAutonomy } from '../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../../training/deployment/DianjiangPlatformRepository';
import type { WorldCell } from '../../world/cells/WorldCell';
import { currentSave } from '../saves';
import { idsOf, unwrap } from '../teams';
import { foundBranch } from '../territory';

/** Runs an evaluation pass to its end, without a frame. */
export function runAutonomy(): void {
  PlayerBranchSectService.requestImmediateEvaluation();
  GameTimeService.finishMonthSettlementImmediately();
}

/** Saves a preset that acts on its own and is due at once. Returns its id. */
export function addAutonomousPreset(
  members: readonly DiscipleRecord[],
  duties: Partial<DeploymentAutonomySettings>,
): string {
  const { presetId } = unwrap(Platform.savePreset(null, '', idsOf(members), null));
  Platform.setAutonomy(presetId, readAutonomy({ enabled: true, ...duties }));
  Platform.updateAutonomousState(presetId, null, GameTimeService.totalMonths, '');
  Platform.updateExplorationSchedule(presetId, GameTimeService.totalMonths);
  return presetId;
}

/** Founds a branch sect that acts on its own and is due at once. Returns its id. */
export function addAutonomousBranch(
  cell: WorldCell,
  members: readonly DiscipleRecord[],
  duties: readonly BranchSwitch[],
): string {
  const { id } = foundBranch(cell, members);
  const now = GameTimeService.totalMonths;
  for (const key of ['branchAutonomyEnabled', ...duties] as const)
    Buildings.setBranchPreference(id, key, true);
  Buildings.updateBranchAutonomousState(id, { nextDecisionAtMonth: now, nextExplorationAtMonth: now });
  return id;
}

/** The record in the save, not a copy. */
export function getStoredBranch(branchId: string): BranchSectRecord {
  const buildings = Object.values(currentSave().world.territoryBuildings);
  return buildings.find(({ id }) => id === branchId) as BranchSectRecord;
}
