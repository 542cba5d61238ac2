/*
 * Picks a founding cell from the map without changing the map or the save; `PlayerSeat` calls it
 * when the save holds no usable start and stores the result itself. `choose` runs up to three
 * selections in turn, each used only if the one before gave null. Fixed cells of a pursuit come
 * first; where there are none configured, land is scored, filtered by its nearby resources and
 * drawn by weight. The same founding seed, setup and map therefore lead to the same cell.
 */
import { parkMiller, pickWeighted } from '../../base/random';
import { clamp } from '../../base/rounding';
import type { StartSetupRecord } from '../../core/save/StartSetupData';
import { Time } from '../../engine/Time';
import { CellNet } from '../../world/cells/CellNet';
import { getFixedPursuitStartCellIds } from '../../world/cells/StartCellTable';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { DEFAULT_MAP_SETTINGS } from './MapSettings';
import {
  getOpeningSeatScore,
  getSeatJitter,
  getSeatScore,
  getStartSetupOriginScore,
  getStartSetupPursuitScore,
  type SeatTraits,
} from './StartCellRules';

const BASIC_HERBS: ReadonlySet<string> = new Set([
  'hemostatic_grass',
  'clear_heart_grass',
  'detox_grass',
  'tranquil_flower',
  'mountain_ginseng',
]);
const NEIGHBORHOOD_STEPS = 2;
/** Makes the choice of start cell independent of the other rolls from the founding seed. */
const SEAT_SEED_SHIFT = 739391;
const MAX_CANDIDATES = 36;
const CANDIDATE_SHARE = 0.04;

/**
 * The score already includes the jitter, so sorting and weights both depend on it.
 */
interface ScoredCell {
  readonly cell: WorldCell;
  readonly score: number;
}

/** Chooses the cell in which a new sect is founded. */
export class StartCellChooser {
  private readonly net: CellNet;

  constructor(private readonly cells: WorldMapCellData) {
    this.net = CellNet.of(cells.getCells());
  }

  /** Returns null only in a world without land. */
  choose(setup: StartSetupRecord | null): WorldCell | null {
    // The opening score takes over when a pursuit has fixed cells but none of them is land on this
    // map.
    return this.pickPlayerStartCell(setup) ?? this.pickOpeningStartCell() ?? this.getInitialCenterCell();
  }

  private getInitialCenterCell(): WorldCell | null {
    const { initialCenterX, initialCenterY } = DEFAULT_MAP_SETTINGS;
    const cell = this.cells.findCellAt(initialCenterX, initialCenterY);
    return cell && !cell.isWater ? cell : null;
  }

  /** Each pursuit has a few candidate cells; the founding seed picks one. */
  pickPlayerStartCell(setup: StartSetupRecord | null): WorldCell | null {
    const ids = setup && getFixedPursuitStartCellIds(setup.pursuit);
    if (!ids) return this.pickScoredCell(setup);
    // Ids without a cell vanish in `flatMap`, since an empty array adds nothing. The shortfall is
    // only logged, and the draw goes on among the rest.
    const usable = ids.flatMap(id => this.cells.getCellById(id) ?? []).filter(({ isWater }) => !isWater);
    if (usable.length < ids.length) {
      console.error(
        `[WorldMapTilePreview] 固定开局点配置失效：${setup.pursuit}，配置 ${ids.length} 处，地图可用 ${usable.length} 处。`,
      );
    }
    const roll = parkMiller(setup.seed + SEAT_SEED_SHIFT)();
    // With 4 usable cells, a roll of 0.3 gives floor(1.2) = 1, the second cell. The cap keeps the
    // index in range should a roll reach 1.
    return usable[Math.min(usable.length - 1, Math.floor(roll * usable.length))] ?? null;
  }

  private pickScoredCell(setup: StartSetupRecord | null): WorldCell | null {
    const ranked = this.scoreLand(traits => {
      const wishes = setup
        ? getStartSetupOriginScore(traits, setup.origin) + getStartSetupPursuitScore(traits, setup.pursuit)
        : 0;
      return getSeatScore(traits) + wishes;
    }).sort((a, b) => b.score - a.score);
    // The lower bound keeps one candidate on tiny maps: 10 land cells give ceil(0.4) = 1.
    const quota = clamp(Math.ceil(CANDIDATE_SHARE * ranked.length), 1, MAX_CANDIDATES);
    const rich: ScoredCell[] = [];
    for (const entry of ranked) {
      if (rich.length === quota) break;
      if (this.hasOpeningResourceGuarantee(entry.cell)) rich.push(entry);
    }
    // `rich` may hold fewer cells than the quota and is then used as it is, not topped up with
    // cells that failed the check.
    const candidates = rich.length > 0 ? rich : ranked.slice(0, quota);
    // Both lists are in descending order, so the last entry has the lowest score. The 0 applies
    // only when there is no land.
    const least = candidates.at(-1)?.score ?? 0;
    // Without a setup the clock gives the seed, so the choice can differ from one call to the
    // next.
    const random = parkMiller((setup?.seed ?? Time.wallNow()) + SEAT_SEED_SHIFT);
    // Scores of 80, 75 and 72 get the weights 9, 4 and 1. The added 1 leaves the lowest candidate
    // a chance.
    const weighted = candidates.map(({ cell, score }) => ({
      value: cell,
      weight: Math.max(1, score - least + 1),
    }));
    return pickWeighted(random, weighted) ?? null;
  }

  /** Picks the best cell for a sect without founding choices. */
  pickOpeningStartCell(): WorldCell | null {
    let best: ScoredCell | null = null;
    for (const entry of this.scoreLand(getOpeningSeatScore)) {
      if (!best || entry.score > best.score) best = entry;
    }
    return best?.cell ?? null;
  }

  private scoreLand(rate: (traits: SeatTraits) => number): ScoredCell[] {
    return this.cells
      .getCells()
      .filter(({ isWater }) => !isWater)
      .map(cell => {
        const preview = this.cells.getResourcePreview(cell);
        const terrain = this.cells.getTerrainCategory(cell);
        return { cell, score: rate({ preview, terrain }) + getSeatJitter(cell.index) };
      });
  }

  /** Whether the basic herbs and ores that a new sect needs occur around a cell. */
  hasOpeningResourceGuarantee(cell: WorldCell): boolean {
    const herbs = new Set<string>();
    const ores = new Set<string>();
    let herbCells = 0;
    for (const near of this.net.walkFrom([cell], () => true, NEIGHBORHOOD_STEPS).keys()) {
      const { herb, herbEntries, oreEntries } = this.cells.getDetailedResourcePreview(near);
      if (herb > 0) herbCells++;
      for (const { id } of herbEntries) if (BASIC_HERBS.has(id)) herbs.add(id);
      for (const { id, grade } of oreEntries) if (grade === 'common') ores.add(id);
    }
    // Herbs and ores are pooled over the neighbourhood, so no single cell needs them all. Four
    // basic herbs out of five fail, as does a place where only one cell has herbs.
    return herbCells >= 2 && ores.size >= 1 && herbs.size === BASIC_HERBS.size;
  }
}
