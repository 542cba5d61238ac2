/*
 * Checks how stipends follow from realm and identity, and how pay and rank turn into cultivation
 * speed. A realm sets the monthly demand, an identity multiplies it into the promised amount, and
 * the share really paid becomes a speed modifier.
 */
import { describe, expect, it } from 'vitest';
import { validateCultivationRationTable } from '../../testing/tableChecks';
import {
  computePromisedLingShi,
  computeStoneSupportModifier,
  getPositionCultivationSpeedBonus,
  getRealmMonthlyDemand,
  IDENTITY_RATION_SCHEMES,
} from './CultivationRationTable';

describe('cultivation rations', () => {
  it('rise with the major realm', () => {
    expect([0, 9, 10, 14, 49, 89].map(getRealmMonthlyDemand)).toEqual([50, 50, 100, 100, 30000, 3000000]);
    expect(validateCultivationRationTable()).toEqual([]);
  });

  it('pay 44 identities, other forces by rank', () => {
    const schemes = Object.values(IDENTITY_RATION_SCHEMES);
    const countOf = (multiplier: number) => schemes.filter(s => s.multiplier === multiplier).length;
    // Each of the four prefixed forces has nine ranks: five at 3, three at 2 and one at 1. The
    // eight other identities pay 1, so 4 + 8 = 12 have that multiplier. The ranks are counted in
    // key order, so reordering the identity names shifts these numbers.
    expect([schemes.length, countOf(1), countOf(2), countOf(3)]).toEqual([44, 12, 12, 20]);
    const { family_house_master, dynasty_governor, merchant_core, escort_manager } = IDENTITY_RATION_SCHEMES;
    expect(
      [family_house_master, dynasty_governor, merchant_core, escort_manager].map(s => s.multiplier),
    ).toEqual([2, 3, 3, 2]);
    expect(computePromisedLingShi('family_patriarch', 12)).toBe(300);
    expect(computePromisedLingShi('merchant_base', 12)).toBe(100);
    expect(computePromisedLingShi('sect_master', 0)).toBe(50);
  });

  // Ratios that are not finite count as nothing paid, so infinity gives -80 and not the cap of 30.
  // Below 1 each missing tenth costs 8 points; above 1 each extra tenth adds 1.
  it.each([
    [0, -80],
    [-1, -80],
    [Number.NaN, -80],
    [Number.POSITIVE_INFINITY, -80],
    [0.5, -40],
    [1, 0],
    [1.5, 5],
    [2, 10],
    [4, 30],
    [100, 30],
  ])('turn a paid share of %s into %s points of speed', (ratio, points) => {
    expect(computeStoneSupportModifier(ratio)).toBe(points);
  });

  it('add the speed of a rank', () => {
    // The position is trimmed before it is compared, and it counts for true disciples alone.
    expect(getPositionCultivationSpeedBonus('true_disciple', ' 圣子 ')).toBe(30);
    expect(getPositionCultivationSpeedBonus('true_disciple', null)).toBe(20);
    expect(getPositionCultivationSpeedBonus('inner_disciple', '圣子')).toBe(10);
    expect(getPositionCultivationSpeedBonus('wild_cultivator', null)).toBe(0);
    expect(getPositionCultivationSpeedBonus('supreme_elder', null)).toBe(35);
  });
});
