/*
 * Pins the pure arithmetic of cultivation to worked values: point costs, gates, training speed and
 * breakthrough chances. The functions share no state, so each expectation stands alone. A changed
 * table or constant means recomputing the numbers here.
 */
import { describe, expect, it } from 'vitest';
import {
  computeBottleneckSpeedPenalty,
  computeSpeedPercent,
  getBreakthroughSuccessRate,
  getForceEnvironmentAura,
  getPlayerBreakthroughSuccessRate,
  getTribulationFailureLifespanLoss,
  isBreakthroughGate,
  isTribulationPreparationGate,
  requiredPointsForAdvance,
} from './CultivationMath';

const REALMS = Array.from({ length: 90 }, (_, realm) => realm);

describe('cultivation arithmetic', () => {
  it('prices every step, gates of major realms threefold', () => {
    // Realm 14 closes the first major realm, so it costs 72 × 3 = 216; realm 89 costs 4800 × 3 =
    // 14400.
    expect([-3, 0, 1, 8, 9, 10, 13, 14, 19, 89].map(requiredPointsForAdvance)).toEqual([
      24, 24, 24, 84, 120, 72, 72, 216, 252, 14400,
    ]);
  });

  it('knows the gates, and which of them are tribulations', () => {
    expect(REALMS.filter(isBreakthroughGate)).toEqual([
      9, 14, 19, 24, 29, 34, 39, 44, 49, 54, 59, 64, 69, 74, 79, 84, 89,
    ]);
    const tribulations = REALMS.filter(isTribulationPreparationGate);
    expect(tribulations).toEqual([49, 54, 59, 64, 69, 74, 79, 84]);
    expect(tribulations.map(getTribulationFailureLifespanLoss)).toEqual([
      50, 100, 150, 200, 250, 300, 350, 400,
    ]);
    // 44 is a gate below the first tribulation, 50 is no gate, and 89 is a gate but also the last
    // realm.
    expect([44, 50, 89].map(getTribulationFailureLifespanLoss)).toEqual([0, 0, 0]);
  });

  it('sums the speed, to one decimal and never below 10', () => {
    expect(computeSpeedPercent({ root: 0, insight: 0.25, environment: 0 })).toBe(100.3);
    expect(computeSpeedPercent({ root: -100, insight: 0, environment: 0, stone: -50 })).toBe(10);
    const all = { bottleneck: 1, talent: 1, position: 1, stone: 1, pill: 1, policy: 1, sectBlessing: 1 };
    expect(computeSpeedPercent({ root: 1, insight: 1, environment: 1, ...all })).toBe(110);
    expect([5, 4, 3, 2, 1, 0, -2].map(computeBottleneckSpeedPenalty)).toEqual([0, -40, -40, -70, -70, 0, 0]);
    expect([0, 1, 12].map(getForceEnvironmentAura)).toEqual([50, 50, 83]);
  });

  it('gives the chances of breakthroughs', () => {
    expect(getBreakthroughSuccessRate(85, 1, 89)).toBeCloseTo(0.0135, 10);
    expect(getBreakthroughSuccessRate(10, 1, 14)).toBeCloseTo(0.36, 10);
    // Realm 5 has tier 0 and a table chance of 0, which the clamp lifts to 0.01. A target above
    // the ceiling returns before the clamp and stays at 0.
    expect(getBreakthroughSuccessRate(5, 1, 9)).toBe(0.01);
    expect(getBreakthroughSuccessRate(15, 12, 14)).toBe(0);

    // The ceiling lies two major realms above the target, giving 40, and a dao heart of 59 adds 2
    // × 5 = 10.
    expect(getPlayerBreakthroughSuccessRate(10, 20, 59)).toBe(50);
    expect(getPlayerBreakthroughSuccessRate(10, 49, 1000)).toBe(95);
    expect(getPlayerBreakthroughSuccessRate(10, 14, -30)).toBe(20);
    expect(getPlayerBreakthroughSuccessRate(15, 14, 500)).toBe(0);
  });
});
