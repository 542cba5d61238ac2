/*
 * Pins down how wild creatures are classified, scaled, pictured and stripped of human equipment.
 * The rules are called directly with edge values, and the last case runs them on a person from the
 * real generator.
 */
import { describe, expect, it } from 'vitest';
import { generateNpc } from './NpcGenerator';
import {
  applyInnateBodyStatMultiplier,
  applyWildBeastForm,
  getWorldCreaturePortraitId,
  getWorldCreaturePortraitPath,
  isYaoxiuRealm,
} from './WorldCreatureCombatRules';

describe('creatures of the wilds', () => {
  it('think like humans from the first stage of the golden core on', () => {
    // 14.9 is rounded down to 14 and stays below the limit; undefined and NaN aren't finite and so
    // give false.
    expect([14.9, 15, undefined, Number.NaN].map(isYaoxiuRealm)).toEqual([false, true, false, false]);
  });

  it('scale their stats by the body multiplier', () => {
    const stats = { hp: 100, attack: 10, defense: 0, speed: 3 };
    // Defence 0 is raised to the minimum of 1, and speed 3 × 1.2 = 3.6 rounds to 4.
    expect(applyInnateBodyStatMultiplier(stats, 1.2)).toEqual({ hp: 120, attack: 12, defense: 1, speed: 4 });
    // The multiplier 0.05 is lifted to 0.1, hence 10 and not 5.
    expect(applyInnateBodyStatMultiplier(stats, 0.05).hp).toBe(10);
    for (const same of [1, undefined, Number.NaN]) {
      // toBe demands the same object, not an equal copy.
      expect(applyInnateBodyStatMultiplier(stats, same)).toBe(stats);
    }
  });

  // 虎头熊 contains keywords of two families, and feline wins because it is listed before behemoth.
  // The empty name takes the fallback.
  it.each([
    ['青背狼王', 'canid'],
    ['受伤的低阶山兽', 'behemoth'],
    ['碧鳞蟒', 'serpent'],
    ['虎头熊', 'feline'],
    ['', 'behemoth'],
  ])('show their kind: %s', (name, id) => {
    expect(getWorldCreaturePortraitId({ name, worldCreatureKind: 'wild_beast' })).toBe(id);
    expect(getWorldCreaturePortraitId({ name, worldCreatureKind: 'yaoxiu' })).toBeNull();
  });

  it('fight with their bodies alone', () => {
    const { disciple } = generateNpc({
      seed: 3,
      forceId: 'wild',
      aptitudeTier: 'T2',
      specialty: 'wudao',
      realm: 8,
      identity: 'wild_cultivator',
    });
    // Sets a weapon and a technique so that clearing them can be observed.
    Object.assign(disciple, { name: '赤纹豹', equippedWeaponProductId: 'weapon', currentGongfaId: 'gongfa' });
    applyWildBeastForm(disciple, 1.2);
    expect(disciple).toMatchObject({
      worldCreatureKind: 'wild_beast',
      innateBodyStatMultiplier: 1.2,
      equippedWeaponProductId: null,
      currentGongfaId: null,
    });
    expect(disciple.talents.map(({ slot, talentId }) => [slot, talentId])).toEqual(
      [1, 2, 3, 4, 5].map(slot => [slot, null]),
    );
    expect(getWorldCreaturePortraitPath(disciple)).toBe('textures/common/creature_portraits/feline');
  });
});
