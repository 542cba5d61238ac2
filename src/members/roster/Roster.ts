import type { DiscipleRecord } from '../DiscipleRecord';
import { isDeparted, isFallen, isLiving } from '../membership';

/** The stable index 1 belonged to a founder of old and is never given again. */
const VACANT_STABLE_INDEX = 1;

/** The index by which saves name the member at a position of the roster. */
export function toStableRosterIndex(runtimeIndex: number): number {
  return runtimeIndex < VACANT_STABLE_INDEX ? runtimeIndex : runtimeIndex + 1;
}

export function toRuntimeRosterIndex(stableIndex: number): number | null {
  if (stableIndex === VACANT_STABLE_INDEX) return null;
  return stableIndex < VACANT_STABLE_INDEX ? stableIndex : stableIndex - 1;
}

/** Names are the same when their composed forms are. */
function toNameKey(name: string): string {
  return name.normalize('NFC');
}

/**
 * The people of one game in the order in which they joined. It only grows; those who fall or leave keep their place.
 * Every list and index is kept up to date member by member, so that a change of one costs no pass over all.
 */
export class Roster {
  readonly members: DiscipleRecord[] = [];
  /** Neither fallen nor departed, in roster order, like the next list. */
  readonly living: DiscipleRecord[] = [];
  readonly nonFallen: DiscipleRecord[] = [];
  /** Fallen or departed members whose save entry is out of date; those of the living are written every time. */
  readonly changedArchived = new Set<DiscipleRecord>();

  private readonly positions = new Map<DiscipleRecord, number>();
  private readonly byId = new Map<string, DiscipleRecord>();
  /** How many members bear a name; the departed have given theirs back. */
  private readonly nameCounts = new Map<string, number>();
  private livingSnapshot: readonly DiscipleRecord[] | null = null;

  /** Adds a member at the end; it counts as living, and its name as taken, once `admit` has been called. */
  append(member: DiscipleRecord): void {
    this.positions.set(member, this.members.length);
    this.members.push(member);
    // Two recruits of one seed share an id: it names the first of them.
    if (!this.byId.has(member.id)) this.byId.set(member.id, member);
  }

  admit(member: DiscipleRecord): void {
    if (!isDeparted(member)) this.reserveName(member.name);
    this.syncMembership(member);
  }

  findById(id: string): DiscipleRecord | null {
    return this.byId.get(id) ?? null;
  }

  /** Fallen and departed members included. */
  findByStableIndex(stableIndex: unknown): DiscipleRecord | null {
    if (typeof stableIndex !== 'number' || !(stableIndex >= 0)) return null;
    const position = toRuntimeRosterIndex(Math.floor(stableIndex));
    return position === null ? null : (this.members[position] ?? null);
  }

  /** null for somebody who isn't in this roster. */
  getStableIndex(member: DiscipleRecord): number | null {
    const position = this.positions.get(member);
    return position === undefined ? null : toStableRosterIndex(position);
  }

  getPosition(member: DiscipleRecord): number | null {
    return this.positions.get(member) ?? null;
  }

  /** Puts a member into the lists where its state says it belongs, and takes it out of the others. */
  syncMembership(member: DiscipleRecord): void {
    if (this.place(this.living, member, isLiving(member))) this.livingSnapshot = null;
    this.place(this.nonFallen, member, !isFallen(member));
  }

  /** A list that stays as it is while members come and go; made once until the next one does. */
  getLivingSnapshot(): readonly DiscipleRecord[] {
    this.livingSnapshot ??= [...this.living];
    return this.livingSnapshot;
  }

  /** Where the first member at or after a position of the roster stands in one of the sorted lists. */
  search(list: readonly DiscipleRecord[], position: number): number {
    let low = 0;
    let high = list.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.positions.get(list[middle])! < position) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  isNameTaken(name: string): boolean {
    return this.nameCounts.has(toNameKey(name));
  }

  reserveName(name: string): void {
    const key = toNameKey(name);
    this.nameCounts.set(key, (this.nameCounts.get(key) ?? 0) + 1);
  }

  releaseName(name: string): void {
    const key = toNameKey(name);
    const count = (this.nameCounts.get(key) ?? 0) - 1;
    if (count > 0) this.nameCounts.set(key, count);
    else this.nameCounts.delete(key);
  }

  private place(list: DiscipleRecord[], member: DiscipleRecord, belongs: boolean): boolean {
    const index = this.search(list, this.positions.get(member)!);
    const isThere = list[index] === member;
    if (isThere === belongs) return false;
    if (belongs) list.splice(index, 0, member);
    else list.splice(index, 1);
    return true;
  }
}
