/*
 * Exercises `SaveSection` and `perSave` against small hand-made records instead of a real game.
 * Tests that need a section build their own, so no binding survives from an earlier one, and
 * `load` makes a new record the current game. That game is module-wide state, which is why it is
 * reset to null after each test.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { readObject, readWhole } from '../../base/fields';
import { perSave, setCurrentSave } from './currentSave';
import type { GameSave } from './GameSave';
import { SaveSection } from './SaveSection';

interface Bell {
  rings: number;
}

function load(fields: { bell?: unknown }): GameSave & { bell?: unknown } {
  const save = { time: { totalMonths: 7 }, ...fields } as GameSave;
  setCurrentSave(save);
  return save;
}

function createBell() {
  const normalize = vi.fn((stored: unknown) =>
    readObject<Bell>(stored, { rings: rings => readWhole(rings, 0) }),
  );
  const bell = new SaveSection<'bell', Bell, string>({
    key: 'bell',
    // The default tells where it came from: 7 rings when `load` gave the month, 0 when no game is
    // loaded.
    create: ({ month }) => ({ rings: month }),
    normalize,
  });
  return { bell, normalize };
}

afterEach(() => setCurrentSave(null));

describe('SaveSection', () => {
  it('repairs the section once for each game and shares it with the record', () => {
    const { bell, normalize } = createBell();
    const first = load({ bell: { rings: 2.5 } });
    bell.state.rings++;
    bell.commit('rung');
    expect(first.bell).toEqual({ rings: 3 });
    // The first read writes the repaired object back into the record, so `commit` finds the same
    // object there and needn't repair it again.
    expect(normalize).toHaveBeenCalledOnce();

    load({ bell: { rings: 'many' } });
    expect(bell.state.rings++).toBe(0);
    expect(first.bell).toEqual({ rings: 3 });
  });

  it('follows a field that was replaced in the record', () => {
    const { bell } = createBell();
    const save = load({ bell: { rings: 1 } });
    bell.load();
    save.bell = { rings: 9.5 };
    expect(bell.state.rings).toBe(9);
  });

  it('adds a missing section at the first commit, before the listeners run', () => {
    const { bell } = createBell();
    const save = load({});
    const heard: unknown[] = [];
    const stop = bell.onChanged(change => heard.push(change, save.bell));
    bell.state.rings++;
    // Reading has made a default of 7 rings, now raised to 8, but it stays in the binding until
    // `commit` puts it in the record.
    expect(save).not.toHaveProperty('bell');
    bell.commit('rung');
    stop();
    bell.commit('unheard');
    expect(heard).toEqual(['rung', { rings: 8 }]);
  });

  it('keeps changes made without a game out of the next one', () => {
    const { bell } = createBell();
    bell.state.rings = 99;
    bell.commit('rung');
    // With no game, both the save and the stored value still match the binding, so the changed
    // default lives on until `load` changes the save.
    expect(bell.state.rings).toBe(99);
    load({});
    expect(bell.state.rings).toBe(7);
  });

  it('collects live state, and leaves the record alone when there is none', () => {
    let live: Bell | null = null;
    const bell = new SaveSection({ key: 'bell', create: () => ({ rings: 0 }), collect: () => live });
    const save = load({ bell: { rings: 1 } });
    bell.collectInto(save);
    expect(save.bell).toEqual({ rings: 1 });
    live = { rings: 2 };
    bell.collectInto(save);
    expect(save.bell).toBe(live);
  });
});

it('perSave keeps a value while its game is loaded', () => {
  const getCache = perSave(save => ({ save }));
  expect(getCache().save).toBeNull();
  const first = load({});
  expect(getCache()).toBe(getCache());
  expect(getCache().save).toBe(first);
  const second = load({});
  expect(getCache().save).toBe(second);
});
