/*
 * Runs breakthrough attempts with a fixed roll and checks what they do to the member, the stock of
 * pills, the log and the hub. Each test begins in a new game with an empty warehouse and adds
 * members who stand at a gate. The two tables cover the rate arithmetic and the refusals; the
 * later tests follow an outcome, some of them through the months after it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { addCultivator, enterScene, findShown, passMonths, play, readScreen, startGame } from '../../testing';
import { BreakthroughReminders } from './BreakthroughReminders';
import { BreakthroughService } from './BreakthroughService';

/**
 * A roll of 0 lies below any positive rate, and 0.99 becomes 99, above the cap of 95, so neither
 * outcome depends on the member's rate.
 */
const SUCCESS = 0;
const FAILURE = 0.99;
const TRIBULATION = { realm: 49, realmCeiling: 49 };

const addAtGate = (fields: Partial<DiscipleRecord> = {}) =>
  addCultivator({ realm: 9, cultivation: 100, ...fields });

/**
 * The lifespan draw after a success uses the replaced source too, which is why a test can expect
 * an exact lifespan.
 */
function attempt(member: DiscipleRecord, roll: number, pillId?: string, automatic?: boolean) {
  const restore = Time.replace({ random: () => roll });
  const result = BreakthroughService.attemptBreakthrough(member, pillId, automatic);
  restore();
  return result;
}

beforeEach(async () => {
  await startGame({ lingShi: 1e9, edit: save => Object.assign(save.warehouse, { items: {} }) });
});

// In the first row a dao heart of 37 adds 6 to 40. In the second the pill lifts it to 57 and the
// bonus to 10, yet the reported dao heart stays 37. The tribulation row gives 36 + 60 - 10 = 86.
it.each<[Partial<DiscipleRecord>, string | null, object]>([
  [{ realm: 14, realmCeiling: 29, daoHeart: 37 }, null, { realmMargin: 2, baseRate: 40, finalRate: 46 }],
  [{ realm: 14, realmCeiling: 29, daoHeart: 37 }, 'pill_bingxin', { daoHeart: 37, finalRate: 50 }],
  [
    { ...TRIBULATION, daoHeart: 80 },
    'pill_due',
    { tribulationRiskPenalty: 10, personalRate: 36, finalRate: 86 },
  ],
  [{ daoHeart: 200 }, 'pill_zhuji', { rawRate: 110, finalRate: 95, cappedAt95: true }],
  [{ cultivation: 99 }, null, { daoHeart: 50, baseRate: 0, finalRate: 0 }],
])('rates %j with %s', (fields, pillId, terms) => {
  expect(BreakthroughService.getSuccessRateBreakdown(addAtGate(fields), pillId)).toMatchObject(terms);
});

// The member's own state is checked before the pill, so the injured member with a pill for the
// wrong gate is refused for the injury. In the last row the pill fits, but none is in stock.
it.each<[Partial<DiscipleRecord>, string | undefined, string]>([
  [{ status: 'injured' }, 'pill_jiejin', '受伤静养中，无法突破'],
  [{ cultivation: 99 }, undefined, '修为尚未修满'],
  [{ realmCeiling: 9 }, undefined, '已达境界上限，无法突破'],
  [{ realm: 8 }, undefined, '当前不在突破关口'],
  [{}, 'pill_juqi', '该丹药不能辅助突破'],
  [{}, 'pill_jiejin', '该破境丹不对应本次突破关口'],
  [{}, 'pill_zhuji', '丹药数量不足'],
])('refuses %j with %s and keeps the pill', (fields, pillId, reason) => {
  InventoryRepository.add('pill_jiejin', 1);
  expect(attempt(addAtGate(fields), SUCCESS, pillId)).toEqual({ ok: false, reason });
  expect(InventoryRepository.getQuantity('pill_jiejin')).toBe(1);
});

describe('an attempt', () => {
  it('leads into the next major realm, with its lifespan and the toxicity of the pill', () => {
    InventoryRepository.add('pill_zhuji', 1);
    InventoryRepository.setLocked('pill_zhuji', true);
    const member = addAtGate({ lifespan: 100 });
    // The automatic attempt may not take a locked pill and ends before the roll; the player's
    // attempt may.
    expect(attempt(member, SUCCESS, 'pill_zhuji', true).ok).toBe(false);
    expect(attempt(member, SUCCESS, 'pill_zhuji')).toMatchObject({ value: { previousLifespan: 100 } });
    expect(member).toMatchObject({ realm: 10, cultivation: 0, lifespan: 180 });
    expect(member.pillToxicity).toBeGreaterThan(0);
    expect(InventoryRepository.has('pill_zhuji')).toBe(false);
  });

  it('costs half the bar and six months of rest, unless a pill protects the member', async () => {
    InventoryRepository.add('pill_zhuji', 1);
    const member = addAtGate();
    attempt(member, FAILURE, 'pill_zhuji');
    expect(member).toMatchObject({ status: 'cultivating', cultivation: 100 });
    // The pill kept the bar full and caused no rest, so the member can try again at once.
    attempt(member, FAILURE);
    await passMonths(5);
    expect(member).toMatchObject({ status: 'injured', cultivation: 50, cultivationSpeedPercent: 0 });
    await passMonths(1);
    expect(member.status).toBe('cultivating');
  });

  it('does not shorten the rest of a member who is hurt on a journey', () => {
    const member = addAtGate({ status: 'out', injuredUntilMonth: 20 });
    attempt(member, FAILURE);
    expect(member.injuredUntilMonth).toBe(20);
  });

  it('raises the ceiling after a tribulation, and kills when a failure takes the last years', () => {
    const lucky = addAtGate(TRIBULATION);
    attempt(lucky, SUCCESS);
    expect([lucky.realm, lucky.realmCeiling]).toEqual([50, 54]);

    // A lifespan of 5000 less the loss of 50 equals the age, and equality already counts as
    // exhausted.
    const old = addAtGate({ ...TRIBULATION, age: 4950 });
    expect(attempt(old, FAILURE, undefined, true)).toMatchObject({
      reason: expect.stringContaining('自动渡劫暂停'),
    });
    attempt(old, FAILURE);
    expect(old).toMatchObject({
      fallenReason: '渡劫失败，寿元耗尽',
      lifespan: 4950,
      tribulationLifespanLoss: 50,
    });
    expect(RecordRepository.list('recent')[0].text).toContain('永久损寿 50 年');
  });
});

it('tells the hub of the gate and the result, and reminds again at the next wait', async () => {
  const member = addAtGate({ cultivation: 99.9 });
  await enterScene();
  const hasDot = () => findShown('BreakthroughPendingDot') !== null;
  expect(hasDot()).toBe(false);
  await passMonths(1);
  await play(1);
  expect(readScreen().join()).toMatch(new RegExp(`${member.name} 已至.*可尝试突破`));
  expect(hasDot()).toBe(true);
  BreakthroughReminders.acknowledge(member);
  expect(hasDot()).toBe(false);

  // The success empties the bar, so the member no longer waits and the hub's next query drops the
  // acknowledgement. If it were kept, the dot would stay off at the next gate.
  attempt(member, SUCCESS);
  await play(2);
  expect(readScreen().join()).toContain(`${member.name} 突破成功`);
  Object.assign(member, { realm: 14, cultivation: 99.9 });
  await passMonths(1);
  expect(hasDot()).toBe(true);
});
