/*
 * Pins down how a member's raw attributes become effective skills, gifts and base combat stats.
 * Each case builds a member with only the fields that matter and compares exact results, so the
 * expected numbers also fix the order in which bonuses are added, capped and rounded. The cases
 * rely on the defaults of the test member, such as skills of 50, and on a fresh game state in
 * which the current month is 0.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { createTestMember } from '../../testing';
import type { DiscipleRecord } from '../DiscipleRecord';
import type { DiscipleSkill } from '../DiscipleTypes';
import { deriveBaseStats, getRealmStatCoefficient } from './DiscipleDerivedStats';
import {
  getEffectiveDaoHeart,
  getEffectiveDiscipleSkill,
  getEffectiveDiscipleSkillBonus,
  getEffectiveDiscipleSkills,
  getEffectiveDiscipleSkillWithoutTeaching,
  getEffectiveRealmCeiling,
  getEffectiveSpiritRootScore,
  getEffectiveSpiritRootTrait,
  getPrimaryEffectiveDiscipleSkill,
} from './DiscipleEffectiveStats';

/** Fire techniques, each at its highest realm, where its bonus is full. */
const REFINED_COMBAT = { currentGongfaId: 'gongfa_jing_lihuo_fenyang', realm: 24 };
/**
 * Used for the cap test, where the skill is already so high that the room below the cap decides
 * the bonus.
 */
const SPIRIT_COMBAT = { currentGongfaId: 'gongfa_ling_lihuo_fenyang', realm: 34 };

/**
 * The apprenticeship starts 1200 months before month 0, and the tests expect the whole of
 * totalGain to count.
 */
function taught(skill: DiscipleSkill, totalGain: number): Pick<DiscipleRecord, 'mentor'> {
  return { mentor: { rosterIndex: 0, name: '师父', startedAtMonth: -1200, teaching: { skill, totalGain } } };
}

// The clear-heart pill is compared with the current month, so a clock left over from another save
// would change the results.
beforeEach(() => GameSaveService.replaceCurrentSave(null));

describe('effective skills', () => {
  it('adds aptitude, then the technique, then what the master taught', () => {
    const member = createTestMember({
      ...REFINED_COMBAT,
      ...taught('wudao', 10),
      skills: { wudao: 100, dandao: 80 },
      spiritRootAptitudeBonus: 3,
    });
    // Aptitude comes first: the technique's rate applies to 100 + 3 = 103, not to 100, and the
    // result is rounded to 26. Then 103 + 26 = 129, and the 10 taught points follow without being
    // amplified.
    expect(getEffectiveDiscipleSkillBonus(member, 'wudao')).toBe(26);
    expect(getEffectiveDiscipleSkillWithoutTeaching(member, 'wudao')).toBe(129);
    expect(getEffectiveDiscipleSkill(member, 'wudao')).toBe(139);
    // The technique amplifies wudao only, so dandao is just 80 + 3, and waiwu below is the default
    // 50 + 3.
    expect(getEffectiveDiscipleSkill(member, 'dandao')).toBe(83);
    expect(getEffectiveDiscipleSkills(member)).toMatchObject({ wudao: 139, dandao: 83, waiwu: 53 });
  });

  it('never lifts a skill above the cap', () => {
    const member = createTestMember({
      ...SPIRIT_COMBAT,
      ...taught('wudao', 50),
      skills: { wudao: 480 },
      spiritRootAptitudeBonus: 10,
    });
    // 480 + 10 = 490 leaves room for 10 points, whatever the rate would give. The skill is then
    // full, and the 50 taught points add nothing.
    expect(getEffectiveDiscipleSkillBonus(member, 'wudao')).toBe(10);
    expect(getEffectiveDiscipleSkill(member, 'wudao')).toBe(500);
  });

  it('ignores a technique that the root cannot practise', () => {
    const member = createTestMember({ ...REFINED_COMBAT, spiritRootId: 'water', realmCeiling: 60 });
    expect(getEffectiveDiscipleSkillBonus(member, 'wudao')).toBe(0);
    // An unusable technique counts as none, so the ceiling is 0 in spite of the member's own 60.
    // With a fitting root the lower of 60 and the technique's 24 applies, and later the member's
    // own 20.
    expect(getEffectiveRealmCeiling(member)).toBe(0);
    member.spiritRootId = 'fire';
    expect(getEffectiveRealmCeiling(member)).toBe(24);
    member.realmCeiling = 20;
    expect(getEffectiveRealmCeiling(member)).toBe(20);
  });

  it('names the first of equal skills the primary one', () => {
    // A later skill replaces the best one only if it is strictly higher, so list order decides
    // ties.
    expect(getPrimaryEffectiveDiscipleSkill(createTestMember())).toBe('wudao');
    expect(getPrimaryEffectiveDiscipleSkill(createTestMember({ skills: { fulu: 51, waiwu: 51 } }))).toBe(
      'fulu',
    );
  });
});

describe('effective gifts', () => {
  it('counts the clear-heart pill until its month, not in it', () => {
    // The pill adds 10 while its month is still ahead: 1 is after month 0, but 0 is not. At 495
    // the sum of 505 is capped at 500.
    expect(getEffectiveDaoHeart(createTestMember({ qingxinPillUntilMonth: 1 }))).toBe(60);
    expect(getEffectiveDaoHeart(createTestMember({ qingxinPillUntilMonth: 0 }))).toBe(50);
    expect(getEffectiveDaoHeart(createTestMember({ daoHeart: 495, qingxinPillUntilMonth: 1 }))).toBe(500);
  });

  it('raises traits by talents, aptitude and minimums, but neither risk nor affinity by the latter', () => {
    const member = createTestMember({
      spiritRootId: 'unknown',
      spiritRootScoreBonus: 5,
      spiritRootAptitudeBonus: 12,
      spiritRootRiskReduction: 60,
      spiritRootTraitMinimums: { offense: 70, guard: 60 },
    });
    // A root missing from the table scores 30 and has 50 in each trait. Aptitude lifts offense and
    // guard to 62; the minimum of 70 then raises offense, while the minimum of 60 leaves guard
    // alone. Risk is 50 - 60, stopped at 0.
    expect(getEffectiveSpiritRootScore(member)).toBe(35);
    expect(getEffectiveSpiritRootTrait(member, 'offense')).toBe(70);
    expect(getEffectiveSpiritRootTrait(member, 'guard')).toBe(62);
    expect(getEffectiveSpiritRootTrait(member, 'risk')).toBe(0);
    expect(getEffectiveSpiritRootTrait(member, 'eventAffinity')).toBe(50);
    member.spiritRootScoreBonus = -5;
    // A negative bonus counts as 0 and doesn't lower the score.
    expect(getEffectiveSpiritRootScore(member)).toBe(30);
  });
});

describe('base stats', () => {
  it.each([
    [0, 0.5],
    [1, 1],
    [2.9, 1.1],
    [9, 2.14358881],
    [10, 3.215383215],
    [14, 4.707642565],
    [15, 7.061463848],
    [20, 15.50803383],
    [Number.NaN, 0.5],
  ])('multiplies realm %d by %d', (realm, coefficient) => {
    // Realm 9 is 1.1 ** 8. Realm 10 keeps that exponent and gains a factor of 1.5, and realm 15
    // repeats the step from realm 14. Fractions are cut off, so 2.9 counts as 2, and NaN counts as
    // realm 0.
    expect(getRealmStatCoefficient(realm)).toBeCloseTo(coefficient, 7);
  });

  it('rounds halves up', () => {
    const spiritRootId = 'unknown';
    const weak = createTestMember({ spiritRootId, realm: 0, boneRoot: 0, insight: 0, skills: { wudao: 0 } });
    // With coefficient 0.5, hp is 35 × 0.5 × 0.6 = 10.5 and attack 14 × 0.5 × 0.5 = 3.5, both
    // exact halves that go up.
    expect(deriveBaseStats(weak)).toEqual({ hp: 11, attack: 4, defense: 3, speed: 4 });
    const plain = createTestMember({ spiritRootId, realm: 1 });
    expect(deriveBaseStats(plain)).toEqual({ hp: 35, attack: 11, defense: 10, speed: 10 });
    const gifted = createTestMember({
      spiritRootId,
      realm: 10,
      boneRoot: 100,
      insight: 100,
      skills: { wudao: 100 },
      spiritRootTraitMinimums: { offense: 90, survival: 60, guard: 70, agility: 80 },
    });
    // Attack is 14 × 3.2154 × 1.05 × 1.2 = 56.7, where 1.2 comes from an offense trait of 90: 1 +
    // 0.005 × 40.
    expect(deriveBaseStats(gifted)).toEqual({ hp: 165, attack: 57, defense: 48, speed: 46 });
  });
});
