/*
 * Describes what the save keeps about each force's recruitment and its injured members, and how
 * both are read back from stored data. The schedules have no start value, so code that needs one
 * must create the map itself; the injured lists start as an empty map.
 */
import { isPlainObject, readFields, readIds, readList, readObject, readRecord } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import type { ForceRosterMember } from '../../world/rosters/ForceRosterMember';
import { ifMap, type WorldFields } from '../../world/WorldFields';

/** A force's recruitment schedule. */
export interface ForceEvolutionRecord {
  capacity: number;
  nextRecruitMonth: number;
  recruitSequence: number;
  recruitScheduleVersion?: 1;
  /** A recruitment pass is due and has not finished. */
  pendingRecruitment?: boolean;
}

declare module '../../world/WorldState' {
  interface WorldState {
    forceEvolutionById?: Record<string, ForceEvolutionRecord>;
    injuredForceMemberIdsByForce: Record<string, string[]>;
  }
}

function readEvolution(stored: unknown): ForceEvolutionRecord | null {
  if (!isPlainObject(stored)) return null;
  return readObject<ForceEvolutionRecord>(stored, {
    capacity: toWholeNumber,
    nextRecruitMonth: toWholeNumber,
    recruitSequence: toWholeNumber,
    // Any other version becomes undefined, which makes `ForceRecruitment.enroll` compute a new
    // recruitment month instead of trusting the stored one.
    recruitScheduleVersion: version => (version === 1 ? version : undefined),
    pendingRecruitment: isPending => (typeof isPending === 'boolean' ? isPending : undefined),
  });
}

/** For records from before the injured were listed. */
function listInjured(roster: unknown): string[] {
  const members = readList(roster, member => readFields(readFields<ForceRosterMember>(member).disciple));
  return readIds(members.filter(({ status }) => status === 'injured').map(({ id }) => id));
}

export const forceEvolutionFields = {
  forceEvolutionById: { read: ifMap(records => readRecord(records, readEvolution)) },
  injuredForceMemberIdsByForce: {
    start: {},
    read: (stored, { world }) => {
      // The rosters are searched only when no map was stored. A stored map, even an empty one, is
      // taken as it is.
      const lists = isPlainObject(stored) ? stored : readRecord(world.forceRosters, listInjured);
      return readRecord(lists, list => {
        const ids = readIds(list);
        // A force without injured members gives null here, not an empty list.
        return ids.length > 0 ? ids : null;
      });
    },
  },
} satisfies Partial<WorldFields>;
