/*
 * Checks the rules for displayed ranks, portraits and health, together with the attribute caps
 * applied to saved data. The functions under test take plain values or small partial records, so
 * no save or roster is loaded. Those that change their argument, the health setters and the cap
 * migration, are checked by reading the same object afterwards. The expected labels and numbers
 * are written out, so a change to a name table or threshold shows up here.
 */
import { describe, expect, it } from 'vitest';
import type { DiscipleRecord } from './DiscipleRecord';
import {
  DISCIPLE_IDENTITY_NAMES,
  formatDiscipleIdentity,
  getDisciplePortraitStage,
  getMajorRealmTier,
  getRealmName,
  isDiscipleIdentity,
  isSectPeakId,
  REALM_NAMES,
  recoverDiscipleCurrentHp,
  resolveDiscipleCurrentHp,
  setDiscipleCurrentHp,
} from './DiscipleTypes';
import { CULTIVATION_ATTRIBUTE_KEYS, migrateSavedAttributeCaps } from './stats/DiscipleAttributeRules';

describe('realms and ranks', () => {
  it('names ninety realms and the tiers above 炼气', () => {
    expect(REALM_NAMES).toHaveLength(90);
    // Index 37 lies 27 steps past 筑基初期: 27 / 5 gives major realm 5 (合体) and the remainder 2 gives
    // 后期. Fractions are floored, and indexes outside 0 to 89 are clamped to the ends.
    expect([9.7, -3, 200, 10, 37].map(getRealmName)).toEqual([
      '炼气九层',
      '凡人',
      '大罗金仙大圆满',
      '筑基初期',
      '合体后期',
    ]);
    expect([0, 9, 10, 14, 15, 89].map(getMajorRealmTier)).toEqual([0, 0, 1, 1, 2, 16]);
  });

  it('knows its keys and nothing that objects inherit', () => {
    expect(Object.keys(DISCIPLE_IDENTITY_NAMES)).toHaveLength(44);
    // `toString` and `constructor` exist on every plain object, so a lookup with `in` would accept
    // them; the guards accept own keys alone.
    expect([isDiscipleIdentity('escort_base'), isDiscipleIdentity('toString')]).toEqual([true, false]);
    expect([isSectPeakId('zhen'), isSectPeakId('constructor'), isSectPeakId(1)]).toEqual([
      true,
      false,
      false,
    ]);
  });

  // A title shows only on the ranks it belongs to: 圣子 counts for a true disciple, after trimming,
  // but is ignored on a sect master. 执事 is shown without its peak.
  it.each([
    ['true_disciple', 'dan', ' 圣子 ', '丹峰·圣子'],
    ['inner_disciple', 'main', '执事', '执事'],
    ['inner_disciple', 'qi', null, '器峰·内门弟子'],
    ['peak_master', 'zhen', null, '阵峰·峰主'],
    ['elder', 'wu', null, '长老'],
    ['sect_master', 'main', '圣子', '宗主'],
  ] as const)('%s at %s with position %s is shown as %s', (identity, peak, position, label) => {
    expect(formatDiscipleIdentity({ identity, peak, position })).toBe(label);
  });
});

describe('looks', () => {
  // With a lifespan of 100 the elder portrait starts at ceil(3 × 100 / 5) = 60. In the last row
  // the locked appearance age of 20 is used instead of the real 99.
  it.each([
    [{ age: 7 }, null],
    [{ age: 15 }, 'teen'],
    [{ age: 59 }, 'adult'],
    [{ age: 60 }, 'elder'],
    [{ age: 99, appearanceAge: 20, appearanceLifespanAtLock: 100 }, 'adult'],
  ])('%j gives %s', (looks, stage) => {
    const member = { lifespan: 100, appearanceAge: null, appearanceLifespanAtLock: null, ...looks };
    expect(getDisciplePortraitStage(member)).toBe(stage);
  });
});

describe('health', () => {
  const body = (currentHp: number | null, status: DiscipleRecord['status'] = 'cultivating') => ({
    currentHp,
    status,
  });

  it('is full when unset and zero for the dead', () => {
    expect(resolveDiscipleCurrentHp(body(null), 80)).toBe(80);
    expect(resolveDiscipleCurrentHp(body(95), 80)).toBe(80);
    expect(resolveDiscipleCurrentHp(body(50, 'fallen'), 80)).toBe(0);
    // A maximum that is not finite counts as 1 here, and unset health resolves to that maximum.
    expect(resolveDiscipleCurrentHp(body(null), Number.NaN)).toBe(1);
  });

  it('is stored to two decimals, up to the maximum if there is one', () => {
    const member = body(null);
    const store = (hp: number, maxHp: number) => {
      setDiscipleCurrentHp(member, hp, maxHp);
      return member.currentHp;
    };
    expect(store(12.345, 100)).toBe(12.35);
    expect(store(120, 100)).toBe(100);
    expect(store(120, Number.POSITIVE_INFINITY)).toBe(120);
  });

  it('recovers only in the living who need it', () => {
    const hurt = body(10);
    // 10 + 100 × 0.15 × 2 = 40.
    expect(recoverDiscipleCurrentHp(hurt, 100, 0.15, 2)).toBe(true);
    expect(hurt.currentHp).toBe(40);
    expect(recoverDiscipleCurrentHp(body(null), 100, 0.15)).toBe(false);
    expect(recoverDiscipleCurrentHp(body(10, 'fallen'), 100, 0.15)).toBe(false);
    // A negative ratio is raised to 0, so health stays at 40 and nothing counts as recovered.
    expect(recoverDiscipleCurrentHp(hurt, 100, -1)).toBe(false);
  });
});

describe('migrateSavedAttributeCaps', () => {
  it('caps persons wherever they stand and nothing else', () => {
    const counts = { insight: 900, wudao: 900 };
    const person = { boneRoot: 700, insight: -4, skills: { wudao: 520, dandao: 'x' } };
    const growth = { coreBase: { boneRoot: 501 }, coreExtra: { boneRoot: -12 } };
    const save: Record<string, unknown> = {
      world: { forceRosters: { a: [person, { growth }] } },
      disciples: { 2: { skills: { fulu: 612 } } },
      counts,
    };
    // The save now contains itself, so the walk must end even on a cycle.
    save.self = save;
    migrateSavedAttributeCaps(save);
    expect(person).toEqual({ boneRoot: 500, insight: 0, skills: { wudao: 500, dandao: 'x' } });
    // The negative `coreExtra` value must survive, while a negative stat directly on a person
    // becomes 0.
    expect(growth).toEqual({ coreBase: { boneRoot: 500 }, coreExtra: { boneRoot: -12 } });
    expect(save.disciples).toEqual({ 2: { skills: { fulu: 500 } } });
    // These keys match attribute names, but the object is not a person, so 900 stays.
    expect(counts).toEqual({ insight: 900, wudao: 900 });
    expect(CULTIVATION_ATTRIBUTE_KEYS).toHaveLength(13);
  });
});
