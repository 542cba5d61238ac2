/*
 * Checks with small hand-made polygons where a site's marker goes and how large it may get.
 * `cellOf` derives the bounds from the polygon because the height limit comes from them, while the
 * search tests the marker's corners against the cell. The cases share no state.
 */
import { describe, expect, it } from 'vitest';
import { getPolygonBounds } from '../../world/cells/cellGeometry';
import type { MapPosition } from '../../world/cells/WorldCell';
import { DEFAULT_MAP_SETTINGS } from './MapSettings';
import {
  getBestSectMarkerMapPoint,
  getMaxMarkerHeightAtPoint,
  getMinDistanceToCellEdges,
  getSafeSectMarkerSize,
  isMarkerRectInsideCell,
} from './markerPlacement';

const cellOf = (polygon: MapPosition[], center?: MapPosition) => ({
  polygon,
  center,
  bounds: getPolygonBounds(polygon),
});
const box = (width: number, height: number): MapPosition[] => [
  [0, 0],
  [width, 0],
  [width, height],
  [0, height],
];

describe('where a marker stands in its cell', () => {
  it('is the centre when no other place has more room', () => {
    // The box allows a height of min(0.94 * 100, 0.94 * 300 / 1.5) = 94. The width of 141 still
    // fits around x = 140, so later candidates can only tie.
    const wide = cellOf(box(300, 100), [140, 50]);
    expect(getBestSectMarkerMapPoint(wide)).toEqual({ x: 140, y: 50 });
  });

  it('is the roomiest place when the centre lies in a corner or outside', () => {
    const square = cellOf(box(200, 200), [20, 20]);
    // At [20, 20] the half width, 0.75 of the height, stops growth near 26.7. The middle allows
    // 0.94 * 200 / 1.5 = 125.3.
    expect(getBestSectMarkerMapPoint(square)).toEqual({ x: 100, y: 100 });
    const hook = cellOf(
      [
        [0, 0],
        [300, 0],
        [300, 300],
        [200, 300],
        [200, 100],
        [0, 100],
      ],
      [80, 200],
    );
    // The given centre lies in the notch and is skipped. Grid points such as [60, 60] have room
    // for a height of about 80.
    const place = getBestSectMarkerMapPoint(hook)!;
    const height = getMaxMarkerHeightAtPoint(hook, [place.x, place.y], 1.5, 94);
    expect(height).toBeGreaterThan(50);
    expect(isMarkerRectInsideCell(hook, [place.x, place.y], 1.5 * height, height)).toBe(true);
  });

  it('is the centre of a cell that is no more than a line, and nowhere without one', () => {
    const line: MapPosition[] = [
      [0, 0],
      [10, 0],
    ];
    expect(getBestSectMarkerMapPoint(cellOf(line))).toEqual({ x: 5, y: 0 });
    expect(getBestSectMarkerMapPoint(cellOf([]))).toBeNull();
    // A bound of 1 or less returns 1 before any corner is tested.
    expect(getMaxMarkerHeightAtPoint(cellOf(line), [5, 0], 1.5, 0.94)).toBe(1);
  });
});

it('makes a seat as high as its visible part fits, less a margin', () => {
  const cell = cellOf(box(300, 100), [150, 50]);
  // The box of the cell allows 94.
  expect(getSafeSectMarkerSize(cell, { x: 150, y: 50 }, DEFAULT_MAP_SETTINGS)).toBeCloseTo(94 * 0.9, 2);
  // No height fits around a point outside the cell, so the search stays at its lower limit.
  expect(getSafeSectMarkerSize(cell, { x: 500, y: 500 }, DEFAULT_MAP_SETTINGS)).toBe(1);
});

it('measures how far a point lies from the nearest edge', () => {
  expect(getMinDistanceToCellEdges({ x: 30, y: 60 }, cellOf(box(200, 100)))).toBe(30);
  // Beyond both ends the nearest point is the corner [200, 100]: hypot(30, 40) = 50.
  expect(getMinDistanceToCellEdges({ x: 230, y: 140 }, cellOf(box(200, 100)))).toBe(50);
  expect(getMinDistanceToCellEdges({ x: 0, y: 0 }, cellOf([[9, 9]]))).toBe(0);
});
