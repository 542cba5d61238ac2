import { readWhole } from '../../base/fields';
import { once } from '../../base/once';
import { clamp, toWholeNumber } from '../../base/rounding';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';

const LING_SHI_PER_POPULATION = 10;
export const TERRITORY_TRIBUTE_BOOST_PERCENT = 50;
export const TERRITORY_TRIBUTE_BOOST_DURATION_MONTHS = 1200;

const getLastPayment = perSave(() => ({ lingShi: 0, population: 0 }));

/** The spirit stones that the people of the territory pay every month, and the boost that a rewarded ad grants. */
export class TerritoryTributeService {
  static readonly ensureStarted = once(() =>
    GameTimeService.onMonthPassed(months => this.settleMonths(months), 'TerritoryTributeService'),
  );

  static getMonthlyTribute(): number {
    const population = ShanmenRepository.getTerritoryPopulation() ?? 0;
    return this.applyTributeBoost(this.getMonthlyTributeForPopulation(population));
  }

  static getMonthlyTributeForPopulation(population: number): number {
    return toWholeNumber(population) * LING_SHI_PER_POPULATION;
  }

  /** The tribute of the last settled month and the population that paid it. */
  static getLastTribute(): { lingShi: number; population: number } {
    return { ...getLastPayment() };
  }

  /** The first month that is no longer boosted; null when there never was a boost. */
  static getTributeBoostUntilMonth(): number | null {
    return readWhole(getCurrentSave()?.world.territoryTributeBoostUntilMonth, null, 1);
  }

  static getTributeBoostRemainingMonths(month = GameTimeService.totalMonths): number {
    return Math.max(0, (this.getTributeBoostUntilMonth() ?? 0) - toWholeNumber(month));
  }

  /** Returns the month in which the boost ends, or null without a game. A running boost is not extended. */
  static activateTributeBoost(month = GameTimeService.totalMonths): number | null {
    const save = getCurrentSave();
    if (!save) return null;
    if (this.getTributeBoostRemainingMonths(month) === 0) {
      save.world.territoryTributeBoostUntilMonth =
        toWholeNumber(month) + TERRITORY_TRIBUTE_BOOST_DURATION_MONTHS;
    }
    return this.getTributeBoostUntilMonth();
  }

  static applyTributeBoost(tribute: number, month = GameTimeService.totalMonths): number {
    const bonus = this.getTributeBoostRemainingMonths(month) > 0 ? this.getBoostBonus(tribute) : 0;
    return toWholeNumber(tribute) + bonus;
  }

  static getBoostBonus(tribute: number): number {
    return Math.floor((toWholeNumber(tribute) * TERRITORY_TRIBUTE_BOOST_PERCENT) / 100);
  }

  /** The boost may end in the middle of the span. */
  private static settleMonths(months: number): void {
    const population = ShanmenRepository.getTerritoryPopulation() ?? 0;
    const now = GameTimeService.totalMonths;
    const firstMonth = Math.max(0, now - months);
    const monthly = this.getMonthlyTributeForPopulation(population);
    const boostedMonths = clamp(this.getTributeBoostRemainingMonths(firstMonth), 0, months);
    const payment = monthly * months + this.getBoostBonus(monthly) * boostedMonths;
    if (payment > 0) EconomyRepository.addMonthlyLingShi(payment);
    const lingShi = this.applyTributeBoost(monthly, Math.max(firstMonth, now - 1));
    Object.assign(getLastPayment(), { lingShi, population: Math.floor(population) });
  }
}
