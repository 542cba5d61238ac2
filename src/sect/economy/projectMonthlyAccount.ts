/*
 * Gathers the monthly amounts that the economy's services project into one account of named lines
 * and two totals. The income has to be summed first, because the tribute among the expenses is
 * worked out from that total. The deficit warning compares the two totals.
 */
import {
  TERRITORY_TRIBUTE_BOOST_PERCENT,
  TerritoryTributeService,
} from '../../expansion/conquest/TerritoryTributeService';
import { VassalTributeService } from '../../expansion/conquest/VassalTributeService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { CultivationRationService } from '../../growth/stipend/CultivationRationService';
import { MountainGuardArrayNexusRepository } from '../../production/guard_array/MountainGuardArrayNexusRepository';
import { EconomyRepository } from './EconomyRepository';
import { ResourceProductionService } from './ResourceProductionService';

export interface AccountLine {
  readonly name: string;
  readonly amount: number;
}

/** All amounts are spirit stones per month. */
export interface MonthlyAccount {
  /**
   * The totals below are the sums of these lists, so a new line counts without further changes.
   */
  readonly incomeLines: readonly AccountLine[];
  readonly expenseLines: readonly AccountLine[];
  readonly income: number;
  readonly expense: number;
}

const sum = (lines: readonly AccountLine[]) => lines.reduce((total, { amount }) => total + amount, 0);

/** What the next settlement will book, as each service projects it now. */
export function projectMonthlyAccount(): MonthlyAccount {
  // Changes only the label here; the tribute amount is taken as the service returns it.
  const isBoosted = TerritoryTributeService.getTributeBoostRemainingMonths() > 0;
  const incomeLines = [
    {
      name: isBoosted ? `辖地供奉（福泽+${TERRITORY_TRIBUTE_BOOST_PERCENT}%）` : '辖地供奉',
      amount: TerritoryTributeService.getMonthlyTribute(),
    },
    { name: '灵田产出', amount: ResourceProductionService.getMonthlyFarmlandIncome() },
    { name: '灵脉矿产出', amount: ResourceProductionService.getMonthlySpiritVeinMineIncome() },
    { name: '附庸贡金', amount: VassalTributeService.getMonthlyTribute() },
  ];
  const income = sum(incomeLines);
  // The first line stays even at zero, while the other three appear only above zero. With no
  // tribute and no upkeep, the list holds just the first.
  const expenseLines = [
    { name: '月俸支出', amount: CultivationRationService.getProjectedMonthlyExpense() },
    ...[
      { name: '宗主上供（三成）', amount: EconomyRepository.getProjectedPlayerTribute(income) },
      { name: '护宗大阵维护', amount: MountainGuardArrayNexusRepository.getProjectedMonthlyUpkeep() },
      { name: '固定阵法维护', amount: WorldFixedFormationService.getProjectedMonthlyUpkeep() },
    ].filter(({ amount }) => amount > 0),
  ];
  // Summed after the filter, so the total agrees with the lines listed.
  return { incomeLines, expenseLines, income, expense: sum(expenseLines) };
}
