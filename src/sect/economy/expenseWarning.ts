import { RecordRepository } from '../../core/log/RecordRepository';
import { recordSection } from '../../core/log/RecordSection';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { deferToast } from '../../growth/monthNotices';
import { projectMonthlyAccount } from './projectMonthlyAccount';

const CODE = 'expense_warning';

const getWatch = perSave(() => ({
  isInDeficit: false,
  /** Read from the log, so that loading the game doesn't repeat a recent warning. */
  warnedAtMonth: recordSection.state.recent.findLast(({ code }) => code === CODE)?.totalMonths ?? -Infinity,
}));

/** Warns when the monthly expense begins to exceed the income, at most once a year since they may stay close. */
export function warnOfDeficit(): void {
  if (!getCurrentSave()) return;
  const watch = getWatch();
  const { income, expense } = projectMonthlyAccount();
  const hasBegun = expense > income && !watch.isInDeficit;
  watch.isInDeficit = expense > income;
  const month = GameTimeService.totalMonths;
  if (!hasBegun || month - watch.warnedAtMonth < MONTHS_PER_YEAR) return;
  watch.warnedAtMonth = month;
  const args = [String(income), String(expense)];
  RecordRepository.addRecent('economy', CODE, args);
  deferToast(`${RecordRepository.formatText({ code: CODE, args })}，明细见宗门总览`, true);
}
