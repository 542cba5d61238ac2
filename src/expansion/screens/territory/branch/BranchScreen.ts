import type { ViewState } from '../../../../ui';
import type { WorldMapCellData } from '../../../../world/cells/WorldMapCellData';
import type { BranchRuntimeStatus } from '../../../autonomy/branches/branchStatus';
import type { BranchSectRecord } from '../../../territory/TerritoryBuildingRecord';

/** The relocation page has no tab of its own. */
export type BranchTab = 'overview' | 'garrison' | 'autonomy' | 'relocation';

export interface BranchViewState {
  tab: BranchTab;
  isConfirmingDismantle: boolean;
}

/** What the pages of the branch panel know of it. */
export interface BranchScreen {
  readonly cells: WorldMapCellData;
  readonly branch: BranchSectRecord;
  readonly status: BranchRuntimeStatus;
  readonly view: ViewState<BranchViewState>;
  close(): void;
  dispatchGarrison(cellId: string): void;
  showTask(taskId: string): void;
}
