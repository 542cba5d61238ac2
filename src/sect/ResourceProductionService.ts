// Not built yet: the monthly harvest of farmland and territory; until then nothing comes in.

export interface MonthlyResource {
  readonly id: string;
  readonly name: string;
  readonly quantity: number;
}

export class ResourceProductionService {
  static ensureStarted(): void {}

  /** The first kinds by name and quantity, and how many there are when not all are named. */
  static formatMonthlyResourceIncome(resources: readonly MonthlyResource[], most = 6): string {
    if (resources.length === 0) return '无草药或矿石';
    const named = resources.slice(0, Math.max(1, most));
    const words = named.map(({ name, quantity }) => `${name}×${quantity}`).join('、');
    return named.length < resources.length ? `${words}等${resources.length}种资源` : words;
  }
}
