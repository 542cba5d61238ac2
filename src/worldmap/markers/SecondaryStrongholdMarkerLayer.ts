/*
 * Keeps one marker on the map for each listed stronghold whose cell is revealed, still belongs to
 * its force and has room for a picture. Creation and relevant map changes both lead to one pass
 * that adds new markers and removes stale ones; the inherited code scales them and finds the one
 * tapped.
 */
import { type ForceStrongholdKind, ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import type { MapChange } from '../MapLayer';
import { getBestSectMarkerMapPoint, getSafeSectMarkerSize } from '../services/markerPlacement';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { SiteLayer } from './SiteLayer';

const PICTURES: Readonly<Record<ForceStrongholdKind, string>> = {
  sect_branch: 'textures/markers/sect_branch_marker',
  dynasty_city: 'textures/markers/city_marker',
  family_branch: 'textures/markers/family_branch_marker',
};

const LARGEST = 88;
const SMALLEST = 22;
const CELL_SHARE = 0.74;
/** Below this scale only headquarters are shown. */
const SHOWN_FROM_SCALE = 0.2;

/** The branches, cities and cadet families of the forces, shown on explored land. */
export class SecondaryStrongholdMarkerLayer extends SiteLayer {
  protected readonly minScreenSize = 30;

  constructor(map: WorldMapTilePreview) {
    super(map, 'SecondaryStrongholdMarkerLayer');
  }

  override create(): void {
    this.showExplored();
  }

  override follow(isAtRest: boolean): void {
    // Hiding the node also stops taps, since the inherited pick returns null for an inactive
    // layer.
    this.node.active = this.map.camera.scale >= SHOWN_FROM_SCALE;
    if (this.node.active) super.follow(isAtRest);
  }

  override refresh({ ownedCellIds, exploredCellIds, headquarters }: MapChange): void {
    if (ownedCellIds || exploredCellIds || headquarters) this.showExplored();
  }

  protected override open(strongholdId: string): void {
    this.map.panels.openStrongholdInfoPanel(strongholdId);
  }

  /** Creates a stronghold's marker when its cell is first explored. */
  private showExplored(): void {
    const { cells, fog } = this.map;
    const gone = new Set(this.sites.keys());
    for (const { id, forceId, cellId, kind } of ForceStrongholdService.listForceSecondaryStrongholds()) {
      const cell = cells.getCellById(cellId);
      if (!cell || cell.owner !== forceId || !fog.isCellRevealed(cell)) continue;
      gone.delete(id);
      // A standing marker is left alone, because put would destroy it and reset its rank to major.
      if (this.sites.has(id)) continue;
      const point = getBestSectMarkerMapPoint(cell);
      const room = point ? CELL_SHARE * getSafeSectMarkerSize(cell, point, this.map.settings) : 0;
      // A safe size of 29 gives 21.46 and no marker, 30 gives 22.2, and 150 gives 111, cut to 88.
      if (point && room >= SMALLEST) this.put(id, cell, point, Math.min(LARGEST, room), PICTURES[kind]);
    }
    for (const id of gone) this.remove(id);
    super.follow(true);
  }
}
