/*
 * Opens the panels for exploring, negotiating, conquering, garrisoning, building, intercepting
 * beasts and entering caves. A request comes from the cell popup, a tapped building or another
 * panel, and its opener checks the cell again before it shows anything. Where a team is being
 * given a new task, the retask object may take the request over first. The info panel is hidden
 * only once the checks have passed, so a refused request leaves it open.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import { WorldCaveIncidentPanel } from '../../events/caves/screens/WorldCaveIncidentPanel';
import { CONQUEST_REFUSALS } from '../../expansion/conquest/checkConquest';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { WorldConquestDispatchPanel } from '../../expansion/screens/dispatch/WorldConquestDispatchPanel';
import { WorldExplorationDispatchPanel } from '../../expansion/screens/dispatch/WorldExplorationDispatchPanel';
import { WorldLocalNegotiationDispatchPanel } from '../../expansion/screens/dispatch/WorldLocalNegotiationDispatchPanel';
import { WorldBranchSectPanel } from '../../expansion/screens/territory/WorldBranchSectPanel';
import { WorldTerritoryConstructionPanel } from '../../expansion/screens/territory/WorldTerritoryConstructionPanel';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { releaseWith } from '../../ui';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { type CellActionKind, canIntercept } from './cellActions';
import { findBeastsAt } from './cellReports';

/** The panels in which the player acts on a cell, and the checks that come before each. */
export class ExpansionPanels {
  /**
   * Public because the marker panels show it, hide it and ask whether it is open.
   */
  readonly cave: WorldCaveIncidentPanel;
  private readonly branch: WorldBranchSectPanel;
  private readonly construction: WorldTerritoryConstructionPanel;
  private readonly exploration: WorldExplorationDispatchPanel;
  private readonly negotiation: WorldLocalNegotiationDispatchPanel;
  /**
   * Shared by four kinds of dispatch: conquest by default, and garrison, beast tide and cave by
   * the mode passed to show.
   */
  private readonly conquest: WorldConquestDispatchPanel;

  constructor(private readonly map: WorldMapTilePreview) {
    const { node, cells } = map;
    this.exploration = new WorldExplorationDispatchPanel(node);
    this.negotiation = new WorldLocalNegotiationDispatchPanel(node);
    this.conquest = new WorldConquestDispatchPanel(node);
    // The branch panel reports only a cell id, so the cell is looked up before the garrison
    // request goes through the same checks as one from the popup.
    this.branch = new WorldBranchSectPanel(
      node,
      cells,
      cellId => {
        const cell = cells.getCellById(cellId);
        if (cell) this.openGarrison(cell);
      },
      taskId => map.panels.openTaskTeamStatusPanel(taskId),
    );
    this.construction = new WorldTerritoryConstructionPanel(node, cells, branch => this.branch.show(branch));
    this.cave = new WorldCaveIncidentPanel(node, incident => this.openCaveDispatch(incident));
    // Ties the subscription to the map's node, so it ends when the node does.
    releaseWith(
      node,
      WorldConquestCenter.onCellConquered(() => {
        // These panels may show a cell that has just changed hands, so a conquest anywhere closes
        // them.
        for (const panel of [map.panels.info, this.conquest, this.negotiation]) panel.hide();
      }),
    );
  }

  /** Follows a button of the cell popup. Does nothing if the cell has changed so that the button no longer applies. */
  openAction(kind: CellActionKind, cell: WorldCell): void {
    const openers = {
      explore: this.openExploration,
      negotiate: this.openNegotiation,
      conquer: this.openConquest,
      garrison: this.openGarrison,
      build: this.openConstruction,
      beast_tide: this.openInterception,
    };
    // The methods are stored unbound in the table, so `this` has to be passed along.
    openers[kind].call(this, cell);
  }

  /** A completed branch has its own panel; any other building is shown in the construction panel. */
  openBuilding(cell: WorldCell): void {
    // A branch still under construction, another kind of building or none at all falls through to
    // the construction panel, which opens only on the sect's own land.
    const branch = WorldTerritoryBuildingService.getBranchByCell(cell.id);
    if (branch && WorldTerritoryBuildingService.isComplete(branch)) this.branch.show(branch);
    else this.openConstruction(cell);
  }

  /**
   * Land without an owner counts as foreign too; unrevealed land doesn't.
   */
  private isForeign(cell: WorldCell): boolean {
    return this.map.fog.isCellRevealed(cell) && !isOwnCell(cell);
  }

  private openExploration(cell: WorldCell): void {
    const { fog, panels } = this.map;
    // The fog check comes first, so a cell that isn't scouted never reaches divert. A true result
    // from divert ends the request here, with no panel opened.
    if (!fog.isCellScouted(cell) || panels.retask.divert('explore', cell)) return;
    panels.info.hide();
    this.exploration.show(cell);
  }

  private openNegotiation(cell: WorldCell): void {
    if (!this.isForeign(cell)) return;
    // A non-empty reason is shown as a toast in place of the panel.
    const refusal = TaskDispatchService.getWorldLocalNegotiationUnavailableReason(cell.id);
    if (refusal) {
      ToastCenter.show(refusal, true);
      return;
    }
    this.map.panels.info.hide();
    this.negotiation.show(cell);
  }

  private openConquest(cell: WorldCell): void {
    const { cells, panels } = this.map;
    if (!this.isForeign(cell) || panels.retask.divert('conquer', cell)) return;
    // The panel and the departure ask about every other obstacle.
    if (!WorldConquestCenter.isReachableForPlayerConquest(cells, cell)) {
      ToastCenter.show(CONQUEST_REFUSALS.outOfReach, true);
      return;
    }
    panels.info.hide();
    this.conquest.show(cell);
  }

  private openGarrison(cell: WorldCell): void {
    const { fog, panels } = this.map;
    // The branch panel can also lead here, so ownership and fog are checked whatever the caller.
    if (!fog.isCellRevealed(cell) || !isOwnCell(cell)) return;
    if (panels.retask.divert('garrison', cell)) return;
    panels.info.hide();
    this.conquest.show(cell, 'garrison');
  }

  private openConstruction(cell: WorldCell): void {
    if (!isOwnCell(cell)) return;
    this.map.panels.info.hide();
    this.construction.show(cell);
  }

  private openInterception(cell: WorldCell): void {
    // The beasts are looked up again, since they may have moved on or become impossible to
    // intercept after the popup was shown.
    const beasts = findBeastsAt(cell);
    if (!beasts || !canIntercept(beasts)) {
      ToastCenter.show('这支兽群当前无法阻击', true);
      return;
    }
    this.map.panels.info.hide();
    // The id tells the panel which beasts are meant, as the cell alone doesn't name them.
    this.conquest.show(cell, 'beast_tide', beasts.id);
  }

  private openCaveDispatch({ id, cellId }: CaveIncident): void {
    const cell = this.map.cells.getCellById(cellId);
    // Returns before anything is hidden, so the cave panel stays open if its cell can't be found.
    if (!cell) return;
    this.cave.hide();
    this.map.panels.info.hide();
    this.conquest.show(cell, 'cave', id);
  }
}
