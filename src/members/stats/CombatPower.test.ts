/*
 * Checks how a member's final combat stats are derived and how combat power is computed from them.
 * The stats tests compare an armed member with the same member's bare-handed result, so they hold
 * ratios and not absolute figures. The power tests use a fixed set of stats for rounding, then a
 * live member whose data changes step by step. Cases that use the sect's buff must call
 * `loadBareSect` first, because the buff is written into the current save.
 */
import { describe, expect, it } from 'vitest';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { WEAPON_QIPU_CATALOG } from '../../catalogs/recipes/WeaponQipuCatalog';
import { getCurrentSave } from '../../core/save/currentSave';
import { createTestMember, loadBareSect } from '../../testing';
import type { DiscipleRecord } from '../DiscipleRecord';
import {
  calculateCombatPower,
  calculateCombatPowerBreakdown,
  calculateDiscipleCombatPower,
} from './CombatPowerService';
import {
  checkWeaponsBeatBareHands,
  deriveFinalCombatStats,
  type FinalCombatStats,
} from './FinalCombatStatsService';

const HAMMER = 'weapon_common_hammer_offense';
const BARE_HANDS = { weaponProductId: null, activeShentongId: null };

const talentsOf = (talentId: string): DiscipleRecord['talents'] => [{ slot: 1, talentId, grade: 'common' }];

/**
 * Overwrites the first slot of the current save, so a second call replaces the earlier buff and
 * does not add to it.
 */
function burnTalismans(kind: string, percent: number): void {
  const slot = getCurrentSave()!.talismanSacrificePlatform.slots[0];
  Object.assign(slot, { lockedEffectKind: kind, lockedEffectPercent: percent, expiresAtMonth: 12 });
}

function giveWeapon(member: DiscipleRecord, productId: string, quality: 'supreme', affixId: string) {
  const piece = EquipmentInstanceRepository.create(productId, { quality, affixIds: [affixId] })!;
  member.equippedWeaponInstanceId = piece.instanceId;
  member.equippedWeaponProductId = productId;
  return piece;
}

describe('final combat stats', () => {
  it('fights with bare hands and no art without a weapon', () => {
    // The member has an art equipped but no weapon, so the multiplier of 1 shows that the art adds
    // nothing here.
    const member = createTestMember({ equippedActiveShentongId: 'shentong_common_hammer_fire' });
    expect(deriveFinalCombatStats(member)).toMatchObject({
      attackSpeed: 70,
      shentongSustainedDamageMultiplier: 1,
    });
  });

  it('multiplies quality, wash and talents of the weapon, then the buff of the sect', () => {
    const [member] = loadBareSect(1);
    Object.assign(member, { realm: 24, talents: talentsOf('chuihan_shanhe') });
    // The baseline is taken with the talent already set, so the ratios below measure only what the
    // weapon and the buff add.
    const { attack, defense } = deriveFinalCombatStats(member, BARE_HANDS);
    giveWeapon(member, HAMMER, 'supreme', 'wash_attack_2');
    // 20 from the recipe, 24 at this quality, 26 with the wash, and a tenth more from the talent.
    expect(deriveFinalCombatStats(member).attack).toBe(Math.round(attack * 1.286));

    burnTalismans('attack', 4);
    // The buff multiplies the unrounded product, and rounding comes once at the end. An attack of
    // 100 would give 128.6 × 1.04 = 133.744, so 134.
    expect(deriveFinalCombatStats(member).attack).toBe(Math.round(attack * 1.286 * 1.04));
    expect(deriveFinalCombatStats(member).defense).toBe(defense);
    burnTalismans('defense', 5);
    expect(deriveFinalCombatStats(member).defense).toBe(Math.round(defense * 1.05));

    // The copy has an id outside the sect and gets the plain defense back, although the 5 percent
    // buff is still burning.
    const stranger = { ...member, id: 'npc_1', equippedWeaponInstanceId: null };
    expect(deriveFinalCombatStats(stranger).defense).toBe(defense);
  });

  it('spreads the damage of an art over the blows that charge it', () => {
    const art = (activeShentongId: string, weaponProductId = HAMMER) => ({
      weaponProductId,
      activeShentongId,
    });
    const member = createTestMember({ skills: { wudao: 300 } });
    // Leaving out `weapon` passes undefined, which makes `art` fall back to the hammer.
    const gain = (id: string, weapon?: string) =>
      deriveFinalCombatStats(member, art(id, weapon)).shentongSustainedDamageMultiplier;
    // A bonus of 0.2 spread over 6 blows gives about 1.0333 per blow.
    expect(gain('shentong_common_hammer_fire')).toBeCloseTo(1 + 0.2 / 6, 12);
    expect(gain('shentong_immortal_hammer_ice')).toBeCloseTo(1.13, 12);
    // A hammer art adds nothing with a sword in hand, even though the skill is unchanged.
    expect(gain('shentong_common_hammer_fire', 'weapon_common_sword_offense')).toBe(1);
    member.skills.wudao = 59;
    expect(gain('shentong_common_hammer_fire')).toBe(1);
  });

  it('never makes a weapon worse than bare hands', () => {
    // An attack speed of 50 with 40 percent more attack gives 50 × 1.4 = 70, exactly the
    // bare-handed figure, and the test expects this tie to throw.
    const slow = {
      ...WEAPON_QIPU_CATALOG[0],
      productName: '钝剑',
      attackSpeed: 50,
      ampStats: { attackAmp: 40, defenseAmp: 0, hpAmp: 0 },
    };
    expect(() => checkWeaponsBeatBareHands([slow])).toThrow(
      '武器 钝剑 的持续攻击系数 70 不得低于普通空手 70',
    );
  });
});

describe('combat power', () => {
  const stats: FinalCombatStats = {
    hp: 35,
    attack: 11,
    defense: 10,
    speed: 10,
    attackSpeed: 70,
    shentongSustainedDamageMultiplier: 1,
  };

  it('rounds the sum, not its parts', () => {
    expect(calculateCombatPowerBreakdown(stats)).toEqual({
      baseOffense: 23,
      shentongBonus: 0,
      offense: 23,
      survival: 55,
      total: 78,
    });
    // The extra 0.4 hp must lift the total from 78 to 79, which needs the fractions to survive
    // until the sum is rounded.
    expect(calculateCombatPower({ ...stats, hp: 35.4 })).toBe(79);
  });

  it('is computed again whenever something it depends on has changed', () => {
    const [member] = loadBareSect(1);
    Object.assign(member, { realm: 24, spiritRootId: 'fire' });
    const piece = giveWeapon(member, HAMMER, 'supreme', 'wash_defense_1');
    let last = calculateDiscipleCombatPower(member);
    // The changes pile up on one member and are not undone, so each must still move the rounded
    // total on top of those before it.
    const changes: [string, () => void][] = [
      ['talent', () => Object.assign(member, { talents: talentsOf('gongfa_tiancheng') })],
      ['wash', () => EquipmentInstanceRepository.setWashAffix(piece.instanceId, 'wash_attack_3')],
      ['aptitude', () => Object.assign(member, { spiritRootAptitudeBonus: 9 })],
      ['buff', () => burnTalismans('attack', 12)],
      ['trait minimum', () => Object.assign(member, { spiritRootTraitMinimums: { survival: 100 } })],
      ['bone root', () => Object.assign(member, { boneRoot: 400 })],
    ];
    for (const [name, change] of changes) {
      change();
      const power = calculateDiscipleCombatPower(member);
      // Comparing with a direct calculation catches a stale result. The next check makes sure the
      // change mattered at all, since otherwise a stale result would pass unnoticed.
      expect(power, name).toBe(calculateCombatPower(deriveFinalCombatStats(member)));
      expect(power, name).not.toBe(last);
      last = power;
    }
    // Asking for another loadout in between must not alter the answer for the member's own
    // equipment.
    calculateDiscipleCombatPower(member, BARE_HANDS);
    expect(calculateDiscipleCombatPower(member)).toBe(last);
  });
});
