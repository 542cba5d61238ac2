/*
 * Fixes what each type of team formation does to its own side and to the enemy. Plates are taken
 * from the real catalog, so the expected numbers depend on its values as well as on the formulas.
 * Some formations change stats directly, while the defensive one works through the damage taken
 * and shows up only in the power calculation. The cases cover both paths, the lower limits and the
 * values that stay unrounded.
 */
import { describe, expect, it } from 'vitest';
import type { Grade } from '../../base/Grade';
import { ARRAY_PLATE_CATALOG, type ArrayPlateDefinition } from '../../catalogs/recipes/ArrayPlateCatalog';
import type { TeamFormationType } from '../../catalogs/recipes/FormationTypes';
import type { FinalCombatStats } from './FinalCombatStatsService';
import {
  applyTeamFormationMovementSpeed,
  applyTeamFormationToCombatStats,
  applyTeamFormationToEnemyPower,
  calculateTeamFormationStatsPower,
  getTeamFormationDamageTakenMultiplier,
  resolveActiveTeamFormation,
} from './TeamFormationService';

const stats: FinalCombatStats = {
  hp: 350,
  attack: 50,
  defense: 100,
  speed: 15,
  attackSpeed: 80,
  shentongSustainedDamageMultiplier: 1.1,
};

/**
 * Looks only among team plates, since the catalog also holds fixed ones. The assertion hides a
 * missing combination, which would reach the test as undefined.
 */
function plate(type: TeamFormationType, grade: Grade = 'immortal'): ArrayPlateDefinition {
  return ARRAY_PLATE_CATALOG.find(
    ({ formationClass, formationType, grade: own }) =>
      formationClass === 'team' && formationType === type && own === grade,
  )!;
}

describe('team formations', () => {
  it('come from team plates of non-empty teams', () => {
    const { productId } = plate('defend');
    const fixed = ARRAY_PLATE_CATALOG.find(({ formationClass }) => formationClass === 'fixed')!;
    // Compared by identity: the catalog's own entry is expected, not a copy. The second argument
    // is the team size, and 0 turns the formation off.
    expect(resolveActiveTeamFormation(productId, 1)).toBe(plate('defend'));
    expect(resolveActiveTeamFormation(productId, 0)).toBeNull();
    expect(resolveActiveTeamFormation(fixed.productId, 3)).toBeNull();
    expect(resolveActiveTeamFormation('no_plate', 3)).toBeNull();
    expect(resolveActiveTeamFormation(null, 3)).toBeNull();
  });

  it.each<[TeamFormationType, Partial<FinalCombatStats>, Partial<FinalCombatStats>]>([
    ['unite_strike', { attack: 73 }, {}],
    ['defend', {}, {}],
    ['swift', { speed: 22 }, {}],
    ['empower', { hp: 490, attack: 70, defense: 140 }, {}],
    ['suppress', {}, { hp: 210, attack: 30, defense: 60, speed: 9 }],
    ['siege', {}, {}],
  ])('%s changes only the stats of its side', (type, own, enemy) => {
    // Spreading the changes over the original stats also proves that everything not named stays as
    // it was, attack speed and shentong multiplier included. In the empower row, 350, 50 and 100
    // each grow by 40%; suppress leaves the enemy 60% of its four stats.
    expect(applyTeamFormationToCombatStats(stats, plate(type), 'player')).toEqual({ ...stats, ...own });
    expect(applyTeamFormationToCombatStats(stats, plate(type), 'enemy')).toEqual({ ...stats, ...enemy });
  });

  it('leaves at least 1 of everything but defence', () => {
    const bare = { ...stats, defense: 0, attack: 1 };
    // Defense may be 0, and 40% more of nothing is still 0. The attack of 1 would fall to 0.6
    // under suppress, yet 1 is expected.
    expect(applyTeamFormationToCombatStats(bare, plate('empower'), 'player').defense).toBe(0);
    expect(applyTeamFormationToCombatStats(bare, plate('suppress'), 'enemy')).toMatchObject({
      attack: 1,
      defense: 0,
    });
  });

  it('counts less damage as longer survival', () => {
    // Offence 100, survival 550
    const fighter = { ...stats, attack: 50, attackSpeed: 200 / 3, shentongSustainedDamageMultiplier: 1 };
    expect(getTeamFormationDamageTakenMultiplier(plate('defend'), 'player')).toBeCloseTo(0.55, 12);
    expect(getTeamFormationDamageTakenMultiplier(plate('defend'), 'enemy')).toBe(1);
    // Survival is divided by the damage multiplier: 550 / 0.55 = 1000, plus offense 100 gives
    // 1100. At 711 the common plate matches a multiplier of 0.9, as 550 / 0.9 is about 611. The
    // enemy side gains nothing and stays at 100 + 550.
    expect(calculateTeamFormationStatsPower(fighter, plate('defend'), 'player')).toBe(1100);
    expect(calculateTeamFormationStatsPower(fighter, plate('defend', 'common'), 'player')).toBe(711);
    expect(calculateTeamFormationStatsPower(fighter, plate('defend', 'common'), 'enemy')).toBe(650);
  });

  it('weakens the enemy and speeds the march without rounding', () => {
    expect(applyTeamFormationToEnemyPower(1000, plate('suppress'))).toBe(600);
    // 60% of 1 is 0.6, but a power of at least 1 remains.
    expect(applyTeamFormationToEnemyPower(1, plate('suppress'))).toBe(1);
    // A siege plate has no effect on the enemy's power.
    expect(applyTeamFormationToEnemyPower(1000, plate('siege'))).toBe(1000);
    // 10% on 105 gives 115.5, which keeps its fraction, unlike the combat speed above, which ends
    // as a whole number.
    expect(applyTeamFormationMovementSpeed(105, plate('swift', 'common'))).toBeCloseTo(115.5, 9);
    expect(applyTeamFormationMovementSpeed(105, null)).toBe(105);
  });
});
