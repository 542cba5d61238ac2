import { clamp } from '../../base/rounding';
import { listOf, numbers, shape } from '../../base/shapes';
import { getMajorRealmTier } from '../../members/DiscipleTypes';
import { isPointInCell } from '../cells/cellGeometry';
import type { CellBounds, MapPosition } from '../cells/WorldCell';

/** The cell fields that routing needs. */
export interface TravelCell {
  readonly isWater: boolean;
  readonly polygon: readonly MapPosition[];
  readonly bounds?: CellBounds;
  readonly neighbors?: readonly number[];
}

/** The world's cells, or a faster lookup for them. */
export interface TravelWorld {
  findCellAt(x: number, y: number): TravelCell | null | undefined;
  getCellByIndex?(index: number): TravelCell | null | undefined;
}

export type TravelPoint = MapPosition | { readonly x: number; readonly y: number };

/** A moment of a journey and how much of the line is covered by then, both from 0 to 1. */
export interface TravelBreakpoint {
  readonly timeEnd: number;
  readonly distanceEnd: number;
}

/** Between two breakpoints a traveller keeps the same pace. Journeys keep it in the save. */
export type WorldTravelTimeline = readonly TravelBreakpoint[];

export function isUsableTimeline(value: unknown): boolean {
  return listOf(shape<TravelBreakpoint>(numbers('timeEnd', 'distanceEnd')))(value);
}

interface Route {
  /** The length of the line, with water counted double. */
  readonly weightedDistance: number;
  /** The cumulative weighted distance at the end of each segment. All segments are equally long. */
  readonly costs: Float64Array;
}

interface RouteSegment {
  readonly physicalStart: number;
  readonly physicalEnd: number;
  readonly costStart: number;
  readonly costEnd: number;
}

const MORTAL_SPEED = 100;
const QI_REFINING_SPEED = 210;
/** World pixels per month for each major realm. */
const TIER_SPEEDS = [320, 430, 550, 660, 770, 880, 990, 1100, 1210, 1320, 1430, 1540, 1660, 1770, 1880, 2000];

const NO_DISTANCE = 0.001;
const WATER_COST = 2;
const SEGMENT_LENGTH = 48;
const MAXIMUM_SEGMENTS = 320;
const MAXIMUM_CACHED_ROUTES = 512;

const routesByWorld = new WeakMap<TravelWorld, Map<string, Route>>();

export function getWorldRealmTravelSpeed(realm: number): number {
  const tier = getMajorRealmTier(realm);
  if (tier > 0) return TIER_SPEEDS[tier - 1] ?? TIER_SPEEDS.at(-1)!;
  return realm >= 1 ? QI_REFINING_SPEED : MORTAL_SPEED;
}

export function getWorldTeamTravelSpeed(members: readonly { readonly realm: number }[]): number {
  if (members.length === 0) return MORTAL_SPEED;
  const sum = members.reduce((total, { realm }) => total + getWorldRealmTravelSpeed(realm), 0);
  return Math.max(1, sum / members.length);
}

export function resolveWorldTravelMonths(distance: number, speed: number): number {
  return distance <= NO_DISTANCE ? 0 : Math.max(1, Math.ceil(distance / Math.max(1, speed)));
}

function toPosition(point: TravelPoint): MapPosition {
  return 'x' in point ? [Number(point.x), Number(point.y)] : [Number(point[0]), Number(point[1])];
}

/** The next sample of a line nearly always lies in the same cell or beside it. */
function findNextCell(world: TravelWorld, last: TravelCell | null, x: number, y: number): TravelCell | null {
  if (last) {
    if (isPointInCell(x, y, last)) return last;
    for (const index of last.neighbors ?? []) {
      const neighbor = world.getCellByIndex?.(index);
      if (neighbor && isPointInCell(x, y, neighbor)) return neighbor;
    }
  }
  return world.findCellAt(x, y) ?? null;
}

function measureRoute(world: TravelWorld, [x1, y1]: MapPosition, [x2, y2]: MapPosition): Route {
  const length = Math.hypot(x2 - x1, y2 - y1);
  if (length <= NO_DISTANCE) return { weightedDistance: 0, costs: new Float64Array() };
  const count = clamp(Math.ceil(length / SEGMENT_LENGTH), 1, MAXIMUM_SEGMENTS);
  const costs = new Float64Array(count);
  let cell: TravelCell | null = null;
  let cost = 0;
  for (let i = 0; i < count; i++) {
    const share = (i + 0.5) / count;
    cell = findNextCell(world, cell, x1 + (x2 - x1) * share, y1 + (y2 - y1) * share);
    cost += (length / count) * (cell?.isWater ? WATER_COST : 1);
    costs[i] = cost;
  }
  return { weightedDistance: cost, costs };
}

function getSegment({ costs }: Route, position: number): RouteSegment {
  return {
    physicalStart: position / costs.length,
    physicalEnd: (position + 1) / costs.length,
    costStart: costs[position - 1] ?? 0,
    costEnd: costs[position]!,
  };
}

/** Markers ask for the same few routes every frame. */
function findRoute(world: TravelWorld, from: TravelPoint, to: TravelPoint): Route {
  const start = toPosition(from);
  const end = toPosition(to);
  const key = [...start, ...end].map(value => value.toFixed(2)).join(',');
  let routes = routesByWorld.get(world);
  if (!routes) routesByWorld.set(world, (routes = new Map()));
  const known = routes.get(key);
  if (known) return known;
  const route = measureRoute(world, start, end);
  if (routes.size >= MAXIMUM_CACHED_ROUTES) routes.clear();
  routes.set(key, route);
  return route;
}

/** The straight-line distance in world pixels, with water counted double. */
export function resolveWorldTerrainAdjustedDistance(
  world: TravelWorld,
  from: TravelPoint,
  to: TravelPoint,
): number {
  return findRoute(world, from, to).weightedDistance;
}

/** Binary search for the first entry that passes the test. The list must be partitioned by the test. */
function findFirst<Entry>(list: ArrayLike<Entry>, test: (entry: Entry) => boolean): number {
  let low = 0;
  let high = list.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (test(list[middle]!)) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** Maps a value linearly from one range to another. */
function interpolate(
  [from, to]: readonly [number, number],
  value: number,
  [start, end]: readonly [number, number],
  least: number,
): number {
  if (end - start <= least) return to;
  return from + (to - from) * clamp((value - start) / (end - start), 0, 1);
}

export function createWorldTravelTimeline(
  world: TravelWorld,
  from: TravelPoint,
  to: TravelPoint,
): WorldTravelTimeline {
  const route = findRoute(world, from, to);
  if (route.weightedDistance <= NO_DISTANCE) return [{ timeEnd: 1, distanceEnd: 1 }];
  const timeline: TravelBreakpoint[] = [];
  let lastRate = Number.NaN;
  for (let i = 0; i < route.costs.length; i++) {
    const { costStart, costEnd, physicalStart, physicalEnd } = getSegment(route, i);
    const rate = (costEnd - costStart) / (physicalEnd - physicalStart);
    // The pace is unchanged, so extend the last segment instead of adding one.
    if (Math.abs(rate - lastRate) <= 1e-6) timeline.pop();
    timeline.push({ timeEnd: costEnd / route.weightedDistance, distanceEnd: physicalEnd });
    lastRate = rate;
  }
  return timeline;
}

/** How much of the line a traveller has covered at a share of the journey's time. */
export function resolveWorldTimelineProgress(
  timeline: WorldTravelTimeline | null | undefined,
  timeShare: number,
): number {
  const time = clamp(timeShare, 0, 1);
  if (time === 0 || time === 1 || !timeline?.length) return time;
  const position = findFirst(timeline, ({ timeEnd }) => timeEnd >= time);
  const next = timeline[position]!;
  const previous = timeline[position - 1] ?? { timeEnd: 0, distanceEnd: 0 };
  return interpolate([previous.distanceEnd, next.distanceEnd], time, [previous.timeEnd, next.timeEnd], 1e-9);
}

/** Computes the same progress without a stored timeline. */
export function resolveWorldTerrainProgress(
  world: TravelWorld,
  from: TravelPoint,
  to: TravelPoint,
  timeShare: number,
): number {
  const time = clamp(timeShare, 0, 1);
  if (time === 0 || time === 1) return time;
  const route = findRoute(world, from, to);
  if (route.weightedDistance <= NO_DISTANCE) return time;
  const spent = route.weightedDistance * time;
  const segment = getSegment(
    route,
    findFirst(route.costs, costEnd => costEnd + 1e-6 >= spent),
  );
  return interpolate(
    [segment.physicalStart, segment.physicalEnd],
    spent,
    [segment.costStart, segment.costEnd],
    1e-6,
  );
}
