import { clamp } from '../../base/rounding';
import type { Point } from '../../engine';
import { type Box, overlap } from '../markers/SiteLayer';
import { PORTRAIT_SIZE } from './markerStyle';
import { PRIORITY, type TravellerSource } from './Traveller';
import type { TravellerView } from './TravellerView';

export const MAX_DETAILED_MARKERS = 24;
/** Spreads the building of markers over frames, for example when the player zooms in on a crowd. */
const MAX_NEW_MARKERS_PER_FRAME = 3;
/** A marker keeps its slot against a rival that is less than this much nearer to the screen centre. */
const INCUMBENT_BONUS = 60;

/** In map pixels per marker unit: up to the first, markers may overlap; from the second on, portraits may not. */
const ROOM_UNITS = { none: 1.2, full: 1.8 };

/** Where a view is heading, in marker units, so that nothing blinks while markers slide apart. */
function getPlace({ x, y, targetShift }: TravellerView, unit: number): Point {
  return { x: x / unit + targetShift, y: y / unit };
}

/** What the travellers have to leave room for, besides each other. */
interface Surroundings {
  readonly isNear: boolean;
  /** The local length of a marker unit. */
  readonly unit: number;
  readonly seat: Point;
  /** The text that tells how long the cave stays closed. */
  readonly caveStatus: Box | null;
}

/**
 * Decides which of the travellers on screen get a marker, and which a dot. Markers keep their size on screen, so in a
 * farther view they would bury each other, the sect's `seat` and the `caveStatus`; there, those without room of their
 * own are dots.
 */
export function assignDetails(
  onScreen: readonly TravellerView[],
  focusedKey: string | null,
  { isNear, unit, seat, caveStatus }: Surroundings,
): void {
  const getPriority = ({ source, traveller }: TravellerView) => {
    if (source.isAlwaysDetailed) return PRIORITY.focused - 1;
    return traveller.key === focusedKey ? PRIORITY.focused : (traveller.priority ?? PRIORITY.normal);
  };
  const getDistance = ({ distance, detail }: TravellerView) =>
    distance - (detail === 'marker' ? INCUMBENT_BONUS : 0);
  const ranked = onScreen.toSorted(
    (a, b) => getPriority(a) - getPriority(b) || getDistance(a) - getDistance(b),
  );
  const room = PORTRAIT_SIZE * clamp((unit - ROOM_UNITS.none) / (ROOM_UNITS.full - ROOM_UNITS.none), 0, 1);
  // The middle between the picture of the seat and the name below it.
  const taken: Point[] = [{ x: seat.x / unit, y: seat.y / unit - PORTRAIT_SIZE / 2 }];
  if (caveStatus) taken.push({ x: caveStatus.x / unit, y: caveStatus.y / unit });
  const isBuried = (view: TravellerView) => {
    if (view.source.isAlwaysDetailed || view.traveller.isFighting || view.traveller.key === focusedKey)
      return false;
    const { x, y } = getPlace(view, unit);
    return taken.some(other => Math.hypot(other.x - x, other.y - y) < room);
  };
  const usedBySource = new Map<TravellerSource, number>();
  let used = 0;
  let built = 0;
  for (const view of ranked) {
    const { source } = view;
    const usedByFamily = usedBySource.get(source) ?? 0;
    const fitsBudget = source.isAlwaysDetailed || (isNear && used < MAX_DETAILED_MARKERS);
    const hasSlot = fitsBudget && usedByFamily < (source.limit ?? Number.POSITIVE_INFINITY);
    view.detail = 'dot';
    if (!hasSlot) continue;
    // Those without room keep their slots, so that a crowd is thinned out and not just spread.
    used++;
    usedBySource.set(source, usedByFamily + 1);
    if (isBuried(view)) continue;
    taken.push(getPlace(view, unit));
    if (view.marker || built++ < MAX_NEW_MARKERS_PER_FRAME) view.detail = 'marker';
  }
}

/**
 * Takes the labels from a marker where they would run into one above it or into the cave's status. `views` are in
 * order, topmost first.
 */
export function hideCrowdedLabels(
  views: readonly TravellerView[],
  { isNear, unit, caveStatus }: Surroundings,
): void {
  const taken: Box[] = caveStatus ? [caveStatus] : [];
  for (const view of views) {
    const { marker, x, y, targetShift } = view;
    if (!marker || view.detail !== 'marker') continue;
    const { halfWidth, top, bottom } = marker.extent;
    const place = { x: x + targetShift * unit, y };
    const whole = {
      x: place.x,
      y: y + ((top - bottom) / 2) * unit,
      halfWidth: halfWidth * unit,
      halfHeight: ((top + bottom) / 2) * unit,
    };
    const isCrowded = taken.some(box => overlap(box, whole));
    marker.hasLabels = isNear && !isCrowded;
    const radius = marker.radius * unit;
    taken.push(isCrowded ? { ...place, halfWidth: radius, halfHeight: radius } : whole);
  }
}
