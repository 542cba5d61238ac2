import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import type { WorldCell } from '../../world/cells/WorldCell';
import { type MapChange, MapLayer } from '../MapLayer';
import type { FogState } from '../services/FogKnowledge';
import { getMistOpacity, MistSheet } from '../shapes/MistSheet';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

interface Thickness {
  readonly land: number;
  readonly water: number;
}

/** The opacity of the mist for each fog state. */
const THICKNESS: Readonly<Record<FogState, Thickness>> = {
  revealed: { land: 0, water: 0 },
  scouted: { land: 78 / 255, water: 70 / 255 },
  edge: { land: 156 / 255, water: 156 / 255 },
  hidden: { land: 178 / 255, water: 176 / 255 },
};

/** The mist over what the sect has not seen. */
export class FogOfWarLayer extends MapLayer {
  private mist: MistSheet | null = null;
  /** Cells whose fog has changed but has not been repainted yet. */
  private readonly changedCellIds = new Set<string>();

  constructor(map: WorldMapTilePreview) {
    super(map, 'FogOfWarLayer');
  }

  override create(): void {
    const { cells, camera, settings } = this.map;
    if (settings.enableFogOfWar) this.mist = new MistSheet(this.node, camera, cells.getCells());
    this.paint();
    this.watch(WorldExplorationCenter.onCellExplored(() => this.syncFog()));
  }

  override follow(): void {
    this.node.opacity = getMistOpacity(this.map.camera);
  }

  override refresh({ exploredCellIds, ownedCellIds, headquarters }: MapChange): void {
    if (headquarters) this.paint();
    else if (exploredCellIds) {
      this.paint(exploredCellIds.flatMap(id => this.map.cells.getCellById(id) ?? []));
    }
    // Capturing a cell reveals it and its surroundings.
    if (ownedCellIds) this.syncFog();
  }

  /** Updates the fog state at once, but repaints only once per month, after the month's work is done. */
  private syncFog(): void {
    const isQueued = this.changedCellIds.size > 0;
    const changes = this.map.fog.readAgain();
    if (changes.length === 0) return;
    for (const id of changes) this.changedCellIds.add(id);
    TaskRefreshService.notifyKnownSourcesChanged();
    if (isQueued) return;
    const save = getCurrentSave();
    GameTimeService.deferMonthUiTask(() => {
      const exploredCellIds = [...this.changedCellIds];
      this.changedCellIds.clear();
      if (!this.node.isValid || getCurrentSave() !== save) return;
      this.map.refresh({ exploredCellIds });
    }, 'WorldMapTilePreview.exploration');
  }

  private paint(only?: readonly WorldCell[]): void {
    const { fog, layers } = this.map;
    this.mist?.paint(cell => THICKNESS[fog.getFogState(cell)][cell.isWater ? 'water' : 'land'], only);
    layers.edge.paintMist((x, y) => this.mist?.thicknessAt(x, y) ?? 0);
  }
}
