/*
 * Turns passing months into dated log entries. The clock tells settleMonths how many months have
 * just gone by; it walks through them from the oldest, and for each one that is due it gathers the
 * figures, logs them and then stores the month in the ledger section. That stored month alone
 * decides when the next entry follows.
 */
import { once } from '../../base/once';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { TerritoryTributeService } from '../../expansion/conquest/TerritoryTributeService';
import { VassalTributeService } from '../../expansion/conquest/VassalTributeService';
import { CultivationRationService } from '../../growth/stipend/CultivationRationService';
import { ShanmenRepository } from '../gate/ShanmenRepository';
import { economyLedgerSection } from './EconomyLedgerSection';

export const RECORD_INTERVAL_MONTHS = 600;

/** The figures are those of the settlement's last month, whichever month the entry is dated. */
function writeSummary(month: number): void {
  const tribute = TerritoryTributeService.getLastTribute();
  const stipend = CultivationRationService.getLastSettlementStats();
  // The figures carry no names, so their order is part of the entry's format.
  const figures = [
    tribute.lingShi,
    tribute.population,
    stipend.spent,
    stipend.fulfilledCount,
    stipend.arrearsCount,
    stipend.insufficientCount,
    VassalTributeService.getLastMonthlyTribute(),
  ];
  RecordRepository.addRecent('economy', 'economy_summary', figures, month);
}

function settleMonths(monthsPassed: number): void {
  const now = GameTimeService.totalMonths;
  // The clock already stands at the end of the batch: at month 5 with 2 months passed, this visits
  // 4 and 5.
  for (let month = now - monthsPassed + 1; month <= now; month++) {
    // Read again on each pass, since the replace below moves it on within the same batch.
    const { lastRecordMonth } = economyLedgerSection.state;
    // After an entry in month 3, month 602 is skipped (599) and month 603 is due (600). With no
    // entry yet, the month is due at once.
    if (lastRecordMonth !== undefined && month - lastRecordMonth < RECORD_INTERVAL_MONTHS) continue;
    const population = ShanmenRepository.getTerritoryPopulation();
    // This is today's population, not that of the month visited, so the remaining months would
    // fare no better. The ledger stays untouched and the summary stays due.
    if (!population) return;
    writeSummary(month);
    economyLedgerSection.replace({ lastRecordMonth: month, lastRecordPopulation: Math.floor(population) });
  }
}

/** Writes an economy summary into the event log every fifty years, as long as the territory is populated. */
export class EconomyLedgerService {
  static readonly ensureStarted = once(() =>
    GameTimeService.onMonthPassed(settleMonths, 'EconomyLedgerService'),
  );
}
