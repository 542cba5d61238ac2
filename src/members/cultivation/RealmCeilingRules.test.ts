/*
 * Checks the realm ceiling that spirit root and bone root set, and the simulated lives that train
 * up towards such a ceiling. The ceiling tests use fixed inputs, while the simulation tests pass
 * in their own random source to control or repeat the draws. Two simulation functions answer
 * opposite questions, the age at a realm and the realm at an age, and must agree on one seed.
 */
import { describe, expect, it } from 'vitest';
import { mulberry32 } from '../../base/random';
import { generateDisciple } from '../generation/DiscipleGenerator';
import { deriveCultivationAge, deriveCultivationProgressAtAge } from '../generation/LifePathSimulation';
import {
  computeRealmCeiling,
  computeRealmCeilingBreakdown,
  refreshDiscipleRealmCeiling,
} from './RealmCeilingRules';
import { SPIRIT_ROOTS } from './SpiritRootTable';

describe('realm ceiling', () => {
  it('follows root and bones', () => {
    // An unknown root id falls back to the mixed grade, hence base 5 and hard cap 9.
    expect(computeRealmCeilingBreakdown('heaven?', 50)).toEqual({
      rootBase: 5,
      rootHardCap: 9,
      boneRootAdjustment: 0,
      total: 5,
    });
    // Bone root 100 gives 10 - 5 = 5 extra realms, but the hard cap holds the total at 49. At bone
    // root 0 the sum is 5 - 5 = 0, which is raised to 1.
    expect(computeRealmCeilingBreakdown('metal', 100)).toMatchObject({ boneRootAdjustment: 5, total: 49 });
    expect(computeRealmCeiling('five_element_mixed', 0)).toBe(1);
    expect(computeRealmCeiling('five_element_mixed', Number.NaN)).toBe(5);
    // The score bonus of 2 lifts this root over its grade's threshold of 40, so the base rises
    // from 10 to 11.
    expect(computeRealmCeiling('metal_wood_water_fire', 50, 2)).toBe(11);
    expect(computeRealmCeiling('metal_wood_water', 50, 5)).toBe(21);
    const rootsOfBase = (base: number) =>
      SPIRIT_ROOTS.filter(root => computeRealmCeilingBreakdown(root.id, 50).rootBase === base).map(r => r.id);
    expect(rootsOfBase(36)).toEqual(['metal_fire', 'wood_fire']);
    expect(rootsOfBase(47)).toEqual(['thunder', 'star']);
    expect(rootsOfBase(46)).toHaveLength(7);
  });

  // The natural ceiling is 5 in every row. Past realm 49 the ceiling moves to the end of the
  // current major realm, so 50 and 52 both give 54; up to 49 it is just the realm itself, if that
  // is higher than 5.
  it.each([
    [52, 54],
    [89, 89],
    [50, 54],
    [49, 49],
    [7, 7],
    [1, 5],
  ])('never lies below what was reached: realm %s has %s', (realm, ceiling) => {
    const member = generateDisciple({ seed: 4, spiritRootId: 'five_element_mixed', talents: [] });
    Object.assign(member, { realm, boneRoot: 50 });
    expect(refreshDiscipleRealmCeiling(member)).toBe(ceiling);
    expect(member.realmCeiling).toBe(ceiling);
  });
});

describe('simulated lives', () => {
  const place = { forceLevel: 5, environmentAura: 50 };

  it('start at 8 to 15 and need no more than the one draw for mortals', () => {
    let draws = 0;
    const random = () => {
      draws++;
      return 0.99;
    };
    expect(deriveCultivationAge(random, 0, 'fire', 60, 49, place)).toBe(15);
    expect(draws).toBe(1);
    expect(deriveCultivationProgressAtAge(() => 0.99, 12, 'fire', 60, 49, place)).toEqual({
      startAge: 15,
      realm: 0,
      cultivation: 0,
    });
  });

  it('train by the arithmetic of cultivation', () => {
    // Speed 100 + 0 + 25 + 0: 24 points take 19.2 months, the next 24 as many.
    expect(deriveCultivationProgressAtAge(() => 0, 10, 'nobody', 50, 9, place)).toEqual({
      startAge: 8,
      realm: 1,
      cultivation: 25,
    });
  });

  it('agree with each other when they are drawn from one seed', () => {
    for (let seed = 0; seed < 40; seed++) {
      // Both functions get a fresh generator with the same seed, so they must consume their draws
      // in the same order to describe the same life. The margins of one and two years leave room
      // for rounding to whole years.
      const age = deriveCultivationAge(mulberry32(seed), 22, 'thunder', 60, 49, place);
      const realmAt = (years: number) =>
        deriveCultivationProgressAtAge(mulberry32(seed), years, 'thunder', 60, 49, place).realm;
      expect(realmAt(age + 1)).toBeGreaterThanOrEqual(22);
      expect(realmAt(age - 2)).toBeLessThan(22);
    }
  });

  it('wait for ever at a gate that cannot be passed', () => {
    const closed = { ...place, breakthroughSuccessRate: () => 0 };
    const atGate = deriveCultivationProgressAtAge(mulberry32(1), 9000, 'thunder', 60, 49, closed);
    // The gate at 9 is passed even with a chance of 0; the life halts at 14 with its progress
    // full.
    expect(atGate).toMatchObject({ realm: 14, cultivation: 100 });
    // Both targets lie beyond the closed gate, so the result must not depend on which one is asked
    // for.
    const ages = [15, 40].map(target =>
      deriveCultivationAge(mulberry32(1), target, 'thunder', 60, 49, closed),
    );
    expect(ages[0]).toBe(ages[1]);
    // A ceiling of 9.5 shuts out realm 10. Progress stays at 0 here, unlike the full 100 at a gate
    // that keeps failing.
    expect(deriveCultivationProgressAtAge(mulberry32(1), 9000, 'fire', 60, 9.5, place)).toMatchObject({
      realm: 9,
      cultivation: 0,
    });
  });
});
