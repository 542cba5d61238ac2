import type { GameNode } from '../../../engine';
import type { WorldCell } from '../../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { WorldFixedFormationService } from '../../formations/WorldFixedFormationService';
import type { TerritoryBuildingRecord } from '../../territory/TerritoryBuildingRecord';
import type { ConstructionTab } from './construction/ConstructionScreen';
import { ConstructionView } from './construction/ConstructionView';
import { TerritoryPanel } from './TerritoryPanel';

/** What the sect can do with one of its cells: build on it, lay formations, or move a seat there. */
export class WorldTerritoryConstructionPanel extends TerritoryPanel {
  constructor(
    owner: GameNode,
    private readonly cells: WorldMapCellData,
    private readonly openBranch: (branch: TerritoryBuildingRecord) => void,
  ) {
    super(owner, 'WorldTerritoryConstructionPanel');
  }

  /** Does nothing for a cell that isn't the sect's. */
  show(cell: WorldCell, tab: ConstructionTab = 'buildings'): void {
    if (!WorldFixedFormationService.isPlayerTerritory(cell.id)) return;
    this.open('领地建设', ConstructionView, { cells: this.cells, cell, tab, openBranch: this.openBranch });
  }
}
