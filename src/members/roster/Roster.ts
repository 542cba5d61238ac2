import type { DiscipleRecord } from '../DiscipleRecord';
import { isDeparted, isFallen, isLiving } from '../membership';

/** Stable index 1 belonged to a founder who was removed, and is never reused. */
const VACANT_STABLE_INDEX = 1;

/** Converts a roster position to the index by which saves refer to the member. */
export function toStableRosterIndex(runtimeIndex: number): number {
  return runtimeIndex < VACANT_STABLE_INDEX ? runtimeIndex : runtimeIndex + 1;
}

export function toRuntimeRosterIndex(stableIndex: number): number | null {
  if (stableIndex === VACANT_STABLE_INDEX) return null;
  return stableIndex < VACANT_STABLE_INDEX ? stableIndex : stableIndex - 1;
}

/** Names are compared in their composed Unicode form. */
function toNameKey(name: string): string {
  return name.normalize('NFC');
}

/**
 * The members of one game in joining order. It is append-only: fallen and departed members keep their position. Every
 * list and index is updated incrementally, so that changing one member needs no full pass.
 */
export class Roster {
  readonly members: DiscipleRecord[] = [];
  /** Neither fallen nor departed, in roster order, like the next list. */
  readonly living: DiscipleRecord[] = [];
  readonly nonFallen: DiscipleRecord[] = [];
  /** Fallen or departed members whose save entry is stale. Entries of living members are written every time. */
  readonly changedArchived = new Set<DiscipleRecord>();

  private readonly positions = new Map<DiscipleRecord, number>();
  private readonly byId = new Map<string, DiscipleRecord>();
  /** How many members have each name, not counting the departed. */
  private readonly nameCounts = new Map<string, number>();
  private livingSnapshot: readonly DiscipleRecord[] | null = null;

  /** Adds a member at the end; it counts as living, and its name as taken, once `admit` has been called. */
  append(member: DiscipleRecord): void {
    this.positions.set(member, this.members.length);
    this.members.push(member);
    // Two recruits with the same seed share an id, which resolves to the first.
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

  /** Null for a member of another roster. */
  getStableIndex(member: DiscipleRecord): number | null {
    const position = this.positions.get(member);
    return position === undefined ? null : toStableRosterIndex(position);
  }

  getPosition(member: DiscipleRecord): number | null {
    return this.positions.get(member) ?? null;
  }

  /** Adds the member to the lists that match its state and removes it from the others. */
  syncMembership(member: DiscipleRecord): void {
    if (this.place(this.living, member, isLiving(member))) this.livingSnapshot = null;
    this.place(this.nonFallen, member, !isFallen(member));
  }

  /** An immutable snapshot of the living members, cached until membership changes. */
  getLivingSnapshot(): readonly DiscipleRecord[] {
    this.livingSnapshot ??= [...this.living];
    return this.livingSnapshot;
  }

  /** The index in a sorted list of the first member at or after a roster position. */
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
