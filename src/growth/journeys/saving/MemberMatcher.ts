import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';

/** A key that two members claim maps to null. */
type Lookup = Map<string, DiscipleRecord | null>;

function claim(lookup: Lookup, key: string, member: DiscipleRecord): void {
  lookup.set(key, lookup.has(key) && lookup.get(key) !== member ? null : member);
}

/** A generated id without its running number, which changes at every load; any other id as it is. */
function getLastingId(id: string): string {
  return /^(disciple_[a-z0-9]+_)\d+$/.exec(id)?.[1] ?? id;
}

/** Finds the member that a saved record belongs to, although member ids may have changed since it was saved. */
export class MemberMatcher {
  private readonly byTask: Lookup = new Map();
  private readonly byLastingId: Lookup = new Map();
  private readonly byOldId: Lookup = new Map();

  constructor(members: readonly DiscipleRecord[]) {
    for (const member of members) {
      if (member.currentTask) claim(this.byTask, member.currentTask, member);
      claim(this.byLastingId, getLastingId(member.id), member);
    }
  }

  /** Null when no member fits, or more than one. */
  find(oldId: string, rosterIndex?: number | null, journeyId = ''): DiscipleRecord | null {
    const taskHolder = this.byTask.get(journeyId);
    if (rosterIndex !== undefined && rosterIndex !== null) {
      const member = DiscipleRepository.getMemberByStableRosterIndex(rosterIndex);
      return taskHolder === undefined || taskHolder === member ? member : null;
    }
    if (taskHolder !== undefined) return taskHolder;
    const remembered = this.byOldId.get(oldId);
    return remembered === undefined ? (this.byLastingId.get(getLastingId(oldId)) ?? null) : remembered;
  }

  /** Lets records that hold nothing but the old id follow a match made on better evidence. */
  remember(oldId: string, member: DiscipleRecord): void {
    claim(this.byOldId, oldId, member);
  }
}
