/*
 * Paints a translucent colour over the cells for one chosen filter, with a second sheet of accents
 * when a herb or ore is sought. Each way of choosing or clearing a filter ends in show, which
 * stores the choice, redraws and then notifies the listeners. Drawing reads that stored choice,
 * and a cell the fog still hides gets no colour of its own. When the map changes, refresh repaints
 * only the batches of the affected cells, except after a headquarters change, which repaints
 * everything.
 */
import { ListenerSet } from '../../base/ListenerSet';
import {
  WORLD_HERB_ICON_OPTIONS,
  WORLD_ORE_FILTER_OPTIONS,
  type WorldResourceOption,
} from '../../catalogs/items/WorldResourceCatalog';
import type { MapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import {
  blendCellColor,
  CELL_FILTERS,
  type CellFilter,
  type CellFilterId,
  type ColorOf,
} from '../CellFilter';
import { type MapChange, MapLayer } from '../MapLayer';
import { type CellPaint, CellPolygonBatches } from '../shapes/CellPolygonBatches';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const ACCENT_LINE_ALPHA = 190 / 255;
/** Cells that change owner while the owner filter is on are highlighted until it is next applied. */
const NEW_OWNER_ALPHA = 220 / 255;

/** The painted map already shows the terrain, so a fainter overlay is enough. */
const TERRAIN_SHARE_OVER_PAINTING = 0.35;

/** Colours the cells by one property: terrain, owner, danger, population, aura, or a chosen herb or ore. */
export class FilterCellLayer extends MapLayer {
  private sheet: CellPolygonBatches | null = null;
  /** Drawn on top: highlights the cells that contain the chosen herb or ore. */
  private accents: CellPolygonBatches | null = null;
  private readonly listeners = new ListenerSet('FilterCellLayer');
  /**
   * Filled by refresh and read by paintCell. Partial redraws keep it, so captures from several
   * changes stay highlighted together.
   */
  private readonly newOwnerCells = new Set<WorldCell>();
  private currentFilter: CellFilterId | null = null;
  private soughtResource: WorldResourceOption | null = null;

  constructor(map: WorldMapTilePreview) {
    super(map, 'FilterCellLayer');
  }

  override create(): void {
    const { cellBatches, camera, settings } = this.map;
    this.sheet = new CellPolygonBatches(this.node, 'FilterCell', cellBatches, camera);
    // The sheet must exist by now, because redraw silently skips painting without one.
    if (settings.showTerrainOnStart) this.applyCellFilter('terrain');
  }

  // Filter selection

  applyCellFilter(filter: CellFilterId): void {
    const needsResource = filter === 'ore' || filter === 'herb';
    // These two filters mean nothing without a resource, so they can only be applied again here,
    // not switched to: 'ore' during 'terrain' is ignored, while 'ore' during 'ore' redraws with
    // the same resource.
    if (needsResource && (this.currentFilter !== filter || !this.soughtResource)) return;
    this.show(filter, needsResource ? this.soughtResource : null);
  }

  applyOreResourceFilter(id: string): void {
    const ore = WORLD_ORE_FILTER_OPTIONS.find(option => option.id === id);
    if (ore) this.show('ore', ore);
    else console.warn(`[WorldMapTilePreview] 未知矿石筛选: ${id}`);
  }

  applyHerbResourceFilter(id: string): void {
    const herb = WORLD_HERB_ICON_OPTIONS.find(option => option.id === id);
    if (herb) this.show('herb', herb);
    else console.warn(`[WorldMapTilePreview] 未知草药筛选: ${id}`);
  }

  clearCellFilter(): void {
    this.show(null, null);
  }

  getCurrentFilter(): CellFilterId | null {
    return this.currentFilter;
  }

  /** The chosen herb or ore, used for its icons. */
  get resource(): WorldResourceOption | null {
    return this.soughtResource;
  }

  onChanged(listener: () => void): () => void {
    return this.listeners.add(listener);
  }

  private show(filter: CellFilterId | null, resource: WorldResourceOption | null): void {
    // Both fields are set before the redraw, which reads them, and listeners run last so that they
    // see the new choice.
    this.currentFilter = filter;
    this.soughtResource = resource;
    this.redraw();
    this.listeners.notify();
  }

  // Drawing

  override follow(): void {
    this.sheet?.follow();
    this.accents?.follow();
  }

  override refresh({ ownedCellIds, exploredCellIds, headquarters }: MapChange): void {
    const { cells, cellBatches } = this.map;
    if (headquarters) this.redraw();
    else if (exploredCellIds) this.redraw(cellBatches.collectBatches(exploredCellIds, true));
    // Other filters are not repainted for a change of owner alone.
    if (!ownedCellIds || this.currentFilter !== 'faction') return;
    for (const id of ownedCellIds) {
      const cell = cells.getCellById(id);
      // Added before the redraw below so that it paints them highlighted, and after any full
      // redraw above, which would have emptied the set.
      if (cell) this.newOwnerCells.add(cell);
    }
    this.redraw(cellBatches.collectBatches(ownedCellIds));
  }

  /** Redraws everything, or only the given batches. */
  private redraw(only?: ReadonlySet<number>): void {
    if (!only) this.newOwnerCells.clear();
    const filter = this.currentFilter && CELL_FILTERS[this.currentFilter];
    // Without a filter the node is hidden and the old paint is left in place, since choosing a
    // filter repaints everything.
    this.node.active = filter !== null;
    if (!filter) return;
    // Remembers colours for this one redraw, as blending may ask for a cell more than once. Null
    // is a stored answer meaning no colour, so only undefined triggers the lookup.
    const colors = new Map<WorldCell, MapTint | null>();
    const colorOf = (cell: WorldCell) => {
      let color = colors.get(cell);
      if (color === undefined) {
        color = this.isKnown(cell, filter) ? filter.colorOf(cell, this.map.cells) : null;
        colors.set(cell, color);
      }
      return color;
    };
    this.sheet?.paint(cell => this.paintCell(cell, filter, colorOf), { only });
    this.drawAccents(filter, only);
  }

  private paintCell(cell: WorldCell, filter: CellFilter, colorOf: ColorOf): CellPaint | null {
    const { cells, layers } = this.map;
    if (!isCovered(cell, filter)) return null;
    const tint = filter.isMixed?.(cell, cells) ? blendCellColor(cell, cells, colorOf) : colorOf(cell);
    if (!tint) return null;
    const isPainted = this.currentFilter === 'terrain' && layers.tiles.hasOverview;
    const share = isPainted ? TERRAIN_SHARE_OVER_PAINTING : 1;
    // A terrain tint of alpha 0.6 over the painting becomes 0.6 * 0.35 = 0.21, with a line of
    // 0.105. A newly captured cell is raised to at least 220 / 255, about 0.86, and a stronger
    // tint keeps its own alpha.
    const alpha = this.newOwnerCells.has(cell) ? Math.max(tint.alpha, NEW_OWNER_ALPHA) : tint.alpha * share;
    return { fill: { color: tint.color, alpha }, line: { color: tint.color, alpha: alpha / 2 } };
  }

  private isKnown(cell: WorldCell, filter: CellFilter): boolean {
    const { fog } = this.map;
    // Scouting is enough only for filters that opt in; the others need the cell revealed.
    return fog.isCellRevealed(cell) || (filter.isShownWhenScouted === true && fog.isCellScouted(cell));
  }

  private drawAccents(filter: CellFilter, only?: ReadonlySet<number>): void {
    const { cellBatches, camera, cells } = this.map;
    const resource = this.soughtResource;
    // Filters other than herb and ore store no resource, so the accents of an earlier choice are
    // wiped here.
    if (!resource) {
      this.accents?.clear();
      return;
    }
    this.accents ??= new CellPolygonBatches(this.node, 'FilterAccent', cellBatches, camera);
    const line = { color: cells.getResourceGradeTextColor(resource.grade).color, alpha: ACCENT_LINE_ALPHA };
    const colorOf = (cell: WorldCell) => {
      // An unknown cell counts as holding nothing, so its contents are not given away.
      const amount = this.isKnown(cell, filter) ? this.getResourceAmount(cell) : 0;
      return amount > 0 ? cells.getResourceAbundanceColor(amount) : null;
    };
    const paint = (cell: WorldCell): CellPaint | null => {
      const fill = isCovered(cell, filter) ? blendCellColor(cell, cells, colorOf) : null;
      // The grade-coloured line appears only where there is a fill.
      return fill && { fill, line };
    };
    this.accents.paint(paint, { only });
  }

  /** How much of the chosen herb or ore a cell holds, from 0 to 5. */
  getResourceAmount(cell: WorldCell): number {
    const { herbEntries, oreEntries } = this.map.cells.getDetailedResourcePreview(cell);
    const entries = this.currentFilter === 'ore' ? oreEntries : herbEntries;
    // A resource that the cell does not list, or no chosen resource, gives 0.
    return entries.find(({ id }) => id === this.soughtResource?.id)?.abundance ?? 0;
  }
}

/**
 * Land is always covered; water only when the filter sets coversWater to true, so leaving it out
 * means no.
 */
function isCovered({ isWater }: WorldCell, { coversWater }: CellFilter): boolean {
  return !isWater || coversWater === true;
}
