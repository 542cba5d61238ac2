/*
 * Routes taps on cells, sites and travelling parties to the panel that describes them. Most
 * openers first call makeRoom, which hides the info, status and cave panels and sets the selected
 * route, and then show their own panel; that order matters, because makeRoom would close a panel
 * shown before it. The constructor builds the panels that need no cells, and create adds the rest,
 * so the openers may be used only after create.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { WorldForcePopup } from '../../diplomacy/screens/forces/WorldForcePopup';
import type { CaveNpcExpedition } from '../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { WorldSecretRealmPanel } from '../../events/secret_realms/screens/WorldSecretRealmPanel';
import type { DiplomaticExpedition } from '../../events/trade/DiplomaticAffairSection';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { WorldMemberInfoContext } from '../../tasks/screens/team/Party';
import { WorldTaskTeamStatusPanel } from '../../tasks/screens/team/WorldTaskTeamStatusPanel';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import type { WorldNpcGroup } from '../../world/groups/WorldNpcGroup';
import { findCellInView } from '../shapes/cellEdges';
import { getBeastTideKey } from '../travellers/sources/beastTides';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { type AuctionTraveller, describeAuctionTraveller } from './auctionHeaders';
import { findBeastsAt, reportRevealedCell, reportScoutedCell, UNKNOWN_CELL } from './cellReports';
import { ExpansionPanels } from './ExpansionPanels';
import { addGarrisonRecallButton } from './garrisonRecallButton';
import { TeamRetask } from './TeamRetask';
import { WorldMapInfoPanel } from './WorldMapInfoPanel';

/**
 * Opens what a tap on a cell or a marker leads to. The map's node owns every panel, so they all close, and release
 * their pauses, when the map does.
 */
export class MarkerPanels {
  readonly info: WorldMapInfoPanel;
  readonly taskTeamStatusPanel: WorldTaskTeamStatusPanel;
  readonly retask: TeamRetask;
  /** Exists once the map is open. */
  private expansion!: ExpansionPanels;
  private readonly forcePopup: WorldForcePopup;

  constructor(private readonly map: WorldMapTilePreview) {
    // The arrow function looks up the expansion panels at the time of the call, because they don't
    // exist yet when the popup is built.
    this.info = new WorldMapInfoPanel(map, (kind, cell) => this.expansion.openAction(kind, cell));
    this.retask = new TeamRetask(map);
    this.taskTeamStatusPanel = new WorldTaskTeamStatusPanel(map.node, {
      isDocked: true,
      // A move request from the status panel starts the retask, which the expansion panels later
      // consult through divert.
      onMoveRequested: taskId => this.retask.begin(taskId),
    });
    this.forcePopup = new WorldForcePopup(map.node);
  }

  /** Called once, when the cells have loaded. */
  create(): void {
    this.expansion = new ExpansionPanels(this.map);
    this.map.input.onCellTap = (x, y) => this.handleCellClick(x, y);
    addGarrisonRecallButton(this.map.node);
  }

  /**
   * Needs create to have run, since the last test reads the expansion panels. Of those, only the
   * cave panel counts.
   */
  get isAnyVisible(): boolean {
    return (
      this.info.isVisible ||
      this.taskTeamStatusPanel.isVisible() ||
      this.forcePopup.isVisible ||
      this.expansion.cave.isOpen
    );
  }

  // Cells

  private handleCellClick(mapX: number, mapY: number): void {
    // Runs even if the tap hits no cell, so a tap beside the land still clears the selected route.
    this.map.focusTaskRoute(null);
    const cell = findCellInView(this.map.cells, mapX, mapY);
    if (cell) this.showCellInfoPanel(cell);
  }

  /** Shows as much as the sect knows of a cell. A beast tide is seen through any fog. */
  showCellInfoPanel(cell: WorldCell): void {
    const { cells, fog } = this.map;
    const beasts = findBeastsAt(cell);
    // Selects the tide's route after the tap handler has cleared the previous one.
    if (beasts) this.map.focusTaskRoute(getBeastTideKey(beasts.id));
    // There are three levels: a full report for revealed land or a beast tide, a shorter one for
    // land that is only scouted, and a fixed text for the rest.
    if (beasts || fog.isCellRevealed(cell)) this.info.show(cell, reportRevealedCell(cells, cell));
    else this.info.show(cell, fog.isCellScouted(cell) ? reportScoutedCell(cells, cell) : UNKNOWN_CELL);
  }

  // Sites

  /** `ownerId` is a force's id, or `PLAYER_OWNER` for the sect's own headquarters. */
  openHeadquartersMarker(ownerId: string): void {
    const { seat } = this.map;
    if (ownerId !== PLAYER_OWNER) this.openWorldForceDetailPanel(ownerId);
    else if (seat) {
      // Has to come first, because it hides the info panel that the next call shows.
      this.makeRoom();
      this.showCellInfoPanel(seat.cell);
    }
  }

  openWorldForceDetailPanel(forceId: string): void {
    // The other panels give way only if the popup accepts the force. makeRoom doesn't touch the
    // popup, so it may run afterwards.
    if (this.forcePopup.showWorldForce(forceId)) this.makeRoom();
  }

  openStrongholdInfoPanel(strongholdId: string): void {
    this.makeRoom();
    // Looked up after the panels are hidden, so an unknown id still clears the view.
    const stronghold = ForceStrongholdService.getForceSecondaryStrongholdById(strongholdId);
    if (stronghold) this.taskTeamStatusPanel.showStronghold(stronghold);
  }

  openTerritoryBuilding(cell: WorldCell): void {
    this.makeRoom();
    this.expansion.openBuilding(cell);
  }

  openCaveIncidentPanel(incidentId: string): void {
    const incident = WorldCaveIncidentService.getById(incidentId);
    // An unknown id changes nothing, because this check comes before makeRoom.
    if (!incident) return;
    this.makeRoom();
    this.expansion.cave.show(incident);
  }

  openSecretRealmPanel(realmId: string): void {
    this.makeRoom();
    // The callback lets the realm panel move the map to a point; nothing waits for that movement.
    WorldSecretRealmPanel.show(realmId, ({ x, y }) => void this.map.focusOnMapPoint(x, y));
  }

  // Parties

  openTaskTeamStatusPanel(taskId: string): void {
    // The task's id is also its route key, so its route stays selected while the panel is open.
    this.makeRoom(taskId);
    this.taskTeamStatusPanel.show(taskId);
  }

  openEnemyTeamStatusPanel(group: WorldNpcGroup): void {
    // Called without a key, so no route remains selected.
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

  /**
   * Has three outcomes: nothing if the traveller can't be described, a toast if its member is
   * missing, and otherwise the member's panel with no route selected.
   */
  openAuctionExpeditionMemberInfo(traveller: AuctionTraveller): void {
    const found = describeAuctionTraveller(traveller);
    if (found?.member) this.openWorldMember(found.member, found.context);
    else if (found) ToastCenter.show('该成员资料已经失效', true);
  }

  /** Shows one person under a header of the caller's choosing. `routeKey` names the traveller to select. */
  openWorldMember(member: DiscipleRecord, context: WorldMemberInfoContext, routeKey?: string): void {
    // An omitted key arrives as undefined, which makeRoom's default turns into null, so the
    // selection is cleared.
    this.makeRoom(routeKey);
    this.taskTeamStatusPanel.showWorldMember(member, context);
  }

  openWorldMembers(
    members: readonly DiscipleRecord[],
    context: WorldMemberInfoContext,
    routeKey?: string,
  ): void {
    this.makeRoom(routeKey);
    this.taskTeamStatusPanel.showWorldMembers(members, context);
  }

  /** Hides the other panels and leaves only this traveller's route selected. */
  private makeRoom(routeKey: string | null = null): void {
    this.info.hide();
    // Hidden even when the caller is about to show this same panel with other contents.
    this.taskTeamStatusPanel.hide();
    this.expansion.cave.hide();
    this.map.focusTaskRoute(routeKey);
  }
}
