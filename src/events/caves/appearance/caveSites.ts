/*
 * Narrows the whole map down to one cell for a new cave and works out which parties set out for
 * it. Land cells are filtered and scored by straight-line estimates, sorted, and then measured
 * along real routes until a shortlist is full; a keyed pick settles the rest. The candidate
 * parties are formed once at the start and serve both the scoring and the final expeditions. The
 * search yields as it goes, so its caller must expect the game to change between two steps.
 */
import { compareIds } from '../../../base/collation';
import { fnv1a32, pickByKey } from '../../../base/random';
import { clamp } from '../../../base/rounding';
import type { GameSave } from '../../../core/save/GameSave';
import type { Steps } from '../../../core/time/steps';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { normalizeSectLevel } from '../../../sect/SectLevelConfig';
import type { MapPosition, WorldCell } from '../../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import type { TerrainCategory } from '../../../world/terrain/TerrainCategory';
import { getWorldRealmTravelSpeed, resolveWorldTravelMonths } from '../../../world/terrain/WorldTravelRules';
import { getPlayerHeadquartersCellId } from '../../../world/WorldState';
import type { CaveNpcExpedition } from '../CaveIncident';
import { listAbsentMemberIds, listNewestCaves } from '../caveRecords';
import {
  type CandidateParty,
  createNpcExpeditions,
  formParty,
  getDistance,
  getTravelMonths,
  listSectsInReach,
  REACH_DISTANCE,
  REACH_MONTHS,
} from './npcExpeditions';

const TERRAIN_WEIGHTS: Readonly<Record<TerrainCategory, number>> = {
  mountain: 420,
  canyon: 360,
  forest: 300,
  hill: 240,
  snowfield: 220,
  glacier: 210,
  volcano: 200,
  desert: 160,
  wetland: 130,
  coast: 80,
  plain: 20,
  water: -10000,
};
/**
 * Two parties in reach make up the gap between a hill (240) and a mountain (420).
 */
const SCORE_PER_NEARBY_SECT = 90;
const SHORTLIST_LENGTH = 8;
/** The cells of this many of the newest caves are avoided. */
const RECENT_CAVES = 3;
const CELLS_PER_STEP = 50;

export interface CaveSite {
  readonly cell: WorldCell;
  readonly expeditions: CaveNpcExpedition[];
}

/** A cheap estimate of a route: one between two landmasses counts as all water. */
function weighCrossing(distance: number, from: number | undefined, to: number | undefined): number {
  // An unknown landmass on either side counts as no crossing. A distance of 300 between landmasses
  // 1 and 2 weighs 600.
  return from !== undefined && to !== undefined && from !== to ? 2 * distance : distance;
}

function isNearby({ seat, landmass, speed }: CandidateParty, cell: WorldCell, center: MapPosition): boolean {
  const distance = getDistance(seat, center);
  if (distance > REACH_DISTANCE) return false;
  return resolveWorldTravelMonths(weighCrossing(distance, landmass, cell.feature), speed) <= REACH_MONTHS;
}

/** High, rugged and empty land scores best. */
function scoreLand(cells: WorldMapCellData, cell: WorldCell): number {
  // A mountain of height 400 with population 10 scores 420 + 100 - 30 = 490. Height stops counting
  // at 720 and population at 80.
  const terrain = TERRAIN_WEIGHTS[cells.getTerrainCategory(cell)];
  return terrain + clamp(0.25 * (cell.height ?? 0), 0, 180) - clamp(3 * (cell.population ?? 0), 0, 240);
}

function getFastestMemberSpeed(): number {
  // The 0 keeps Math.max from returning -Infinity when nobody is fit to travel.
  const fit = DiscipleRepository.listLiving().filter(({ status }) => status !== 'injured');
  return getWorldRealmTravelSpeed(Math.max(0, ...fit.map(({ realm }) => realm)));
}

/** Chooses among the best cells that the sect's fastest member can reach in time. `key` only seeds the rolls. */
export function* pickCaveSite(
  save: GameSave,
  cells: WorldMapCellData,
  key: string,
  month: number,
): Steps<CaveSite | null> {
  const home = cells.getCellById(getPlayerHeadquartersCellId(save.world));
  const homeCenter = home && cells.getCellCenter(home);
  if (!home || !homeCenter) return null;
  const speed = getFastestMemberSpeed();
  const radius = REACH_MONTHS * speed;
  // A site lies at most `radius` from home and a party at most REACH_DISTANCE from the site, so no
  // sect beyond the sum can matter.
  const sects = listSectsInReach(normalizeSectLevel(save.sect.level), homeCenter, radius + REACH_DISTANCE);
  const parties: CandidateParty[] = [];
  for (const force of sects) {
    const party = yield* formParty(cells, force, listAbsentMemberIds(force.id));
    if (party) parties.push(party);
  }

  const scored: { cell: WorldCell; center: MapPosition; score: number }[] = [];
  for (const cell of cells.getCells()) {
    if (cell.index % CELLS_PER_STEP === 0) yield;
    const center = cell === home || cell.isWater ? null : cells.getCellCenter(cell);
    if (!center) continue;
    const distance = getDistance(homeCenter, center);
    // Drops cells that are too far even by the estimate before the costlier count of rivals.
    if (weighCrossing(distance, home.feature, cell.feature) > radius) continue;
    const rivals = parties.filter(party => isNearby(party, cell, center)).length;
    // From 0 to 180, and the same again for the same home, cell and key.
    const luck = fnv1a32(`${home.id}:${cell.id}:${key}:cave-cell-score`) % 181;
    const score = scoreLand(cells, cell) + SCORE_PER_NEARBY_SECT * rivals - 0.08 * distance + luck;
    scored.push({ cell, center, score });
  }
  // Equal scores fall back to the id, so the order doesn't depend on how the map lists its cells.
  scored.sort((a, b) => b.score - a.score || compareIds(a.cell.id, b.cell.id));

  // Real routes are costly, so they are measured only until the shortlist is full.
  const shortlist: typeof scored = [];
  for (const entry of scored) {
    yield;
    if (getTravelMonths(cells, homeCenter, entry.center, speed) <= REACH_MONTHS) shortlist.push(entry);
    if (shortlist.length === SHORTLIST_LENGTH) break;
  }
  const recent = listNewestCaves().slice(0, RECENT_CAVES);
  const unused = shortlist.filter(({ cell }) => recent.every(({ cellId }) => cellId !== cell.id));
  // If each shortlisted cell held a recent cave, one of them is used again rather than leaving the
  // cave without a site.
  const chosen = pickByKey(`${key}:cave-cell-choice`, unused.length > 0 ? unused : shortlist);
  if (!chosen) return null;
  // Fewer parties may set out than were counted as rivals, because real routes are measured here
  // and the number is capped.
  return { cell: chosen.cell, expeditions: createNpcExpeditions(cells, chosen.center, month, parties) };
}
