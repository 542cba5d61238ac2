import type { GameSave } from '../../src/core/save/GameSave';

/** The record as JSON, without the fields that describe the last write rather than the game. */
export function toComparableText(save: GameSave): string {
  const { updatedAt, persistenceRevision, persistenceChecksum, ...game } = save;
  // A founder's id ends in a running number that changes at every load, and parties of all kinds refer to it.
  const [training, tasks, auctionEvents, secretRealms] = JSON.parse(
    JSON.stringify([game.training, game.tasks, game.world.auctionEvents, game.world.secretRealms]).replace(
      /(disciple_[a-z0-9]+)_\d+/g,
      '$1',
    ),
  );
  // A member who has come home is idle, and cultivates after a load.
  const disciples = JSON.parse(
    JSON.stringify(game.disciples ?? null).replaceAll('"status":"idle"', '"status":"cultivating"'),
  );
  // A load drops the reason why a sacrifice waits; the next attempt sets it again.
  const sacrificeSlots = game.talismanSacrificePlatform.slots.map(
    ({ continuousWaitReason, ...slot }) => slot,
  );
  const talismanSacrificePlatform = { ...game.talismanSacrificePlatform, slots: sacrificeSlots };
  const world = { ...game.world, auctionEvents, secretRealms };
  return JSON.stringify({ ...game, world, training, tasks, disciples, talismanSacrificePlatform });
}

function findInValues(before: unknown, after: unknown, path: string): string | null {
  if (Object.is(before, after)) return null;
  if (typeof before !== 'object' || typeof after !== 'object' || !before || !after) {
    return `${path}: ${JSON.stringify(before)} became ${JSON.stringify(after)}`;
  }
  const [keysBefore, keysAfter] = [Object.keys(before), Object.keys(after)];
  for (const key of new Set([...keysBefore, ...keysAfter])) {
    const difference = findInValues(Reflect.get(before, key), Reflect.get(after, key), `${path}.${key}`);
    if (difference) return difference;
  }
  return keysBefore.join() === keysAfter.join() ? null : `${path}: the order of its keys changed`;
}

/** Describes the first difference between two JSON texts; null when there is none. */
export function findDifference(before: string, after: string): string | null {
  return before === after ? null : findInValues(JSON.parse(before), JSON.parse(after), 'save');
}
