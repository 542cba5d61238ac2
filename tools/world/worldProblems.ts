/*
 * Checks a finished world and describes each violation in a short sentence; an empty list means
 * that the world passes. WORLD_CHECKS names the separate checks, so that they can run one by one
 * or all together through findWorldProblems. They read the world through its cells, through
 * CellNet for walks from neighbour to neighbour, and through the force and pursuit tables.
 * StartSurvey judges single start cells and remembers its findings, while checkStarts adds the
 * rules that concern spacing and aura.
 */
import { groupBy } from '../../src/base/groupBy';
import { CellNet } from '../../src/world/cells/CellNet';
import { isPointInPolygon } from '../../src/world/cells/cellGeometry';
import { LANDMASS_FEATURES } from '../../src/world/cells/LandmassRules';
import { FIXED_PURSUIT_START_CELL_IDS } from '../../src/world/cells/StartCellTable';
import { PURSUIT_NEEDS, planStartGuarantee } from '../../src/world/cells/StartGuarantee';
import { NO_OWNER, type WorldCell } from '../../src/world/cells/WorldCell';
import type { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { LANDMASS_CELL_COUNTS, listForces } from '../../src/world/forces/ForceCatalog';
import {
  type ForceHeadquartersLocation,
  ForceTerritoryService,
} from '../../src/world/forces/ForceTerritoryService';
import { WORLD_RESOURCES, type WorldResourceKind } from '../../src/world/resources/WorldResourceTable';
import { TERRAIN_NAMES, type TerrainCategory } from '../../src/world/terrain/TerrainCategory';
import { resolveWorldTerrainAdjustedDistance } from '../../src/world/terrain/WorldTravelRules';

type Check = (world: WorldMapCellData) => string[];

const LAST_FIXED_CELL = 4307;
/**
 * Counted in steps from cell to cell, whereas START_SPACING is a straight distance in map units.
 */
const ANCHOR_SPACING = 6;
const START_SPACING = 250;
/** Beginners must reach the first tournament in time, and meet rivals of their own strength on the way to caves. */
const TOURNAMENT_HOST = 'kunlun_shengdi';
/**
 * Adjusted for the terrain on the way, whereas RIVAL_DISTANCE is a straight line.
 */
const TOURNAMENT_DISTANCE = 7000;
const RIVAL_DISTANCE = 2100;
/** Where the map opens while the sect has no headquarters. */
const OPENING_POINT = [15998, 2205] as const;

/** The minimum and maximum share of the land, in percent, for each terrain. */
const TERRAIN_SHARES: Readonly<Partial<Record<TerrainCategory, readonly [number, number]>>> = {
  plain: [18, 33],
  forest: [17, 26],
  hill: [10, 15],
  mountain: [10, 13],
  snowfield: [6, 10],
  canyon: [4, 10],
  wetland: [3, 7],
  desert: [3, 6],
  coast: [3, 6],
  glacier: [0.5, 2],
  volcano: [0.3, 0.8],
};

const listLand = (world: WorldMapCellData) => world.getCells().filter(({ isWater }) => !isWater);

/**
 * A cell can serve several pursuits, so the set removes repeated ids.
 */
export const listStartCellIds = () => [...new Set(Object.values(FIXED_PURSUIT_START_CELL_IDS).flat())];

/**
 * Sums signed triangles from the origin, so the order of the corners matters: (0,0), (1,0), (1,1),
 * (0,1) gives 1, and the reverse order gives -1. A polygon that runs the wrong way therefore
 * lowers the total in checkGeometry.
 */
function measureArea({ polygon }: WorldCell): number {
  return polygon.reduce((sum, [x1, y1], i) => {
    const [x2, y2] = polygon[(i + 1) % polygon.length]!;
    return sum + (x1 * y2 - x2 * y1) / 2;
  }, 0);
}

/** Allows a tolerance of one pixel, because corners are stored with one decimal. */
function isConvex({ polygon }: WorldCell): boolean {
  return polygon.every(([x1, y1], i) => {
    const [x2, y2] = polygon[(i + 1) % polygon.length]!;
    const [x3, y3] = polygon[(i + 2) % polygon.length]!;
    // Divided by the distance between the outer corners, this is how far the middle corner stands
    // out from the line joining them, negative for a dent. With (0,0), (10,0.5), (20,0) it is -10,
    // which is above -20, so a dent of half a pixel passes; a dent of a full pixel gives -20 and
    // fails.
    const cross = (x2 - x1) * (y3 - y2) - (y2 - y1) * (x3 - x2);
    return cross > -Math.hypot(x3 - x1, y3 - y1);
  });
}

const checkForm: Check = world => {
  const problems: string[] = [];
  const cells = world.getCells();
  // Position 4307 itself must exist, so 4308 cells are the fewest that pass.
  if (cells.length <= LAST_FIXED_CELL) problems.push(`only ${cells.length} cells`);
  cells.forEach((cell, position) => {
    if (cell.index !== position || cell.id !== `qorvin_cell_${position}`) {
      problems.push(`${cell.id} stands at ${position}`);
    }
  });
  return problems;
};

/** No gap, no overlap, and neighbours are exactly those with a common edge. */
const checkGeometry: Check = world => {
  const problems: string[] = [];
  const cells = world.getCells();
  const sideOwners = new Map<string, number>();
  for (const { polygon, index } of cells) {
    polygon.forEach((corner, i) => {
      // The key keeps the direction of the side. Cells with the same winding run along a common
      // side in opposite directions, so the lookup below swaps the corners to find the cell
      // across. Both must store exactly the same coordinates, since the keys are compared as text.
      sideOwners.set(`${corner}>${polygon[(i + 1) % polygon.length]}`, index);
    });
  }
  const area = cells.reduce((sum, cell) => sum + measureArea(cell), 0);
  // A gap lowers the sum and an overlap raises it; one square unit is left for rounding.
  if (Math.abs(area - world.mapWidth * world.mapHeight) > 1) problems.push(`the cells cover ${area}`);
  for (const cell of cells) {
    const { polygon, index, id } = cell;
    // Sides with nothing across are dropped, which makes the list shorter than the polygon. The
    // order of the sides is kept.
    const across = polygon.flatMap((corner, i) => {
      const next = polygon[(i + 1) % polygon.length]!;
      return sideOwners.get(`${next}>${corner}`) ?? [];
    });
    const isBorder = polygon.some(
      ([x, y]) => x === 0 || y === 0 || x === world.mapWidth || y === world.mapHeight,
    );
    if (across.length < polygon.length && !isBorder) problems.push(`${id} has an open edge`);
    // Compares order as well as membership: neighbours must be listed in the order of the
    // polygon's sides.
    if (across.join() !== cell.neighbors.join()) problems.push(`${id} names other neighbours than it has`);
    if (!isConvex(cell)) problems.push(`${id} is not convex`);
    if (!cell.center || !isPointInPolygon(...cell.center, polygon))
      problems.push(`${id} has its centre outside`);
    if (cell.center && world.findCellAt(...cell.center)?.index !== index)
      problems.push(`${id} can't be found`);
  }
  return problems;
};

const checkLandmasses: Check = world => {
  const problems: string[] = [];
  const net = CellNet.of(world.getCells());
  const features = groupBy(listLand(world), ({ feature }) => feature!);
  for (const [name, feature] of Object.entries(LANDMASS_FEATURES)) {
    const group = features.get(feature) ?? [];
    const count = LANDMASS_CELL_COUNTS[name as keyof typeof LANDMASS_FEATURES];
    if (group.length !== count) problems.push(`${name} has ${group.length} cells instead of ${count}`);
    // Walks two steps across land and water alike, so a single cell of water between two
    // landmasses is too little. Landmasses of fewer than 30 cells may lie that close.
    const others = [...net.walkFrom(group, () => true, 2).keys()];
    if (
      others.some(
        cell => !cell.isWater && cell.feature !== feature && features.get(cell.feature!)!.length >= 30,
      )
    ) {
      problems.push(`${name} lies too near to another landmass`);
    }
  }
  for (const [feature, group] of features) {
    // Starts from one cell and stays on land. Reaching fewer cells than the group has means that
    // it is split; reaching more means that it joins another landmass.
    const reached = net.walkFrom(group.slice(0, 1), cell => !cell.isWater);
    if (reached.size !== group.length) problems.push(`landmass ${feature} is in pieces or touches another`);
  }
  const water = world.getCells().filter(({ isWater }) => isWater);
  // All water must be connected, so whatever one water cell can't reach is a lake.
  if (net.walkFrom(water.slice(0, 1), ({ isWater }) => isWater).size !== water.length) {
    problems.push('there are lakes');
  }
  // Also reports a point where no cell is found, because undefined isn't false either.
  if (world.findCellAt(...OPENING_POINT)?.isWater !== false) problems.push('the map opens at sea');
  return problems;
};

const checkTerrain: Check = world => {
  const land = listLand(world);
  const counts = groupBy(land, cell => world.getTerrainCategory(cell));
  return Object.entries(TERRAIN_SHARES).flatMap(([terrain, [least, most]]) => {
    // A terrain that is absent counts as 0 % and so falls below its minimum. Both limits are
    // themselves allowed, and terrains without an entry in the table aren't judged.
    const share = (100 * (counts.get(terrain as TerrainCategory)?.length ?? 0)) / land.length;
    const name = TERRAIN_NAMES[terrain as TerrainCategory];
    return share < least || share > most ? [`${name} covers ${share.toFixed(1)} %`] : [];
  });
};

/** Every herb and every ore must be found somewhere. */
const checkResources: Check = world => {
  const found = new Set(
    world.getCells().flatMap(cell => {
      const { herbEntries, oreEntries } = world.getDetailedResourcePreview(cell);
      return [...herbEntries, ...oreEntries].map(({ id }) => id);
    }),
  );
  const kinds: WorldResourceKind[] = ['herb', 'ore'];
  return kinds.flatMap(kind =>
    WORLD_RESOURCES[kind].flatMap(({ id, name }) => (found.has(id) ? [] : [`${name} grows nowhere`])),
  );
};

const checkForces: Check = world => {
  const problems: string[] = [];
  const net = CellNet.of(world.getCells());
  const territories = groupBy(listLand(world), ({ owner }) => owner);
  const anchors: WorldCell[] = [];
  for (const { id, name, cellCount, landmass, anchorCellId } of listForces()) {
    const seat = ForceTerritoryService.getForceHeadquartersLocation(id);
    const cell = seat && world.getCellById(seat.cellId);
    if (!cell) {
      problems.push(`${name} has no seat`);
      continue;
    }
    if (world.getLandmassName(cell) !== landmass) problems.push(`${name} doesn't live on ${landmass}`);
    // Counts the force's land cells wherever they lie; more than the catalogue asks for is fine.
    const size = territories.get(id)?.length ?? 0;
    if (size < cellCount) problems.push(`${name} has ${size} of ${cellCount} cells`);
    if (!anchorCellId) continue;
    if (cell.id !== anchorCellId) problems.push(`${name} doesn't live at its anchor`);
    // Takes the actual seat even if it isn't at its anchor, so the spacing below is measured
    // between the places where forces really live.
    anchors.push(cell);
  }
  for (const anchor of anchors) {
    // Walks up to five steps over land. Seats five steps apart are reported, both of them; six
    // steps apart pass, and so do seats that only water connects.
    const near = net.walkFrom([anchor], ({ isWater }) => !isWater, ANCHOR_SPACING - 1);
    if (anchors.some(other => other !== anchor && near.has(other))) problems.push(`${anchor.id} is crowded`);
  }
  return problems;
};

const isFreeLand = (cell: WorldCell) => !cell.isWater && cell.owner === NO_OWNER;

/** Reports why a cell is unsuitable as a start cell. */
export class StartSurvey {
  private readonly net: CellNet;
  private readonly smallSects: readonly ForceHeadquartersLocation[];
  /**
   * Findings by start cell, or by start cell and pursuit. They are never discarded, so a changed
   * world needs a new survey.
   */
  private readonly known = new Map<string, readonly string[]>();

  constructor(private readonly world: WorldMapCellData) {
    this.net = CellNet.of(world.getCells());
    this.smallSects = listForces().flatMap(({ id, type, level }) =>
      type === 'sect' && level <= 2 ? (ForceTerritoryService.getForceHeadquartersLocation(id) ?? []) : [],
    );
  }

  findProblems(start: WorldCell, pursuits: readonly string[]): string[] {
    const general = this.recall(`${start.id}`, () => this.findGeneralProblems(start));
    const special = pursuits.flatMap(pursuit =>
      this.recall(`${start.id} ${pursuit}`, () => this.findPursuitProblems(start, pursuit)),
    );
    // This must be a new array, since checkStarts appends to it; appending to a remembered list
    // would bring those problems back at the next call.
    return [...general, ...special];
  }

  private recall(key: string, find: () => string[]): readonly string[] {
    // An empty list isn't nullish, so a cell without problems is remembered as well and not
    // examined again.
    const found = this.known.get(key) ?? find();
    this.known.set(key, found);
    return found;
  }

  private listLand(start: WorldCell, steps: number): WorldCell[] {
    const reached = this.net.walkFrom([start], () => true, steps);
    return [...reached.keys()].filter(({ isWater }) => !isWater);
  }

  private findGeneralProblems(start: WorldCell): string[] {
    // The remaining rules assume free land, so a taken cell gets this one general problem.
    if (!isFreeLand(start)) return ['is taken'];
    const { world } = this;
    const problems: string[] = [];
    const terrain = world.getTerrainCategory(start);
    if (!['plain', 'hill', 'forest', 'coast'].includes(terrain)) problems.push(`lies in ${terrain}`);
    const room = this.listLand(start, 2).filter(isFreeLand).length;
    if (room < 9) problems.push(`has ${room} free cells around`);

    const surroundings = this.listLand(start, 4);
    // No cell within four steps belongs to a force.
    if (surroundings.every(isFreeLand)) problems.push('knows no force');
    const villages = surroundings.filter(
      cell => isFreeLand(cell) && world.getResourcePreview(cell).population >= 20,
    );
    if (villages.length < 4) problems.push('knows too few villages');
    const [x, y] = start.center!;
    if (!this.smallSects.some(seat => Math.hypot(seat.x - x, seat.y - y) <= RIVAL_DISTANCE)) {
      problems.push('has no small sect near');
    }
    const host = ForceTerritoryService.getForceHeadquartersLocation(TOURNAMENT_HOST)!;
    const distance = resolveWorldTerrainAdjustedDistance(world, start.center!, host);
    // Compared before rounding: a distance of 7000.4 is reported, although the message says 7000.
    if (distance > TOURNAMENT_DISTANCE) problems.push(`is ${Math.round(distance)} from the tournament`);
    return problems;
  }

  private findPursuitProblems(start: WorldCell, pursuit: string): string[] {
    // A pursuit without an entry needs no materials and no settlers, so it yields no problems
    // here.
    const { herbs = [], ores = [], settlers } = PURSUIT_NEEDS[pursuit] ?? {};
    const getTerrain = (cell: WorldCell) => this.world.getTerrainCategory(cell);
    const plan = planStartGuarantee(this.net, start, pursuit, getTerrain, isFreeLand, true)!;
    // Flattening counts single cells even where the plan keeps a list for one material. With three
    // herbs and two ores needed and four cells placed, one material is missing.
    const placed = [...plan.herbs.values(), ...plan.ores.values()].flat().length;
    const missing = herbs.length + ores.length - placed;
    return [
      ...(missing > 0 ? [`lacks ${missing} materials of ${pursuit}`] : []),
      ...(settlers && plan.populations.size < 5 ? ['has too little room for settlers'] : []),
    ];
  }
}

export function listPursuits(startCellId: string): string[] {
  return Object.entries(FIXED_PURSUIT_START_CELL_IDS).flatMap(([pursuit, ids]) =>
    ids.includes(startCellId) ? [pursuit] : [],
  );
}

const checkStarts: Check = world => {
  const survey = new StartSurvey(world);
  const ids = listStartCellIds();
  const starts = ids.map(id => world.getCellById(id)!);
  return starts.flatMap(start => {
    const problems = survey.findProblems(start, listPursuits(start.id));
    const [x, y] = start.center!;
    // Exactly 250 units is far enough, as with centres 150 and 200 units apart along the two axes.
    // Both cells of a crowded pair are reported.
    const isCrowded = starts.some(
      ({ id, center }) => id !== start.id && Math.hypot(center![0] - x, center![1] - y) < START_SPACING,
    );
    const { aura } = world.getResourcePreview(start);
    if (isCrowded) problems.push('is too near to another one');
    if (aura < 55 || aura > 75) problems.push(`has an aura of ${aura}`);
    return problems.map(problem => `${start.id} ${problem}`);
  });
};

/** Every property of the world that the game relies on. */
export const WORLD_CHECKS: Readonly<Record<string, Check>> = {
  form: checkForm,
  geometry: checkGeometry,
  landmasses: checkLandmasses,
  terrain: checkTerrain,
  resources: checkResources,
  forces: checkForces,
  starts: checkStarts,
};

/**
 * Runs the checks in the order of the table and joins their messages, without stopping at the
 * first that fails.
 */
export function findWorldProblems(world: WorldMapCellData): string[] {
  return Object.values(WORLD_CHECKS).flatMap(check => check(world));
}
