import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { getPlayerVassalage } from '../../diplomacy/ForceRelationRecord';
import { type EconomyState, economySection } from './EconomySection';

/** What a vassal's overlord takes of every month's income, in tenths. */
const TRIBUTE_TENTHS = 3;

/** The sect's wallet: the only place where spirit stones and prestige change. */
export class EconomyRepository {
  static ensureInitialized(): void {
    economySection.load();
  }

  static onChanged(listener: () => void): () => void {
    return economySection.onChanged(listener);
  }

  static getLingShi(): number {
    return economySection.state.lingShi;
  }

  static getShengWang(): number {
    return economySection.state.shengWang;
  }

  /** Accepts a negative amount too; the balance never falls below zero. */
  static addLingShi(amount: number): void {
    this.add('lingShi', amount);
  }

  static addShengWang(amount: number): void {
    this.add('shengWang', amount);
  }

  /** Pays the whole price or nothing. */
  static spendLingShi(amount: number): boolean {
    const price = toWholeNumber(amount);
    if (price > this.getLingShi()) return false;
    this.add('lingShi', -price);
    return true;
  }

  /** Credits one batch of monthly income, after deducting the tribute if the sect is a vassal. */
  static addMonthlyLingShi(amount: number): void {
    const income = toWholeNumber(amount);
    if (income <= 0) return;
    const vassalage = getPlayerVassalage(getCurrentSave());
    if (!vassalage) {
      this.addLingShi(income);
      return;
    }
    const { tribute, remainder } = this.computeTribute(income, vassalage.tributeRemainderTenths);
    vassalage.tributeRemainderTenths = remainder;
    vassalage.totalTributePaid = toWholeNumber(vassalage.totalTributePaid) + tribute;
    this.addLingShi(income - tribute);
  }

  /** What the overlord would take of such an income now. */
  static getProjectedPlayerTribute(monthlyIncome: number): number {
    const vassalage = getPlayerVassalage(getCurrentSave());
    if (!vassalage) return 0;
    return this.computeTribute(toWholeNumber(monthlyIncome), vassalage.tributeRemainderTenths).tribute;
  }

  /** Tenths lost to rounding are carried to the next income, never dropped. */
  private static computeTribute(income: number, carried: unknown): { tribute: number; remainder: number } {
    const tenths = TRIBUTE_TENTHS * income + (toWholeNumber(carried) % 10);
    return { tribute: Math.floor(tenths / 10), remainder: tenths % 10 };
  }

  private static add(currency: keyof EconomyState, amount: number): void {
    const change = Number.isFinite(amount) ? Math.floor(amount) : 0;
    if (change === 0) return;
    const { state } = economySection;
    state[currency] = Math.max(0, state[currency] + change);
    economySection.commit();
  }
}
