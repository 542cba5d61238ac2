/*
 * Checks generated persons by invariants over many seeds rather than by stored snapshots. The
 * `generate` helper supplies a valid T3 elder, so each case names only the fields it changes. The
 * cases cover repeatability, refused requests, the limits a person must keep, optional wishes, and
 * the validation of the tier table.
 */
import { describe, expect, it } from 'vitest';
import { getSpiritRootById } from '../cultivation/SpiritRootTable';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { APTITUDE_TIERS } from './AptitudeTier';
import { generateNpc, type NpcGenerationRequest } from './NpcGenerator';
import { NPC_SPECIALTIES } from './NpcSpecialty';
import { assertNpcTierConfigs, NPC_TIER_CONFIGS } from './NpcTierTable';

function generate(changes: Partial<NpcGenerationRequest> = {}) {
  return generateNpc({
    seed: 11,
    forceId: 'wild',
    aptitudeTier: 'T3',
    specialty: 'wudao',
    realm: 18,
    identity: 'elder',
    ...changes,
  });
}

describe('a person of another force', () => {
  it('is the same for the same request', () => {
    expect(generate({ forceLevel: 4 })).toEqual(generate({ forceLevel: 4 }));
    // The force id shapes only the record's id, not the rolls. Seed 11 is `b` in base 36, and the
    // dot in `a.b` becomes an underscore.
    const { id, ...here } = generate({ forceId: 'a.b' }).disciple;
    const { id: otherId, ...there } = generate({ forceId: 'c-d' }).disciple;
    expect(here).toEqual(there);
    expect([id, otherId]).toEqual(['npc_a_b_b', 'npc_c-d_b']);
    // A negative seed is read as unsigned 32-bit: -1 becomes 4294967295, which is `1z141z3` in
    // base 36.
    expect(generate({ seed: -1 }).disciple.id).toBe('npc_wild_1z141z3');
  });

  // The first five rows fail in the request check. The last one passes it, since 24 is exactly the
  // T3 cap, and fails later because no spirit root fits.
  it.each<[Partial<NpcGenerationRequest>, string]>([
    [{ seed: Number.NaN }, 'seed必须是有限数字'],
    [{ forceId: ' ' }, 'forceId不能为空'],
    [{ realm: 90 }, 'realm必须是0～89之间的整数'],
    [{ realm: 1.5 }, 'realm必须是0～89之间的整数'],
    [{ aptitudeTier: 'T1', realm: 10 }, 'T1不能生成境界10，自然上限为9'],
    [{ spiritRootId: 'void' }, '不存在的灵根：void'],
    [{ spiritRootId: 'metal', realm: 0 }, '灵根金灵根不属于当前T档允许池'],
    [{ aptitudeTier: 'T5', specialty: 'dandao', spiritRootId: 'thunder' }, '灵根雷灵根不支持专项dandao'],
    [
      { aptitudeTier: 'T4', spiritRootId: 'water_wood', realm: 39 },
      '灵根水木灵根在当前T档根骨范围内无法达到输入境界39',
    ],
    [{ realm: 24 }, '当前T档、专项wudao和境界24没有合法灵根'],
  ])('is refused when it cannot exist: %o', (request, message) => {
    expect(() => generate(request)).toThrow(`[NpcGenerator] ${message}`);
  });

  it('can carry its realm and is best at its craft', () => {
    // As 6 and 5 share no factor, the seeds pair each tier with each specialty 50 times. The realm
    // uses the same index as the tier, so it stays within that tier's cap.
    for (let seed = 0; seed < 1500; seed++) {
      const aptitudeTier = APTITUDE_TIERS[seed % 6];
      const specialty = NPC_SPECIALTIES[seed % 5];
      const realm = [5, 11, 22, 38, 64, 89][seed % 6];
      const config = NPC_TIER_CONFIGS[aptitudeTier];
      const { disciple } = generate({ seed, aptitudeTier, specialty, realm, forceLevel: 1 + (seed % 12) });
      expect(config.rootGrades).toContain(getSpiritRootById(disciple.spiritRootId)!.grade);
      expect(disciple.realmCeiling).toBeGreaterThanOrEqual(realm);
      expect(disciple.realmCeiling).toBeLessThanOrEqual(config.realmCap);
      expect(disciple.lifespan).toBeGreaterThan(disciple.age);
      const others = Object.entries(disciple.skills).filter(([skill]) => skill !== specialty);
      expect(disciple.skills[specialty]).toBeGreaterThan(Math.max(...others.map(([, value]) => value)));
      const talents = disciple.talents.flatMap(({ talentId }) => getTalentDefinition(talentId) ?? []);
      expect(new Set(talents).size).toBe(talents.length);
      // Talents without a weapon add nothing here; those with one must agree on it.
      const weapons = talents.flatMap(({ effect }) => ('weapon' in effect ? effect.weapon : []));
      expect(new Set(weapons).size).toBeLessThanOrEqual(1);
    }
  });

  it('follows the wishes of the request', () => {
    expect(generate({ identity: 'family_head' }).disciple.loyalty).toBeNull();
    expect(generate().disciple.loyalty).toBeGreaterThanOrEqual(45);
    expect(generate({ age: 16 }).disciple.age).toBe(16);
    // The force level replaces the requested age of 16 with a derived one. The requested lifespan
    // of 20 is then too short and is raised to one year past that age.
    const old = generate({ age: 16, lifespan: 20, forceLevel: 1 }).disciple;
    expect(old.age).toBeGreaterThan(20);
    expect(old.lifespan).toBe(old.age + 1);
    // Both counts use the same 200 seeds, so only the weapon preference differs.
    const countSwords = (preferredWeapon?: 'sword') =>
      Array.from({ length: 200 }, (_, seed) => generate({ seed, preferredWeapon }).disciple).filter(
        ({ talents }) => talents.some(({ talentId }) => /^jian(xin|fa)_/.test(talentId ?? '')),
      ).length;
    expect(countSwords('sword')).toBeGreaterThan(3 * countSwords());
  });

  it('comes from a table that is checked', () => {
    const { T1 } = NPC_TIER_CONFIGS;
    // An empty list of chances adds up to 0, not 100.
    expect(() => assertNpcTierConfigs({ T1: { ...T1, awakenedCount: [] } })).toThrow(
      'T1天赋数量或品级概率之和不是100',
    );
    expect(() => assertNpcTierConfigs({ T1: { ...T1, specialtySkill: { min: 45, max: 60 } } })).toThrow(
      'T1专项技艺下限必须高于非专项上限',
    );
  });
});
