import { fnv1a32, murmurMix32 } from '../../base/random';
import type { ForceAlignment, ForceDefinition } from '../../world/forces/ForceCatalog';

/** The drift alone never takes a favour farther from zero than this. */
const DRIFT_LIMIT = 30;

const DELTAS_BY_ALIGNMENT: Readonly<Record<ForceAlignment, readonly number[]>> = {
  righteous: [0, 1],
  neutral: [-2, -1, 0, 1],
  demonic: [-2, -1],
};

/** `yearKey` names the game and the year. */
export function rollAnnualDelta({ id, alignment }: ForceDefinition, yearKey: string): number {
  const deltas = DELTAS_BY_ALIGNMENT[alignment];
  const roll = murmurMix32(fnv1a32(`${yearKey}|annual-relation|${id}`)) / 2 ** 32;
  return deltas[Math.floor(roll * deltas.length)];
}

/** A favour that is already beyond the limit can only drift back. */
export function applyDrift(favor: number, delta: number): number {
  return delta > 0
    ? Math.max(favor, Math.min(DRIFT_LIMIT, favor + delta))
    : Math.min(favor, Math.max(-DRIFT_LIMIT, favor + delta));
}
