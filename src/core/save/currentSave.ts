import type { GameSave } from './GameSave';

// This module imports no code, so any module may use it while loading, whatever the import order.

let currentSave: GameSave | null = null;

/** The record of the running game, always the same object while that game runs. */
export function getCurrentSave(): GameSave | null {
  return currentSave;
}

/** Only the slot operations call this: they change the clock in the same step. */
export function setCurrentSave(save: GameSave | null): void {
  currentSave = save;
}

/**
 * A value that belongs to the loaded game. It is created on first use, and again after another game (or none) has
 * been loaded.
 */
export function perSave<Value>(create: (save: GameSave | null) => Value): () => Value {
  let cached: { save: GameSave | null; value: Value } | null = null;
  return () => {
    const save = currentSave;
    if (!cached || cached.save !== save) cached = { save, value: create(save) };
    return cached.value;
  };
}
