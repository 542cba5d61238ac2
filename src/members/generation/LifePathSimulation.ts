import {
  computeBottleneckSpeedPenalty,
  computeEnvironmentSpeedBonus,
  computeInsightSpeedBonus,
  computeRootSpeedBonus,
  computeSpeedPercent,
  getBreakthroughSuccessRate,
  isBreakthroughGate,
  requiredPointsForAdvance,
} from '../cultivation/CultivationMath';
import { getSpiritRootById } from '../cultivation/SpiritRootTable';

export interface CultivationAgeOptions {
  /** Determines the breakthrough chance, unless `breakthroughSuccessRate` is given. */
  forceLevel: number;
  environmentAura: number;
  /** The chance from 0 to 1 of reaching a realm under a ceiling. */
  breakthroughSuccessRate?: (targetRealm: number, ceiling: number) => number;
}

export interface CultivationProgressAtAge {
  readonly startAge: number;
  readonly realm: number;
  /** Percent of the way to the next realm; 100 while waiting at a gate. */
  readonly cultivation: number;
}

interface Cultivator {
  random: () => number;
  rootBonus: number;
  insightBonus: number;
  ceiling: number;
  options: CultivationAgeOptions;
}

function toCultivator(
  random: () => number,
  spiritRootId: string,
  insight: number,
  ceiling: number,
  options: CultivationAgeOptions,
): Cultivator {
  const rootBonus = computeRootSpeedBonus(getSpiritRootById(spiritRootId)?.cultivation ?? 50);
  return { random, rootBonus, insightBonus: computeInsightSpeedBonus(insight), ceiling, options };
}

const drawStartAge = (random: () => number) => 8 + Math.floor(8 * random());

const FIRST_ROLLED_GATE = 14;

/** The months spent waiting at a gate; infinite when it can't be passed. */
function rollGateDelay({ random, ceiling, options }: Cultivator, realm: number): number {
  if (realm < FIRST_ROLLED_GATE || !isBreakthroughGate(realm)) return 0;
  const target = realm + 1;
  const chance =
    options.breakthroughSuccessRate?.(target, ceiling) ??
    getBreakthroughSuccessRate(target, options.forceLevel, ceiling);
  if (!(chance > 0)) return Number.POSITIVE_INFINITY;
  let delay = 0;
  while (random() >= chance) delay += 24 + Math.floor(37 * random());
  return delay;
}

interface RealmStep {
  trainingMonths: number;
  delayMonths: number;
}

function simulateRealmStep(cultivator: Cultivator, realm: number): RealmStep {
  const speed = computeSpeedPercent({
    root: cultivator.rootBonus,
    insight: cultivator.insightBonus,
    environment: computeEnvironmentSpeedBonus(cultivator.options.environmentAura),
    bottleneck: computeBottleneckSpeedPenalty(cultivator.ceiling - realm),
  });
  return {
    trainingMonths: (100 * requiredPointsForAdvance(realm)) / speed,
    delayMonths: rollGateDelay(cultivator, realm),
  };
}

/** The age at which a person with this aptitude reaches a realm, in whole years. */
export function deriveCultivationAge(
  random: () => number,
  targetRealm: number,
  spiritRootId: string,
  insight: number,
  ceiling: number,
  options: CultivationAgeOptions,
): number {
  const startAge = drawStartAge(random);
  const cultivator = toCultivator(random, spiritRootId, insight, ceiling, options);
  let months = 0;
  for (let realm = 0; realm < targetRealm; realm++) {
    const { trainingMonths, delayMonths } = simulateRealmStep(cultivator, realm);
    months += trainingMonths;
    if (delayMonths === Number.POSITIVE_INFINITY) break;
    months += delayMonths;
  }
  return startAge + Math.round(months / 12);
}

/**
 * The progress of a person with this aptitude at a given age. With the same seed it is the inverse of
 * `deriveCultivationAge`, apart from rounding to whole years.
 */
export function deriveCultivationProgressAtAge(
  random: () => number,
  age: number,
  spiritRootId: string,
  insight: number,
  ceiling: number,
  options: CultivationAgeOptions,
): CultivationProgressAtAge {
  const startAge = drawStartAge(random);
  const lastRealm = Math.max(0, Math.floor(ceiling));
  const cultivator = toCultivator(random, spiritRootId, insight, lastRealm, options);
  let monthsLeft = Math.max(0, 12 * Math.floor(age - startAge));
  for (let realm = 0; realm < lastRealm; realm++) {
    const { trainingMonths, delayMonths } = simulateRealmStep(cultivator, realm);
    if (monthsLeft < trainingMonths) {
      const cultivation = Math.min(99.99, Math.round((monthsLeft / trainingMonths) * 10000) / 100);
      return Object.freeze({ startAge, realm, cultivation });
    }
    monthsLeft -= trainingMonths;
    if (monthsLeft < delayMonths) return Object.freeze({ startAge, realm, cultivation: 100 });
    monthsLeft -= delayMonths;
  }
  return Object.freeze({ startAge, realm: lastRealm, cultivation: 0 });
}
