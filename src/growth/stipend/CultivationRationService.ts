/*
 * Month by month, the stipend promised to the living members is taken from the sect's wallet, and
 * a shortage is spread by one common share. The settlement first computes all supplies, then
 * withdraws their sum, and only then records supply and arrears for each member and settles
 * loyalty. Records are kept by stable roster index in `rationSection`, where the speed modifier
 * and the stipend display read them back. Toasts and member changes are deferred, not shown in the
 * middle of the month's work. `ensureStarted` connects all this to the clock.
 */
import { formatNumber } from '../../base/formatNumber';
import { callGuarded } from '../../base/guard';
import { once } from '../../base/once';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  CAPPED_SUPPLY_MULTIPLIER,
  computePromisedLingShi,
  computeStoneSupportModifier,
  getPositionCultivationSpeedBonus,
  getRealmMonthlyDemand,
} from '../../members/cultivation/CultivationRationTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getLastingDiscipleId } from '../../members/generation/DiscipleGenerator';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { isHeldAtCeiling } from '../cultivation/isHeldAtCeiling';
import { deferMemberChanges, deferToast } from '../monthNotices';
import { MemberLoyaltyService } from './MemberLoyaltyService';
import { type RationSupplyRecord, rationSection } from './RationSection';

/**
 * Fulfilled and arrears counts add up to the number of members paid; the insufficient ones are
 * part of the fulfilled.
 */
export interface StipendSettlementStats {
  spent: number;
  fulfilledCount: number;
  arrearsCount: number;
  /** Members who were paid in full, but less than their realm demands. */
  insufficientCount: number;
}

export interface MonthlyStipend {
  promised: number;
  /** What the member received in the last settled month; null before the first. */
  delivered: number | null;
  /** Whether standing at the realm ceiling has lowered the promise. */
  ceilingReduced: boolean;
}

/**
 * These figures live outside `rationSection`, so its commit doesn't include them, and they are
 * zero until a month has been settled.
 */
const getLastStats = perSave(
  (): StipendSettlementStats => ({ spent: 0, fulfilledCount: 0, arrearsCount: 0, insufficientCount: 0 }),
);

/**
 * A whole of zero counts as fully covered: a member who is promised nothing isn't in arrears, and
 * a sect without expenses has a share of 1.
 */
function ratio(part: number, whole: number): number {
  return whole > 0 ? part / whole : 1;
}

/**
 * Null covers three cases: no member, a member without a stable index, and an index for which
 * nothing has been recorded.
 */
function findLastSupply(member: DiscipleRecord | null): RationSupplyRecord | null {
  const rosterIndex = member && DiscipleRepository.getStableIndexOf(member);
  return rosterIndex === null ? null : (rationSection.state.lastSupplies[rosterIndex] ?? null);
}

/**
 * It does nothing while the index still leads to a member, so it can be called after any change of
 * membership, joining included.
 */
function forgetIfDeparted(rosterIndex: number): void {
  if (DiscipleRepository.getByRosterIndex(rosterIndex)) return;
  delete rationSection.state.lastSupplies[rosterIndex];
  delete rationSection.state.arrearsMonths[rosterIndex];
}

/**
 * Rounding down keeps the sum of the payments within the wallet. The stored ratio is taken after
 * rounding: a promise of 25 at a share of 0.5 delivers 12, which is recorded as 0.48.
 */
function createSupply(member: DiscipleRecord, month: number, share: number): RationSupplyRecord {
  const promised = CultivationRationService.computePromised(member);
  const delivered = Math.floor(promised * share);
  const demand = getRealmMonthlyDemand(member.realm);
  return {
    month,
    discipleId: getLastingDiscipleId(member.id),
    promisedLingShi: promised,
    deliveredLingShi: delivered,
    fulfillmentRatio: ratio(delivered, promised),
    realmDemand: demand,
    realmSatisfactionRatio: ratio(delivered, demand),
    stoneSpeedModifier: computeStoneSupportModifier(ratio(delivered, demand)),
    consumedPillId: null,
  };
}

function countSupplies(supplies: readonly RationSupplyRecord[]): StipendSettlementStats {
  const fulfilled = supplies.filter(supply => supply.fulfillmentRatio >= 1);
  return {
    spent: supplies.reduce((sum, supply) => sum + supply.deliveredLingShi, 0),
    fulfilledCount: fulfilled.length,
    arrearsCount: supplies.length - fulfilled.length,
    insufficientCount: fulfilled.filter(supply => supply.realmSatisfactionRatio < 1).length,
  };
}

/** Pays the monthly stipend. When the wallet can't cover it, every member gets the same share of the promise. */
export class CultivationRationService {
  /**
   * Subscribing happens once, but the clean-up runs at each call, since another save may have been
   * loaded.
   */
  static ensureStarted(): void {
    CultivationRationService.subscribe();
    // Loading may have removed members whose recruit entry was damaged.
    for (const key of Object.keys(rationSection.state.lastSupplies)) forgetIfDeparted(Number(key));
  }

  /**
   * A second subscription would settle the same month twice and take the stipend twice.
   */
  private static readonly subscribe = once(() => {
    GameTimeService.onMonthPassed(CultivationRationService.onMonthPassed, 'CultivationRationService');
    DiscipleRepository.onMembershipChanged((_, rosterIndex) => forgetIfDeparted(rosterIndex));
  });

  /**
   * A member without a technique is never capped, even at the ceiling.
   */
  static isCeilingCapped(member: DiscipleRecord): boolean {
    return member.currentGongfaId !== null && isHeldAtCeiling(member);
  }

  static computePromised(member: DiscipleRecord): number {
    return CultivationRationService.isCeilingCapped(member)
      ? CAPPED_SUPPLY_MULTIPLIER * getRealmMonthlyDemand(member.realm)
      : computePromisedLingShi(member.identity, member.realm);
  }

  /**
   * `ceilingReduced` compares the amounts instead of asking whether the member is capped, so it
   * stays false when the capped amount isn't lower than the normal promise.
   */
  static getMonthlyStipend(member: DiscipleRecord): MonthlyStipend {
    const promised = CultivationRationService.computePromised(member);
    return {
      promised,
      delivered: findLastSupply(member)?.deliveredLingShi ?? null,
      ceilingReduced: promised < computePromisedLingShi(member.identity, member.realm),
    };
  }

  /**
   * The settlement uses this same sum as its total, so the forecast and the payment can't follow
   * different rules.
   */
  static getProjectedMonthlyExpense(): number {
    return DiscipleRepository.getLivingGrowthSnapshot().reduce(
      (sum, member) => sum + CultivationRationService.computePromised(member),
      0,
    );
  }

  static getArrearsMonths(rosterIndex: number): number {
    return rationSection.state.arrearsMonths[rosterIndex] ?? 0;
  }

  static getLastSettlementStats(): StipendSettlementStats {
    return { ...getLastStats() };
  }

  /** The stipend's effect on the speed. After a change of realm it assumes that the same share will be paid. */
  static getStoneModifier(member: DiscipleRecord): number {
    // The stored ratio holds only while promise and demand are both what they were at the
    // settlement; a new identity or realm may change either.
    const last = findLastSupply(member);
    const promised = CultivationRationService.computePromised(member);
    const demand = getRealmMonthlyDemand(member.realm);
    if (last?.promisedLingShi === promised && last.realmDemand === demand) {
      return computeStoneSupportModifier(last.realmSatisfactionRatio);
    }
    // If half was paid last time and the promise is now 800, 400 is set against the new demand.
    // Without a record, full payment is assumed.
    return computeStoneSupportModifier(ratio(Math.floor(promised * (last?.fulfillmentRatio ?? 1)), demand));
  }

  static getPositionModifier({ identity, position }: DiscipleRecord): number {
    return getPositionCultivationSpeedBonus(identity, position);
  }

  /**
   * If 3 months passed and it is now month 12, months 10, 11 and 12 are settled in that order,
   * each from what the one before left in the wallet.
   */
  static onMonthPassed(months: number): void {
    if (!getCurrentSave()) return;
    const now = GameTimeService.totalMonths;
    for (let month = now - months + 1; month <= now; month++) CultivationRationService.settleOneMonth(month);
  }

  private static settleOneMonth(month: number): void {
    const members = DiscipleRepository.getLivingGrowthSnapshot();
    const total = CultivationRationService.getProjectedMonthlyExpense();
    // A wallet of 1500 against a total of 2000 gives everyone 0.75; a surplus is cut to 1, so
    // nobody gets more than promised.
    const share = Math.min(1, ratio(EconomyRepository.getLingShi(), total));
    const supplies = members.map(member => createSupply(member, month, share));
    const stats = countSupplies(supplies);
    // A refused withdrawal ends the month before anything is recorded, so arrears, loyalty and
    // statistics stay as they were.
    if (!EconomyRepository.spendLingShi(stats.spent)) {
      console.warn('[CultivationRationService] 供养扣款意外失败，本月停发');
      return;
    }
    Object.assign(getLastStats(), stats);

    const { state } = rationSection;
    const changed: number[] = [];
    // Supply and arrears are written before loyalty is settled, because a defection there makes
    // `forgetIfDeparted` delete them. In the other order the records of a departed member would
    // come back.
    const settleMember = (position: number) => {
      const [member, supply] = [members[position], supplies[position]];
      const rosterIndex = DiscipleRepository.getStableIndexOf(member)!;
      const arrears =
        supply.fulfillmentRatio < 1 ? CultivationRationService.getArrearsMonths(rosterIndex) + 1 : 0;
      state.lastSupplies[rosterIndex] = supply;
      state.arrearsMonths[rosterIndex] = arrears;
      if (MemberLoyaltyService.settleMonthlyLoyalty(member, supply.fulfillmentRatio, arrears, month)) {
        changed.push(rosterIndex);
      }
    };
    for (const position of members.keys()) callGuarded('CultivationRationService', settleMember, position);

    // The flag from the previous month is read before it is overwritten, so only the first month
    // of a run of arrears warns. One month in which everybody is paid in full clears it.
    if (stats.arrearsCount > 0 && !state.arrearsNoticeActive) {
      deferToast(
        `宗门灵石不足，本月${stats.arrearsCount}人未足额领取月俸（实发${formatNumber(stats.spent)}/${formatNumber(total)}）。持续欠俸将降低归属感，并可能导致叛逃`,
      );
    }
    state.arrearsNoticeActive = stats.arrearsCount > 0;
    deferMemberChanges(changed);
    rationSection.commit();
  }
}
