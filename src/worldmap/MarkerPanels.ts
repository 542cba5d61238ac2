/*
 * Shows details of what was picked on the map. Task teams, NPC groups, expeditions and strongholds
 * share one status panel, while a world force has a popup of its own. Before the shared panel
 * shows something new, the selected cell's card is hidden and the map's route focus is set to that
 * task, or to null for anything that is not a task.
 */
import { WorldForcePopup } from '../diplomacy/screens/forces/WorldForcePopup';
import type { CaveNpcExpedition } from '../events/caves/CaveIncident';
import type { DiplomaticExpedition } from '../events/trade/DiplomaticAffairSection';
import { WorldTaskTeamStatusPanel } from '../tasks/screens/team/WorldTaskTeamStatusPanel';
import { ForceStrongholdService } from '../world/forces/ForceStrongholdService';
import type { WorldNpcGroup } from '../world/groups/WorldNpcGroup';
import type { WorldMapTilePreview } from './WorldMapTilePreview';

/**
 * Opens the panels that tell about a marker on the map.
 * Not built yet: the cave's panel, which `isAnyVisible` must count and `makeRoom` must hide.
 */
export class MarkerPanels {
  readonly taskTeamStatusPanel: WorldTaskTeamStatusPanel;
  private readonly forcePopup: WorldForcePopup;

  /**
   * Only the map's node is needed here. `map.layers` is first read when a panel opens or
   * visibility is asked for, so the layers may be created later.
   */
  constructor(private readonly map: WorldMapTilePreview) {
    this.taskTeamStatusPanel = new WorldTaskTeamStatusPanel(map.node, {
      isDocked: true,
      onMoveRequested: taskId => map.beginWorldTeamRetask(taskId),
    });
    this.forcePopup = new WorldForcePopup(map.node);
  }

  get isAnyVisible(): boolean {
    return (
      this.taskTeamStatusPanel.isVisible() ||
      this.forcePopup.isVisible ||
      this.map.layers.selectedCell.info.isVisible
    );
  }

  openTaskTeamStatusPanel(taskId: string): void {
    this.makeRoom(taskId);
    this.taskTeamStatusPanel.show(taskId);
  }

  openEnemyTeamStatusPanel(group: WorldNpcGroup): void {
    this.makeRoom();
    this.taskTeamStatusPanel.showEnemyGroup(group);
  }

  openCaveNpcExpeditionStatusPanel(expedition: CaveNpcExpedition): void {
    this.makeRoom();
    this.taskTeamStatusPanel.showCaveNpcExpedition(expedition);
  }

  openDiplomaticExpeditionStatusPanel(expedition: DiplomaticExpedition): void {
    this.makeRoom();
    this.taskTeamStatusPanel.showDiplomaticExpedition(expedition);
  }

  openStrongholdInfoPanel(strongholdId: string): void {
    this.makeRoom();
    // By now the card is hidden and the route focus reset, even if the id finds no stronghold.
    const stronghold = ForceStrongholdService.getForceSecondaryStrongholdById(strongholdId);
    if (stronghold) this.taskTeamStatusPanel.showStronghold(stronghold);
  }

  openWorldForceDetailPanel(forceId: string): void {
    // The popup goes first because it can refuse: a force that it can't show leaves the status
    // panel, the card and the route focus as they were.
    if (!this.forcePopup.showWorldForce(forceId)) return;
    this.taskTeamStatusPanel.hide();
    this.makeRoom();
  }

  /** Hides the cell's card and leaves only this commission's route selected. */
  private makeRoom(taskId: string | null = null): void {
    this.map.layers.selectedCell.info.hide();
    this.map.focusTaskRoute(taskId);
  }
}
