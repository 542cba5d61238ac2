import { interpolate, type MapPoint } from '../../base/MapPoint';
import { getLegShare } from '../../tasks/dispatch/mapPosition';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import {
  createWorldTravelTimeline,
  resolveWorldTimelineProgress,
  type WorldTravelTimeline,
} from '../../world/terrain/WorldTravelRules';

/** The share of a leg's time that has passed at a month, from 0 to 1. */
export type Progress = (month: number) => number;

export function during(startMonth: number, endMonth: number): Progress {
  return month => getLegShare(month - startMonth, endMonth - startMonth);
}

/** A `Traveller.locate` along a straight line at an even pace. */
export function march(from: MapPoint, to: MapPoint, progress: Progress): (month: number) => MapPoint {
  return month => interpolate(from, to, progress(month));
}

/** Like `march`, but slower over water. The terrain is read once, and only for a party that is under way. */
export function walk(from: MapPoint, to: MapPoint, progress: Progress): (month: number) => MapPoint {
  let timeline: WorldTravelTimeline | undefined;
  return march(from, to, month => {
    const share = progress(month);
    const cells = WorldMapCellData.shared;
    if (!cells || share <= 0 || share >= 1) return share;
    timeline ??= createWorldTravelTimeline(cells, from, to);
    return resolveWorldTimelineProgress(timeline, share);
  });
}
