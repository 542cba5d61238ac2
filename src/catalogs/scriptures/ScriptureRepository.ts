import { groupBy } from '../../base/groupBy';
import { toWholeNumber } from '../../base/rounding';
import { getGongfaDefinition } from '../gongfa/GongfaCatalog';
import type { GongfaDefinition } from '../gongfa/GongfaTypes';
import { getScriptureDefinition, type ScriptureDefinition } from './ScriptureCatalog';
import { type ScriptureChangeEvent, scriptureSection, sortScriptures } from './ScriptureSection';

export interface ScriptureLibraryEntry {
  readonly id: string;
  readonly definition: ScriptureDefinition;
  /** Not yet opened by the player. */
  readonly isNew: boolean;
  readonly quantity: number;
}

/** By the section's state, which is replaced whenever a scripture is added. */
const knownKinds = new WeakMap<object, ReadonlyMap<ScriptureDefinition['kind'], ScriptureDefinition[]>>();

/** The sect's scriptures: which are collected, how many copies of each, and which the player has not opened yet. */
export class ScriptureRepository {
  static onChanged(listener: (event: ScriptureChangeEvent) => void): () => void {
    return scriptureSection.onChanged(listener);
  }

  /** The collected scriptures in catalog order, without those the catalog no longer knows. */
  static list(): ScriptureLibraryEntry[] {
    const { collectedIds, unseenIds } = scriptureSection.state;
    const unseen = new Set(unseenIds);
    return collectedIds.flatMap(id => {
      const definition = getScriptureDefinition(id);
      return definition ? [{ id, definition, isNew: unseen.has(id), quantity: this.getQuantity(id) }] : [];
    });
  }

  /** The collected scriptures of one kind, in catalog order. */
  static listOfKind(kind: ScriptureDefinition['kind']): readonly ScriptureDefinition[] {
    const { state } = scriptureSection;
    if (!knownKinds.has(state)) {
      const definitions = state.collectedIds.flatMap(id => getScriptureDefinition(id) ?? []);
      knownKinds.set(
        state,
        groupBy(definitions, definition => definition.kind),
      );
    }
    return knownKinds.get(state)!.get(kind) ?? [];
  }

  /** The collected techniques, in catalog order. */
  static listGongfa(): GongfaDefinition[] {
    return ScriptureRepository.listOfKind('gongfa').flatMap(({ id }) => getGongfaDefinition(id) ?? []);
  }

  static has(id: string): boolean {
    return Object.hasOwn(scriptureSection.state.copyCounts, id);
  }

  static getQuantity(id: string): number {
    return this.has(id) ? scriptureSection.state.copyCounts[id] : 0;
  }

  /** True when the scripture was not held before. */
  static collect(id: string, markUnseen = true): boolean {
    return this.collectMany([id], markUnseen) > 0;
  }

  /** Adds one copy of each scripture that is not held yet, and returns how many were added. */
  static collectMany(ids: readonly string[], markUnseen = true): number {
    const missing = [...new Set(ids)].filter(id => !this.has(id));
    return this.addCopies(
      missing.map(id => ({ id, quantity: 1 })),
      markUnseen,
    );
  }

  /** Adds copies, collecting any scripture that is not held yet, and returns how many copies were added. */
  static addCopies(
    entries: readonly { readonly id: string; readonly quantity: number }[],
    markUnseen = true,
  ): number {
    const { state } = scriptureSection;
    const { copyCounts } = state;
    const changed = new Set<string>();
    const collected: string[] = [];
    let total = 0;
    for (const { id, quantity } of entries) {
      const added = toWholeNumber(quantity);
      if (added === 0 || !getScriptureDefinition(id)) continue;
      if (!copyCounts[id]) collected.push(id);
      copyCounts[id] = (copyCounts[id] ?? 0) + added;
      changed.add(id);
      total += added;
    }
    if (total === 0) return 0;
    const unseenIds = markUnseen ? [...state.unseenIds, ...changed] : state.unseenIds;
    // A new object each time, so that a cache can tell by identity that the library has changed.
    scriptureSection.replace(sortScriptures({ ...state, unseenIds }));
    scriptureSection.commit({ ids: [...changed], newlyCollectedIds: collected });
    return total;
  }

  /** Doesn't notify: the view that opened the scripture already knows, and others read the flag when next shown. */
  static markSeen(id: string): void {
    const { state } = scriptureSection;
    state.unseenIds = state.unseenIds.filter(unseenId => unseenId !== id);
  }
}
