import type { GameSave } from '../../src/core/save/GameSave';

/** A copy of the value with some of its JSON text replaced. */
function rewrite<Value>(value: Value, pattern: RegExp, replacement: string): Value {
  return JSON.parse(JSON.stringify(value).replace(pattern, replacement));
}

/** The record without what a load is allowed to change. Most sections are shared with it, not copied. */
function toComparable(save: GameSave): object {
  const { updatedAt, persistenceRevision, persistenceChecksum, ...game } = save;
  // A founder's id ends in a running number that changes at every load, and parties of all kinds refer to it.
  const [training, tasks, auctionEvents, secretRealms] = rewrite(
    [game.training, game.tasks, game.world.auctionEvents, game.world.secretRealms],
    /(disciple_[a-z0-9]+)_\d+/g,
    '$1',
  );
  // A member who has come home is idle, and cultivates after a load.
  const disciples = rewrite(game.disciples ?? null, /"status":"idle"/g, '"status":"cultivating"');
  // A load drops the reason why a sacrifice waits; the next attempt sets it again.
  const sacrificeSlots = game.talismanSacrificePlatform.slots.map(
    ({ continuousWaitReason, ...slot }) => slot,
  );
  const talismanSacrificePlatform = { ...game.talismanSacrificePlatform, slots: sacrificeSlots };
  const world = { ...game.world, auctionEvents, secretRealms };
  return { ...game, world, training, tasks, disciples, talismanSacrificePlatform };
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

const listStoredKeys = (record: Record<string, unknown>) =>
  Object.keys(record).filter(key => record[key] !== undefined);

/** Walking the two records is ten times faster than serializing them. The path is only built for a difference. */
function findInValues(before: unknown, after: unknown): string | null {
  if (before === after) return null;
  if (!isObject(before) || !isObject(after)) {
    return `: ${JSON.stringify(before)} became ${JSON.stringify(after)}`;
  }
  const keysBefore = listStoredKeys(before);
  const keysAfter = listStoredKeys(after);
  const hasSameKeys =
    keysBefore.length === keysAfter.length && keysBefore.every((key, index) => key === keysAfter[index]);
  for (const key of hasSameKeys ? keysBefore : new Set([...keysBefore, ...keysAfter])) {
    const difference = findInValues(before[key], after[key]);
    if (difference) return `.${key}${difference}`;
  }
  return hasSameKeys ? null : ': the order of its keys changed';
}

/** Describes the first difference between two games; null when there is none. */
export function findDifference(before: GameSave, after: GameSave): string | null {
  const difference = findInValues(toComparable(before), toComparable(after));
  return difference && `save${difference}`;
}
