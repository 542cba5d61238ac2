import { readFields, readIds, readWhole } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';
import { collectStartingGrants, createStarterScriptures } from '../../sect/StarterContent';
import { getScriptureCatalogOrder } from './ScriptureCatalog';

export interface ScriptureState {
  collectedIds: string[];
  unseenIds: string[];
  copyCounts: Record<string, number>;
}

export interface ScriptureChangeEvent {
  readonly ids: readonly string[];
  readonly newlyCollectedIds: readonly string[];
}

/** Removes duplicate ids and unseen ids that aren't collected, and ensures at least one copy of each scripture. */
export function normalizeScriptureSaveState(stored: unknown): ScriptureState {
  const fields = readFields<ScriptureState>(stored);
  const collectedIds = readIds(fields.collectedIds);
  const counts = readFields(fields.copyCounts);
  const copyCounts = Object.fromEntries(collectedIds.map(id => [id, readWhole(Number(counts[id]), 1, 1)]));
  const unseenIds = readIds(fields.unseenIds).filter(id => Object.hasOwn(copyCounts, id));
  return { collectedIds, unseenIds, copyCounts };
}

/** A copy with all three fields in catalog order, which is how a running game stores them. */
export function sortScriptures({ copyCounts, unseenIds }: ScriptureState): ScriptureState {
  const collectedIds = Object.keys(copyCounts)
    .map(id => ({ id, order: getScriptureCatalogOrder(id) }))
    .sort((a, b) => a.order - b.order)
    .map(({ id }) => id);
  // With a thousand keys, `Object.fromEntries` takes several times as long.
  const sortedCounts: ScriptureState['copyCounts'] = {};
  for (const id of collectedIds) sortedCounts[id] = copyCounts[id];
  const unseen = new Set(unseenIds);
  return { collectedIds, unseenIds: collectedIds.filter(id => unseen.has(id)), copyCounts: sortedCounts };
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    scriptures: ScriptureState;
  }
}

export const scriptureSection: SaveSection<'scriptures', ScriptureState, ScriptureChangeEvent> =
  new SaveSection({
    key: 'scriptures',
    create: ({ setup }) =>
      setup
        ? createStarterScriptures(setup.pursuit, true, collectStartingGrants(setup).scriptureIds, setup.seed)
        : { collectedIds: [], unseenIds: [], copyCounts: {} },
    normalize: stored => sortScriptures(normalizeScriptureSaveState(stored)),
  });
