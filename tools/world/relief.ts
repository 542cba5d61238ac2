import { createNoise, fbm, ridged, smooth } from '../../art/ink/noise';
import { LANDMASS_FEATURES } from '../../src/world/cells/LandmassRules';
import { LAND_PLANS, type LandPlan, type Stroke } from './landPlans';
import type { MeshCell } from './Mesh';
import { measureStroke } from './strokes';

export interface LandMesh {
  readonly cells: readonly MeshCell[];
  readonly features: readonly number[];
  /** For land, the steps to the nearest water; for water, the steps to the nearest land. */
  readonly coastDistances: readonly number[];
}

/** How much of the land lies at or below each height. */
const HEIGHT_SHARES: readonly (readonly [share: number, height: number])[] = [
  [0, 20],
  [0.3, 25],
  [0.54, 31],
  [0.72, 40],
  [0.9, 51],
  [0.96, 67],
  [1, 88],
];

const RIDGE_WIDTH = 270;
const VOLCANO = { peak: 88, foot: 22, radius: 700 };

function getRidgeHeight(ridges: readonly Stroke[], site: MeshCell['site'], width: number): number {
  return Math.max(
    0,
    ...ridges.map(ridge => {
      const { distance, value } = measureStroke(ridge, site);
      return value * Math.exp(-((distance / width) ** 2));
    }),
  );
}

/** Evaluates a piecewise linear curve. */
function readCurve(curve: readonly (readonly [number, number])[], share: number): number {
  const next = Math.max(
    1,
    curve.findIndex(([end]) => end >= share),
  );
  const [x1, y1] = curve[next - 1]!;
  const [x2, y2] = curve[next]!;
  return y1 + ((y2 - y1) * (share - x1)) / (x2 - x1);
}

/** The percentile rank of each member by its value, from 0 to 1. */
export function rank(members: readonly number[], measure: (index: number) => number): Map<number, number> {
  const values = new Map(members.map(index => [index, measure(index)]));
  const sorted = [...members].sort((a, b) => values.get(a)! - values.get(b)!);
  return new Map(sorted.map((index, position) => [index, position / Math.max(1, sorted.length - 1)]));
}

/** Raises ranges, foothills and coasts, then remaps the heights so that every terrain gets its share. */
export function shapeHeights({ cells, features, coastDistances }: LandMesh, seed: number): number[] {
  const grain = createNoise(`hills ${seed}`);
  const crags = createNoise(`crags ${seed}`);
  const bend = createNoise(`bend ${seed}`);
  const planByFeature = new Map<number, LandPlan>(
    LAND_PLANS.map(plan => [LANDMASS_FEATURES[plan.name], plan]),
  );
  const rise = (index: number) => {
    const [x, y] = cells[index]!.site;
    const plan = planByFeature.get(features[index]!);
    const bent: MeshCell['site'] = [
      x + 420 * fbm(bend, x / 1100, y / 1100, 3),
      y + 420 * fbm(bend, x / 1100 + 40, y / 1100 + 40, 3),
    ];
    // Noise varies the width of the range, which makes spurs and passes.
    const width = RIDGE_WIDTH * (0.55 + 1.1 * ridged(crags, x / 1300, y / 1300, 2));
    const ridge =
      getRidgeHeight(plan?.ridges ?? [], bent, width) * (1 + 0.3 * fbm(grain, x / 500, y / 500, 2));
    const inland = 0.3 * smooth(0, 7, coastDistances[index]!);
    return ridge + inland + 0.26 * fbm(grain, x / 900, y / 900, 3);
  };
  const isVolcanic = (index: number) => Boolean(planByFeature.get(features[index]!)?.volcano);
  const land = cells.flatMap((_, index) =>
    coastDistances[index]! > 0 && features[index]! !== 1 ? [index] : [],
  );
  const order = rank(
    land.filter(index => !isVolcanic(index)),
    rise,
  );
  return cells.map(({ site: [x, y] }, index) => {
    const share = order.get(index);
    if (share !== undefined) return Math.round(readCurve(HEIGHT_SHARES, share));
    const volcano = planByFeature.get(features[index]!)?.volcano;
    if (volcano) {
      const slope = Math.min(1, Math.hypot(x - volcano[0], y - volcano[1]) / VOLCANO.radius);
      return Math.round(VOLCANO.peak + (VOLCANO.foot - VOLCANO.peak) * slope ** 0.8);
    }
    return Math.max(2, 20 - 3 * coastDistances[index]!);
  });
}
