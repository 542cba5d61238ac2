/*
 * Checks how permanent talent bonuses are given, raised on promotion and taken back again. The
 * tests pass one member record through these steps and compare its attributes, lifespan and trait
 * minimums with the bonus recorded per slot. The functions change the member in place, so steps
 * within a test build on each other. Removal must use the grade that was recorded last, or the
 * record is not found.
 */
import { describe, expect, it } from 'vitest';
import type { DiscipleRecord } from '../DiscipleRecord';
import { generateDisciple } from '../generation/DiscipleGenerator';
import { getTalentDefinition } from './TalentCatalog';
import {
  applyPermanentTalentEffect,
  promotePermanentTalentEffect,
  removePermanentTalentEffect,
} from './TalentPermanentEffects';

const BONES = getTalentDefinition('tiansheng_daogu')!;
const YEARS = getTalentDefinition('guihe_xialing')!;
const GUARD = getTalentDefinition('huti_tiancheng')!;
const EARTH_VEINS = getTalentDefinition('zhenfa_zengxiao')!;

function createMember(fields: Partial<DiscipleRecord> = {}): DiscipleRecord {
  // A base lifespan of 100 makes a percentage equal to its years: 16 percent gives 16. The given
  // fields are spread last, so they win over these defaults.
  return { ...generateDisciple({ seed: 1, talents: [] }), lifespan: 100, boneRoot: 60, ...fields };
}

describe('permanent talent effects', () => {
  it('take back what they really gave below the cap', () => {
    const member = createMember({ boneRoot: 498 });
    applyPermanentTalentEffect(member, 1, BONES, 'treasure');
    expect(member.boneRoot).toBe(500);
    expect(member.talentBonuses[1]).toMatchObject({ talentId: BONES.id, grade: 'treasure', amount: 2 });
    removePermanentTalentEffect(member, 1, BONES, 'treasure');
    expect([member.boneRoot, member.talentBonuses]).toEqual([498, {}]);
  });

  it('take back the recorded years, also those that came with strong bones', () => {
    const member = createMember();
    applyPermanentTalentEffect(member, 2, YEARS, 'treasure');
    expect(member.lifespan).toBe(116);
    // Only the recorded 16 years may go, although 16 percent of 300 would be 48.
    member.lifespan = 300;
    removePermanentTalentEffect(member, 2, YEARS, 'treasure');
    expect(member.lifespan).toBe(284);

    applyPermanentTalentEffect(member, 2, BONES, 'common');
    member.talentBonuses[2].extraLifespan = 5;
    removePermanentTalentEffect(member, 2, BONES, 'common');
    expect([member.lifespan, member.boneRoot]).toEqual([279, 60]);
  });

  it('add only the difference when promoted', () => {
    const member = createMember();
    applyPermanentTalentEffect(member, 1, BONES, 'common');
    promotePermanentTalentEffect(member, 1, BONES, 'common', 'spirit');
    expect([member.boneRoot, member.talentBonuses[1].amount]).toEqual([67, 7]);

    applyPermanentTalentEffect(member, 2, YEARS, 'common');
    // The total is 25 percent of the 100 years without the bonus, not of the lifespan that the
    // common grade has already raised.
    promotePermanentTalentEffect(member, 2, YEARS, 'common', 'immortal');
    expect([member.lifespan, member.talentBonuses[2].amount]).toEqual([125, 25]);
  });

  it('assume the full value where nothing is recorded, except of children of the sect', () => {
    const [member, child] = [createMember(), createMember({ id: 'offspring_3' })];
    // Common is worth 3 and refined 5. Without a record the member is assumed to hold 3 and ends
    // at 3 + 2 = 5, while the child is assumed to hold 0 and ends at 2.
    for (const person of [member, child]) promotePermanentTalentEffect(person, 1, BONES, 'common', 'refined');
    expect([member.talentBonuses[1].amount, child.talentBonuses[1].amount]).toEqual([5, 2]);
    const others = [createMember(), createMember({ id: 'offspring_3' })];
    for (const person of others) removePermanentTalentEffect(person, 1, BONES, 'common');
    expect(others.map(person => person.boneRoot)).toEqual([57, 60]);
  });

  it('move a trait minimum that the member carries, and no other', () => {
    const member = createMember({ spiritRootTraitMinimums: { guard: 40 } });
    applyPermanentTalentEffect(member, 1, GUARD, 'common');
    promotePermanentTalentEffect(member, 1, GUARD, 'common', 'dao');
    expect(member.spiritRootTraitMinimums).toEqual({ guard: 53 });
    // Dao is worth 13, so 53 falls back to 40. The minimum moves by the talent's value, as the
    // recorded amount covers only attributes and years.
    removePermanentTalentEffect(member, 1, GUARD, 'dao');
    expect(member.spiritRootTraitMinimums).toEqual({ guard: 40 });
  });

  it('give nothing while a talent is not in force', () => {
    const member = createMember();
    const before = structuredClone(member);
    // Applying writes a record even for 0 points, and removal has to delete it for the member to
    // equal the snapshot.
    applyPermanentTalentEffect(member, 3, EARTH_VEINS, 'dao');
    expect(member.talentBonuses[3].amount).toBe(0);
    removePermanentTalentEffect(member, 3, EARTH_VEINS, 'dao');
    expect(member).toEqual(before);
  });
});
