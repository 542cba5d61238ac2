import { TextLayout } from '../../engine';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import { isContestPending } from '../../events/caves/caveRecords';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { isTeamCommitted } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { getHubScale, text } from '../../ui';
import { MapLayer } from '../MapLayer';
import { isInsideCave } from '../travellers/sources/taskFacts';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import type { Box } from './SiteLayer';

const FONT_SIZE = 28;
/** The distance from the centre of the cave's picture down to the status, as a fraction of the picture's height. */
const DROP = 0.57;
/** The distance in hub units while the sect's team waits or fights there: below the labels of its marker. */
const DROP_BELOW_TEAM = 89;

function describeCaveStatus(incident: CaveIncident): string {
  switch (incident.status) {
    case 'protected': {
      const months = WorldCaveIncidentService.getRemainingProtectionMonths(incident);
      return `${Math.max(0, Math.ceil(months))}月后开启`;
    }
    case 'player_exploring':
      return isContestPending(incident) ? '机缘争夺待决' : '洞府探索中';
    case 'npc_resolving':
      return '机缘争夺中';
    default: {
      const months = WorldCaveIncidentService.getRemainingDisappearMonths(incident);
      return `${Math.max(1, Math.ceil(months))}月后隐没`;
    }
  }
}

/** Whether the sect's team waits or fights at the cave. Once inside, it has no marker. */
function isTeamOutside({ playerTaskId }: CaveIncident): boolean {
  const task = TaskRepository.getActiveById(playerTaskId);
  return task !== null && isTeamCommitted(task) && task.status !== 'travelling' && !isInsideCave(task);
}

/** How long the cave stays closed or open. It lies above the travellers, because parties wait all around the cave. */
export class CaveStatusLayer extends MapLayer {
  private readonly label = text(this.node, '', {
    size: FONT_SIZE,
    color: 0x5c311e,
    bold: true,
    outline: { color: 0xf5efdc, width: 3 },
    name: 'Status',
  });

  constructor(map: WorldMapTilePreview) {
    super(map, 'CaveStatusLayer');
  }

  override create(): void {
    const update = () => this.follow();
    this.watch(WorldCaveIncidentService.onChanged(update), TaskRepository.onBoardChanged(update));
    update();
  }

  override follow(): void {
    const { cave, travellers } = this.map.layers;
    const incident = WorldCaveIncidentService.getCurrentIncident();
    const site = cave.getBox();
    this.node.active = incident !== null && site !== null;
    if (!incident || !site) return;
    const unit = getHubScale() / this.map.camera.scale;
    this.label.text = describeCaveStatus(incident);
    const hasTeamMarker = travellers.isNear && isTeamOutside(incident);
    const drop = Math.max(2 * DROP * site.halfHeight, hasTeamMarker ? DROP_BELOW_TEAM * unit : 0);
    // It grows with the map, but stays readable when that is zoomed out.
    this.label.node.setPosition(site.x, site.y - drop).setScale(Math.max(1, unit));
    this.node.opacity = cave.node.opacity;
  }

  /** The box of the text, or null while there is none. */
  getBox(): Box | null {
    if (!this.node.active) return null;
    const { x, y, scaleX } = this.label.node;
    const width = TextLayout.measure(this.label.text, FONT_SIZE);
    return { x, y, halfWidth: (width * scaleX) / 2, halfHeight: (FONT_SIZE * scaleX) / 2 };
  }
}
