import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { type EconomyState, getPlayerVassalage } from '../../core/save/GameSaveTypes';

/** What a vassal's overlord takes of every month's income, in tenths. */
const TRIBUTE_TENTHS = 3;

/** The sect's wallet: the only place where spirit stones and prestige change. */
export class EconomyRepository {
  private static boundSave: GameSave | null = null;
  private static state: Readonly<EconomyState> = { lingShi: 0, shengWang: 0 };
  private static readonly listeners = new ListenerSet('EconomyRepository');

  static ensureInitialized(): void {
    const save = GameSaveService.getCachedCurrentSave();
    if (save === this.boundSave) return;
    this.boundSave = save;
    const stored = save?.economy;
    this.state = { lingShi: toWholeNumber(stored?.lingShi), shengWang: toWholeNumber(stored?.shengWang) };
  }

  static onChanged(listener: () => void): () => void {
    return this.listeners.add(listener);
  }

  static toSaveStateIfBound(): EconomyState | null {
    const isBound = this.boundSave !== null && this.boundSave === GameSaveService.getCachedCurrentSave();
    return isBound ? this.state : null;
  }

  static getLingShi(): number {
    this.ensureInitialized();
    return this.state.lingShi;
  }

  static getShengWang(): number {
    this.ensureInitialized();
    return this.state.shengWang;
  }

  /** Takes a negative amount too; nobody falls below nothing. */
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

  /** Books one batch of income that comes every month: a vassal's overlord gets his share first. */
  static addMonthlyLingShi(amount: number): void {
    const income = toWholeNumber(amount);
    if (income <= 0) return;
    const vassalage = getPlayerVassalage(GameSaveService.getCachedCurrentSave());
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
    const vassalage = getPlayerVassalage(GameSaveService.getCachedCurrentSave());
    if (!vassalage) return 0;
    return this.computeTribute(toWholeNumber(monthlyIncome), vassalage.tributeRemainderTenths).tribute;
  }

  /** Tenths lost to rounding are carried to the next income, never dropped. */
  private static computeTribute(income: number, carried: unknown): { tribute: number; remainder: number } {
    const tenths = TRIBUTE_TENTHS * income + (toWholeNumber(carried) % 10);
    return { tribute: Math.floor(tenths / 10), remainder: tenths % 10 };
  }

  private static add(currency: keyof EconomyState, amount: number): void {
    this.ensureInitialized();
    const change = Number.isFinite(amount) ? Math.floor(amount) : 0;
    if (change === 0) return;
    const balance = Math.max(0, this.state[currency] + change);
    this.state = { ...this.state, [currency]: balance };
    if (this.boundSave) this.boundSave.economy = this.state;
    this.listeners.notify();
  }
}
