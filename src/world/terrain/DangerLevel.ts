/** From safe to deadly, each with its minimum danger value. */
const DANGER_STEPS = [
  ['低', 0],
  ['偏低', 13],
  ['中', 26],
  ['高', 39],
  ['极高', 52],
  ['绝危', 65],
  ['凶地', 77],
  ['禁区', 89],
] as const;

export type DangerLevel = (typeof DANGER_STEPS)[number][0];

export const DANGER_LEVELS: readonly DangerLevel[] = Object.freeze(DANGER_STEPS.map(([level]) => level));

/** The label of a danger value from 0 to 100. */
export function getDangerLevel(value: number): DangerLevel {
  return DANGER_STEPS.findLast(([, least]) => value >= least)?.[0] ?? '低';
}
