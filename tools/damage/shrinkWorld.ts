import { CHECKSUM_KEY } from '../../src/core/save/files/SaveText';
import type { GameSave } from '../../src/core/save/GameSave';

/** Of each force, besides those whom the rest of the record names. */
const KEPT_MEMBERS = 1;

/**
 * The record as JSON, without the members of other forces that nothing refers to. They are nine tenths of a record, so
 * it then loads ten times as fast.
 */
export function shrinkWorld(text: string): string {
  const save: GameSave = JSON.parse(text);
  const { forceRosters = {}, ...world } = save.world;
  const named = new Set(JSON.stringify({ ...save, world }).split('"'));
  for (const [forceId, roster] of Object.entries(forceRosters)) {
    forceRosters[forceId] = roster.filter(({ disciple }, i) => i < KEPT_MEMBERS || named.has(disciple.id));
  }
  delete save[CHECKSUM_KEY];
  return JSON.stringify(save);
}
