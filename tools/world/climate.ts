import { createNoise, fbm, smooth } from '../../art/ink/noise';
import { mulberry32 } from '../../src/base/random';
import { type LandMesh, rank } from './relief';

const OCEAN_BIOME = 0;
const ICE = 1790;
/** The southern limit of the cold zone, and how far noise moves it. */
const FROST = { line: 2960, sway: 1500 };
/** The arid region behind the main mountain range. */
const DROUGHT = { x: 10200, y: 5650, radius: 1500 };

/** The wettest lowlands become marsh, the next wettest land forest, and the rest grassland by dryness. */
export function growBiomes(land: LandMesh, heights: readonly number[], seed: number): number[] {
  const { cells, features, coastDistances } = land;
  const clouds = createNoise(`clouds ${seed}`);
  const springs = createNoise(`springs ${seed}`);
  const frost = createNoise(`frost ${seed}`);
  const isLand = (index: number) => features[index] !== 1;
  const moisture = (index: number) => {
    const [x, y] = cells[index]!.site;
    const shore = 0.18 * smooth(9, 0, coastDistances[index]!);
    const drought = smooth(DROUGHT.radius, 0.6 * DROUGHT.radius, Math.hypot(x - DROUGHT.x, y - DROUGHT.y));
    return (
      fbm(clouds, x / 2100, y / 2100, 3) + 0.35 * fbm(springs, x / 650, y / 650, 2) + shore - 2 * drought
    );
  };
  const members = cells.flatMap((_, index) => (isLand(index) ? [index] : []));
  const wetness = rank(members, moisture);
  const lowlands = members.filter(index => heights[index]! < 33 && coastDistances[index]! > 1);
  const marshiness = rank(lowlands, index => {
    const [x, y] = cells[index]!.site;
    return moisture(index) + 0.9 * fbm(springs, x / 900 + 30, y / 900, 2) - heights[index]! / 60;
  });
  const marshFrom = 1 - (0.065 * members.length) / lowlands.length;

  return cells.map(({ site: [x, y] }, index) => {
    if (!isLand(index)) return OCEAN_BIOME;
    if (y < ICE && heights[index]! > 40) return 11;
    const wet = wetness.get(index)!;
    if (y < FROST.line + FROST.sway * fbm(frost, x / 700, y / 2500, 2)) return 9;
    if ((marshiness.get(index) ?? 0) > marshFrom) return 12;
    if (wet > 0.63) return 7;
    if (wet > 0.54) return 6;
    if (wet > 0.47) return 5;
    return wet > 0.12 ? 4 : 3;
  });
}

/** Raw population: a few crowded valleys and harbours, many sparse cells, almost none at high altitude. */
export function settlePeople(land: LandMesh, heights: readonly number[], seed: number): number[] {
  const { cells, features, coastDistances } = land;
  const valleys = createNoise(`people ${seed}`);
  const random = mulberry32(seed * 31 + 7);
  const luck = cells.map(() => random() + random() + random() - 1.5);
  const members = cells.flatMap((_, index) => (features[index] === 1 ? [] : [index]));
  const crowding = rank(members, index => {
    const [x, y] = cells[index]!.site;
    const height = heights[index]!;
    const harbour = coastDistances[index]! <= 2 ? 0.25 : 0;
    const cold = smooth(3200, 1800, y);
    return 1.1 * fbm(valleys, x / 1000, y / 1000, 2) + 0.8 * luck[index]! + harbour - height / 40 - cold;
  });
  return cells.map((_, index) => {
    const share = crowding.get(index);
    if (share === undefined) return 0;
    // Half of the land below 2.4, a tenth above 8, the largest town at 30.
    const people = share < 0.5 ? 4.8 * share : 2.4 * 12.5 ** ((2 * share - 1) ** 1.7);
    return Math.round(people * 100) / 100;
  });
}
