/*
 * Loyalty arithmetic is checked on plain numbers, while the stipend and defection are checked
 * against a loaded save. Some tests call the services directly with chosen months; others let the
 * game clock run, so that deferred toasts and the order of listeners count too. Reloads in between
 * check that arrears and rolls don't hang on ids that change at loading.
 */
import { describe, expect, it, onTestFinished } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isDeparted } from '../../members/membership';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import {
  addCultivator,
  currentSave,
  loadNewSave,
  passMonths,
  readToasts,
  reloadSave,
  startGame,
} from '../../testing';
import { CultivationRationService } from './CultivationRationService';
import {
  advanceMemberLoyalty,
  getMonthlyArrearsLoyaltyLoss,
  getMonthlyDefectionChancePercent,
} from './LoyaltyRules';
import { MemberLoyaltyService } from './MemberLoyaltyService';

describe('loyalty rules', () => {
  // In the second row, 0.1 up to 60 takes about 0.145 months at 0.6875 a month, and the remaining
  // 0.855 months at 0.4583 add 0.391667. The third row crosses all bands in 96 + 48 + 96 months.
  // NaN is read as 0.
  it.each([
    [50, 1, 1.1, 50.6875],
    [59.9, 1, 1.1, 60.391667],
    [0, 240, 1, 100],
    [Number.NaN, 96, 1, 60],
  ])('recovers from %d in %d months', (loyalty, months, factor, expected) => {
    expect(advanceMemberLoyalty(loyalty, months, factor)).toBe(expected);
  });

  // The loss adds two tables: 0.6 in month 3 costs 1 + 0.5, and 0 in month 12 costs 3 + 2. A full
  // share costs nothing, however long the arrears.
  it.each([
    [1, 12, 0],
    [0.95, 1, 0.5],
    [0.6, 3, 1.5],
    [0.01, 6, 3],
    [0, 12, 5],
  ])('a share of %d in month %d of arrears costs %d', (share, months, loss) => {
    expect(getMonthlyArrearsLoyaltyLoss(share, months)).toBe(loss);
  });

  // The chance at exactly 60 is zero, and -5 is clamped to 0 before the lookup.
  it('lets only members below 60 defect', () => {
    expect([60, 59.99, 10, -5].map(getMonthlyDefectionChancePercent)).toEqual([0, 0.5, 10, 15]);
  });
});

describe('the stipend', () => {
  // With 1.5 times the expense in the wallet, the first of the two months is paid in full and the
  // second at a share of one half.
  it('pays month after month, and shares out what is left', () => {
    loadNewSave({ month: 2, lingShi: 0 });
    const member = addCultivator({ realm: 20 });
    const total = CultivationRationService.getProjectedMonthlyExpense();
    EconomyRepository.addLingShi(1.5 * total);
    CultivationRationService.onMonthPassed(2);
    expect(EconomyRepository.getLingShi()).toBe(0);
    expect(CultivationRationService.getMonthlyStipend(member)).toMatchObject({
      promised: 500,
      delivered: 250,
    });
    // The statistics cover the last month only, hence half the total although one and a half were
    // spent.
    expect(CultivationRationService.getLastSettlementStats()).toMatchObject({
      spent: total / 2,
      fulfilledCount: 0,
    });
    // Half a share costs 1.5 in the first month of arrears, taken from the 100 at which the paid
    // month left the member.
    expect([member.loyalty, CultivationRationService.getStoneModifier(member)]).toEqual([98.5, -40]);
    // The new realm no longer fits the stored record, so the modifier is worked out again from the
    // last share of one half.
    member.realm = 25;
    expect(CultivationRationService.getStoneModifier(member)).toBe(-40);
    expect(DiscipleRepository.getSectMaster()!.loyalty).toBeNull();
  });

  // Arrears are kept by roster index, which is why index 0 still finds its three months after the
  // reload.
  it("keeps a founder's arrears over a reload, although the founder's id changes", () => {
    loadNewSave({ month: 3, lingShi: 0 });
    CultivationRationService.onMonthPassed(3);
    reloadSave();
    expect(CultivationRationService.getArrearsMonths(0)).toBe(3);
    expect(CultivationRationService.getStoneModifier(DiscipleRepository.getSectMaster()!)).toBe(-80);
  });

  // The listener sees 0 warnings in the first month because the toast is still deferred, and 1 in
  // the second because the same run doesn't warn again. One month's expense then ends the run, and
  // the next shortage starts another.
  it('warns once for each run of arrears, after the work of the month', async () => {
    await startGame({ lingShi: 0 });
    addCultivator({ realm: 44 });
    const countWarnings = () => readToasts().filter(text => text.startsWith('宗门灵石不足')).length;
    const duringMonth: number[] = [];
    onTestFinished(GameTimeService.onMonthPassed(() => duringMonth.push(countWarnings()), { phase: 'ui' }));
    await passMonths(2);
    expect([duringMonth, countWarnings()]).toEqual([[0, 1], 1]);
    EconomyRepository.addLingShi(CultivationRationService.getProjectedMonthlyExpense());
    await passMonths(2);
    expect(countWarnings()).toBe(2);
  });
});

describe('defection', () => {
  // Both members have no loyalty left, but the one who is out can't leave, which the last
  // assertion checks directly.
  it('takes a free member to another sect, without office or stipend record', async () => {
    const save = await startGame({ lingShi: 0, forceRosters: true });
    const away = addCultivator({ realm: 44, loyalty: 0, status: 'out' });
    const member = addCultivator({ loyalty: 0 });
    const rosterIndex = DiscipleRepository.getRosterIndex(member.id)!;
    DiscipleRepository.appointSupremeElder(member.id);
    // At loyalty 0 the chance is 15% a month, so the number of months needed isn't known
    // beforehand.
    while (!isDeparted(member)) await passMonths(1);

    // The sect is chosen by a hash, so its name is read back from the member's location.
    const sectName = member.location.replace('已叛逃至', '');
    expect(readToasts()).toContain(`${member.name}因归属感过低叛逃，转投${sectName}`);
    for (const tab of ['recent', 'major'] as const)
      expect(RecordRepository.list(tab).map(({ text }) => text)).toContainEqual(
        expect.stringMatching(`太上长老 · ${member.name} 因归属感过低叛逃`),
      );
    expect(Object.values(save.world.forceRosters!).flat()).toContainEqual(
      expect.objectContaining({
        origin: 'player_defector',
        disciple: expect.objectContaining({ id: member.id }),
      }),
    );
    expect([DiscipleRepository.getSupremeElders(), save.ration.lastSupplies[rosterIndex]]).toEqual([
      [],
      undefined,
    ]);
    expect(MemberLoyaltyService.defectToAnotherSect(away, 1)).toBe(false);
  });

  // Each run restores the same snapshot before reloading. Loyalty stays at 0 without pay, so only
  // the keyed rolls decide the month and the sect, and they must come out equal.
  it('comes in the same month and to the same sect after a reload, also for a founder', async () => {
    await startGame({ forceRosters: true });
    const before = JSON.stringify(currentSave());
    const defect = () => {
      reloadSave(copy => Object.assign(copy, JSON.parse(before)));
      const founder = DiscipleRepository.listLiving().find(({ identity }) => identity !== 'sect_master')!;
      founder.loyalty = 0;
      for (let month = 1; !isDeparted(founder); month++) {
        MemberLoyaltyService.settleMonthlyLoyalty(founder, 0, 1, month);
      }
      return [founder.expelledAtMonth, founder.location];
    };
    expect(defect()).toEqual(defect());
  });
});
