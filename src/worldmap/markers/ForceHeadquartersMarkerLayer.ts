/*
 * Keeps one headquarters marker for each force that still holds land, and shows those the player
 * knows of. A change of ownership recomputes every seat, whereas exploration only switches
 * existing markers on or off. Placement and visibility are separate steps, so markers of unknown
 * forces exist but stay inactive.
 */
import { groupBy } from '../../base/groupBy';
import { clamp } from '../../base/rounding';
import { getSquaredDistance } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import { type ForceDefinition, type ForceType, listForces } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import type { MapChange } from '../MapLayer';
import { getBestSectMarkerMapPoint, getSafeSectMarkerSize } from '../services/markerPlacement';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { SiteLayer } from './SiteLayer';

const PICTURES: Readonly<Record<ForceType, string>> = {
  sect: 'textures/markers/sect_marker',
  family: 'textures/markers/family_marker',
  escort: 'textures/markers/escort_marker',
  dynasty: 'textures/markers/dynasty_marker',
  merchant: 'textures/markers/merchant_marker',
};

/** One height for every three force levels. */
const TARGET_HEIGHTS = [112, 124, 136, 148] as const;

export function getForceHeadquartersMarkerTargetHeight(level: number): number {
  // Level 5 gives (5 - 1) / 3, rounded down to 1, and so a height of 124. The clamp keeps the
  // index within 0 to 3.
  return TARGET_HEIGHTS[Math.floor((clamp(Math.floor(level), 1, 12) - 1) / 3)]!;
}

/** The headquarters of every known force. When zoomed out, the forces' names replace them. */
export class ForceHeadquartersMarkerLayer extends SiteLayer {
  protected readonly minScreenSize = 92;

  constructor(map: WorldMapTilePreview) {
    super(map, 'ForceHeadquartersMarkerLayer');
  }

  override create(): void {
    this.buildForceHeadquartersMarkers();
  }

  override follow(isAtRest: boolean): void {
    // Set on every camera move, before the base class does its own work.
    this.node.active = !this.map.layers.forceNames.isFar;
    super.follow(isAtRest);
  }

  override refresh({ ownedCellIds, exploredCellIds, headquarters }: MapChange): void {
    // A full rebuild ends in showKnown, so the second branch is needed only when the land has not
    // changed.
    if (ownedCellIds) this.buildForceHeadquartersMarkers();
    else if (exploredCellIds || headquarters) this.showKnown();
  }

  protected override open(forceId: string): void {
    this.map.panels.openHeadquartersMarker(forceId);
  }

  private buildForceHeadquartersMarkers(): void {
    // Grouping once spares a scan of the whole map for each force.
    const territories = groupBy(
      this.map.cells.getCells().filter(({ isWater }) => !isWater),
      ({ owner }) => owner,
    );
    for (const force of listForces()) {
      const cell = this.findSeat(force, territories.get(force.id) ?? []);
      // A marker whose cell is unchanged is kept, so a conquest elsewhere does not rebuild it.
      if (cell && this.sites.get(force.id)?.cell === cell) continue;
      // Also covers a force without any land, which then gets no new marker.
      this.remove(force.id);
      if (cell) this.place(force, cell);
    }
    this.showKnown();
  }

  /** A force that has lost its headquarters is shown on its nearest remaining cell. */
  private findSeat({ id }: ForceDefinition, territory: readonly WorldCell[]): WorldCell | null {
    const seat = ForceTerritoryService.getForceHeadquartersLocation(id);
    if (!seat) return null;
    let nearest: WorldCell | null = null;
    let least = Number.POSITIVE_INFINITY;
    for (const cell of territory) {
      const distance = getSquaredDistance(this.map.cells.getCellCenter(cell), [seat.x, seat.y]);
      // A tie keeps the cell found first, so equal distances give the same result as long as the
      // order of cells is the same.
      if (distance >= least) continue;
      nearest = cell;
      least = distance;
    }
    return nearest;
  }

  private place({ id, level, type }: ForceDefinition, cell: WorldCell): void {
    const point = getBestSectMarkerMapPoint(cell);
    // The old marker is already gone by now, so a cell without a suitable point leaves the force
    // without one.
    if (!point) return;
    const room = getSafeSectMarkerSize(cell, point, this.map.settings);
    // The room in the cell limits the height: a level 12 force wants 148, but gets 130 where only
    // 130 fit.
    this.put(id, cell, point, Math.min(getForceHeadquartersMarkerTargetHeight(level), room), PICTURES[type]);
  }

  private showKnown(): void {
    for (const [forceId, { node }] of this.sites) node.active = this.map.fog.isForceKnown(forceId);
    // Calls the base method directly, so the layer's own visibility is left as the last camera
    // move set it.
    super.follow(true);
  }
}
