import { GameSaveService } from '../../core/GameSaveService';
import { GameTimeService } from '../../core/GameTimeService';
import { WorldExplorationCenter } from '../../expansion/WorldExplorationCenter';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import type { WorldCell } from '../../world/WorldCell';
import type { FogState } from '../FogKnowledge';
import { type MapChange, MapLayer } from '../MapLayer';
import { getMistOpacity, MistSheet } from '../MistSheet';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

interface Thickness {
  readonly land: number;
  readonly water: number;
}

/** How much of the land the mist takes away. */
const THICKNESS: Readonly<Record<FogState, Thickness>> = {
  revealed: { land: 0, water: 0 },
  scouted: { land: 96 / 255, water: 82 / 255 },
  edge: { land: 192 / 255, water: 178 / 255 },
  hidden: { land: 218 / 255, water: 198 / 255 },
};

/** The mist over what the sect has not seen. */
export class FogOfWarLayer extends MapLayer {
  private mist: MistSheet | null = null;
  private isLookPending = false;

  constructor(map: WorldMapTilePreview) {
    super(map, 'FogOfWarLayer');
  }

  override create(): void {
    const { cells, camera, settings } = this.map;
    if (settings.enableFogOfWar) this.mist = new MistSheet(this.node, camera, cells.getCells());
    this.paint();
    this.watch(WorldExplorationCenter.onCellExplored(() => this.lookAgain()));
  }

  override follow(): void {
    this.node.opacity = getMistOpacity(this.map.camera.scale);
  }

  override refresh({ exploredCellIds, ownedCellIds, headquarters }: MapChange): void {
    if (headquarters) {
      this.paint();
      TaskRefreshService.notifyKnownSourcesChanged();
    }
    if (exploredCellIds && !headquarters)
      this.paint(exploredCellIds.flatMap(id => this.map.cells.getCellById(id) ?? []));
    // Whoever takes land sees it, and what lies around it.
    if (ownedCellIds) this.lookAgain();
  }

  /** Several explorations of one month lift the fog together, once the month's work is done. */
  private lookAgain(): void {
    if (this.isLookPending) return;
    this.isLookPending = true;
    const save = GameSaveService.getCachedCurrentSave();
    GameTimeService.deferMonthUiTask(() => {
      this.isLookPending = false;
      if (!this.node.isValid || GameSaveService.getCachedCurrentSave() !== save) return;
      const exploredCellIds = this.map.fog.readAgain();
      if (exploredCellIds.length === 0) return;
      TaskRefreshService.notifyKnownSourcesChanged();
      this.map.refresh({ exploredCellIds });
    }, 'WorldMapTilePreview.exploration');
  }

  private paint(only?: readonly WorldCell[]): void {
    const { fog } = this.map;
    this.mist?.paint(cell => THICKNESS[fog.getFogState(cell)][cell.isWater ? 'water' : 'land'], only);
  }
}
