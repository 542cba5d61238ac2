/*
 * Turns facts about a cell into overlay tints. Numbers run through stepped scales: abundance, and
 * aura below 80, share one ten-step scale, while population has bands of its own. Grades, danger
 * levels and owners are looked up by name, with a fallback where a table has no entry. The
 * functions keep no state.
 */
import type { Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import { FORCE_COLORS } from '../forces/ForceCatalog';
import type { DangerLevel } from '../terrain/DangerLevel';
import { BLANK_TINT, type MapTint, mapTint } from './MapTint';
import { isUnincorporatedLandOwner, PLAYER_OWNER } from './WorldCell';

/** One tint per ten points; the last one covers all higher values. */
const VALUE_TINTS: readonly MapTint[] = [
  BLANK_TINT,
  mapTint(224, 240, 224, 130),
  mapTint(195, 225, 195, 130),
  mapTint(170, 215, 170, 130),
  mapTint(150, 205, 145, 130),
  mapTint(130, 195, 120, 130),
  mapTint(120, 185, 110, 130),
  mapTint(160, 175, 100, 130),
  mapTint(200, 150, 90, 130),
  mapTint(210, 100, 95, 130),
];

/**
 * Highest threshold first, as `getAuraTint` takes the first match: in rising order, 80 would also
 * catch an aura of 100.
 */
const RICH_AURA_TINTS: readonly (readonly [least: number, tint: MapTint])[] = [
  [100, mapTint(140, 44, 48, 130)],
  [90, mapTint(176, 69, 64, 130)],
  [80, mapTint(177, 122, 64, 130)],
];

const DESERTED_TINT = mapTint(126, 139, 132, 105);
/**
 * Exclusive upper bounds in rising order: 20 already belongs to the second band, and 80 or more to
 * `CROWDED_TINT`.
 */
const POPULATION_TINTS: readonly (readonly [below: number, tint: MapTint])[] = [
  [20, mapTint(191, 199, 157, 120)],
  [40, mapTint(214, 199, 126, 128)],
  [60, mapTint(220, 165, 91, 136)],
  [80, mapTint(207, 108, 68, 144)],
];
const CROWDED_TINT = mapTint(154, 53, 58, 152);

const GRADE_TINTS: Readonly<Partial<Record<Grade, MapTint>>> = {
  refined: mapTint(124, 198, 148, 255),
  spirit: mapTint(122, 168, 216, 255),
  treasure: mapTint(198, 158, 234, 255),
};
const COMMON_GRADE_TINT = mapTint(202, 195, 178, 255);

const DANGER_TINTS: Readonly<Record<DangerLevel, MapTint>> = {
  禁区: mapTint(49, 10, 24, 165),
  凶地: mapTint(81, 15, 39, 160),
  绝危: mapTint(110, 24, 55, 155),
  极高: mapTint(132, 35, 72, 150),
  高: mapTint(205, 74, 72, 140),
  中: mapTint(218, 137, 68, 135),
  偏低: mapTint(202, 184, 82, 130),
  低: mapTint(105, 178, 112, 125),
};

const UNOWNED_TINT = mapTint(160, 160, 160, 120);
const PLAYER_TINT = mapTint(90, 130, 210, 130);
/**
 * Already a fraction, because `getOwnerTint` pairs it with a catalog colour without going through
 * `mapTint`.
 */
const FORCE_ALPHA = 150 / 255;
/** Used for owners that are not in the catalog. */
const UNKNOWN_OWNER_TINTS: readonly MapTint[] = [
  mapTint(215, 115, 95, 130),
  mapTint(95, 165, 125, 130),
  mapTint(95, 145, 195, 130),
  mapTint(210, 170, 95, 130),
  mapTint(195, 130, 185, 130),
  mapTint(215, 195, 105, 130),
  mapTint(105, 145, 185, 130),
  mapTint(215, 130, 175, 130),
  mapTint(165, 130, 205, 130),
  mapTint(95, 185, 185, 130),
  mapTint(205, 110, 95, 130),
  mapTint(160, 195, 95, 130),
];

export function getValueTint(value: number): MapTint {
  // 95 gives step 9; 100 would give 10, past the end, so the minimum brings it back to 9.
  const step = Math.min(VALUE_TINTS.length - 1, Math.floor(clamp(value, 0, 100) / 10));
  return VALUE_TINTS[step] ?? BLANK_TINT;
}

export function getAuraTint(aura: number): MapTint {
  return RICH_AURA_TINTS.find(([least]) => aura >= least)?.[1] ?? getValueTint(aura);
}

export function getPopulationTint(population: number): MapTint {
  // Rounding comes before the test for zero, so 0.4 counts as deserted, but 0.5 becomes 1 and gets
  // the first band.
  const rounded = clamp(Math.round(population), 0, 100);
  if (rounded === 0) return DESERTED_TINT;
  return POPULATION_TINTS.find(([below]) => rounded < below)?.[1] ?? CROWDED_TINT;
}

export function getAbundanceTint(abundance: number): MapTint {
  // A point is worth two steps: 3 becomes 60 and step 6, while 5 becomes 100 and is held at step
  // 9.
  return getValueTint(20 * clamp(Math.round(abundance), 0, 5));
}

export function getGradeTextTint(grade: string): MapTint {
  return GRADE_TINTS[grade as Grade] ?? COMMON_GRADE_TINT;
}

export function getDangerTint(danger: string): MapTint {
  return DANGER_TINTS[danger as DangerLevel] ?? BLANK_TINT;
}

export function getOwnerTint(owner: string): MapTint {
  if (isUnincorporatedLandOwner(owner)) return UNOWNED_TINT;
  if (owner === PLAYER_OWNER) return PLAYER_TINT;
  const color = FORCE_COLORS[owner];
  if (color !== undefined) return { color, alpha: FORCE_ALPHA };
  let hash = 0;
  // Hashing gives an unknown owner the same tint every time. The 32-bit hash can turn negative,
  // hence `Math.abs` below. For example, "ab" gives 97 * 31 + 98 = 3105, and 3105 % 12 picks entry
  // 9.
  for (let i = 0; i < owner.length; i++) hash = (Math.imul(hash, 31) + owner.charCodeAt(i)) | 0;
  return UNKNOWN_OWNER_TINTS[Math.abs(hash) % UNKNOWN_OWNER_TINTS.length]!;
}
