/*
 * Plays the dao partner rules through DaoPartnerService in a game started afresh for each test.
 * Members are added directly, time moves with passMonths, and results are read from the service,
 * the toasts or the saved section. The tests cover kinship, refusals, the course of a promotion,
 * natural matching and the repair of stored data.
 */
import { beforeEach, expect, it } from 'vitest';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { addCultivator, currentSave, passMonths, readToasts, reloadSave, startGame } from '../../testing';
import { calculateCheckChancePercent } from './DaoPartnerMatching';
import { daoPartnerSection } from './DaoPartnerSection';
import { DaoPartnerService } from './DaoPartnerService';
import { areCloseKin, getRosterIndexOf } from './KinshipRules';

const addWoman = (fields: Partial<DiscipleRecord> = {}) => addCultivator({ gender: 'female', ...fields });
const addChildOf = (father: DiscipleRecord) => addCultivator({ fatherRosterIndex: getRosterIndexOf(father) });
/**
 * Either order works, because the service sorts the two by gender.
 */
const promote = (a: DiscipleRecord, b: DiscipleRecord) => DaoPartnerService.startManualPromotion(a.id, b.id);

beforeEach(async () => {
  await startGame({ lingShi: 1e9 });
});

it('counts everyone with a common grandparent as close kin', () => {
  const grandfather = addCultivator();
  const [father, uncle] = [addChildOf(grandfather), addChildOf(grandfather)];
  const [son, cousin] = [addChildOf(father), addChildOf(uncle)];
  // Kinship has to be found through a dead father as well.
  DiscipleRepository.markFallen(father.id);
  const others = [father, grandfather, uncle, cousin, addChildOf(cousin), addCultivator()];
  // The cousin's child is not close kin: the shared ancestor is the son's grandfather but the
  // child's great-grandfather.
  expect(others.map(other => areCloseKin(son, other))).toEqual([true, true, true, true, false, false]);
});

it.each<[Partial<DiscipleRecord>, string]>([
  [{ gender: 'male' }, '只能在一男一女之间促成道侣'],
  [{ age: 17 }, '双方必须年满18岁，且均未进入老年状态'],
  [{ age: 60, lifespan: 100 }, '双方必须年满18岁，且均未进入老年状态'],
  [{ motherRosterIndex: 0 }, '双方属于三代内近亲，无法促成道侣'],
])('neither offers nor accepts a partner with %j', (fields, reason) => {
  // The man has mother 0 in every row, so the last row makes the two siblings. The other rows each
  // break one different rule.
  const [man, other] = [addCultivator({ motherRosterIndex: 0 }), addWoman(fields)];
  expect(DaoPartnerService.listPromotionCandidates(man.id)).not.toContain(other);
  expect(promote(man, other)).toEqual({ ok: false, reason });
});

it('resolves promotions after a year: a bond outlasts the partner, and a failure is final', async () => {
  // The test needs at least one success and one failure. At 70 percent, twenty successes in a row
  // have a chance of about 0.0008.
  const couples = Array.from({ length: 20 }, () => [addCultivator(), addWoman()]);
  for (const [man, woman] of couples) promote(woman, man);
  expect(promote(couples[0][0], couples[1][1])).toMatchObject({ reason: '其中一人正在与其他成员促成道侣' });
  await passMonths(11);
  expect(DaoPartnerService.getPendingPromotion(couples[0][1].id)).toMatchObject({
    partnerName: couples[0][0].name,
    remainingMonths: 1,
  });
  await passMonths(1);

  const isBonded = ([man]: DiscipleRecord[]) => DaoPartnerService.getLatestRelationship(man.id) !== null;
  const [husband, wife] = couples.find(isBonded)!;
  const [suitor, woman] = couples.find(couple => !isBonded(couple))!;
  expect(readToasts()).toContain(`${husband.name}与${wife.name}促成成功，结为道侣`);
  expect(readToasts()).toContain(`${suitor.name}与${woman.name}促成失败`);
  expect(promote(suitor, woman)).toMatchObject({ reason: '这一对曾经促成失败，无法再次互相促成' });
  DiscipleRepository.markFallen(husband.id);
  expect(DaoPartnerService.getLatestRelationship(wife.id)?.partner).toBe(husband);
  // The wife stays bonded after her husband's death, and that reason is given before any other
  // that might apply.
  expect(promote(suitor, wife)).toMatchObject({ reason: '其中一人已经有道侣' });
});

it('drops a promotion when one of the two leaves or grows old', async () => {
  const [man, leaving, ageing] = [addCultivator(), addWoman(), addWoman()];
  promote(man, leaving);
  DiscipleRepository.expelDisciple(leaving.id);
  // Expelling fires the membership listener, which drops the promotion without waiting for the
  // month to pass.
  expect(currentSave().daoPartners.promotions).toEqual([]);
  promote(man, ageing);
  // Setting the age fires no listener, so the promotion stays stored. The next line shows that it
  // no longer blocks the man, and the month's settlement then removes it.
  ageing.age = 3000;
  expect(DaoPartnerService.getPromotionStartBlockReason(man.id)).toBeNull();
  await passMonths(1);
  expect(currentSave().daoPartners.promotions).toEqual([]);
});

it('matches naturally every eleven months while it is allowed, never close kin', async () => {
  expect([9, 10, 500].map(calculateCheckChancePercent)).toEqual([2, 3, 12]);
  // At age 0 the founders are out of the pool.
  for (const founder of DiscipleRepository.listLiving()) founder.age = 0;
  // These hundred share a father, so any bond must include the stranger, the one unrelated woman.
  for (let i = 0; i < 100; i++) addCultivator({ gender: i % 2 ? 'male' : 'female', fatherRosterIndex: 0 });
  const stranger = addWoman();
  await passMonths(5);
  DaoPartnerService.setNaturalMatchingEnabled(true);
  // Switching on in month 5 moves the check to 5 + 11 = 16 instead of the initial 11.
  expect(currentSave().daoPartners.nextCheckAtMonth).toBe(16);
  while (daoPartnerSection.state.bonds.length === 0) await passMonths(11);
  const [bond] = daoPartnerSection.state.bonds;
  // Checks fall in months 16, 27, 38 and so on, which all leave 5 when divided by 11.
  expect([bond.femaleName, bond.formedAtMonth % 11]).toEqual([stranger.name, 5]);
});

it('repairs a damaged section', () => {
  const bond = { id: 'dao_partner_z', maleRosterIndex: 2.5, femaleRosterIndex: 3, formedAtMonth: -1 };
  // Only the first bond survives: the second has an end month, the third pairs index 2 with itself
  // after rounding, and the last is null.
  reloadSave(save =>
    Object.assign(save.daoPartners, {
      bonds: [bond, { ...bond, endedAtMonth: 4 }, { ...bond, femaleRosterIndex: 2 }, null],
      failedPromotionPairKeys: ['10:2', '2:10', 'x'],
      nextCheckAtMonth: 'soon',
    }),
  );
  // The id ending in "z" stands for 35, so the counter moves to 36.
  expect(daoPartnerSection.state).toMatchObject({
    bonds: [{ maleRosterIndex: 2, maleName: '无名弟子', formedAtMonth: 0 }],
    failedPromotionPairKeys: ['2:10'],
    nextCheckAtMonth: 11,
    sequence: 36,
  });
});
