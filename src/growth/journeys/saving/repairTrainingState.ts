/*
 * Gives stored training data the shape that the rest of the code expects. This happens in two
 * stages: repairTrainingState reads the section field by field, and repairJourney later mends each
 * journey once rebindSavedMembers has found its member. Small damage is replaced or dropped, while
 * a journey whose leg, dates, phase or fight can't be used is suspended for recovery. Until the
 * second stage has run, a journey is known to have nothing more than a text id.
 */
import {
  isNumber,
  isObject,
  isOneOf,
  isText,
  readFields,
  readList,
  readNumber,
  readObject,
  readRecord,
  readText,
} from '../../../base/fields';
import { toWholeNumber } from '../../../base/rounding';
import {
  dropUnsoundFields,
  each,
  listOf,
  mapOf,
  numbers,
  optional,
  shape,
  texts,
} from '../../../base/shapes';
import { isUsableTimeline } from '../../../world/terrain/WorldTravelRules';
import { TRAINING_DIRECTIONS, TRAINING_YEARS } from '../DiscipleTrainingCatalog';
import {
  hasValidLeg,
  MAX_RECOVERY_ATTEMPTS,
  NEVER,
  type TrainingJourney,
  type TrainingJourneyReport,
  type TrainingLogEntry,
} from '../TrainingJourney';
import type {
  TrainingDispatchQueue,
  TrainingDispatchReport,
  TrainingProgress,
  TrainingState,
} from '../TrainingSection';

const PHASES: readonly TrainingJourney['phase'][] = ['travelling', 'studying', 'returning', 'fighting'];

const readCounts = (value: unknown) => readRecord(value, count => readNumber(count, null));

/**
 * Tests what a journey needs in order to go on from where it was saved. Equal months are allowed
 * for both pairs, and a fight also needs its combat record.
 */
function canContinue(journey: TrainingJourney): boolean {
  const { startedAtMonth, plannedEndMonth, departureMonth, arrivalMonth, phase } = journey;
  const dueMonths = [journey.nextActionMonth, journey.nextEventMonth];
  return (
    hasValidLeg(journey) &&
    [...dueMonths, startedAtMonth, plannedEndMonth, departureMonth, arrivalMonth].every(isNumber) &&
    arrivalMonth >= departureMonth &&
    plannedEndMonth >= startedAtMonth &&
    PHASES.includes(phase) &&
    (phase !== 'fighting' || isObject(journey.combat))
  );
}

const isLogEntry = shape<TrainingLogEntry>(numbers('month'), texts('title', 'text'));

/**
 * Gains by kind may be missing from a report, but if present they must be maps of numbers.
 */
const isReport = shape<TrainingJourneyReport>(
  numbers('startedAtMonth', 'endedAtMonth'),
  texts('direction', 'outcome'),
  each(mapOf(isNumber), 'gains', 'items'),
  optional(each(mapOf(isNumber), 'normalGains', 'rareGains')),
  each(listOf(isLogEntry), 'logs'),
);

/** A journey that is too damaged to go on is suspended, and a recovery then sends its member home. */
export function repairJourney(journey: TrainingJourney, month: number): void {
  // A damaged entry is dropped by itself and the rest of the log stays.
  journey.logs = readList(journey.logs, entry => (isLogEntry(entry) ? entry : null));
  journey.currentActivity = readText(journey.currentActivity, '');
  journey.sequence = toWholeNumber(journey.sequence);
  if (!Array.isArray(journey.visited)) journey.visited = [];
  journey.items = readCounts(journey.items);
  journey.gains = readCounts(journey.gains);
  // Has to be set before the next line fills the field, or inferred gains could no longer be told
  // from recorded ones. rebindProgress relies on the flag.
  if (!journey.normalGains) journey.normalGainsInferred = true;
  // The fallback is the gains map that was cleaned two lines above.
  journey.normalGains = readCounts(journey.normalGains ?? journey.gains);
  journey.rareGains = readCounts(journey.rareGains);
  journey.recoveryAttempts = toWholeNumber(journey.recoveryAttempts);
  // A missing timeline is made again, whereas a damaged one would fail every attempt to place the traveller.
  dropUnsoundFields(
    journey,
    each(isUsableTimeline, 'travelTimeline'),
    each(shape<NonNullable<TrainingJourney['mapNotice']>>(texts('title'), numbers('month')), 'mapNotice'),
    each(mapOf(isNumber), 'transferredItems'),
    numbers('returnStartMonth', 'normalGrowthTarget', 'recalledAtMonth'),
    texts('returnBranchName'),
  );

  // The flag is only ever set here, so a journey that was saved as suspended stays suspended even
  // if its fields are sound.
  if (!canContinue(journey)) journey.suspended = true;
  if (journey.suspended) {
    // With the attempts used up, no new recovery is requested and the journey stays where it is.
    if (journey.recoveryAttempts >= MAX_RECOVERY_ATTEMPTS) return;
    journey.recoveryPending = true;
    // The retry is due in the month of loading, not a month later as after a failure during play.
    journey.retryAfterMonth = month;
  } else if (journey.phase === 'returning' && !journey.recoveryPending) {
    // Arrival is all that is left on the way home, so both due months are set again from the leg
    // in case the saved ones disagree with it.
    journey.nextActionMonth = journey.arrivalMonth;
    journey.nextEventMonth = NEVER;
  }
}

function readJourneys(value: unknown): Record<string, TrainingJourney> {
  // Entries without a text id are refused because the id is what links a journey to its member's
  // task.
  return readRecord(value, journey => (isText(readFields(journey).id) ? (journey as TrainingJourney) : null));
}

function readProgress(value: unknown): TrainingProgress | null {
  if (!isObject(value)) return null;
  return readObject<TrainingProgress>(value, {
    // A missing index stays undefined instead of becoming 0, which would point to a place in the
    // roster. rebindProgress then turns to the report's index.
    rosterIndex: index => readNumber(index, undefined),
    gained: readCounts,
    rareGained: readCounts,
    fractions: readCounts,
    repetitions: readCounts,
    insightUntilMonth: toWholeNumber,
    // A report with any unsound part is dropped as a whole, while the progress around it is kept.
    report: report => (isReport(report) ? report : undefined),
  });
}

const REPORT_READERS = {
  total: toWholeNumber,
  started: toWholeNumber,
  skipped: toWholeNumber,
  cancelled: toWholeNumber,
  reasons: readCounts,
};

function readQueue(value: unknown): TrainingDispatchQueue | undefined {
  // Without a list of members, or with a direction or length that isn't offered, the queue can't
  // be carried out and is given up entirely.
  const { memberIds, direction, years } = readFields<TrainingDispatchQueue>(value);
  if (!Array.isArray(memberIds)) return undefined;
  if (!isOneOf(direction, TRAINING_DIRECTIONS) || !isOneOf(years, TRAINING_YEARS)) return undefined;
  return readObject<TrainingDispatchQueue>(value, {
    ...REPORT_READERS,
    // Ids are converted to text and not filtered, because removing one would shift the others
    // against rosterIndices and the cursor.
    memberIds: ids => readList(ids, String),
    rosterIndices: indices => (Array.isArray(indices) ? indices : []),
    // A cursor may stand at the end of the list but not beyond it: with 5 members, a saved 9
    // becomes 5.
    cursor: cursor => Math.min(toWholeNumber(cursor), memberIds.length),
    // These two were checked above, so their readers hand back the checked values.
    direction: () => direction,
    years: () => years,
    planningSequence: sequence => readNumber(sequence, undefined),
  });
}

/** Repairs the section's shape. Its journeys are repaired one by one when they have been matched to their members. */
export function repairTrainingState(stored: unknown): TrainingState {
  return readObject<TrainingState>(stored, {
    active: readJourneys,
    // An absent list stays undefined, which is also how rebindJourneys leaves it when nothing is
    // unresolved.
    unresolvedActive: value => (value ? readJourneys(value) : undefined),
    members: value => readRecord(value, readProgress),
    unresolvedMembers: value => (value ? readRecord(value, readProgress) : undefined),
    relationCooldowns: readCounts,
    sequence: value => toWholeNumber(value, 1),
    dispatchQueue: readQueue,
    // A report of the last dispatch has the same counters as the queue, so both share their
    // readers.
    lastDispatchReport: value =>
      isObject(value) ? readObject<TrainingDispatchReport>(value, REPORT_READERS) : undefined,
  });
}
