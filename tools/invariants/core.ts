/*
 * Checks the parts on which the rest of a save relies: that it survives being written as JSON,
 * that the clock belongs to it, and that its event log is consistent. The check for JSON comes in
 * a quick form for every month and a slow one that includes all people.
 */
import { RecordRepository } from '../../src/core/log/RecordRepository';
import { RECORD_LOG_LIMITS } from '../../src/core/log/RecordSection';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { findUnstorableValues, type Invariant, isWhole, requireAll, requireUnique } from './Invariant';

export const CORE_INVARIANTS: readonly Invariant[] = [
  {
    name: 'storable record',
    // The records of people are nearly all of the record, and those of the living members have a check of their own.
    check: save => {
      // Works on shallow copies, so the save itself keeps its people. Null counts as storable and
      // is passed over.
      const world = { ...save.world, forceRosters: null, localControllers: null, wildNpcGroups: null };
      return findUnstorableValues({ ...save, disciples: null, world }, 'save');
    },
  },
  {
    name: 'storable record, with all people',
    isSlow: true,
    check: save => findUnstorableValues(save, 'save'),
  },
  {
    name: 'clock',
    // The saved month may lag behind the clock but never lead it.
    check: save =>
      requireAll(GameTimeService.toSaveState(), {
        'the clock belongs to the loaded game': GameTimeService.isClockOf(save),
        'the saved month is not in the future': save.time.totalMonths <= GameTimeService.totalMonths,
      }),
  },
  {
    name: 'event log',
    *check({ records }) {
      // Both tabs are checked as one list, so an id may not occur in `recent` and `major` at once.
      yield* requireUnique([...records.recent, ...records.major], 'id', ({ id }) => id);
      for (const tab of ['recent', 'major'] as const) {
        const { length } = records[tab];
        yield* requireAll(
          { tab, length },
          { 'the tab is within its limit': length <= RECORD_LOG_LIMITS[tab] },
        );
        for (const entry of records[tab]) {
          // The entry is formatted as for display, because a missing argument shows up only in the
          // finished text, for example as "undefined".
          const text = RecordRepository.formatText(entry);
          yield* requireAll(entry, {
            'it is stored under its own tab': entry.tab === tab,
            'it is not dated in the future': isWhole(entry.totalMonths, 0, GameTimeService.totalMonths),
            'its text is complete': text !== '' && !/undefined|NaN|null|\[object/.test(text),
          });
        }
      }
    },
  },
];
