import { perSave } from '../../core/save/currentSave';
import type { MapView } from './MapCamera';

/** What the map remembers of a running game from one visit to the next. */
export interface MapMemory {
  view: MapView | null;
  /** Whether the camera has come down to the sect's seat once. */
  hasFlown: boolean;
}

/** The memory goes with the game's record: another game, or the same one loaded again, begins anew. */
export const getMapMemory = perSave((): MapMemory => ({ view: null, hasFlown: false }));
