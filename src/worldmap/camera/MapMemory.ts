import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import type { MapView } from './MapCamera';

/** What the map remembers of a running game from one visit to the next. */
export interface MapMemory {
  view: MapView | null;
  /** Whether the camera has come down to the sect's seat once. */
  hasFlown: boolean;
}

/** The memory goes with the game's record: another game, or the same one loaded again, begins anew. */
const memories = new WeakMap<GameSave, MapMemory>();

export function getMapMemory(): MapMemory {
  const save = GameSaveService.getCachedCurrentSave();
  const known = save && memories.get(save);
  if (known) return known;
  const memory = { view: null, hasFlown: false };
  if (save) memories.set(save, memory);
  return memory;
}
