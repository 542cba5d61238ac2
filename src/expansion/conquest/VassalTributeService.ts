/*
 * Credits the sect with what its vassals pay whenever months pass, once ensureStarted has
 * subscribed to the game time. The sum is worked out from the current save at each settlement.
 */
import { once } from '../../base/once';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';

const getLastPayment = perSave(() => ({ lingShi: 0 }));

/** The spirit stones that the sect's vassals pay every month. */
export class VassalTributeService {
  static readonly ensureStarted = once(() =>
    GameTimeService.onMonthPassed(months => this.settleMonths(months), 'VassalTributeService'),
  );

  static getMonthlyTribute(): number {
    return Object.values(getCurrentSave()?.world.forceRuntimeById ?? {})
      .filter(({ status }) => status === 'vassal')
      .reduce((sum, { monthlyTribute }) => sum + toWholeNumber(monthlyTribute), 0);
  }

  /** The tribute of the last settled month. */
  static getLastMonthlyTribute(): number {
    return getLastPayment().lingShi;
  }

  private static settleMonths(months: number): void {
    const monthly = this.getMonthlyTribute();
    // Stored before the check, so a month without tribute replaces the older amount with 0. A rate
    // of 40 over three months credits 120 but is remembered as 40.
    getLastPayment().lingShi = monthly;
    if (monthly > 0) EconomyRepository.addMonthlyLingShi(monthly * months);
  }
}
