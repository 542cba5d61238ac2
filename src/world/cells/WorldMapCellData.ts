import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { Assets } from '../../engine/assets/Assets';
import { type ForceDefinition, getForceDefinition, listForces } from '../forces/ForceCatalog';
import { type ForceSecondaryStronghold, ForceStrongholdService } from '../forces/ForceStrongholdService';
import { ForceTerritoryService } from '../forces/ForceTerritoryService';
import {
  type CellDetailedResourcePreview,
  type CellResourceEntry,
  type CellResourcePreview,
  type CellRoll,
  composeResources,
  createCellRoll,
  listTerrainResources,
  previewCell,
  scoreStronghold,
} from '../resources/CellResourceRules';
import { placeResourceAnchors, type ResourceAnchors } from '../resources/ResourceAnchors';
import {
  WORLD_RESOURCES,
  type WorldResourceDefinition,
  type WorldResourceKind,
} from '../resources/WorldResourceTable';
import type { DangerLevel } from '../terrain/DangerLevel';
import { TERRAIN_NAMES, TERRAIN_TINTS, type TerrainCategory } from '../terrain/TerrainCategory';
import { deriveTerrain, guessTerrain } from '../terrain/WorldTerrainRules';
import { getPlayerHeadquartersCellId } from '../WorldState';
import { CellGrid } from './CellGrid';
import { CellNet } from './CellNet';
import { getCellCenter, getPolygonBounds } from './cellGeometry';
import {
  deriveLandmasses,
  findLandmass,
  findMapMiddle,
  getSeaName,
  type LandmassInfo,
} from './LandmassRules';
import type { MapTint } from './MapTint';
import {
  getAbundanceTint,
  getAuraTint,
  getDangerTint,
  getGradeTextTint,
  getOwnerTint,
  getPopulationTint,
} from './MapTintScales';
import { createPlaceName } from './PlaceNameRules';
import {
  planStartDangers,
  planStartGuarantee,
  START_DANGER_RULES,
  type StartDangerRule,
} from './StartGuarantee';
import {
  isUnincorporatedLandOwner,
  type MapPosition,
  NO_OWNER,
  PLAYER_OWNER,
  type WorldCell,
  type WorldCellEntry,
  type WorldCellsDocument,
} from './WorldCell';

type OwnerListener = (cellId: string, previousOwner: string, owner: string) => void;

const DYNASTY_CITY_POPULATION = 80;
const COMPOSITION_SALTS: Readonly<Record<WorldResourceKind, number>> = { herb: 211, ore: 101 };

/**
 * The document is shared, so each model copies its cells. The fields are listed one by one because spreading an entry
 * takes ten times as long.
 */
function createCell(entry: WorldCellEntry): WorldCell {
  return {
    id: entry.id,
    index: entry.index,
    owner: entry.owner || NO_OWNER,
    height: entry.height,
    feature: entry.feature,
    biome: entry.biome,
    population: entry.population,
    isWater: entry.isWater,
    polygon: entry.polygon,
    center: entry.center,
    neighbors: entry.neighbors ?? [],
    bounds: getPolygonBounds(entry.polygon),
  };
}

/** The map model of one game: its cells, their owners and all queries about a cell. */
export class WorldMapCellData {
  private static published: WorldMapCellData | null = null;
  private static readonly readyListeners = new ListenerSet<WorldMapCellData>('WorldMapCellData');
  /** Notified when strongholds were placed anew, because cells had changed hands. */
  static readonly strongholdsPlaced = new ListenerSet('WorldMapCellData');

  mapWidth = 0;
  mapHeight = 0;

  private cells: WorldCell[] = [];
  private net = CellNet.of([]);
  private grid = new CellGrid([]);
  /** The save whose ownership changes have been applied to the cells. */
  private save: GameSave | null = null;

  private terrain: ReadonlyMap<number, TerrainCategory> = new Map();
  private landmasses: ReadonlyMap<number, LandmassInfo> = new Map();
  /** Where the four seas meet. */
  private middle: MapPosition = [0, 0];
  private readonly roll: CellRoll;

  private anchors: Readonly<Record<WorldResourceKind, ResourceAnchors>> = { herb: new Map(), ore: new Map() };
  private dynastyCities: ReadonlySet<number> = new Set();
  /** The cells that had no owner at world generation. */
  private unclaimedCells: ReadonlySet<number> = new Set();

  private hasStartGuarantee = false;
  private startGifts: Readonly<Record<WorldResourceKind, ResourceAnchors>> = {
    herb: new Map(),
    ore: new Map(),
  };
  private startPopulations: ReadonlyMap<number, number> = new Map();
  private readonly startDangers = new Map<number, DangerLevel>();

  private readonly detailedPreviews = new Map<number, CellDetailedResourcePreview>();
  private readonly ownerListeners = new Set<{ readonly listener: OwnerListener }>();
  private hasStaleStrongholds = false;

  constructor(
    private readonly bundle: string | null,
    private readonly cellDataPath: string,
    resourceSeed = 1,
    resourceGenerationVersion = 3,
  ) {
    this.roll = createCellRoll(
      Math.max(1, Math.floor(resourceSeed)),
      Math.max(1, Math.floor(resourceGenerationVersion)),
    );
  }

  // The shared model

  /** The model of the running game. Null until it has loaded, even if another game's model has. */
  static get shared(): WorldMapCellData | null {
    const model = WorldMapCellData.published;
    return model?.save === getCurrentSave() ? model : null;
  }

  /** Called with every model that is published, and at once when the running game has one already. */
  static onSharedReady(listener: (model: WorldMapCellData) => void): () => void {
    const unsubscribe = WorldMapCellData.readyListeners.add(listener);
    const { shared } = WorldMapCellData;
    if (shared) listener(shared);
    return unsubscribe;
  }

  // Loading

  /** Loads the document, then builds and publishes the running game's model. Calls `done` even on failure. */
  load(done: () => void): void {
    if (!this.bundle) {
      done();
      return;
    }
    void Assets.loadJson<WorldCellsDocument>(this.cellDataPath, this.bundle)
      .then(document => {
        if (document?.cells) {
          this.build(document);
          this.publish();
        } else {
          console.warn(`[WorldMapCellData] 未加载单元格数据: ${this.cellDataPath}`);
        }
      })
      .catch(error => console.warn(`[WorldMapCellData] 未加载单元格数据: ${this.cellDataPath}`, error))
      .then(done);
  }

  /** Builds the running game's model from the document, without modifying the document. */
  build(document: WorldCellsDocument): void {
    this.mapWidth = document.width ?? 0;
    this.mapHeight = document.height ?? 0;
    this.cells = document.cells.map(createCell);
    this.net = CellNet.of(this.cells);
    this.grid = new CellGrid(this.cells);
    this.dynastyCities = new Set();

    this.terrain = deriveTerrain(this.cells, this.mapWidth, this.mapHeight);
    this.anchors = {
      herb: placeResourceAnchors(this.cells, this.terrain, 'herb', this.roll),
      ore: placeResourceAnchors(this.cells, this.terrain, 'ore', this.roll),
    };
    this.landmasses = deriveLandmasses(this.net);
    this.middle = findMapMiddle(this.cells, this.mapWidth, this.mapHeight);

    ForceTerritoryService.assignForceTerritories(this.cells);
    const free = this.cells.filter(({ isWater, owner }) => !isWater && owner === NO_OWNER);
    this.unclaimedCells = new Set(free.map(({ index }) => index));
    // Cities keep their population when borders move, so they are placed before the saved owners are applied.
    const cities = this.rebuildStrongholds(listForces().filter(({ type }) => type === 'dynasty'));
    this.dynastyCities = new Set(cities.map(({ cellId }) => this.net.getById(cellId)!.index));
    this.detailedPreviews.clear();

    this.save = getCurrentSave();
    this.applySavedOwners();
    this.rebuildStrongholds();
  }

  /** Makes this the shared model and notifies the listeners. */
  publish(): void {
    const startCellId = this.save?.world?.playerStartCellId;
    const pursuit = this.save?.setup?.pursuit;
    if (startCellId && pursuit) this.applyPlayerStartResourceGuarantee(startCellId, pursuit);
    console.info(`[WorldMapCellData] 已加载 Qorvin 单元格: ${this.cells.length}`);
    WorldMapCellData.published = this;
    WorldMapCellData.readyListeners.notify(this);
  }

  /** Places the strongholds again if any cell has changed owner since they were last placed. */
  refreshStrongholds(): void {
    if (!this.hasStaleStrongholds) return;
    this.rebuildStrongholds();
    WorldMapCellData.strongholdsPlaced.notify();
  }

  private rebuildStrongholds(forces = listForces()): readonly ForceSecondaryStronghold[] {
    this.hasStaleStrongholds = false;
    return ForceStrongholdService.rebuildForceSecondaryStrongholds(this.cells, {
      forces,
      suitabilityScore: (cell, force) => this.getStrongholdSuitabilityScore(cell, force),
    });
  }

  private applySavedOwners(): void {
    const world = this.save?.world;
    if (!world) return;
    for (const [cellId, owner] of Object.entries(world.npcTerritoryOwnerByCellId ?? {})) {
      const cell = this.net.getById(cellId);
      if (cell && !cell.isWater && owner && typeof owner === 'string') cell.owner = owner;
    }
    for (const cellId of [...(world.playerTerritoryCellIds ?? []), getPlayerHeadquartersCellId(world)]) {
      const cell = cellId && this.net.getById(cellId);
      if (cell && !cell.isWater) cell.owner = PLAYER_OWNER;
    }
  }

  // Cells

  /** All cells, in the order of the document. */
  getCells(): readonly WorldCell[] {
    return this.cells;
  }

  getCellById(id: string | null | undefined): WorldCell | null {
    return this.net.getById(id ?? '') ?? null;
  }

  getCellByIndex(index: number): WorldCell | null {
    return this.net.get(index) ?? null;
  }

  /** The cell under a point of the world, in world pixels. */
  findCellAt(x: number, y: number): WorldCell | null {
    return this.grid.find(x, y);
  }

  getCellCenter(cell: Pick<WorldCell, 'center' | 'polygon'>): MapPosition | null {
    return getCellCenter(cell);
  }

  // Owners

  /** Changes this model only. Game rules call `transferCells`, which also records the change in the save. */
  setCellOwner(cell: WorldCell, owner: string): void {
    const previousOwner = cell.owner;
    if (previousOwner === owner) return;
    cell.owner = owner;
    this.hasStaleStrongholds = true;
    for (const { listener } of [...this.ownerListeners]) {
      try {
        listener(cell.id, previousOwner, owner);
      } catch (error) {
        console.warn('[WorldMapCellData] 领地归属通知失败', error);
      }
    }
  }

  onCellOwnerChanged(listener: OwnerListener): () => void {
    const entry = { listener };
    this.ownerListeners.add(entry);
    return () => {
      this.ownerListeners.delete(entry);
    };
  }

  getOwnerDisplayName(owner: string): string {
    if (isUnincorporatedLandOwner(owner)) return '无主';
    return owner === PLAYER_OWNER ? '本宗' : (getForceDefinition(owner)?.name ?? owner);
  }

  // Land and names

  getTerrainCategory(cell: WorldCell): TerrainCategory {
    return this.terrain.get(cell.index) ?? guessTerrain(cell);
  }

  getTerrainDisplayName(cell: WorldCell): string {
    return TERRAIN_NAMES[this.getTerrainCategory(cell)];
  }

  /** The name of a land cell's continent or island, or of a water cell's sea. */
  getLandmassName(cell: WorldCell): string {
    return cell.isWater
      ? getSeaName(cell, this.middle)
      : (findLandmass(this.net, this.landmasses, cell)?.name ?? '未知之地');
  }

  /** Depends on the population, so a cell near the start may be a village in one game and a forest in another. */
  getDisplayName(cell: WorldCell): string {
    const { population } = this.getResourcePreview(cell);
    return createPlaceName(cell.index, this.getTerrainCategory(cell), population);
  }

  // Cell resources

  getResourcePreview(cell: WorldCell): CellResourcePreview {
    const { index } = cell;
    return previewCell(cell, this.getTerrainCategory(cell), this.roll, {
      herbs: this.listGuaranteed(index, 'herb'),
      ores: this.listGuaranteed(index, 'ore'),
      population: Math.max(
        this.startPopulations.get(index) ?? 0,
        this.dynastyCities.has(index) ? DYNASTY_CITY_POPULATION : 0,
      ),
      danger: this.startDangers.get(index),
    });
  }

  /** The preview with the individual herbs and ores. Cached until they change. */
  getDetailedResourcePreview(cell: WorldCell): CellDetailedResourcePreview {
    const known = this.detailedPreviews.get(cell.index);
    if (known) return known;
    const preview = this.getResourcePreview(cell);
    const detailed = {
      ...preview,
      herbEntries: this.composeEntries(cell, 'herb', preview.herb),
      oreEntries: this.composeEntries(cell, 'ore', preview.ore),
    };
    this.detailedPreviews.set(cell.index, detailed);
    return detailed;
  }

  getStrongholdSuitabilityScore(cell: WorldCell, force: ForceDefinition): number {
    return scoreStronghold(force, this.getTerrainCategory(cell), this.getResourcePreview(cell));
  }

  /** Lists a cell's guaranteed resources: world anchors first, then those of the start guarantee. */
  private listGuaranteed(index: number, kind: WorldResourceKind): readonly WorldResourceDefinition[] {
    const anchors = this.anchors[kind].get(index) ?? [];
    const gifts = this.startGifts[kind].get(index);
    return gifts ? [...anchors, ...gifts] : anchors;
  }

  private composeEntries(cell: WorldCell, kind: WorldResourceKind, abundance: number): CellResourceEntry[] {
    const resources = listTerrainResources(WORLD_RESOURCES[kind], this.getTerrainCategory(cell));
    const promised = this.listGuaranteed(cell.index, kind);
    return composeResources(abundance, cell, resources, COMPOSITION_SALTS[kind], promised, this.roll);
  }

  // The start guarantee

  /** Gives the land around the start cell what the sect's pursuit needs. Applies once per model. */
  applyPlayerStartResourceGuarantee(startCellId: string, pursuit: string): void {
    if (this.hasStartGuarantee) return;
    this.hasStartGuarantee = true;
    const start = this.net.getById(startCellId);
    if (!start) return;
    const isUnclaimed = ({ index }: WorldCell) => this.unclaimedCells.has(index);
    const isSeatSafe = !start.isWater && (isUnclaimed(start) || start.owner === PLAYER_OWNER);
    const guarantee = planStartGuarantee(
      this.net,
      start,
      pursuit,
      cell => this.getTerrainCategory(cell),
      isUnclaimed,
      isSeatSafe,
    );
    if (!guarantee) return;
    this.startGifts = { herb: guarantee.herbs, ore: guarantee.ores };
    this.startPopulations = guarantee.populations;
    this.injectStartDanger(start, START_DANGER_RULES);
    this.detailedPreviews.clear();
  }

  /** Overrides the danger of the land around the start, with one rule per step of distance. */
  injectStartDanger(start: WorldCell, rules: readonly StartDangerRule[]): void {
    for (const [index, danger] of planStartDangers(this.net, start, rules)) {
      this.startDangers.set(index, danger);
    }
  }

  // Colours

  getTerrainColor(cell: WorldCell): MapTint {
    return TERRAIN_TINTS[this.getTerrainCategory(cell)];
  }

  getOwnerColor(owner: string): MapTint {
    return getOwnerTint(owner);
  }

  getAuraColor(aura: number): MapTint {
    return getAuraTint(aura);
  }

  getPopulationColor(population: number): MapTint {
    return getPopulationTint(population);
  }

  getResourceAbundanceColor(abundance: number): MapTint {
    return getAbundanceTint(abundance);
  }

  getResourceGradeTextColor(grade: string): MapTint {
    return getGradeTextTint(grade);
  }

  getDangerColor(danger: string): MapTint {
    return getDangerTint(danger);
  }
}
