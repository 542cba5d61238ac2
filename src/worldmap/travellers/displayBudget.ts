import { PRIORITY, type TravellerSource } from './Traveller';
import type { TravellerView } from './TravellerView';

export const MAX_DETAILED_MARKERS = 24;
/** Spreads the building of markers over frames, for example when the player zooms in on a crowd. */
const MAX_NEW_MARKERS_PER_FRAME = 3;
/** A marker keeps its slot against a rival that is less than this much nearer to the screen centre. */
const INCUMBENT_BONUS = 60;

/** Decides which of the travellers on screen get a marker, and which a dot. */
export function assignDetails(
  onScreen: readonly TravellerView[],
  focusedKey: string | null,
  isNear: boolean,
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
  const usedBySource = new Map<TravellerSource, number>();
  let used = 0;
  let built = 0;
  for (const view of ranked) {
    const { source } = view;
    const usedByFamily = usedBySource.get(source) ?? 0;
    const fitsBudget = source.isAlwaysDetailed || (isNear && used < MAX_DETAILED_MARKERS);
    const hasSlot = fitsBudget && usedByFamily < (source.limit ?? Number.POSITIVE_INFINITY);
    view.detail = hasSlot && (view.marker || built++ < MAX_NEW_MARKERS_PER_FRAME) ? 'marker' : 'dot';
    if (!hasSlot) continue;
    used++;
    usedBySource.set(source, usedByFamily + 1);
  }
}

/** Takes the labels from a marker where they would run into one above it. `views` are in order, topmost first. */
export function hideCrowdedLabels(views: readonly TravellerView[], unit: number, isNear: boolean): void {
  const taken: { left: number; right: number; bottom: number; top: number }[] = [];
  for (const view of views) {
    const { marker } = view;
    if (!marker || view.detail !== 'marker') continue;
    // Where it is heading, so that labels don't blink while markers slide apart.
    const x = view.x / unit + view.targetShift;
    const y = view.y / unit;
    const { halfWidth, top, bottom } = marker.extent;
    const whole = { left: x - halfWidth, right: x + halfWidth, bottom: y - bottom, top: y + top };
    const isCrowded = taken.some(
      box =>
        box.left < whole.right && whole.left < box.right && box.bottom < whole.top && whole.bottom < box.top,
    );
    marker.hasLabels = isNear && !isCrowded;
    const { radius } = marker;
    taken.push(
      isCrowded ? { left: x - radius, right: x + radius, bottom: y - radius, top: y + radius } : whole,
    );
  }
}
