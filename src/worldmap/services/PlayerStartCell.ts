/*
 * Settles which cell holds the headquarters and passes the result to the map, the cultivation
 * service and the save. `resolve` drives it all: it looks up the stored cells, turns to the
 * selection methods when there is no usable start, sets the owners and lets `note` write the save.
 * Selection tries the pursuit's fixed cells or a weighted draw among scored land, then the best
 * opening cell, then the map's initial centre. `cell` and `mapPoint` keep the outcome for readers,
 * so they mean nothing before `resolve` has run.
 */
import type { MapPoint } from '../../base/MapPoint';
import { parkMiller, pickWeighted } from '../../base/random';
import { clamp } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { StartSetupData, type StartSetupRecord } from '../../core/save/StartSetupData';
import { Time } from '../../engine/Time';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { CellNet } from '../../world/cells/CellNet';
import { getFixedPursuitStartCellIds } from '../../world/cells/StartCellTable';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId } from '../../world/WorldSection';
import type { MapSettings } from './MapSettings';
import { getBestSectMarkerMapPoint } from './markerPlacement';
import {
  getOpeningSeatScore,
  getSeatJitter,
  getSeatScore,
  getStartSetupOriginScore,
  getStartSetupPursuitScore,
  type SeatTraits,
} from './StartCellRules';

/**
 * The guarantee compares set sizes, so all of these must occur near a cell. Another id here makes
 * the test stricter.
 */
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

interface ScoredCell {
  readonly cell: WorldCell;
  readonly score: number;
}

/** Determines the sect's headquarters cell: before anything is drawn, and again after it has moved. */
export class PlayerStartCell {
  /** The cell of the headquarters. */
  cell: WorldCell | null = null;
  /**
   * The marker's place in `cell`. `resolve` sets both or clears both.
   */
  mapPoint: MapPoint | null = null;

  private readonly net: CellNet;

  constructor(
    private readonly cells: WorldMapCellData,
    private readonly settings: Pick<MapSettings, 'initialCenterX' | 'initialCenterY'>,
  ) {
    this.net = CellNet.of(cells.getCells());
  }

  /** Uses the headquarters in the save, or chooses a start cell and stores it there. */
  resolve(): void {
    const save = getCurrentSave();
    const world = save?.world;
    // A stored id that has no cell, or whose cell is water, counts as no saved start, and a new
    // one is chosen.
    const savedStart = this.findLand(world?.playerStartCellId);
    const start = savedStart ?? this.chooseStart(save);
    const savedSeat = this.findLand(getPlayerHeadquartersCellId(world));
    const seat = savedSeat ?? start;
    // The stored point counts only together with its stored cell. Next to a newly chosen start it
    // would belong to another cell.
    const startPoint =
      start && ((savedStart && world?.playerStartMapPoint) || getBestSectMarkerMapPoint(start));
    const seatPoint =
      seat &&
      ((savedSeat && world?.playerHeadquartersMapPoint) ||
        (seat === start ? startPoint : getBestSectMarkerMapPoint(seat)));
    // Clears the results of an earlier call too, so that no stale cell or centre stays behind.
    if (!start || !startPoint || !seat || !seatPoint) {
      this.cell = null;
      this.mapPoint = null;
      StartSetupData.playerStartCenter = null;
      return;
    }
    this.cell = seat;
    this.mapPoint = { x: seatPoint.x, y: seatPoint.y };
    // The centre is that of the headquarters, which is no longer the start cell once the sect has
    // moved.
    const center = this.cells.getCellCenter(seat);
    StartSetupData.playerStartCenter = center && { x: center[0], y: center[1] };
    // After a move, the start cell is marked as the player's only if the stored territory still
    // lists it. Otherwise each call would hand back land that the sect has lost.
    if (seat === start || world?.playerTerritoryCellIds?.includes(start.id)) {
      this.cells.setCellOwner(start, PLAYER_OWNER);
    }
    this.cells.setCellOwner(seat, PLAYER_OWNER);
    const { aura } = this.cells.getResourcePreview(seat);
    CultivationService.setEnvironmentAura(aura);
    // Must come after `mapPoint` is set, because `note` copies it into the save. Without a save,
    // the owner and aura are still applied.
    if (save) this.note(save, start, startPoint, seat, aura);
    const place = [seatPoint.x, seatPoint.y].map(value => value.toFixed(1)).join(',');
    console.info(`[WorldMapTilePreview] 玩家宗门总驻地: ${seat.id}, map=${place}`);
  }

  private note(
    { world }: GameSave,
    start: WorldCell,
    startPoint: MapPoint,
    seat: WorldCell,
    aura: number,
  ): void {
    world.playerStartCellId = start.id;
    world.playerStartMapPoint = { x: startPoint.x, y: startPoint.y };
    world.playerHeadquartersCellId = seat.id;
    world.playerHeadquartersMapPoint = { ...this.mapPoint! };
    world.sectAura = aura;
    world.playerTerritoryCellIds ??= [];
    const territory = world.playerTerritoryCellIds;
    if (!territory.includes(seat.id)) territory.push(seat.id);
    // With at most one cell of land, the population is taken afresh from the start cell. With
    // more, the stored number stays unless it isn't finite.
    if (territory.length <= 1 || !Number.isFinite(world.territoryPopulation)) {
      world.territoryPopulation = this.cells.getResourcePreview(start).population;
    }
  }

  private findLand(id: string | null | undefined): WorldCell | null {
    const cell = this.cells.getCellById(id);
    return cell && !cell.isWater ? cell : null;
  }

  // Choosing the start cell

  private chooseStart(save: GameSave | null): WorldCell | null {
    // A setup in `StartSetupData` wins over the one in the save. With neither, cells are scored
    // without wishes.
    const setup = StartSetupData.result ?? save?.setup ?? null;
    return this.pickPlayerStartCell(setup) ?? this.pickOpeningStartCell() ?? this.getInitialCenterCell();
  }

  private getInitialCenterCell(): WorldCell | null {
    const { initialCenterX, initialCenterY } = this.settings;
    const cell = this.cells.findCellAt(initialCenterX, initialCenterY);
    return cell && !cell.isWater ? cell : null;
  }

  /** Each pursuit has a few candidate cells; the founding seed picks one. */
  pickPlayerStartCell(setup: StartSetupRecord | null): WorldCell | null {
    // Without a setup or without fixed cells for its pursuit, `ids` is empty of value and scoring
    // decides instead.
    const ids = setup && getFixedPursuitStartCellIds(setup.pursuit);
    if (!ids) return this.pickScoredCell(setup);
    const usable = ids.flatMap(id => this.findLand(id) ?? []);
    if (usable.length < ids.length) {
      console.error(
        `[WorldMapTilePreview] 固定开局点配置失效：${setup.pursuit}，配置 ${ids.length} 处，地图可用 ${usable.length} 处。`,
      );
    }
    const roll = parkMiller(setup.seed + SEAT_SEED_SHIFT)();
    // With 3 usable cells, a roll of 0.7 gives floor(2.1) = 2, the last one. With none, the index
    // is -1, so the result is null and the caller goes on to the opening score.
    return usable[Math.min(usable.length - 1, Math.floor(roll * usable.length))] ?? null;
  }

  private pickScoredCell(setup: StartSetupRecord | null): WorldCell | null {
    const ranked = this.scoreLand(traits => {
      const wishes = setup
        ? getStartSetupOriginScore(traits, setup.origin) + getStartSetupPursuitScore(traits, setup.pursuit)
        : 0;
      return getSeatScore(traits) + wishes;
    }).sort((a, b) => b.score - a.score);
    // For 510 land cells, 0.04 * 510 = 20.4 gives a quota of 21. For 1000 it would be 40, which is
    // cut to 36.
    const quota = clamp(Math.ceil(CANDIDATE_SHARE * ranked.length), 1, MAX_CANDIDATES);
    const rich: ScoredCell[] = [];
    // Walks down from the best score and stops at the quota, so the costlier neighbourhood check
    // runs on no more cells than needed.
    for (const entry of ranked) {
      if (rich.length === quota) break;
      if (this.hasOpeningResourceGuarantee(entry.cell)) rich.push(entry);
    }
    // If no cell at all passes the check, the top of the plain ranking stands in, so a poor map
    // still yields a start.
    const candidates = rich.length > 0 ? rich : ranked.slice(0, quota);
    const least = candidates.at(-1)?.score ?? 0;
    const random = parkMiller((setup?.seed ?? Time.wallNow()) + SEAT_SEED_SHIFT);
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
      // The strict comparison keeps the earlier cell when two scores are equal.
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
    // The filter accepts every cell, so water doesn't stop the walk.
    for (const near of this.net.walkFrom([cell], () => true, NEIGHBORHOOD_STEPS).keys()) {
      const { herb, herbEntries, oreEntries } = this.cells.getDetailedResourcePreview(near);
      if (herb > 0) herbCells++;
      for (const { id } of herbEntries) if (BASIC_HERBS.has(id)) herbs.add(id);
      for (const { id, grade } of oreEntries) if (grade === 'common') ores.add(id);
    }
    return herbCells >= 2 && ores.size >= 1 && herbs.size === BASIC_HERBS.size;
  }
}
