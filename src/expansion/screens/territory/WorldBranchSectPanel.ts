import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import type { TerritoryBuildingRecord } from '../../territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../../territory/WorldTerritoryBuildingService';
import type { BranchTab } from './branch/BranchScreen';
import { BranchView } from './branch/BranchView';
import { TerritoryPanel } from './TerritoryPanel';

/** One completed branch sect: its state, its stationed members and what it may do on its own. */
export class WorldBranchSectPanel extends TerritoryPanel {
  constructor(
    owner: GameNode,
    private readonly cells: WorldMapCellData,
    private readonly dispatchGarrison: (cellId: string) => void,
    private readonly showTask: (taskId: string) => void,
  ) {
    super(owner, 'WorldBranchSectPanel');
  }

  /** A branch that is moving opens on the progress of its move. */
  show({ cellId }: TerritoryBuildingRecord, tab: BranchTab = 'autonomy'): void {
    const branch = WorldTerritoryBuildingService.getBranchByCell(cellId);
    if (!branch || !WorldTerritoryBuildingService.isComplete(branch)) {
      ToastCenter.show('分舵尚未建成或已经不存在', true);
      return;
    }
    const { cells, dispatchGarrison, showTask } = this;
    this.open(branch.branchName, BranchView, {
      branchId: branch.id,
      tab: branch.relocation ? 'relocation' : tab,
      cells,
      dispatchGarrison,
      showTask,
    });
  }
}
