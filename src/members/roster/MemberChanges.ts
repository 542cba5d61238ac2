/*
 * Brings changed members back within their attribute limits and then tells the listeners. Runtime
 * reports go out at once, or are gathered in a batch for the current save while deferred work
 * runs, until a flush sends them as one notification. Direct calls of `notifyChanged` bypass the
 * batch.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { perSave } from '../../core/save/currentSave';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { isLiving } from '../membership';
import { clampDiscipleAttributes } from '../stats/DiscipleAttributeRules';
import { CurrentRoster } from './CurrentRoster';

const createBatch = () => ({ ids: new Set<string>(), isFullRefresh: false });

/** The changes that were reported while notifications were deferred. */
const getBatch = perSave(createBatch);

/** Notifies listeners of changed members, immediately or in a batch. */
export class MemberChanges {
  /**
   * Goes up before the listeners run, and by one for a whole batch.
   */
  static changeRevision = 0;
  /**
   * A depth instead of a flag, so that the end of a nested deferral does not end the outer one.
   */
  private static batchDepth = 0;

  /** The ids of the changed members; undefined when any may have changed. */
  static readonly changed = new ListenerSet<readonly string[] | undefined>('DiscipleRepository');
  static readonly starredChanged = new ListenerSet<DiscipleRecord>('DiscipleRepository');
  static readonly fallen = new ListenerSet<DiscipleRecord>('DiscipleRepository');
  static readonly eligibilityChanged = new ListenerSet<readonly string[]>('DiscipleRepository');
  static readonly membershipChanged = new ListenerSet<{
    member: DiscipleRecord;
    rosterIndex: number;
  }>('DiscipleRepository');

  /** Reports that another service changed this member, or possibly any member when none is given. */
  static notifyRuntimeChanged(member?: DiscipleRecord | null): void {
    const roster = CurrentRoster.get();
    for (const each of member ? [member] : roster.members) MemberChanges.acceptChange(each);
    MemberChanges.emitRuntimeChange(member ? [member.id] : undefined);
  }

  static notifyRuntimeChangedForRosterIndices(
    rosterIndices: Iterable<number | null | undefined>,
    isFullRefresh = false,
  ): void {
    // The set drops repeated indices, and the empty list drops those for which the repository
    // finds nobody.
    const members = [...new Set(rosterIndices)].flatMap(
      index => DiscipleRepository.getByRosterIndex(index) ?? [],
    );
    members.forEach(MemberChanges.acceptChange);
    MemberChanges.emitRuntimeChange(isFullRefresh ? undefined : members.map(({ id }) => id));
  }

  /** Collects the changes reported while `work` runs; `flushDeferredRuntimeNotifications` emits them together. */
  static deferRuntimeNotifications<Result>(work: () => Result): Result {
    MemberChanges.batchDepth++;
    // The depth must fall even when `work` throws, or later changes would stay in the batch. It
    // falls as soon as `work` returns, so anything an async function does after its first await is
    // not deferred.
    try {
      return work();
    } finally {
      MemberChanges.batchDepth--;
    }
  }

  static flushDeferredRuntimeNotifications(): void {
    const batch = getBatch();
    const { ids, isFullRefresh } = batch;
    // Emptied before the listeners run, so that changes they defer themselves go into a fresh
    // batch. The old set is replaced, not cleared, so `ids` still holds its contents.
    Object.assign(batch, createBatch());
    if (isFullRefresh) MemberChanges.notifyChanged();
    else if (ids.size > 0) MemberChanges.notifyChanged([...ids]);
  }

  static notifyChanged(ids?: readonly string[]): void {
    MemberChanges.changeRevision++;
    MemberChanges.changed.notify(ids);
  }

  /** Reports that these members are eligible for equipment or work again. */
  static notifyLoadoutEligibilityChanged(ids: readonly (string | null | undefined)[]): void {
    const known = [...new Set(ids)].filter((id): id is string => typeof id === 'string' && id !== '');
    if (known.length > 0) MemberChanges.eligibilityChanged.notify(known);
  }

  private static readonly acceptChange = (member: DiscipleRecord): void => {
    const roster = CurrentRoster.get();
    clampDiscipleAttributes(member);
    // The save collects living members and those in `changedArchived`, so a change to a fallen or
    // departed member would be lost without this mark. Members outside the roster are not marked.
    if (!isLiving(member) && roster.getPosition(member) !== null) roster.changedArchived.add(member);
  };

  private static emitRuntimeChange(ids: readonly string[] | undefined): void {
    if (MemberChanges.batchDepth === 0) {
      MemberChanges.notifyChanged(ids);
      return;
    }
    const batch = getBatch();
    // Reports of a, b and then b, c leave three ids for one notification. A single full refresh
    // outranks them at the flush.
    if (ids) for (const id of ids) batch.ids.add(id);
    else batch.isFullRefresh = true;
  }
}
