import { Label, Sprite } from '../../engine';
import type { TerritoryBuildingRecord } from '../../expansion/territory/TerritoryBuildingRecord';
import { getTerritoryBuildingDefinition } from '../../expansion/territory/WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { getHubScale, palette, text } from '../../ui';
import { isOwnCell } from '../../world/cells/cellLookup';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { MapChange } from '../MapLayer';
import { getBestSectMarkerMapPoint, getSafeSectMarkerSize } from '../services/markerPlacement';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { type Box, overlap, PICTURE_SHARE, type Site, SiteLayer } from './SiteLayer';

const LARGEST = 82;
const SMALLEST = 24;
const CELL_SHARE = 0.95;
/** The distance from the picture's centre down to its status label, as a fraction of its height. */
const STATUS_DROP = 0.58;
/** The least distance between two labels, in their own units. */
const LABEL_GAP = 16;
/** How far a mine stands to the left of the headquarters, as a multiple of its height. */
const SEAT_CLEARANCE = 1.5;
const SHOWN_FROM_SCALE = 0.2;
/** Further out, the labels would cover the neighbouring cells. */
const STATUS_FROM_SCALE = 0.6;

const LOOKS = {
  complete: { tint: palette.white, color: palette.jadeDeep },
  building: { tint: 0xafafaf, color: 0x7a4f14 },
};

function describeStatus(building: TerritoryBuildingRecord): string {
  if (WorldTerritoryBuildingService.isComplete(building))
    return building.branchName ?? getTerritoryBuildingDefinition(building.type).name;
  return `建造中 · ${WorldTerritoryBuildingService.getRemainingConstructionMonths(building)}个月`;
}

/** The sect's mines and branches, each with its name or the time left to build it. */
export class TerritoryBuildingMarkerLayer extends SiteLayer {
  protected readonly minScreenSize = 36;

  constructor(map: WorldMapTilePreview) {
    super(map, 'WorldTerritoryBuildingMarkerLayer');
  }

  override create(): void {
    this.watch(
      WorldTerritoryBuildingService.onChanged(({ kind }) => {
        if (kind === 'visual') this.showBuildings();
      }),
    );
    this.showBuildings();
  }

  override refresh({ ownedCellIds, exploredCellIds, headquarters }: MapChange): void {
    if (headquarters) for (const name of this.sites.keys()) this.remove(name);
    if (ownedCellIds || exploredCellIds || headquarters) this.showBuildings();
  }

  override follow(isAtRest: boolean): void {
    const { scale } = this.map.camera;
    this.node.active = scale >= SHOWN_FROM_SCALE;
    if (!this.node.active) return;
    super.follow(isAtRest);
    this.fitLabels();
  }

  /**
   * Keeps the labels readable. One that would run into another, or under the headquarters, moves above its picture, or
   * else is hidden.
   */
  private fitLabels(): void {
    const { camera, layers, seat } = this.map;
    const growth = Math.max(1, getHubScale() / camera.scale);
    const seatBox = layers.playerSect.getBox(PLAYER_OWNER);
    const seatPicture = seatBox && { ...seatBox, halfWidth: PICTURE_SHARE * seatBox.halfWidth };
    const taken: Box[] = [];
    for (const { node, height, cell } of this.sites.values()) {
      const [label] = node.children;
      const halfWidth = ((label.width + LABEL_GAP) * growth) / 2;
      const halfHeight = (label.height * growth) / 2;
      const drop = STATUS_DROP * height * node.scaleY;
      // A mine in the headquarters' own cell has no room that is clear of them.
      const obstacles = seatPicture && cell !== seat?.cell ? [...taken, seatPicture] : taken;
      const place = [-drop, drop]
        .map(up => ({ x: node.x, y: node.y + up, halfWidth, halfHeight }))
        .find(box => !obstacles.some(other => overlap(box, other)));
      label.active =
        place !== undefined &&
        camera.scale >= STATUS_FROM_SCALE &&
        camera.isMapLocalPointVisible(place.x, place.y, 2 * halfWidth * camera.scale);
      if (!place) continue;
      // Also when it is out of view, so that no label jumps while the map is dragged.
      taken.push(place);
      label.setScale(growth / node.scaleX).y = (place.y - node.y) / node.scaleY;
    }
  }

  protected override open(_name: string, { cell }: Site): void {
    this.map.panels.openTerritoryBuilding(cell);
  }

  private showBuildings(): void {
    const { cells, fog } = this.map;
    const gone = new Set(this.sites.keys());
    for (const building of WorldTerritoryBuildingService.listAll()) {
      const cell = cells.getCellById(building.cellId);
      if (!cell || !isOwnCell(cell) || !fog.isCellRevealed(cell)) continue;
      const name = `TerritoryBuilding_${building.id}`;
      if (this.sites.get(name)?.cell !== cell) this.place(name, cell, building);
      const site = this.sites.get(name);
      if (!site) continue;
      gone.delete(name);
      this.showStatus(site, building);
    }
    for (const name of gone) this.remove(name);
    this.follow(true);
  }

  private place(name: string, cell: WorldCell, { type }: TerritoryBuildingRecord): void {
    this.remove(name);
    const point = getBestSectMarkerMapPoint(cell);
    const height = point
      ? Math.min(LARGEST, CELL_SHARE * getSafeSectMarkerSize(cell, point, this.map.settings))
      : 0;
    if (!point || height < SMALLEST) return;
    // The headquarters fill their cell and would cover a mine in its middle.
    const x = cell === this.map.seat?.cell ? point.x - SEAT_CLEARANCE * height : point.x;
    this.put(name, cell, { x, y: point.y }, height, getTerritoryBuildingDefinition(type).markerTexturePath);
    const outline = { color: palette.paper, width: 3 };
    text(this.sites.get(name)!.node, '', {
      name: 'Status',
      y: -STATUS_DROP * height,
      size: 28,
      // Tight, because two labels above each other need the height.
      lineHeight: 30,
      bold: true,
      outline,
    });
  }

  private showStatus({ node }: Site, building: TerritoryBuildingRecord): void {
    const look = WorldTerritoryBuildingService.isComplete(building) ? LOOKS.complete : LOOKS.building;
    node.getComponent(Sprite)!.tint = look.tint;
    const label = node.getChild('Status')!.getComponent(Label)!;
    label.text = describeStatus(building);
    label.color = look.color;
  }
}
