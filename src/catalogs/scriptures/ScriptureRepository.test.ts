/*
 * Exercises the repository against a real save object: each test installs a save, acts through the
 * static methods, then compares both the return values and the raw `scriptures` section. The
 * installed save and the current listener's unsubscribe function are module variables shared by
 * the tests. A fresh save goes in before each test, and the listener is removed afterwards so that
 * it can't record events from a later test.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { ScriptureRepository } from './ScriptureRepository';
import type { ScriptureChangeEvent } from './ScriptureSection';

const GONGFA = 'gongfa_fan_universal';
const PILL = 'juqi_danfang';
const ARRAY = 'luanren_zhentu';

/**
 * Assertions read this object directly to see what the repository wrote, so it must be the same
 * one that the service receives.
 */
let save: GameSave;

/** The repository uses only one section, so the rest of the save is omitted. */
function play(scriptures: unknown): void {
  save = { scriptures } as unknown as GameSave;
  GameSaveService.replaceCurrentSave(save);
}

function recordEvents(): ScriptureChangeEvent[] {
  const events: ScriptureChangeEvent[] = [];
  unsubscribe = ScriptureRepository.onChanged(event => events.push(event));
  return events;
}

let unsubscribe = () => {};

beforeEach(() => play(undefined));
afterEach(() => unsubscribe());

describe('scripture library', () => {
  it('puts a damaged section in order as soon as it binds, and keeps ids it does not know', () => {
    play({
      collectedIds: ['lost', PILL, GONGFA, GONGFA, '', 5],
      unseenIds: [PILL, ARRAY],
      copyCounts: { [GONGFA]: 2.7, [PILL]: 'many' },
    });
    const events = recordEvents();
    // The result is unused: the call makes sure the section has been read, and so bound to the new
    // save, before the raw data is compared.
    ScriptureRepository.list();
    expect(save.scriptures).toEqual({
      collectedIds: [GONGFA, PILL, 'lost'],
      unseenIds: [PILL],
      copyCounts: { [GONGFA]: 2, [PILL]: 1, lost: 1 },
    });
    expect(ScriptureRepository.has('lost')).toBe(true);
    // The unknown id stays in the save and counts as held, but without a definition it can't be
    // listed.
    expect(ScriptureRepository.list().map(({ id, isNew, quantity }) => [id, isNew, quantity])).toEqual([
      [GONGFA, false, 2],
      [PILL, true, 1],
    ]);
    expect(events).toEqual([]);
  });

  it('collects each scripture once, in catalog order, and notifies listeners after the save is up to date', () => {
    const events: unknown[] = [];
    // Reading the save inside the listener proves the order: the sorted state is in place before
    // the event goes out. The event keeps the order of arrival, while the save uses catalog order.
    unsubscribe = ScriptureRepository.onChanged(({ ids }) =>
      events.push([ids, save.scriptures.collectedIds]),
    );
    expect(ScriptureRepository.collectMany([ARRAY, GONGFA, ARRAY, 'lost', PILL])).toBe(3);
    expect(events).toEqual([
      [
        [ARRAY, GONGFA, PILL],
        [GONGFA, PILL, ARRAY],
      ],
    ]);
    expect(ScriptureRepository.collect(GONGFA)).toBe(false);
    expect(ScriptureRepository.collect('lost')).toBe(false);
    expect([ScriptureRepository.getQuantity(GONGFA), events.length]).toEqual([1, 1]);
  });

  it('adds whole copies and marks what arrives as new, unless asked not to', () => {
    const events = recordEvents();
    const arrived = [
      { id: PILL, quantity: 2.9 },
      { id: PILL, quantity: 1 },
    ];
    // Fractions are cut per entry, so 2.9 and 1 give 2 + 1 = 3.
    expect(ScriptureRepository.addCopies(arrived)).toBe(3);
    expect(events).toEqual([{ ids: [PILL], newlyCollectedIds: [PILL] }]);

    ScriptureRepository.markSeen(PILL);
    expect(ScriptureRepository.addCopies([{ id: PILL, quantity: 1 }], false)).toBe(1);
    expect(save.scriptures).toMatchObject({ unseenIds: [], copyCounts: { [PILL]: 4 } });
    ScriptureRepository.addCopies([{ id: PILL, quantity: 1 }]);
    expect(save.scriptures.unseenIds).toEqual([PILL]);
  });

  it('leaves the save alone when nothing changes', () => {
    const events = recordEvents();
    ScriptureRepository.collect(PILL, false);
    const before = save.scriptures;
    // Each of these quantities counts as zero copies.
    const nothing = [0, -3, Number.NaN, Number.POSITIVE_INFINITY].map(quantity => ({ id: GONGFA, quantity }));
    expect(ScriptureRepository.addCopies(nothing)).toBe(0);
    ScriptureRepository.markSeen(PILL);
    // `toBe` compares identity: `markSeen` edits the state in place, and adding nothing must not
    // replace it.
    expect(save.scriptures).toBe(before);
    expect(events).toHaveLength(1);
  });

  it('clears a mark in the save without notifying listeners', () => {
    ScriptureRepository.collect(PILL);
    const events = recordEvents();
    ScriptureRepository.markSeen(PILL);
    expect([save.scriptures.unseenIds, events]).toEqual([[], []]);
  });

  it('never carries the old library into another game', () => {
    ScriptureRepository.collect(PILL);
    play({ collectedIds: [GONGFA] });
    expect([ScriptureRepository.has(PILL), ScriptureRepository.has(GONGFA)]).toEqual([false, true]);
  });
});
