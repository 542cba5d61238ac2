/*
 * Gives the cells with fixed ids suitable places by renumbering the draft instead of changing its
 * terrain. Each of the two exported functions builds a world as a snapshot, chooses cells in it,
 * plans their new numbers and applies all plans together at the end. Plans refer to cells by their
 * number in the snapshot, so nothing may be renumbered in between. Start cells are chosen from a
 * world built afresh, which reflects the numbers already given to the anchors.
 */
import { groupBy } from '../../src/base/groupBy';
import { mulberry32 } from '../../src/base/random';
import { CellNet } from '../../src/world/cells/CellNet';
import { LANDMASS_FEATURES } from '../../src/world/cells/LandmassRules';
import { NO_OWNER, type WorldCell } from '../../src/world/cells/WorldCell';
import type { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { type ForceLandmass, listForces } from '../../src/world/forces/ForceCatalog';
import { createCellRoll, previewCell } from '../../src/world/resources/CellResourceRules';
import { WORLD_RESOURCE_GENERATION_VERSION, WORLD_RESOURCE_SEED } from '../../src/world/WorldState';
import type { WorldDraft } from './WorldDraft';
import { listPursuits, listStartCellIds, StartSurvey } from './worldProblems';

/** All start cells aim at this aura, so that none is much better than another. */
const IDEAL_AURA = 65;
/**
 * Accepts auras from 57 to 73.
 */
const AURA_TOLERANCE = 8;
/**
 * The least distance between two start cells, in map units.
 */
const START_ROOM = 300;
const START_ATTEMPTS = 60;

const NO_PROMISES = { herbs: [], ores: [], population: 0 };

const getDistance = (a: WorldCell, b: WorldCell) =>
  Math.hypot(a.center![0] - b.center![0], a.center![1] - b.center![1]);

/** The candidate that is farthest from the cells already taken. */
function findMostIsolated(candidates: readonly WorldCell[], taken: readonly WorldCell[]): WorldCell {
  // A cell's room is the distance to its nearest taken cell. A cell that is itself taken has room
  // 0 and loses to any other.
  const getRoom = (cell: WorldCell) => Math.min(...taken.map(other => getDistance(cell, other)));
  return candidates.reduce((best, cell) => (getRoom(cell) > getRoom(best) ? cell : best));
}

/** Merchants and escorts settle on good ground near the coast, far from each other. */
export function placeAnchors(draft: WorldDraft): void {
  const world = draft.buildWorld();
  const coastDistances = CellNet.of(world.getCells()).walkFrom(
    world.getCells().filter(({ isWater }) => isWater),
  );
  const anchored = listForces().filter(({ anchorCellId }) => anchorCellId);
  // Each landmass is handled separately, so distances count only between anchors on the same one.
  for (const [landmass, forces] of groupBy(anchored, force => force.landmass)) {
    const ground = listGoodGround(world, landmass, coastDistances);
    const chosen: WorldCell[] = [];
    for (const force of forces) {
      const crowd = (cell: WorldCell) => world.getResourcePreview(cell).population;
      // The first force gets the most populous cell. Later ones look only at isolation, so the
      // order of the forces matters. The ground must not be empty, since reduce has no initial
      // value here.
      const next =
        chosen.length === 0
          ? ground.reduce((best, cell) => (crowd(cell) > crowd(best) ? cell : best))
          : findMostIsolated(ground, chosen);
      chosen.push(next);
      draft.plan(next.index, force.anchorCellId!);
    }
  }
  // Applied only now, because the indexes in the snapshot would no longer match the draft after a
  // swap.
  draft.applyPlans();
}

function listGoodGround(
  world: WorldMapCellData,
  landmass: ForceLandmass,
  coastDistances: ReadonlyMap<WorldCell, number>,
): WorldCell[] {
  return world.getCells().filter(cell => {
    // The lower bound keeps anchors off the cells right at the water, the upper one keeps them out
    // of the interior.
    const fromCoast = coastDistances.get(cell)!;
    return (
      cell.feature === LANDMASS_FEATURES[landmass] &&
      fromCoast >= 2 &&
      fromCoast <= 3 &&
      ['plain', 'hill', 'forest'].includes(world.getTerrainCategory(cell))
    );
  });
}

interface StartRequest {
  readonly id: string;
  /** The cells that suit every pursuit that may start there, with the aura each would have. */
  readonly places: ReadonlyMap<WorldCell, number>;
}

/**
 * The score is the sum over the placed starts, so it is only compared between plans that place
 * equally many.
 */
interface StartPlan {
  readonly places: ReadonlyMap<string, WorldCell>;
  readonly score: number;
}

/** Places the start cells on free land near small forces. Returns those that could not be placed. */
export function placeStartCells(draft: WorldDraft): string[] {
  const world = draft.buildWorld();
  const survey = new StartSurvey(world);
  const free = world.getCells().filter(({ isWater, owner }) => !isWater && owner === NO_OWNER);
  const requests = listStartCellIds().map(id => findPlaces(world, survey, free, id));
  // The generator is seeded from the world itself, so the same draft gives the same placement.
  const random = mulberry32(free.length);
  let best: StartPlan = { places: new Map(), score: Number.NEGATIVE_INFINITY };
  // A greedy pass can block a later start, so many randomised passes run. More starts placed beats
  // any score; the score decides between equals.
  for (let attempt = 0; attempt < START_ATTEMPTS; attempt++) {
    const plan = planStarts(requests, random);
    if (
      plan.places.size > best.places.size ||
      (plan.places.size === best.places.size && plan.score > best.score)
    ) {
      best = plan;
    }
  }
  for (const [id, cell] of best.places) draft.plan(cell.index, id);
  draft.applyPlans();
  return listStartCellIds().filter(id => !best.places.has(id));
}

/** Places the start with the fewest candidates first; near ties are broken at random. */
function planStarts(requests: readonly StartRequest[], random: () => number): StartPlan {
  const places = new Map<string, WorldCell>();
  // Copies the candidate maps, since this attempt deletes from them and the next needs them whole.
  const waiting = requests.map(({ id, places }) => ({ id, places: new Map(places) }));
  let total = 0;
  while (waiting.length > 0) {
    // Sorted in descending order so that pop takes the start with the fewest candidates. This is
    // repeated each round because placements shrink the lists.
    waiting.sort((a, b) => b.places.size - a.places.size);
    const request = waiting.pop()!;
    let best: WorldCell | null = null;
    let bestScore = Number.NEGATIVE_INFINITY;
    for (const [cell, aura] of request.places) {
      // With nothing placed yet the room is the cap of 3000. The cap also stops very remote cells
      // from outweighing a good aura.
      const room = Math.min(3000, ...[...places.values()].map(other => getDistance(other, cell)));
      // A room of 1500 gives 6 and an aura of 70 costs 4, so with the random part the score lies
      // between 2 and 8.
      const score = room / 250 - 0.8 * Math.abs(aura - IDEAL_AURA) + 6 * random();
      if (score > bestScore) [best, bestScore] = [cell, score];
    }
    // Every candidate was too close to earlier starts. The id stays out of the plan, and
    // placeStartCells reports it if the best plan lacks it too.
    if (!best) continue;
    total += bestScore;
    places.set(request.id, best);
    for (const other of waiting) {
      for (const cell of other.places.keys()) {
        // This also removes the chosen cell itself, at distance 0, so no two starts share a cell.
        if (getDistance(cell, best) < START_ROOM) other.places.delete(cell);
      }
    }
  }
  return { places, score: total };
}

function findPlaces(
  world: WorldMapCellData,
  survey: StartSurvey,
  free: readonly WorldCell[],
  id: string,
): StartRequest {
  const roll = createCellRoll(WORLD_RESOURCE_SEED, WORLD_RESOURCE_GENERATION_VERSION);
  // The number at the end of the id, the same part that the draft's plan method reads.
  const index = Number(id.split('_').at(-1));
  const pursuits = listPursuits(id);
  const places = new Map<WorldCell, number>();
  for (const cell of free) {
    // Aura depends on a cell's number, so it is computed with the number that the cell will get.
    const { aura } = previewCell({ ...cell, index }, world.getTerrainCategory(cell), roll, NO_PROMISES);
    const isAlike = Math.abs(aura - IDEAL_AURA) <= AURA_TOLERANCE;
    // Keeps the aura with the cell, so that planStarts can score it without computing it again in
    // each attempt.
    if (isAlike && survey.findProblems(cell, pursuits).length === 0) places.set(cell, aura);
  }
  return { id, places };
}
