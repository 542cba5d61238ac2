import { readFields, readText, type Unchecked } from '../../base/fields';
import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import type { SaveSection } from '../../core/save/SaveSection';

/** The fields shared by weapons and array plates, which are stored as one record per instance. */
export interface StoredInstance {
  instanceId: string;
  templateId: string;
  isNew: boolean;
}

export interface InstanceState<T extends StoredInstance> {
  nextSerial: number;
  instances: Record<string, T>;
}

export interface InstanceKind<T extends StoredInstance> {
  readonly section: SaveSection<string, InstanceState<T>>;
  readonly idPrefix: string;
  /** Repairs a stored instance; null when its template no longer exists. */
  readonly normalize: (stored: Unchecked<T>, instanceId: string) => T | null;
  readonly copy: (instance: T) => T;
  readonly isStored: (instance: T) => boolean;
  readonly isTemplateLocked: (templateId: string) => boolean;
  /** Sorts the least valuable instance of a template first. Without it, all are worth the same. */
  readonly compareValue?: (a: T, b: T) => number;
}

function toSerial(value: unknown): number {
  const serial = toWholeNumber(value);
  return Number.isSafeInteger(serial) ? Math.max(1, serial) : 1;
}

function serialOf(instanceId: string, idPrefix: string): number {
  const digits = instanceId.startsWith(idPrefix) && instanceId.slice(idPrefix.length);
  return digits && /^\d+$/.test(digits) && Number.isSafeInteger(Number(digits)) ? Number(digits) : 0;
}

/** Keeps each valid instance once, under its own id, and raises the next serial above all of them. */
export function normalizeInstances<T extends StoredInstance>(
  stored: unknown,
  idPrefix: string,
  normalize: InstanceKind<T>['normalize'],
): InstanceState<T> {
  const section = readFields<InstanceState<T>>(stored);
  const kept = new Map<string, T>();
  let nextSerial = toSerial(section.nextSerial);
  for (const [key, entry] of Object.entries(readFields(section.instances))) {
    const fields = readFields<T>(entry);
    const instanceId = readText(fields.instanceId, key);
    const instance = kept.has(instanceId) ? null : normalize(fields, instanceId);
    if (!instance) continue;
    kept.set(instanceId, instance);
    nextSerial = Math.max(nextSerial, serialOf(instanceId, idPrefix) + 1);
  }
  return { nextSerial, instances: Object.fromEntries(kept) };
}

/** One save section of instances, with the rules that all kinds share. */
export class InstanceStore<T extends StoredInstance> {
  /** Emitted when the set of stored instances or their value changes. */
  readonly storedChanged = new ListenerSet('InstanceStore');
  /** An old sect has thousands of instances, which take long to list. Every commit drops the list. */
  private listed: { instances: object; list: readonly T[] } | null = null;

  constructor(private readonly kind: InstanceKind<T>) {}

  private get state(): InstanceState<T> {
    return this.kind.section.state;
  }

  all(): readonly T[] {
    const { instances } = this.state;
    if (this.listed?.instances !== instances) this.listed = { instances, list: Object.values(instances) };
    return this.listed.list;
  }

  /** The live record, for the repository to mutate. */
  find(instanceId: string | null | undefined): T | null {
    if (!instanceId || !Object.hasOwn(this.state.instances, instanceId)) return null;
    return this.state.instances[instanceId];
  }

  copies(instances: readonly T[]): T[] {
    return instances.map(this.kind.copy);
  }

  listStored(): T[] {
    return this.copies(this.all().filter(this.kind.isStored));
  }

  create(fields: Unchecked<T>): T | null {
    let serial = toSerial(this.state.nextSerial);
    while (Object.hasOwn(this.state.instances, this.kind.idPrefix + serial)) serial++;
    const instance = this.kind.normalize(fields, this.kind.idPrefix + serial);
    if (!instance) return null;
    this.state.nextSerial = serial + 1;
    this.state.instances[instance.instanceId] = instance;
    this.commit();
    return this.kind.copy(instance);
  }

  countStored(templateId: string, respectLock: boolean): number {
    return this.storedOf(templateId, respectLock).length;
  }

  countStoredByTemplate(): Map<string, number> {
    const counts = new Map<string, number>();
    for (const { templateId } of this.all().filter(this.kind.isStored)) {
      counts.set(templateId, (counts.get(templateId) ?? 0) + 1);
    }
    return counts;
  }

  /** Takes exactly `count` instances or none at all: the least valuable first, and of equal ones the oldest. */
  takeStoredByTemplate(templateId: string, count: number, respectLock: boolean): T[] {
    const wanted = toWholeNumber(count);
    const candidates = this.storedOf(templateId, respectLock);
    if (candidates.length < wanted) return [];
    if (this.kind.compareValue) candidates.sort(this.kind.compareValue);
    return this.take(candidates.slice(0, wanted));
  }

  /** Takes all of the named instances, or none at all. */
  takeStoredByIds(instanceIds: readonly string[]): T[] {
    const named = instanceIds.map(id => this.find(id));
    const isRepeated = new Set(instanceIds).size !== instanceIds.length;
    if (isRepeated || !named.every(instance => instance && this.kind.isStored(instance))) return [];
    return this.take(named as T[]);
  }

  /** Removes an instance even while it is in use. */
  remove(instanceId: string): T | null {
    const instance = this.find(instanceId);
    return instance && this.take([instance])[0];
  }

  /** Puts taken instances back when the rest of an operation has failed. */
  restore(snapshots: readonly T[]): void {
    let restored = false;
    for (const snapshot of snapshots) {
      if (this.find(snapshot.instanceId) || !this.kind.normalize(snapshot, snapshot.instanceId)) continue;
      this.state.instances[snapshot.instanceId] = this.kind.copy(snapshot);
      restored = true;
    }
    if (restored) this.commit();
  }

  markSeen(instanceIds: readonly string[]): void {
    const fresh = instanceIds.map(id => this.find(id)).filter(instance => instance?.isNew);
    if (fresh.length === 0) return;
    for (const instance of fresh) instance!.isNew = false;
    this.kind.section.commit();
  }

  /** Called after every change except marking an instance as seen. */
  commit(): void {
    this.listed = null;
    this.kind.section.commit();
    this.storedChanged.notify();
  }

  private take(instances: readonly T[]): T[] {
    if (instances.length === 0) return [];
    for (const { instanceId } of instances) delete this.state.instances[instanceId];
    this.commit();
    return this.copies(instances);
  }

  private storedOf(templateId: string, respectLock: boolean): T[] {
    if (respectLock && this.kind.isTemplateLocked(templateId)) return [];
    return this.all().filter(instance => instance.templateId === templateId && this.kind.isStored(instance));
  }
}
