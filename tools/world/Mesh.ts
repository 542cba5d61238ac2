import type { MapPosition } from '../../src/world/cells/WorldCell';

export interface MeshCell {
  readonly site: MapPosition;
  /** Clockwise as seen on the map. */
  readonly polygon: readonly MapPosition[];
  /** The neighbouring cells, in the order of the polygon's edges; edges on the map's border have none. */
  readonly neighbors: readonly number[];
}

interface Corner {
  x: number;
  y: number;
  /** The index of the site across the edge that starts here; negative for the north, east, south or west border. */
  across: number;
}

const SHORTEST_EDGE = 4;
const CLEANING_ROUNDS = 300;

const toTenth = (value: number) => Math.round(value * 10) / 10;

/** Looks up sites near a point, ring by ring. */
class SiteBuckets {
  private readonly buckets = new Map<number, number[]>();

  constructor(
    private readonly sites: readonly MapPosition[],
    readonly size: number,
  ) {
    sites.forEach(([x, y], index) => {
      const key = this.keyOf(Math.floor(x / size), Math.floor(y / size));
      const bucket = this.buckets.get(key);
      if (bucket) bucket.push(index);
      else this.buckets.set(key, [index]);
    });
  }

  /** The sites whose bucket is exactly `ring` buckets away, nearest first. */
  listRing([x, y]: MapPosition, ring: number): number[] {
    const column = Math.floor(x / this.size);
    const row = Math.floor(y / this.size);
    const found: number[] = [];
    for (let dy = -ring; dy <= ring; dy++) {
      const step = Math.abs(dy) === ring ? 1 : Math.max(1, 2 * ring);
      for (let dx = -ring; dx <= ring; dx += step) {
        found.push(...(this.buckets.get(this.keyOf(column + dx, row + dy)) ?? []));
      }
    }
    const distance = (index: number) => (this.sites[index]![0] - x) ** 2 + (this.sites[index]![1] - y) ** 2;
    return found.sort((a, b) => distance(a) - distance(b));
  }

  private keyOf(column: number, row: number): number {
    return (row + 64) * 4096 + column + 64;
  }
}

/** Clips a polygon to the half-plane that is closer to `site` than to `other`. */
function clip(corners: Corner[], site: MapPosition, other: MapPosition, across: number): Corner[] {
  const nx = other[0] - site[0];
  const ny = other[1] - site[1];
  const limit = (other[0] ** 2 + other[1] ** 2 - site[0] ** 2 - site[1] ** 2) / 2;
  const sides = corners.map(({ x, y }) => x * nx + y * ny - limit);
  if (sides.every(side => side <= 0)) return corners;
  const kept: Corner[] = [];
  corners.forEach((corner, i) => {
    const next = (i + 1) % corners.length;
    const here = sides[i]!;
    const there = sides[next]!;
    const cross = () => {
      const share = here / (here - there);
      const end = corners[next]!;
      return { x: corner.x + (end.x - corner.x) * share, y: corner.y + (end.y - corner.y) * share };
    };
    if (here <= 0) {
      kept.push(corner);
      if (there > 0) kept.push({ ...cross(), across });
    } else if (there <= 0) {
      kept.push({ ...cross(), across: corner.across });
    }
  });
  return kept;
}

function findCorners(
  index: number,
  sites: readonly MapPosition[],
  buckets: SiteBuckets,
  width: number,
  height: number,
): Corner[] {
  const site = sites[index]!;
  let corners: Corner[] = [
    { x: 0, y: 0, across: -1 },
    { x: width, y: 0, across: -2 },
    { x: width, y: height, across: -3 },
    { x: 0, y: height, across: -4 },
  ];
  for (let ring = 0; ; ring++) {
    for (const other of buckets.listRing(site, ring)) {
      if (other !== index) corners = clip(corners, site, sites[other]!, other);
    }
    const reach = Math.max(...corners.map(({ x, y }) => Math.hypot(x - site[0], y - site[1])));
    if (ring * buckets.size > 2 * reach) return corners;
  }
}

/** The corner shared by three cells, by two cells and a map border, or by one cell and two borders. */
function findSharedCorner(
  ids: readonly number[],
  sites: readonly MapPosition[],
  size: MapPosition,
): MapPosition {
  // A fixed order, so that every cell computes exactly the same coordinates.
  const [first, second, third] = [...ids].sort((a, b) => b - a) as [number, number, number];
  const [x1, y1] = sites[first]!;
  if (second < 0) return [ids.includes(-2) ? size[0] : 0, ids.includes(-3) ? size[1] : 0];
  const [x2, y2] = sites[second]!;
  const limit = (x2 ** 2 + y2 ** 2 - x1 ** 2 - y1 ** 2) / 2;
  if (third === -1 || third === -3) {
    const y = third === -1 ? 0 : size[1];
    return [toTenth((limit - y * (y2 - y1)) / (x2 - x1)), y];
  }
  if (third < 0) {
    const x = third === -4 ? 0 : size[0];
    return [x, toTenth((limit - x * (x2 - x1)) / (y2 - y1))];
  }
  const [x3, y3] = sites[third]!;
  const otherLimit = (x3 ** 2 + y3 ** 2 - x1 ** 2 - y1 ** 2) / 2;
  const spread = (x2 - x1) * (y3 - y1) - (x3 - x1) * (y2 - y1);
  return [
    toTenth((limit * (y3 - y1) - otherLimit * (y2 - y1)) / spread),
    toTenth((otherLimit * (x2 - x1) - limit * (x3 - x1)) / spread),
  ];
}

/** Builds the cells of a subset of the sites. */
function buildCells(
  indexes: Iterable<number>,
  sites: readonly MapPosition[],
  width: number,
  height: number,
): Map<number, MeshCell> {
  const buckets = new SiteBuckets(sites, Math.sqrt((width * height) / sites.length));
  const cells = new Map<number, MeshCell>();
  for (const index of indexes) {
    const sides = findCorners(index, sites, buckets, width, height).map(({ across }) => across);
    cells.set(index, {
      site: sites[index]!,
      polygon: sides.map((across, i) =>
        findSharedCorner([index, across, sides.at(i - 1)!], sites, [width, height]),
      ),
      neighbors: sides.filter(across => across >= 0),
    });
  }
  return cells;
}

/** The Voronoi cells of the sites: they cover the map without gaps, and neighbours share identical corners. */
export function buildMesh(sites: readonly MapPosition[], width: number, height: number): MeshCell[] {
  return [...buildCells(sites.keys(), sites, width, height).values()];
}

function getShortestEdge({ polygon }: MeshCell): number {
  return Math.min(
    ...polygon.map(([x, y], i) => {
      const [nextX, nextY] = polygon[(i + 1) % polygon.length]!;
      return Math.hypot(nextX - x, nextY - y);
    }),
  );
}

/** Moves sites a little until no edge is so short that drawing or rounding could lose it. */
export function buildCleanMesh(
  sites: readonly MapPosition[],
  width: number,
  height: number,
  random: () => number,
): MeshCell[] {
  const moved = [...sites];
  const mesh = buildMesh(moved, width, height);
  for (let round = 0; round < CLEANING_ROUNDS; round++) {
    const crowded = [...mesh.keys()].filter(index => getShortestEdge(mesh[index]!) < SHORTEST_EDGE);
    if (crowded.length === 0) return mesh;
    for (const index of crowded) {
      const [x, y] = moved[index]!;
      moved[index] = [toTenth(x + (random() - 0.5) * 16), toTenth(y + (random() - 0.5) * 16)];
    }
    const changed = new Set(crowded.flatMap(index => [index, ...mesh[index]!.neighbors]));
    for (const [, { neighbors }] of buildCells(crowded, moved, width, height)) {
      for (const next of neighbors) changed.add(next);
    }
    for (const [index, cell] of buildCells(changed, moved, width, height)) mesh[index] = cell;
  }
  throw new Error('The sites keep making edges that are too short');
}

/** The centroid of a polygon. */
export function getCentroid(polygon: readonly MapPosition[]): MapPosition {
  let area = 0;
  let sumX = 0;
  let sumY = 0;
  polygon.forEach(([x1, y1], i) => {
    const [x2, y2] = polygon[(i + 1) % polygon.length]!;
    const cross = x1 * y2 - x2 * y1;
    area += cross;
    sumX += (x1 + x2) * cross;
    sumY += (y1 + y2) * cross;
  });
  return [sumX / (3 * area), sumY / (3 * area)];
}
