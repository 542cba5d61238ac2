import { callGuarded } from '../base/guard';
import { getCurrentSave } from '../core/save/currentSave';
import { GameSaveService } from '../core/save/GameSaveService';
import { StartSetupData } from '../core/save/StartSetupData';
import { FrameSlices } from '../core/time/FrameSlices';
import { Assets, Component, GameNode, View } from '../engine';
import { WorldCaveIncidentService } from '../events/caves/WorldCaveIncidentService';
import { KunlunTournamentService } from '../events/tournament/KunlunTournamentService';
import { ForceSettlementDecision } from '../expansion/conquest/ForceSettlementDecision';
import { PlayerHeadquartersService } from '../expansion/territory/PlayerHeadquartersService';
import { WORLD_SCENE } from '../hud/PeakTable';
import { OpeningGuideService } from '../hud/services/OpeningGuideService';
import { TransitionManager } from '../shell/transition/TransitionManager';
import { loadWorldCells } from '../world/cells/loadWorldCells';
import type { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { MapCamera } from './camera/MapCamera';
import { MapInput } from './camera/MapInput';
import { getMapMemory, type MapMemory } from './camera/MapMemory';
import { OpeningFlight } from './camera/OpeningFlight';
import type { MapChange, MapLayer } from './MapLayer';
import { createMapLayers, listLayersInTapOrder } from './mapLayers';
import { MarkerPanels } from './panels/MarkerPanels';
import { openHerdCell } from './panels/openHerdCell';
import { FogKnowledge } from './services/FogKnowledge';
import { DEFAULT_MAP_SETTINGS, type MapSettings } from './services/MapSettings';
import { establishSeat, type PlayerSeat, readSeat } from './services/PlayerSeat';
import { WorldMapFocusService, type WorldMapFocusTarget } from './services/WorldMapFocusService';
import { CellBatchLayout } from './shapes/CellBatchLayout';
import { type CoastOutlines, followCoasts } from './shapes/cellEdges';
import { showLoadFailure } from './showLoadFailure';
import { showWaiting } from './showWaiting';
import { focusTargetRoute } from './travellers/focusRoutes';

/** Caps a frame's delta time: a longer gap means that the page was suspended. */
const MAX_FRAME_SECONDS = 0.25;
/** Keeps the notice clear of the headquarters, where the camera lands. */
const NOTICE_Y = 560;
const PAINTING_RETRY_SECONDS = 3;
const GLIDE_SECONDS = 0.5;
const ZOOM_SECONDS = 1.2;

/**
 * The world map: a stack of layers under one root node, which the camera moves and scales.
 *
 * - `mapLayers.ts` lists the layers in draw order. Each is a `MapLayer`: `create` once, `follow` the camera, `refresh`
 *   on game changes, `destroy`. Their nodes exist from the start, so they never need reordering.
 * - The layers share `cells` (the map model), `seat` (the headquarters), `fog` (what the sect knows), `cellBatches`
 *   with `CellPolygonBatches` (a colour for each cell) and `MapLines` (borders of constant width).
 * - `MapCamera` converts coordinates and moves the view, `MapInput` turns gestures into camera moves, and
 *   `OpeningFlight` plays the opening zoom.
 * - `MarkerPanels` opens what a tap on a cell or a marker leads to.
 */
export class WorldMapTilePreview extends Component {
  readonly settings: MapSettings = { ...DEFAULT_MAP_SETTINGS };
  /** The parent of all layers. Its position and scale are the camera; the component's own node never moves. */
  readonly root = this.node.addChild(new GameNode('TileRoot'));
  readonly camera = new MapCamera(this.root, this.settings);
  readonly layers = createMapLayers(this);
  readonly input = new MapInput(this);
  readonly opening = new OpeningFlight(this);
  readonly panels = new MarkerPanels(this);

  cells!: WorldMapCellData;
  /** Null only in a world without land. */
  seat: PlayerSeat | null = null;
  fog!: FogKnowledge;
  cellBatches!: CellBatchLayout;

  /** Whether the cells have loaded and the layers are created. */
  isOpen = false;
  /** Belongs to the game that the map was opened in; another game may be loaded before the map closes. */
  memory!: MapMemory;
  private isMoving = false;
  private readonly allLayers: readonly MapLayer[] = Object.values(this.layers);
  private readonly changedOwners = new Set<string>();
  /** The queue of pending layer refreshes. */
  private readonly repaints: (() => void)[] = [];
  private readonly subscriptions: (() => void)[] = [];

  protected override onLoad(): void {
    for (const { node } of this.allLayers) this.root.addChild(node);
    this.fitWindow();
    this.subscriptions.push(View.onResized(() => this.fitWindow()));
  }

  protected override start(): void {
    void this.open();
  }

  protected override update(deltaSeconds: number): void {
    if (!this.isOpen) return;
    WorldCaveIncidentService.update();
    this.flushOwnerChanges();
    this.repaint();
    this.panels.taskTeamStatusPanel.tick(deltaSeconds);
    this.opening.update(deltaSeconds);
    this.input.update(deltaSeconds);
    if (this.camera.hasMoved()) for (const layer of this.allLayers) layer.follow(false);
    const seconds = Math.min(MAX_FRAME_SECONDS, deltaSeconds);
    // The flight may lead to an army or a beast tide, so travellers and their routes are drawn during it.
    if (this.opening.isActive) this.layers.travellers.update(seconds);
    else for (const layer of this.allLayers) layer.update(seconds);
  }

  protected override onDestroy(): void {
    for (const unsubscribe of this.subscriptions) unsubscribe();
    if (this.isOpen && !this.opening.isActive) this.memory.view = this.camera.view;
    for (const layer of this.allLayers) callGuarded(layer.node.name, () => layer.destroy(), undefined);
  }

  // Opening

  /** Loads the cells and draws the map. Even if loading fails, the scene is shown and can be left. */
  private async open(): Promise<void> {
    OpeningGuideService.notifyWorldSceneLoading();
    const waiting = showWaiting(this.node);
    try {
      await this.loadSaveBeforeWorldInit();
      const [cells, isPainted, coasts] = await Promise.all([
        loadWorldCells(),
        this.layers.tiles.load(),
        Assets.loadJson<CoastOutlines>('map_tiles/coasts', 'world_map'),
      ]);
      if (!this.isValid) return;
      if (!cells) throw new Error('the world has no cells');
      if (coasts) followCoasts(cells.getCells(), coasts);
      if (!(await this.build(cells))) return;
      this.chooseView();
      if (!isPainted) this.offerPainting();
    } catch (error) {
      if (!this.isValid) return;
      console.error('[WorldMapTilePreview] 地图加载器初始化失败。', error);
      OpeningGuideService.notifyWorldFailed();
      showLoadFailure(this.node, 0, {
        title: '天下舆图未能展开',
        detail: '或许是网络一时不畅',
        retry: () => void this.open(),
      });
    } finally {
      waiting.destroy();
    }
    TransitionManager.notifySceneReady(WORLD_SCENE);
  }

  /**
   * Offers to retry loading the painted map. The map drawn from the cells is fully usable meanwhile. The opening guide
   * lets no tap through to the offer, so until it ends the retries come by themselves.
   */
  private offerPainting(): void {
    const retry = async () => {
      const isPainted = await this.layers.tiles.load();
      if (!this.isValid) return;
      if (isPainted) this.rest();
      else this.offerPainting();
    };
    if (OpeningGuideService.getStep() !== 'complete') {
      this.scheduleOnce(() => void retry(), PAINTING_RETRY_SECONDS);
      return;
    }
    showLoadFailure(this.node, NOTICE_Y, {
      title: '舆图画卷未能送到',
      detail: '眼下以草图代之',
      retry: () => void retry(),
      dismissal: '先看草图',
    });
  }

  private async loadSaveBeforeWorldInit(): Promise<void> {
    try {
      const save = getCurrentSave() ?? (await GameSaveService.loadRecentSave({ syncTime: true }));
      if (save) StartSetupData.result ??= save.setup ?? null;
    } catch (error) {
      console.warn('[WorldMapTilePreview] 读取存档失败，将使用当前内存开局数据。', error);
    }
  }

  /** Creates the layers one at a time, so that the clouds keep moving. Returns false if the player left meanwhile. */
  private async build(cells: WorldMapCellData): Promise<boolean> {
    this.cells = cells;
    this.camera.width = cells.mapWidth;
    this.camera.height = cells.mapHeight;
    this.seat = establishSeat(cells);
    this.fog = new FogKnowledge(cells, this.settings);
    this.fog.initialize();
    this.cellBatches = new CellBatchLayout(cells, this.camera);
    this.memory = getMapMemory();
    this.subscriptions.push(
      cells.onCellOwnerChanged(cellId => this.changedOwners.add(cellId)),
      // A settlement reveals land even when no cell changes hands.
      ForceSettlementDecision.onSettled(({ headquartersCellId }) =>
        this.changedOwners.add(headquartersCellId),
      ),
      PlayerHeadquartersService.onChanged(({ kind }) => {
        if (kind === 'completed') this.followHeadquarters();
      }),
    );
    const slices = new FrameSlices();
    for (const layer of this.allLayers) {
      if (slices.isSpent) await slices.rest();
      if (!this.isValid) return false;
      callGuarded(layer.node.name, () => layer.create(), undefined);
    }
    this.panels.create();
    this.isOpen = true;
    this.subscriptions.push(
      KunlunTournamentService.registerArrivalPopupBlocker(() => this.panels.isAnyVisible),
      WorldCaveIncidentService.onDecisionRequired(() => this.panels.info.hide()),
      WorldMapFocusService.register((x, y, _zoomIn, target) => void this.showTarget({ ...target, x, y })),
    );
    return true;
  }

  /** In order of priority: another screen's focus request, the opening flight, the last view. */
  private chooseView(): void {
    const wish = WorldMapFocusService.consumePending();
    if (wish) focusTargetRoute(this, wish);
    if (wish || (this.settings.enableOpeningFlyToStart && !this.memory.hasFlown)) {
      this.opening.begin(wish ?? this.home);
      return;
    }
    if (this.memory.view) this.camera.restore(this.memory.view);
    else if (this.settings.fitMapOnStart) this.showWholeMap();
    else this.camera.lookAt(this.home.x, this.home.y, this.camera.landingScale);
    this.rest();
    OpeningGuideService.notifyWorldReady();
  }

  private showWholeMap(): void {
    this.camera.showWholeMap(this.camera.fitScale * this.settings.fitPadding);
  }

  /** The position of the headquarters, or the default position while there is none. */
  get home(): { x: number; y: number } {
    return this.seat?.mapPoint ?? { x: this.settings.initialCenterX, y: this.settings.initialCenterY };
  }

  // The camera

  /** Call when a gesture or flight ends, to update everything that depends on the view. */
  rest(): void {
    if (!this.isOpen) return;
    for (const layer of this.allLayers) layer.follow(true);
  }

  /** False while a move is in progress. */
  get canFocus(): boolean {
    return this.isOpen && !this.isMoving && !this.opening.isActive;
  }

  /** Moves the camera to a point, zooming in from a far view. Resolves with whether it has arrived. */
  async focusOnMapPoint(x: number, y: number, zoomsIn = this.camera.isFarView): Promise<boolean> {
    if (!this.canFocus) return false;
    this.isMoving = true;
    const release = this.input.lock();
    const scale = zoomsIn ? this.camera.landingScale : this.camera.scale;
    await this.camera.moveTo(this.camera.viewOf(x, y, scale), zoomsIn ? ZOOM_SECONDS : GLIDE_SECONDS);
    this.isMoving = false;
    release();
    if (!this.isValid) return false;
    // The window may have been resized during the move.
    this.camera.keepInside();
    this.rest();
    return true;
  }

  private async showTarget(target: WorldMapFocusTarget): Promise<void> {
    focusTargetRoute(this, target);
    if (this.opening.isActive) this.opening.redirect(target);
    else if (await this.focusOnMapPoint(target.x, target.y)) openHerdCell(this, target.beastTideGroupId);
  }

  private fitWindow(): void {
    this.node.setSize(View.visibleWidth, View.visibleHeight);
    if (!this.isOpen) return;
    if (this.opening.isActive) this.opening.fitWindow();
    else if (this.settings.fitMapOnStart) this.showWholeMap();
    else this.camera.keepInside();
    this.rest();
  }

  // Teams

  /** Highlights the route of the traveller with this key, or none. A team's key is the id of its commission. */
  focusTaskRoute(key: string | null): void {
    this.layers.travellers.focus(key);
  }

  // Game changes

  refresh(change: MapChange): void {
    for (const layer of this.allLayers) callGuarded(layer.node.name, () => layer.refresh(change), undefined);
  }

  /** A war may take many cells at once, so the layers are notified in one batch. */
  private flushOwnerChanges(): void {
    if (this.changedOwners.size === 0 || TransitionManager.isActive()) return;
    const ownedCellIds = [...this.changedOwners];
    this.changedOwners.clear();
    for (const layer of this.allLayers) this.repaints.push(() => layer.refresh({ ownedCellIds }));
  }

  /** Refreshes one layer at a time, so that no frame has to do them all. */
  private repaint(): void {
    if (this.repaints.length === 0) return;
    const slices = new FrameSlices();
    while (this.repaints.length > 0 && !slices.isSpent)
      callGuarded('WorldMapTilePreview', this.repaints.shift()!, undefined);
  }

  private followHeadquarters(): void {
    this.seat = readSeat(this.cells);
    this.fog.initialize();
    this.refresh({ headquarters: true });
  }

  /** Returns the tap action of the marker at a map point. Null means that the tap goes to the cell. */
  pick(mapX: number, mapY: number): (() => void) | null {
    for (const layer of listLayersInTapOrder(this.layers)) {
      const action = layer.pick(mapX, mapY);
      if (action) return action;
    }
    return null;
  }
}
