/*
 * Builds the list of places the sect owns on the world map and moves the camera to one of them.
 * The list is put together afresh from the map's seat, the building records and current cell
 * ownership, so nothing is cached between calls. A flight request goes through the same list
 * again, and a cell that has dropped out of it is refused.
 */
import { formatNumber } from '../../base/formatNumber';
import { getSectName } from '../../core/save/StartSetupData';
import type { TerritoryBuildingRecord } from '../../expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { getBestSectMarkerMapPoint } from '../services/markerPlacement';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** A place of the sect's own that the camera can fly to. */
export interface OwnMapLocation {
  readonly kind: 'headquarters' | 'branch' | 'mine';
  readonly cellId: string;
  readonly name: string;
  readonly region: string;
  readonly detail: string;
}

/**
 * A finished branch returns early because its text has no monthly output.
 */
function describeProgress(building: TerritoryBuildingRecord): string {
  if (!WorldTerritoryBuildingService.isComplete(building))
    return `建造中 · 还需${WorldTerritoryBuildingService.getRemainingConstructionMonths(building)}个月`;
  if (building.type === 'branch_sect') return '已建成';
  return `已建成 · 月产${formatNumber(WorldTerritoryBuildingService.getMonthlyLingShi(building))}灵石`;
}

/** The headquarters, then the buildings on land that the sect still holds. */
export function getOwnMapLocations({ isOpen, cells, seat }: WorldMapTilePreview): OwnMapLocation[] {
  if (!isOpen) return [];
  const locations: OwnMapLocation[] = [];
  const add = (kind: OwnMapLocation['kind'], cell: WorldCell, name: string, detail: string) => {
    const region = `${cells.getLandmassName(cell)} · ${cells.getDisplayName(cell)}`;
    locations.push({ kind, cellId: cell.id, name, region, detail });
  };
  if (seat) add('headquarters', seat.cell, getSectName(), '宗门总舵');
  for (const building of WorldTerritoryBuildingService.listAll()) {
    const cell = cells.getCellById(building.cellId);
    // A building record can remain after its cell has changed hands, so ownership is checked here.
    if (!cell || !isOwnCell(cell)) continue;
    const detail = describeProgress(building);
    if (building.type === 'branch_sect') add('branch', cell, building.branchName || '分舵', detail);
    else add('mine', cell, `${cells.getDisplayName(cell)}灵脉矿`, detail);
  }
  return locations;
}

/** Flies to one of the sect's own locations and rings it on arrival. Returns whether the flight has started. */
export function focusOwnMapLocation(map: WorldMapTilePreview, cellId: string): boolean {
  // The membership test also covers a closed map, for which the list is empty, and it is what
  // allows the non-null assertion on the lookup below.
  if (!map.canFocus || !getOwnMapLocations(map).some(location => location.cellId === cellId)) return false;
  const cell = map.cells.getCellById(cellId)!;
  // The headquarters may have its own marker point, which takes precedence over the point computed
  // from the cell.
  const point = (cell === map.seat?.cell && map.seat.mapPoint) || getBestSectMarkerMapPoint(cell);
  if (!point) return false;
  map.panels.info.hide();
  // The flight isn't awaited, so the caller gets true at take-off, and an interrupted flight
  // leaves no ring.
  void map.focusOnMapPoint(point.x, point.y, true).then(hasArrived => {
    if (hasArrived) map.layers.selectedCell.ring(point);
  });
  return true;
}
