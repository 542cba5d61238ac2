import { type GameNode, Input, type Rect } from '../../engine';
import { isWideWindow, isWindowOpen } from '../../ui';
import { getQuestClearance } from '../guide/OpeningMainQuestTracker';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';

interface ToastPlace {
  readonly x: 'left' | 'middle' | 'right';
  readonly isAtTop: boolean;
}

const USUAL: ToastPlace = { x: 'right', isAtTop: false };
const TOP_RIGHT: ToastPlace = { x: 'right', isAtTop: true };
const TOP_MIDDLE: ToastPlace = { x: 'middle', isAtTop: true };
const TOP_LEFT: ToastPlace = { x: 'left', isAtTop: true };

const GAP = 8;
const MARGIN = 28;
const TOP = 14;
/** The newest plaque's height above the window's lower edge. Stays clear of the speed buttons on a phone. */
const BOTTOM = 320;
const BOTTOM_IN_CORNER = 28;
/** Where a plaque is tested for controls beneath it, as shares of its size. */
const PROBES = [0.02, 0.2, 0.4, 0.6, 0.8, 0.98].flatMap(x => [0.1, 0.9].map(y => ({ x, y })));

/** Panels and dialogs fill a phone; above the buttons there are only their titles. */
export function hasWindowBelow(): boolean {
  return !isWideWindow() && isWindowOpen();
}

function listPlaces(): readonly ToastPlace[] {
  if (isWideWindow()) return [USUAL, TOP_RIGHT];
  return hasWindowBelow() ? [TOP_MIDDLE, TOP_LEFT, TOP_RIGHT, USUAL] : [USUAL, TOP_MIDDLE];
}

/** The areas on the screen of plaques in the order in which they were shown. The newest one is the lowest. */
function arrange(plaques: readonly GameNode[], place: ToastPlace, { scale, root }: HUDRootBottomNav): Rect[] {
  const total = plaques.reduce((sum, { height }) => sum + (height + GAP) * scale, -GAP * scale);
  const bottom = isWideWindow() ? BOTTOM_IN_CORNER : BOTTOM + getQuestClearance();
  let top = place.isAtTop ? root.height / 2 - TOP * scale : bottom * scale - root.height / 2 + total;
  return plaques.map(plaque => {
    const [width, height] = [plaque.width * scale, plaque.height * scale];
    const reach = root.width / 2 - MARGIN * scale;
    const x = { left: -reach, middle: -width / 2, right: reach - width }[place.x];
    const area = { x, y: top - height, width, height };
    top -= height + GAP * scale;
    return area;
  });
}

/** Buildings and places on the map may be covered for a moment, and so may the top bar; bars, panels and cards may not. */
function isButtonAt(x: number, y: number, { topBar }: HUDRootBottomNav): boolean {
  if (!Input.isControlAt(x, y)) return false;
  for (let node = Input.nodeAt(x, y); node && node !== topBar.node; node = node.parent)
    if (node.blocker?.isRunning) return true;
  return false;
}

function countCoveredButtons(areas: readonly Rect[], hub: HUDRootBottomNav): number {
  const isCovered = (area: Rect) => (probe: { x: number; y: number }) =>
    isButtonAt(area.x + probe.x * area.width, area.y + probe.y * area.height, hub);
  return areas.reduce((sum, area) => sum + PROBES.filter(isCovered(area)).length, 0);
}

/** Finds the first place where the plaques cover no button, or else as few as possible. */
export function findToastAreas(plaques: readonly GameNode[], hub: HUDRootBottomNav): Rect[] {
  let best: { areas: Rect[]; covered: number } | null = null;
  for (const place of listPlaces()) {
    const areas = arrange(plaques, place, hub);
    const covered = countCoveredButtons(areas, hub);
    if (!best || covered < best.covered) best = { areas, covered };
    if (covered === 0) break;
  }
  return best!.areas;
}
