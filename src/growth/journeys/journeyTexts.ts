/*
 * Puts journey records into the Chinese wording that players read: why a member turned home, how
 * long the trip was planned for, and what the map says about a traveller. The functions only read
 * the record they are given, which may be a running journey or, for reason and length, a finished
 * report. Stored fields are tried first, and the log is searched when they can't be used. That
 * search matches exact titles and phrases, so wording such as '恢复返宗' and '宗门召回', logged on a
 * recovery and a recall, has to stay the same here and there.
 */
import { isNumber, isOneOf } from '../../base/fields';
import { formatDuration, MONTHS_PER_YEAR } from '../../core/time/calendar';
import {
  TRAINING_EVENT_BY_ID,
  TRAINING_YEARS,
  type TrainingEventDefinition,
} from './DiscipleTrainingCatalog';
import type {
  TrainingJourney,
  TrainingJourneyReport,
  TrainingLogEntry,
  TrainingReturnReason,
} from './TrainingJourney';

/**
 * getReturnDetails compares a report's outcome with the text of safe, so a new wording would cut
 * reports saved with the old one off from their return reason.
 */
export const JOURNEY_OUTCOMES = Object.freeze({
  safe: '平安返宗',
  gone: '成员离宗或陨落',
  fallen: '历练期间陨落，行囊遗失',
});

export const SUSPENDED_TITLE = '行程暂缓';

export interface TrainingReturnDetails {
  readonly reason: TrainingReturnReason;
  readonly title: string;
  readonly text: string;
}

const RETURN_TEXTS: Readonly<Record<TrainingReturnReason, readonly [title: string, text: string]>> = {
  scheduled: ['依期返程', '依原定年限预留归途，收束游历，启程返宗。'],
  summoned: ['奉召归宗', '接到宗门召令，收束本次历练，启程归宗。'],
  injured: ['负伤返宗', '伤势未愈，不宜继续远行，先回宗门静养。'],
  combat_victory: ['战毕归宗', '此战获胜，本次历练随交战告一段落，启程返宗。'],
  combat_retreat: ['撤离返宗', '交战已止，撤离战场，收束本次历练返宗。'],
  low_health: ['气血不支', '交战中气血不足五成半，遂撤离战场，返宗休整。'],
  long_battle: ['久战返宗', '鏖战已满三十日，遂撤离战场，返宗休整。'],
  escaped_conflict: ['避险返宗', '与当地宗门发生争执，判断交战风险过高，脱身后返宗避险。'],
  destination_changed: ['行程有变', '原定历练之地已不宜前往，收束本次行程返宗。'],
  route_missing: ['行路未明', '此地行路已难以确认，无法继续游历，先行返宗。'],
  no_destination: ['择地未果', '未寻得余下时日内可往返的合适去处，遂收束行程返宗。'],
  interrupted: ['行程中止', '行程记载有缺，已无法接续原定游历，先行返宗；已有收获保留。'],
  battle_unclear: ['战讯未明', '交战经过已无法详考，不再久留，先行返宗。'],
  unknown: ['归宗缘由未详', '此番归宗的具体缘由未载于旧归录，无法详考。'],
};

const STUDY_STATUSES: Readonly<Partial<Record<TrainingEventDefinition['direction'], string>>> = {
  boneRoot: '锤炼中',
  wudao: '习武中',
  dandao: '研习丹道',
  lianqi: '研习炼器',
  zhenfa: '研习阵法',
  fulu: '研习符箓',
  yaodao: '研习药道',
  waiwu: '走访中',
};

export function describeReturn(reason: TrainingReturnReason): TrainingReturnDetails {
  const [title, text] = RETURN_TEXTS[reason];
  return { reason, title, text };
}

/**
 * Reads a reason from one log entry, or null when the entry doesn't tell of a return. After a
 * fight the text decides: '战斗结束' with '击退敌人' gives combat_victory, and the same title without that
 * phrase gives combat_retreat.
 */
function inferReturnReason({ title, text }: TrainingLogEntry): TrainingReturnReason | null {
  switch (title) {
    case '恢复返宗':
      return 'interrupted';
    case '宗门召回':
      return 'summoned';
    case '避让脱身':
      return 'escaped_conflict';
    case '行程有变':
      // This title alone doesn't prove a return, so the phrase in the text is needed as well.
      return text.includes('结束行程并返宗') ? 'destination_changed' : null;
    case '战斗结束':
    case '冲突结束':
      return text.includes('击退敌人') ? 'combat_victory' : 'combat_retreat';
    default:
      return null;
  }
}

/** Why a member is coming or came home; null when the member isn't. Older records have the reason only in their log. */
export function getReturnDetails(
  record: TrainingJourney | TrainingJourneyReport,
): TrainingReturnDetails | null {
  // Only a running journey has a phase, which is how the two record types are told apart.
  if ('phase' in record ? record.phase !== 'returning' : record.outcome !== JOURNEY_OUTCOMES.safe)
    return null;
  const { returnReason, logs = [] } = record;
  // A saved reason may be missing from the table, and describeReturn would throw on it, so such a
  // reason is passed over in favour of the log.
  if (returnReason && Object.hasOwn(RETURN_TEXTS, returnReason)) return describeReturn(returnReason);
  // The last entry that gives a reason wins over earlier ones.
  return describeReturn(logs.map(inferReturnReason).findLast(reason => reason !== null) ?? 'unknown');
}

/** Older records have the planned length only in their log. */
export function getPlannedTrainingMonths(record: TrainingJourney | TrainingJourneyReport): number | null {
  const { startedAtMonth, plannedEndMonth, logs = [] } = record;
  // Equal months are accepted and give 0, which is a known length and differs from null.
  if (isNumber(startedAtMonth) && isNumber(plannedEndMonth) && plannedEndMonth >= startedAtMonth) {
    return plannedEndMonth - startedAtMonth;
  }
  for (const { title, text } of logs) {
    // '计划 3 年' gives 3, which counts only if it is one of TRAINING_YEARS. A text without the
    // pattern gives NaN, and the search goes on to the next entry.
    const years = title === '启程历练' ? Number(/计划\s*(\d+)\s*年/.exec(text)?.[1]) : null;
    if (isOneOf(years, TRAINING_YEARS)) return years * MONTHS_PER_YEAR;
  }
  return null;
}

export function formatTrainingDuration(months: number | null): string {
  return isNumber(months) ? formatDuration(months) : '年限未详';
}

/**
 * Gathering is tested before the habitat, so a gathering event on a force's land still reads as
 * gathering.
 */
function getEventStatus(event: TrainingEventDefinition): string {
  if (event.kind === 'gather') return event.habitat === 'ore' ? '采矿中' : '采药中';
  if (event.habitat === 'force') return /切磋|试招/.test(event.title) ? '切磋中' : '交流中';
  return STUDY_STATUSES[event.direction] ?? '参悟中';
}

/**
 * Suspension is tested first because suspendJourney leaves the phase as it was, and a halted fight
 * would otherwise still show as a fight.
 */
export function getMapStatus(journey: TrainingJourney, isInjured: boolean): string {
  if (journey.suspended) return SUSPENDED_TITLE;
  if (journey.phase === 'fighting') return '战斗中';
  if (journey.phase === 'returning') return isInjured ? '负伤返宗' : '返宗中';
  const event = TRAINING_EVENT_BY_ID.get(journey.pendingEvent?.id ?? '');
  return event ? getEventStatus(event) : '游历中';
}

export function getMapEventTitle(journey: TrainingJourney): string {
  if (journey.suspended) return SUSPENDED_TITLE;
  if (journey.phase === 'fighting') return '野外交战';
  // The title is empty on the way home, since returnHome deletes the pending event.
  return TRAINING_EVENT_BY_ID.get(journey.pendingEvent?.id ?? '')?.title ?? '';
}
