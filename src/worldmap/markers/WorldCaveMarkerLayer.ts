import { clamp } from '../../base/rounding';
import { GameNode, type Label, type Sprite } from '../../engine';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { getHubScale, picture, text } from '../../ui';
import { MapLayer } from '../MapLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { getSiteScale, TAP_SHARE } from './SiteLayer';

const PICTURE = 'textures/world/world_cave_marker_v1';
const CELL_SHARE = 0.58;
/** The distance from the picture's centre down to its status label, as a fraction of its height. */
const STATUS_DROP = 0.57;
const MIN_SCREEN_SIZE = 46;

export function describeCaveStatus(incident: CaveIncident): string {
  switch (incident.status) {
    case 'protected': {
      const months = WorldCaveIncidentService.getRemainingProtectionMonths(incident);
      return `${Math.max(0, Math.ceil(months))}月后开启`;
    }
    case 'player_exploring':
      return '洞府探索中';
    case 'npc_resolving':
      return '机缘争夺中';
    default: {
      const months = WorldCaveIncidentService.getRemainingDisappearMonths(incident);
      return `${Math.max(1, Math.ceil(months))}月后隐没`;
    }
  }
}

/** The marker of the currently open ancient cave, visible through fog. */
export class WorldCaveMarkerLayer extends MapLayer {
  private marker: { readonly node: GameNode; readonly sprite: Sprite; readonly status: Label } | null = null;

  constructor(map: WorldMapTilePreview) {
    super(map, 'WorldCaveMarkerLayer');
  }

  override create(): void {
    this.watch(WorldCaveIncidentService.onChanged(() => this.refreshCaveMarker()));
    this.refreshCaveMarker();
  }

  override follow(): void {
    if (!this.marker) return;
    const { node, sprite, status } = this.marker;
    const { scale } = this.map.camera;
    const { height } = sprite.node;
    node.setScale(getSiteScale(height, MIN_SCREEN_SIZE, scale));
    // The label stays readable when the map is zoomed out, and grows downwards.
    const labelScale = Math.max(1, getHubScale() / (node.scaleY * scale));
    status.node.setScale(labelScale);
    status.node.y = -STATUS_DROP * height - ((labelScale - 1) * status.node.height) / 2;
  }

  override pick(mapX: number, mapY: number): (() => void) | null {
    const incident = WorldCaveIncidentService.getCurrentIncident();
    if (!incident || !this.marker || !this.node.active) return null;
    const { node, sprite } = this.marker;
    const { x, y } = this.map.camera.mapPointToLocalPoint(mapX, mapY);
    const isHit =
      Math.max(Math.abs(x - node.x), Math.abs(y - node.y)) <= TAP_SHARE * sprite.node.height * node.scaleY;
    return isHit ? () => this.map.panels.openCaveIncidentPanel(incident.id) : null;
  }

  private refreshCaveMarker(): void {
    const incident = WorldCaveIncidentService.getCurrentIncident();
    const cell = this.map.cells.getCellById(incident?.cellId);
    const center = cell && this.map.cells.getCellCenter(cell);
    this.node.active = center !== null && WorldCaveIncidentService.isVisibleOnMap(incident!);
    if (!this.node.active) return;
    const { minX, minY, maxX, maxY } = cell!.bounds;
    const size = clamp(CELL_SHARE * Math.min(maxX - minX, maxY - minY), 42, 112);
    this.marker ??= this.build(size);
    const { node, sprite, status } = this.marker;
    const { x, y } = this.map.camera.mapPointToLocalPoint(center![0], center![1]);
    node.setPosition(x, y);
    node.opacity = WorldCaveIncidentService.getMapMarkerOpacity(incident!);
    sprite.node.setSize(size, size);
    status.text = describeCaveStatus(incident!);
    this.follow();
  }

  private build(size: number) {
    const node = this.node.addChild(new GameNode('WorldCaveMarker'));
    const sprite = picture(node, PICTURE, { width: size, height: size });
    const outline = { color: 0xf5efdc, width: 3 };
    const style = { width: 170, height: 34, size: 23, color: 0x5c311e, bold: true, outline, name: 'Status' };
    return { node, sprite, status: text(node, '', style) };
  }
}
