/*
 * Turns a training journey, running or finished, into the text lines a report shows: duration,
 * activity, gains, bag and log. isRunning splits the two record shapes, and getLastMonth ends the
 * span at the current month or the stored end. The functions return new strings and entries and
 * write nothing back to the record. Texts for a running journey read GameTimeService, so they go
 * stale as months pass.
 */
import { isOneOf } from '../../base/fields';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { TRAINING_YEARS } from '../../growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type {
  TrainingGains,
  TrainingJourney,
  TrainingJourneyReport,
  TrainingLogEntry,
} from '../../growth/journeys/TrainingJourney';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  CULTIVATION_ATTRIBUTE_NAMES,
  type CultivationAttribute,
} from '../../members/stats/DiscipleAttributeRules';
import { formatExpectedGrowth } from './journeyTexts';

export type JourneyRecord = TrainingJourney | TrainingJourneyReport;
export type ShownLogEntry = Pick<TrainingLogEntry, 'month' | 'title' | 'text'>;

/** Entries that older saves hold in other words, by their stored title. */
const LOG_REWRITES: Readonly<Record<string, Partial<ShownLogEntry>>> = {
  提前结束历练: { title: '历练收获', text: '此次未按期满历练计入普通成长；已得奇遇所得保留。' },
  恢复返宗: { text: '此番行程已难以接续，现循归途返宗；已有成长与行囊保留。' },
};

/**
 * The presence of the phase key is the sole test, so a finished report must not carry that key,
 * even as undefined.
 */
export function isRunning(record: JourneyRecord): record is TrainingJourney {
  return 'phase' in record;
}

function getLastMonth(record: JourneyRecord): number {
  return isRunning(record) ? GameTimeService.totalMonths : record.endedAtMonth;
}

export function describeDuration(record: JourneyRecord): string {
  // Taken off the service and called bare, so formatTrainingDuration must not depend on this.
  const { formatTrainingDuration } = DiscipleTrainingService;
  const months = DiscipleTrainingService.getPlannedTrainingMonths(record);
  const planned = months === null ? '原定年限未详' : `原定${formatTrainingDuration(months)}`;
  // A start later than the last month counts as zero; start 100 and last month 118 give 18.
  const elapsed = Math.max(0, getLastMonth(record) - record.startedAtMonth);
  return `${planned} · 历时${formatTrainingDuration(elapsed)}（含往返）`;
}

export function describeActivity(record: JourneyRecord): string {
  const returnTitle = DiscipleTrainingService.getReturnDetails(record)?.title;
  if (!isRunning(record)) return returnTitle ?? record.outcome;
  // A suspended journey skips its return title and shows the map status, as does one without a
  // title.
  const state = (!record.suspended && returnTitle) || DiscipleTrainingService.getMapStatus(record);
  const end = record.phase === 'returning' ? record.arrivalMonth : record.plannedEndMonth;
  // Part months round up and an overdue end shows 0: 1.2 months left reads 2.
  return `${state} · 预计余${Math.max(0, Math.ceil(end - GameTimeService.totalMonths))}个月`;
}

export function formatGains(gains: TrainingGains): string {
  return Object.entries(gains)
    .filter(([, points]) => points > 0)
    .map(([key, points]) => `${CULTIVATION_ATTRIBUTE_NAMES[key as CultivationAttribute]}+${points}`)
    .join('　');
}

export function describeOrdinaryGains(record: JourneyRecord, member: DiscipleRecord): string {
  const gains = formatGains(record.normalGains ?? record.gains);
  if (gains) return gains;
  if (record.direction === 'cultivation') return '修行感悟，不直接增加属性';
  if (!isRunning(record)) return '无';
  const isReturning = record.phase === 'returning';
  // Without a recall mark, a return trip that arrives before the planned end also counts as early;
  // a journey not yet returning does not.
  const endsEarly =
    record.recalledAtMonth !== undefined || (isReturning && record.arrivalMonth < record.plannedEndMonth);
  const years = (record.plannedEndMonth - record.startedAtMonth) / MONTHS_PER_YEAR;
  // A forecast needs a term found in TRAINING_YEARS, so other lengths get the same answer as an
  // early end.
  if (endsEarly || !isOneOf(years, TRAINING_YEARS)) return isReturning ? '本次不计普通成长' : '无';
  return `待完成返宗，当前可增${formatExpectedGrowth(member, record.direction, years)}`;
}

export function describeBag(record: JourneyRecord): string {
  const items = Object.entries(record.items).map(
    ([id, count]) => `${getItemDefinition(id)?.name ?? id}×${count}`,
  );
  return `${isRunning(record) ? '行囊' : '入库'}：${items.join('　') || '无'}`;
}

/** Newest first. An older record without a stored reason for the return gets a note on it. */
export function listLogEntries(record: JourneyRecord): ShownLogEntry[] {
  // Spreading makes new entries, so neither the rewrite nor the push and reverse below touches the
  // stored logs. The rewrite comes last to win over the stored words; an unlisted title spreads
  // undefined and changes nothing.
  const entries: ShownLogEntry[] = record.logs.map(entry => ({ ...entry, ...LOG_REWRITES[entry.title] }));
  const details = record.returnReason ? null : DiscipleTrainingService.getReturnDetails(record);
  if (details)
    entries.push({ month: getLastMonth(record), title: `归录补注 · ${details.title}`, text: details.text });
  return entries.reverse();
}
