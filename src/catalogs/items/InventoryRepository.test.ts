/*
 * Runs InventoryRepository against the GameSaveService it reads in the game, with a small
 * hand-made save in place of a full one. `load` installs such a save, `save` keeps hold of the
 * same object, and `events` gathers what the repository announces. The cases check three things
 * side by side: the return value, the data written back into the save, and the events sent. Each
 * test starts from an empty warehouse, so none relies on stock left by another.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { InventoryRepository } from './InventoryRepository';
import type { InventoryChangeEvent } from './WarehouseSection';

/**
 * Kept so that a test can inspect the installed object itself: the repository edits the save in
 * place, and its changes show here without saving again.
 */
let save: GameSave | null;

let events: InventoryChangeEvent[];

/**
 * Entries are `unknown` and the save is cast, so that tests can pass malformed data that the types
 * would forbid.
 */
function load(items: Record<string, unknown>, lockedItemIds?: unknown): void {
  save = { warehouse: { items, lockedItemIds } } as unknown as GameSave;
  GameSaveService.replaceCurrentSave(save);
}

beforeEach(() => {
  load({});
  events = [];
  // Vitest runs the function returned from `beforeEach` as cleanup. Without it, listeners of
  // earlier tests would stay subscribed and push each event into the shared `events` several
  // times.
  const stop = InventoryRepository.onChanged(event => events.push(event));
  return stop;
});

describe('warehouse', () => {
  it('cleans what a save file holds and follows the running game', () => {
    // Quantities are cut to whole numbers, 2.9 to 2, and entries with zero, no quantity or null
    // are dropped. Of the locks, the number, the empty string and the repeated id go, which leaves
    // one.
    load(
      { iron_ore: { quantity: 2.9, isNew: true }, lead_ore: { quantity: 0 }, tin_ore: {}, gold_ore: null },
      ['pill_juqi', 7, '', 'pill_juqi'],
    );
    expect(InventoryRepository.list()).toEqual([{ id: 'iron_ore', quantity: 2, isNew: true }]);
    expect(save?.warehouse).toEqual({
      items: { iron_ore: { quantity: 2, isNew: true } },
      lockedItemIds: ['pill_juqi'],
    });
    // No explicit reload follows the swap: the next query must already answer from the new save,
    // without stock or locks carried over from the old one.
    load({ tin_ore: { quantity: 5 } });
    expect(InventoryRepository.getQuantity('iron_ore')).toBe(0);
    expect(InventoryRepository.isLocked('pill_juqi')).toBe(false);
    expect(save?.warehouse).toEqual({
      items: { tin_ore: { quantity: 5, isNew: false } },
    });
    GameSaveService.replaceCurrentSave(null);
    expect(InventoryRepository.list()).toEqual([]);
    expect(InventoryRepository.setLocked('pill_juqi', true)).toBe(false);
  });

  it('drops an emptied stack and appends it anew', () => {
    InventoryRepository.add('iron_ore', 3);
    InventoryRepository.add('tin_ore', 1, false);
    // Adding with `markNew` false doesn't clear a flag that is already set, so 3 new and 1
    // ordinary ore make a stack of 4 that is still new.
    InventoryRepository.add('iron_ore', 1, false);
    expect(InventoryRepository.list()[0]).toEqual({ id: 'iron_ore', quantity: 4, isNew: true });
    expect(InventoryRepository.remove('iron_ore', 5)).toBe(false);
    // Taking exactly 4 deletes the key, so the ore added next goes behind `tin_ore` instead of
    // regaining its first place.
    expect(InventoryRepository.remove('iron_ore', 4)).toBe(true);
    InventoryRepository.add('iron_ore', 1);
    expect(InventoryRepository.list().map(stack => stack.id)).toEqual(['tin_ore', 'iron_ore']);
    InventoryRepository.markSeen('iron_ore');
    expect(InventoryRepository.list()[1].isNew).toBe(false);
    expect(InventoryRepository.has('zinc_ore', 0)).toBe(true);
  });

  it('takes a batch whole or not at all, with one event', () => {
    InventoryRepository.add('iron_ore', 4);
    events.length = 0;
    // Either entry alone fits into the 4 in stock, but together they need 5. The counts must be
    // summed by id before they are compared.
    const twice = [
      { id: 'iron_ore', count: 3 },
      { id: 'iron_ore', count: 2 },
    ];
    expect(InventoryRepository.removeMany(twice)).toBe(false);
    expect(InventoryRepository.getQuantity('iron_ore')).toBe(4);
    // A count of 0 is skipped. With nothing left to take, the call succeeds and sends no event.
    expect(InventoryRepository.removeMany([{ id: 'iron_ore', count: 0 }])).toBe(true);
    expect(events).toEqual([]);
    // The NaN entry is left out of the event too. Iron rises to 5, just enough for `twice`, whose
    // two entries share one id and so are reported as unbatched.
    InventoryRepository.addMany([
      { id: 'iron_ore', count: 1 },
      { id: 'tin_ore', count: 2 },
      { id: 'lead_ore', count: Number.NaN },
    ]);
    expect(InventoryRepository.removeMany(twice)).toBe(true);
    expect(events).toEqual([
      { id: '', ids: ['iron_ore', 'tin_ore'], added: true, batched: true },
      { id: 'iron_ore', ids: ['iron_ore'], added: false, batched: false },
    ]);
    expect(InventoryRepository.list().map(stack => stack.id)).toEqual(['tin_ore']);
  });

  it('ignores amounts that are no numbers', () => {
    InventoryRepository.add('iron_ore', Number.NaN);
    InventoryRepository.add('iron_ore', Number.POSITIVE_INFINITY);
    expect(InventoryRepository.remove('iron_ore', Number.NaN)).toBe(false);
    expect(InventoryRepository.list()).toEqual([]);
    expect(events).toEqual([]);
  });

  it('keeps locked products from services, not from the player', () => {
    InventoryRepository.add('pill_juqi', 2);
    expect(InventoryRepository.setLocked('iron_ore', true)).toBe(false);
    expect(InventoryRepository.setLocked('pill_juqi', true)).toBe(true);
    // Setting the state that already holds returns false, as does locking an ore, whose kind can't
    // be locked.
    expect(InventoryRepository.setLocked('pill_juqi', true)).toBe(false);
    expect(save?.warehouse.lockedItemIds).toEqual(['pill_juqi']);
    expect(InventoryRepository.getAutoUsableQuantity('pill_juqi')).toBe(0);
    expect(InventoryRepository.remove('pill_juqi', 1, true)).toBe(false);
    expect(InventoryRepository.remove('pill_juqi', 1)).toBe(true);
    // This takes the last pill although it is locked, and the lock outlives the stack.
    expect(InventoryRepository.removeMany([{ id: 'pill_juqi', count: 1 }])).toBe(true);
    expect(InventoryRepository.isLocked('pill_juqi')).toBe(true);
    events.length = 0;
    expect(InventoryRepository.setLocked('pill_juqi', false)).toBe(true);
    expect(events).toEqual([{ id: 'pill_juqi', added: true, lockChanged: true }]);
    expect(save?.warehouse).not.toHaveProperty('lockedItemIds');
  });
});
