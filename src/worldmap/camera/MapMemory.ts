import { perSave } from '../../core/save/currentSave';
import type { MapView } from './MapCamera';

/** What the map remembers of a running game from one visit to the next. */
export interface MapMemory {
  view: MapView | null;
  /** Whether the opening flight has already played. */
  hasFlown: boolean;
}

/** Kept per loaded save: loading another game, or the same one again, resets it. */
export const getMapMemory = perSave((): MapMemory => ({ view: null, hasFlown: false }));
