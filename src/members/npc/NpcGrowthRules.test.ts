/*
 * Follows one generated T4 elder through growth, injury, death and rebinding by moving a fake
 * clock. `month` is read by the binding through a closure, so changing it is enough to age the
 * record. Each test starts from a fresh, unbound record aged 16 and calls `bind` when it needs
 * growth, which allows plain fields to be set beforehand.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { npcHash, npcRoll } from '../../base/random';
import type { DiscipleRecord } from '../DiscipleRecord';
import { CULTIVATION_CORE_KEYS } from '../DiscipleTypes';
import { generateNpc } from './NpcGenerator';
import { bindNpcGrowth, unbindNpcGrowth } from './NpcGrowthBinding';
import { createNpcGrowth, type NpcGrowthState, npcSkillAtYears } from './NpcGrowthRules';

const START = 1200;
let month = START;
let record: DiscipleRecord;
let growth: NpcGrowthState;
const onChanged = vi.fn();

function bind(calibrate = false): void {
  growth = createNpcGrowth(record, 'T4', 'wudao', 77, month, calibrate);
  bindNpcGrowth(record, growth, 'T4', () => month, onChanged);
}

/** Moves the clock to the given number of years after growth began. */
function growTo(years: number): void {
  // With a start at age 16 in month 1200, the birth is month 1008, so 100 years of growth fall in
  // month 2400.
  month = growth.birthMonth + 12 * (growth.startAge + years);
}

beforeEach(() => {
  month = START;
  onChanged.mockClear();
  record = generateNpc({
    seed: 77,
    forceId: 'kunlun_shengdi',
    aptitudeTier: 'T4',
    specialty: 'wudao',
    realm: 20,
    identity: 'elder',
    age: 16,
  }).disciple;
});

describe('the life of a person of another force', () => {
  it('is rolled from its seed', () => {
    // Fixed results pin the hash, as a changed one would alter everything rolled from it.
    expect([npcHash(0, 0), npcHash(1, 101)]).toEqual([1834104592, 3227144897]);
    expect(npcRoll(1, 101)).toBe(3227144897 / 4294967296);
  });

  it('grows along its curves and stops in the end', () => {
    bind();
    const base = { ...growth.coreBase };
    // Before growth begins, the starting values hold.
    growTo(-3);
    expect(record.skills.wudao).toBe(growth.initialSkill);
    expect(record.insight).toBe(base.insight);
    growTo(200);
    expect(record.skills.wudao).toBe(growth.centurySkill);
    growTo(100);
    expect(record.insight).toBe(base.insight + 50);
    growTo(1000);
    const grown = base.insight + 50 + growth.coreLateGain.insight;
    expect(record.insight).toBe(grown);
    growTo(5000);
    expect([record.insight, record.skills.wudao]).toEqual([grown, growth.ceilingSkill]);
    // At 1100 years the skill is exactly halfway between its century and ceiling values.
    expect(npcSkillAtYears(growth, 1100)).toBe((growth.centurySkill + growth.ceilingSkill) / 2);
  });

  it('goes on from the present values when calibrated', () => {
    record.age = 340;
    const before = structuredClone(record);
    bind(true);
    // The ceiling is left out of the comparison because binding replaces the stored number with a
    // computed one.
    expect(record).toEqual({ ...before, realmCeiling: record.realmCeiling });
    // 1200 months are 100 years, hence 340 becomes 440.
    month += 1200;
    expect(record.age).toBe(440);
    expect(record.boneRoot).toBeGreaterThan(before.boneRoot);
  });

  it('exposes plain fields to copies and saves, and hides the binding', () => {
    const keys = Object.keys(record);
    bind();
    const copy = { ...record };
    expect(Object.keys(record)).toEqual(keys);
    expect(JSON.parse(JSON.stringify(record))).toEqual(structuredClone(record));
    // `Reflect.ownKeys` also lists symbols, so this shows that a spread leaves the binding behind.
    expect(Reflect.ownKeys(copy)).toEqual(keys);
    month += 12;
    // The copy holds the number read at copying time, while the record keeps ageing.
    expect([copy.age, record.age]).toEqual([16, 17]);

    unbindNpcGrowth(record);
    // A second unbinding finds no binding and changes nothing.
    unbindNpcGrowth(record);
    month += 1200;
    expect(record.age).toBe(17);
    expect(Object.keys(record)).toEqual(keys);
    record.age = 90;
    // Once unbound, a written age no longer reaches the growth state, whose birth month stays at
    // 1008.
    expect([record.age, growth.birthMonth]).toEqual([90, START - 12 * 16]);
  });

  it('takes what is written and keeps it within the limits', () => {
    bind();
    // Tests writes both at the start and after long growth, when the curves add to the offsets
    // left by the first round.
    for (const years of [0, 900]) {
      growTo(years);
      for (const key of CULTIVATION_CORE_KEYS) {
        for (const [written, read] of [
          [600, 500],
          [490, 490],
          [-5, 0],
          [80, 80],
        ]) {
          record[key] = written;
          expect(record[key]).toBe(read);
        }
      }
    }
    record.skills.wudao += 30;
    expect(record.skills.wudao).toBeGreaterThan(growth.initialSkill);
    // Skill and core stat writes don't call `onChanged`.
    expect(onChanged).not.toHaveBeenCalled();
    record.lifespan = 0;
    record.lifespan = Number.NaN;
    record.age = 50;
    record.realmCeiling = 39;
    expect([record.lifespan, record.age, record.realmCeiling]).toEqual([1, 50, 39]);
    // One call for each of the four writes, including the NaN lifespan, which leaves the value at
    // 1.
    expect(onChanged).toHaveBeenCalledTimes(4);
  });

  it('cultivates linearly until injured', () => {
    bind();
    growth.cultivationRate = 2;
    month += 10;
    expect(record.cultivation).toBe(20);
    record.status = 'injured';
    month += 10;
    expect(record.cultivation).toBe(20);
    // The rate is set directly in the state. It counts from the month of injury, so 20 months at
    // 50 pass the limit and are cut to 100.
    growth.cultivationRate = 50;
    month += 10;
    expect(record.cultivation).toBe(100);
  });

  it('stops at death', () => {
    bind();
    month += 24;
    record.status = 'fallen';
    // Cloning reads the accessors, which gives plain values to compare with later.
    const atDeath = structuredClone(record);
    month += 2400;
    expect(record).toEqual(atDeath);
    expect(record).toMatchObject({ age: 18, fallenAge: 18, fallenAtMonth: START + 24 });
    record.status = 'idle';
    month += 12;
    // After revival the age follows the birth month again: 2436 months have passed since age 16,
    // which adds 203 years. Progress made before death is kept.
    expect([record.cultivation, record.age]).toEqual([atDeath.cultivation, 219]);
  });

  it('is bound to one state at a time', () => {
    bind();
    const first = growth;
    // The state is already bound, so this clock of 0 is ignored and the age stays 16.
    bindNpcGrowth(record, first, 'T4', () => 0, onChanged);
    expect(record.age).toBe(16);
    bind();
    record.age = 40;
    // The second `bind` made a new state, so the written age moves only that one's birth month.
    expect([first.birthMonth, growth.birthMonth]).toEqual([START - 12 * 16, START - 12 * 40]);
  });
});
