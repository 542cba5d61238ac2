import { ListenerSet } from '../../base/ListenerSet';
import { toWholeNumber } from '../../base/rounding';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { normalizeScriptureSaveState, type ScriptureState } from '../../core/save/sections/EconomySections';
import {
  getScriptureCatalogOrder,
  getScriptureDefinition,
  type ScriptureDefinition,
} from './ScriptureCatalog';

export interface ScriptureLibraryEntry {
  readonly id: string;
  readonly definition: ScriptureDefinition;
  /** Not yet opened by the player. */
  readonly isNew: boolean;
  readonly quantity: number;
}

export interface ScriptureChangeEvent {
  readonly ids: readonly string[];
  readonly newlyCollectedIds: readonly string[];
}

/** The sect's scriptures: which are collected, how many copies of each, and which the player has not opened yet. */
export class ScriptureRepository {
  /** Copies held by id; a scripture is collected exactly when it has an entry. */
  private static readonly copies = new Map<string, number>();
  private static readonly unseen = new Set<string>();
  private static readonly changed = new ListenerSet<ScriptureChangeEvent>('ScriptureRepository');
  private static boundSave: GameSave | null = null;
  private static state: ScriptureState = normalizeScriptureSaveState(null);

  static ensureInitialized(): void {
    const save = GameSaveService.getCachedCurrentSave();
    if (save === this.boundSave) return;
    this.boundSave = save;
    const stored = normalizeScriptureSaveState(save?.scriptures);
    this.copies.clear();
    this.unseen.clear();
    for (const id of stored.collectedIds) this.copies.set(id, stored.copyCounts[id]);
    for (const id of stored.unseenIds) this.unseen.add(id);
    this.writeBack();
  }

  static onChanged(listener: (event: ScriptureChangeEvent) => void): () => void {
    return this.changed.add(listener);
  }

  /** The collected scriptures in catalog order, without those the catalog no longer knows. */
  static list(): ScriptureLibraryEntry[] {
    this.ensureInitialized();
    return this.state.collectedIds.flatMap(id => {
      const definition = getScriptureDefinition(id);
      return definition
        ? [{ id, definition, isNew: this.unseen.has(id), quantity: this.getQuantity(id) }]
        : [];
    });
  }

  static has(id: string): boolean {
    this.ensureInitialized();
    return this.copies.has(id);
  }

  static getQuantity(id: string): number {
    this.ensureInitialized();
    return this.copies.get(id) ?? 0;
  }

  /** True when the scripture was not held before. */
  static collect(id: string, markUnseen = true): boolean {
    return this.collectMany([id], markUnseen) > 0;
  }

  /** Collects what is not held yet, one copy each, and returns how many that were. */
  static collectMany(ids: readonly string[], markUnseen = true): number {
    this.ensureInitialized();
    const collected: string[] = [];
    for (const id of ids) {
      if (this.copies.has(id) || !getScriptureDefinition(id)) continue;
      this.copies.set(id, 1);
      if (markUnseen) this.unseen.add(id);
      collected.push(id);
    }
    if (collected.length > 0) this.commit(collected, collected);
    return collected.length;
  }

  /** Adds copies, collecting what is not held yet, and returns how many copies came in. */
  static addCopies(
    entries: readonly { readonly id: string; readonly quantity: number }[],
    markUnseen = true,
  ): number {
    this.ensureInitialized();
    const changed = new Set<string>();
    const collected: string[] = [];
    let total = 0;
    for (const { id, quantity } of entries) {
      const added = toWholeNumber(quantity);
      if (added === 0 || !getScriptureDefinition(id)) continue;
      if (!this.copies.has(id)) collected.push(id);
      this.copies.set(id, (this.copies.get(id) ?? 0) + added);
      if (markUnseen) this.unseen.add(id);
      changed.add(id);
      total += added;
    }
    if (total > 0) this.commit([...changed], collected);
    return total;
  }

  /** Silent: the view that opened the scripture already knows, others read it when next shown. */
  static markSeen(id: string): void {
    this.ensureInitialized();
    if (this.unseen.delete(id)) this.writeBack();
  }

  static toSaveStateIfBound(): ScriptureState | undefined {
    const save = GameSaveService.getCachedCurrentSave();
    return save && save === this.boundSave ? this.state : undefined;
  }

  private static commit(ids: readonly string[], newlyCollectedIds: readonly string[]): void {
    this.writeBack();
    this.changed.notify({ ids, newlyCollectedIds });
  }

  /** Builds a fresh record each time: readers may keep the one they were given. */
  private static writeBack(): void {
    const collectedIds = [...this.copies.keys()].sort(
      (a, b) => getScriptureCatalogOrder(a) - getScriptureCatalogOrder(b),
    );
    this.state = {
      collectedIds,
      unseenIds: collectedIds.filter(id => this.unseen.has(id)),
      copyCounts: Object.fromEntries(collectedIds.map(id => [id, this.copies.get(id) ?? 1])),
    };
    if (this.boundSave && GameSaveService.getCachedCurrentSave() === this.boundSave) {
      this.boundSave.scriptures = this.state;
    }
  }
}
