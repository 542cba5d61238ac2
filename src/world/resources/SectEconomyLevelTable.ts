import { clamp } from '../../base/rounding';
export interface SectEconomyLevelDefinition {
  readonly level: number;
  /** Spirit stones, lowest and highest. */
  readonly stableMonthlyIncome: readonly [number, number];
  /** The share of the income that may be budgeted for members. */
  readonly cultivationBudgetRatio: number;
}

const MONTHLY_INCOMES: readonly (readonly [number, number])[] = [
  [800, 1200],
  [2000, 3000],
  [5000, 8000],
  [12000, 20000],
  [30000, 50000],
  [80000, 120000],
  [200000, 300000],
  [500000, 800000],
  [1200000, 2000000],
  [3000000, 5000000],
  [8000000, 12000000],
  [20000000, 30000000],
];
const CULTIVATION_BUDGET_RATIO = 0.55;

export const SECT_ECONOMY_LEVEL_DEFINITIONS: readonly SectEconomyLevelDefinition[] = Object.freeze(
  MONTHLY_INCOMES.map((stableMonthlyIncome, index) =>
    Object.freeze({
      level: index + 1,
      stableMonthlyIncome,
      cultivationBudgetRatio: CULTIVATION_BUDGET_RATIO,
    }),
  ),
);

export function getSectEconomyLevelDefinition(level: number): SectEconomyLevelDefinition {
  const whole = Number.isFinite(level) ? Math.floor(level) : 1;
  const index = clamp(whole, 1, SECT_ECONOMY_LEVEL_DEFINITIONS.length) - 1;
  return SECT_ECONOMY_LEVEL_DEFINITIONS[index];
}

/** The spirit stones that a sect of this level can budget for its members each month. */
export function getMaxMonthlyCultivationBudget(level: number): number {
  const { stableMonthlyIncome, cultivationBudgetRatio } = getSectEconomyLevelDefinition(level);
  // Multiplying by 0.55 can land just below an exact integer in floating point.
  return Math.floor(stableMonthlyIncome[1] * cultivationBudgetRatio + 1e-6);
}
