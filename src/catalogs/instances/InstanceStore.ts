import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import type { GameSave } from '../../core/save/GameSave';

/** What weapons and array plates have in common: each piece the sect owns is a record of its own. */
export interface StoredInstance {
  instanceId: string;
  templateId: string;
  isNew: boolean;
}

export interface InstanceState<T extends StoredInstance> {
  nextSerial: number;
  instances: Record<string, T>;
}

/** An instance as a save file may hold it. */
export type StoredFields<T> = { readonly [K in keyof T]?: unknown };

export interface InstanceKind<T extends StoredInstance> {
  readonly owner: string;
  readonly section: 'equipmentInstances' | 'arrayPlateInstances';
  readonly idPrefix: string;
  readonly getSave: () => GameSave | null;
  /** A sound record of a stored one, or none when its template is gone. */
  readonly normalize: (stored: StoredFields<T>, instanceId: string) => T | null;
  readonly copy: (instance: T) => T;
  readonly isStored: (instance: T) => boolean;
  readonly isTemplateLocked: (templateId: string) => boolean;
}

/** A stored number as a whole one of 0 or more, or none. */
export function toIndexOrNull(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0 ? Math.floor(value) : null;
}

function toSerial(value: unknown): number {
  const serial = toWholeNumber(value);
  return Number.isSafeInteger(serial) ? Math.max(1, serial) : 1;
}

/** One save section of instances: bound to the running game, with the rules that all kinds share. */
export class InstanceStore<T extends StoredInstance> {
  readonly changed: ListenerSet;
  /** For changes of what is stored or what it is worth. */
  readonly storedChanged: ListenerSet;
  private boundSave: GameSave | null = null;
  private state: InstanceState<T> = { nextSerial: 1, instances: {} };

  constructor(private readonly kind: InstanceKind<T>) {
    this.changed = new ListenerSet(kind.owner);
    this.storedChanged = new ListenerSet(kind.owner);
  }

  /** Save and store share one state object from here on; without a game the store works on an empty one. */
  bind(): void {
    const save = this.kind.getSave();
    if (save === this.boundSave) return;
    this.boundSave = save;
    this.state = this.normalizeState(save && this.sectionsOf(save)[this.kind.section]);
    this.writeBack();
  }

  toSaveStateIfBound(): InstanceState<T> | null {
    return this.boundSave && this.boundSave === this.kind.getSave() ? this.state : null;
  }

  all(): T[] {
    this.bind();
    return Object.values(this.state.instances);
  }

  /** The record itself, for the repository to change. */
  find(instanceId: string | null | undefined): T | null {
    this.bind();
    if (!instanceId || !Object.hasOwn(this.state.instances, instanceId)) return null;
    return this.state.instances[instanceId];
  }

  copies(instances: readonly T[]): T[] {
    return instances.map(this.kind.copy);
  }

  listStored(): T[] {
    return this.copies(this.all().filter(this.kind.isStored));
  }

  create(fields: StoredFields<T>): T | null {
    this.bind();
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

  /** Exactly so many pieces, the oldest first, or none at all. */
  takeStoredByTemplate(templateId: string, count: number, respectLock: boolean): T[] {
    const wanted = toWholeNumber(count);
    const candidates = this.storedOf(templateId, respectLock);
    return candidates.length < wanted ? [] : this.take(candidates.slice(0, wanted));
  }

  /** Exactly the named pieces, or none at all. */
  takeStoredByIds(instanceIds: readonly string[]): T[] {
    const named = instanceIds.map(id => this.find(id));
    const isRepeated = new Set(instanceIds).size !== instanceIds.length;
    if (isRepeated || !named.every(instance => instance && this.kind.isStored(instance))) return [];
    return this.take(named as T[]);
  }

  /** Removes a piece whatever it is used for. */
  remove(instanceId: string): T | null {
    const instance = this.find(instanceId);
    return instance && this.take([instance])[0];
  }

  /** Puts taken pieces back when the rest of an operation failed. */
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
    this.writeBack();
    this.changed.notify();
  }

  /** After every change but a look: into the save, then to the listeners. */
  commit(): void {
    this.writeBack();
    this.changed.notify();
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

  private writeBack(): void {
    const save = this.boundSave;
    if (save && save === this.kind.getSave()) this.sectionsOf(save)[this.kind.section] = this.state;
  }

  private sectionsOf(save: GameSave): Record<string, InstanceState<T>> {
    return save as unknown as Record<string, InstanceState<T>>;
  }

  private normalizeState(stored: Partial<InstanceState<T>> | null): InstanceState<T> {
    const kept = new Map<string, T>();
    let highestSerial = 0;
    for (const [key, entry] of Object.entries(stored?.instances ?? {})) {
      const fields: StoredFields<T> = entry ?? {};
      const ownId = fields.instanceId;
      const instanceId = typeof ownId === 'string' && ownId ? ownId : key;
      const instance = kept.has(instanceId) ? null : this.kind.normalize(fields, instanceId);
      if (!instance) continue;
      kept.set(instanceId, instance);
      highestSerial = Math.max(highestSerial, this.serialOf(instanceId));
    }
    return {
      nextSerial: Math.max(toSerial(stored?.nextSerial), highestSerial + 1),
      instances: Object.fromEntries(kept),
    };
  }

  private serialOf(instanceId: string): number {
    const digits = instanceId.startsWith(this.kind.idPrefix) && instanceId.slice(this.kind.idPrefix.length);
    return digits && /^\d+$/.test(digits) && Number.isSafeInteger(Number(digits)) ? Number(digits) : 0;
  }
}
