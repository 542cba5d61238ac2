/*
 * Checks speeds, month counts, water costs and journey timelines against numbers worked out by
 * hand. Each route test builds its own small world, and since routes are cached per world object,
 * none of them reuses a route measured in another.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { drawTestLand } from '../../testing/world/testLand';
import { WorldMapCellData } from '../cells/WorldMapCellData';
import {
  createWorldTravelTimeline,
  getWorldRealmTravelSpeed,
  getWorldTeamTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTerrainProgress,
  resolveWorldTimelineProgress,
  resolveWorldTravelMonths,
} from './WorldTravelRules';

function createShore(): WorldMapCellData {
  const world = new WorldMapCellData(null, '');
  world.build(drawTestLand(['2~2']));
  return world;
}

// A map this small lacks most resources, which logs warnings.
beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

describe('travel', () => {
  it('is faster for higher realms', () => {
    expect([0, 9, 10, 14, 15, 89, 200].map(getWorldRealmTravelSpeed)).toEqual([
      100, 210, 320, 320, 430, 2000, 2000,
    ]);
    // The mean of 100 and 320; an empty team gets the mortal speed.
    expect(getWorldTeamTravelSpeed([{ realm: 0 }, { realm: 10 }])).toBe(210);
    expect(getWorldTeamTravelSpeed([])).toBe(100);
  });

  it('takes whole months', () => {
    // Distance, speed, months. Up to 0.001 pixels take no time, 2101 / 210 is just over 10 and
    // rounds up to 11, and a speed of 0 counts as 1.
    const cases = [
      [0.0005, 100, 0],
      [1, 210, 1],
      [2100, 210, 10],
      [2101, 210, 11],
      [5, 0, 5],
    ] as const;
    for (const [distance, speed, months] of cases)
      expect(resolveWorldTravelMonths(distance, speed)).toBe(months);
  });

  it('costs double at sea, where travellers slow down', () => {
    const world = createShore();
    // The 96 pixels make two segments of 48, sampled at x = 76 and 124: land costs 48 and water
    // 96, together 144.
    const [from, to] = [
      { x: 52, y: 50 },
      { x: 148, y: 50 },
    ];
    expect(resolveWorldTerrainAdjustedDistance(world, from, to)).toBeCloseTo(144);
    const timeline = createWorldTravelTimeline(world, from, to);
    expect(timeline).toHaveLength(2);
    expect(timeline[0]!.timeEnd).toBeCloseTo(1 / 3);
    expect(timeline[0]!.distanceEnd).toBe(0.5);
    expect(timeline[1]).toEqual({ timeEnd: 1, distanceEnd: 1 });
    // Half the time pays for 72 of 144: all 48 of the land and 24 of the 96 at sea, so 0.5 + 0.5 *
    // 0.25.
    expect(resolveWorldTimelineProgress(timeline, 0.5)).toBeCloseTo(0.625);
    expect(resolveWorldTerrainProgress(world, from, to, 0.5)).toBeCloseTo(0.625);
    expect(resolveWorldTimelineProgress(null, 0.4)).toBe(0.4);
  });

  it('counts what lies outside all cells as land, and stays at one pace there', () => {
    const world = createShore();
    expect(resolveWorldTerrainAdjustedDistance(world, [0, 5000], [20_000, 5000])).toBeCloseTo(20_000);
    expect(createWorldTravelTimeline(world, [0, 5000], [20_000, 5000])).toHaveLength(1);
    expect(createWorldTravelTimeline(world, [1, 1], [1, 1])).toEqual([{ timeEnd: 1, distanceEnd: 1 }]);
  });

  it('looks at a route only once in each world', () => {
    const world = createShore();
    const find = vi.spyOn(world, 'findCellAt');
    resolveWorldTerrainAdjustedDistance(world, [10, 10], [90, 10]);
    const calls = find.mock.calls.length;
    // Cache keys round to two decimals, so 10.001 finds the route stored for 10; the reversed line
    // has a key of its own.
    resolveWorldTerrainAdjustedDistance(world, [10.001, 10], [90, 10]);
    expect(find).toHaveBeenCalledTimes(calls);
    resolveWorldTerrainAdjustedDistance(world, [90, 10], [10, 10]);
    expect(find.mock.calls.length).toBeGreaterThan(calls);
  });
});
