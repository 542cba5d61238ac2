/*
 * Plays a slot the way browser windows would and checks which game the next load finds after
 * saving, leaving, folding, deleting, damage or failed reads. `beforeEach` stores a game of month
 * 1, and the tests then open `Tab` objects that meet in the shared `driver` and its `notes`. A
 * save writes the whole text asynchronously, while leaving synchronously stores a delta that the
 * next `Tab.open` lays over the file. Months serve as labels for states, so most outcomes are read
 * off `totalMonths`. Failures come from spies on the driver, from edited notes, or from a proxy
 * that halts one window between two storage calls.
 */
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { mulberry32 } from '../../../base/random';
import { createTestSave } from '../../../testing';
import { FakeNoteStore } from '../../../testing/fakes/FakeNoteStore';
import { IndexedDbTextDriver } from '../../storage/IndexedDbTextDriver';
import { MemoryTextDriver } from '../../storage/MemoryTextDriver';
import type { TextStorageDriver } from '../../storage/TextStorageDriver';
import type { GameSave } from '../GameSave';
import { streamRecord } from './RecordSnapshot';
import { SaveFiles } from './SaveFiles';
import { summarizeSave } from './SaveSlots';
import { EncodedText } from './SaveText';

const SLOT = 'slot_1';
const MAIN = 'slots/slot_1.json';
/**
 * Must equal the key that `SlotNotes` builds from the slot id and the note's name, because the
 * tests read and damage the note directly in the store.
 */
const DELTA = 'vorelune2/slot_1/delta';
const STALE = '存档已在另一个窗口中更新';

type Person = { id: string; name: string; age: number; skills: number[] };
type Game = GameSave & { people: Person[] };

let notes: FakeNoteStore;
let driver: TextStorageDriver;

/** One browser window that plays the slot. */
class Tab {
  /**
   * The driver is looked up through a function, so a test may assign another one to `driver`
   * before it opens its tabs.
   */
  readonly files = new SaveFiles(() => driver);
  game!: Game;
  isRecovered = false;

  /**
   * Loads the slot as a reload of the page would, and begins the session with exactly what was
   * read. The slot must hold a game.
   */
  static async open(): Promise<Tab> {
    const tab = new Tab();
    const stored = (await tab.files.readSlot(SLOT))!;
    tab.files.beginSession(SLOT, stored);
    return Object.assign(tab, { game: stored.record, isRecovered: stored.isRecovered });
  }

  /**
   * The month, the revision and the text are all fixed before the first wait. A caller may
   * therefore go on changing the game, or leave, while the returned promise is pending.
   */
  save(month: number): Promise<void> {
    const revision = this.playUntil(month);
    const parts: Uint8Array[] = [];
    // Each part is copied, so the collected parts stay intact even if the stream reuses its
    // memory.
    streamRecord(this.game, part => parts.push(part.slice()));
    // `Buffer.concat` may return a view into Node's shared pool. The outer constructor copies it
    // into a buffer that holds nothing but this text.
    const text = new EncodedText(new Uint8Array(Buffer.concat(parts)));
    return this.files.writeSlot(SLOT, { text, revision, summary: summarizeSave(this.game) });
  }

  /**
   * Synchronous, unlike `save`. The result is false when no note could be left, be it for lack of
   * room or because another window has written.
   */
  leave(month: number): boolean {
    this.playUntil(month);
    return this.files.writeOnLeaving(this.game);
  }

  /**
   * Every save or leave raises the revision by one, even if it is then refused. A game without a
   * revision counts as 0 and gets 1.
   */
  private playUntil(month: number): number {
    this.game.time.totalMonths = month;
    return (this.game.persistenceRevision = (this.game.persistenceRevision ?? 0) + 1);
  }
}

/**
 * Opens a fresh tab, so the month includes a delta note that applies, not just what the file says.
 */
const readMonth = async () => (await Tab.open()).game.time.totalMonths;

function createPerson(random: () => number): Person {
  const skills = Array.from({ length: 200 }, () => Math.floor(random() * 100));
  // Spreading splits the string by characters, so the surrogate pair stays whole. If `skills[0]`
  // is 42, 42 % 4 is 2 and the name is 𠮷 three times: six UTF-16 units, but twelve bytes in UTF-8.
  return { id: `npc_${random()}`, name: [...'云青𠮷山'][skills[0] % 4].repeat(3), age: 20, skills };
}

/** A driver whose user stands still after that many calls, until `meanwhile` has ended. */
function freezeAfter(
  driver: TextStorageDriver,
  calls: number,
  meanwhile: () => Promise<void>,
): TextStorageDriver {
  let callsLeft = calls;
  return new Proxy(driver, {
    get(target, name) {
      const member = Reflect.get(target, name);
      // Members that aren't functions, such as the notes, are passed on as they are and don't
      // count as calls.
      if (typeof member !== 'function') return member;
      return async (...args: unknown[]) => {
        // The method runs on the real driver, so calls that the driver makes to itself aren't
        // counted.
        const result = await member.apply(target, args);
        // True exactly once, since the counter then goes below zero. With `calls` = 2 it is seen
        // as 2, 1 and 0: the third call has done its work, but its caller gets the result only
        // after `meanwhile`.
        if (callsLeft-- === 0) await meanwhile();
        return result;
      };
    },
  });
}

beforeEach(async () => {
  for (const method of ['warn', 'info'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  notes = new FakeNoteStore();
  driver = Object.assign(new MemoryTextDriver(), { notes });
  const random = mulberry32(1);
  const first = new Tab();
  first.game = { ...createTestSave(), people: Array.from({ length: 500 }, () => createPerson(random)) };
  // Month 1 is the state that the tests for damaged notes expect to fall back to.
  await first.save(1);
});

describe('leaving the page', () => {
  it('keeps every change that was made in place, session after session, in a note far smaller than the file', async () => {
    const random = mulberry32(2);
    const pick = (people: Person[]) => Math.floor(random() * people.length);
    let tab = await Tab.open();
    for (let month = 2; month < 30; month++) {
      const { people } = tab.game;
      people[pick(people)].age++;
      // 𠮹 and 𠮷 share their first UTF-16 unit and their first three UTF-8 bytes, so a comparison
      // unit by unit or byte by byte finds the difference in the middle of a character.
      people[pick(people)].name = month % 2 ? '𠮹𠮷岚' : '云青';
      people.splice(pick(people), 1);
      people.splice(pick(people), 0, createPerson(random));
      // The inner `splice` runs first, so this moves one person to the end and the number of
      // people stays the same.
      people.push(...people.splice(pick(people), 1));
      // In months 7, 14, 21 and 28 the delta follows a whole save in the same session; in the
      // others the session starts from a game that was itself restored with a note.
      if (month % 7 === 0) await tab.save(month);
      expect(tab.leave(month)).toBe(true);
      expect(notes.getItem(DELTA)!.length).toBeLessThan((await driver.readText(MAIN))!.length / 20);
      const left = tab.game;
      tab = await Tab.open();
      expect([tab.game, tab.isRecovered]).toEqual([left, false]);
    }
  });

  it('needs only a few characters for each changed number when everybody has aged', async () => {
    const tab = await Tab.open();
    const { people } = tab.game;
    people.splice(100, 1);
    for (const person of people) {
      // 20 becomes 100.5, so the text grows as well as changes, and everything behind it shifts. A
      // skill of 95 likewise becomes 102.
      person.age += 80.5;
      for (const index of [10, 30, 50, 70]) person.skills[index] += 7;
    }
    // The comma stands inside a string, amid changed lists where commas separate numbers.
    people[200].name = '青云,𠮹';
    // 499 people with five changed numbers each make 2,495 numbers; at 20 for each, the quota is
    // 49,900.
    notes.quota = people.length * 5 * 20;
    expect(tab.leave(2)).toBe(true);
    expect((await Tab.open()).game).toEqual(tab.game);
  });

  it.each([0, 1, 2])('loses nothing when a write in flight gets through %i of its two steps', async steps => {
    const tab = await Tab.open();
    const replace = driver.replaceText.bind(driver);
    let stepsLeft = steps;
    const cut = vi.spyOn(driver, 'replaceText').mockImplementation(async (path, text) => {
      // With `steps` = 1 the first replacement passes and the second fails, as if the page had
      // vanished between them.
      if (stepsLeft-- <= 0) throw new Error('the page is gone');
      await replace(path, text);
    });
    // The rejection is caught at once, because nobody awaits this promise until the page has been
    // left.
    const inFlight = tab.save(5).catch(() => {});
    expect(tab.leave(6)).toBe(true);
    await inFlight;
    const next = await Tab.open();
    // Whichever step the write of month 5 reached, the note must still find the text it builds on
    // and lead to month 6.
    expect([next.game, next.isRecovered]).toEqual([tab.game, false]);

    // The file that the note builds on must outlast the first step of the next write.
    stepsLeft = 1;
    await next.save(7).catch(() => {});
    cut.mockRestore();
    // Month 7 counts if its write got far enough; otherwise the note must still yield month 6.
    expect(await readMonth()).toBeGreaterThanOrEqual(6);
  });

  it('keeps the last whole state when the changes are too large for the note', async () => {
    notes.quota = 10_000;
    const tab = await Tab.open();
    expect(tab.leave(2)).toBe(true);
    // A copy is needed because the game is changed in place below, while the refused note must
    // leave this state readable.
    const whole = structuredClone(tab.game);
    const random = mulberry32(3);
    tab.game.people = tab.game.people.map(() => createPerson(random));
    expect(tab.leave(3)).toBe(false);
    expect((await Tab.open()).game).toEqual(whole);
  });

  // The second and third damage leave valid JSON, so parsing alone can't reveal them. A mark has
  // eight characters, so '0' matches no stored text.
  it.each([
    ['a changed character', (note: string) => note.replace('777', '778')],
    ['steps that are no list', (note: string) => JSON.stringify({ ...JSON.parse(note), steps: 7 })],
    ['another base', (note: string) => JSON.stringify({ ...JSON.parse(note), baseMark: '0' })],
  ])('falls back to the stored game, with a notice, for a note with %s', async (_, damage) => {
    (await Tab.open()).leave(777);
    notes.setItem(DELTA, damage(notes.getItem(DELTA)!));
    expect(await Tab.open()).toMatchObject({ game: { time: { totalMonths: 1 } }, isRecovered: true });
  });

  it('leaves no note behind after a newer write or a deletion', async () => {
    const tab = await Tab.open();
    tab.leave(2);
    await tab.save(13);
    expect(notes.getItem(DELTA)).toBeNull();
    tab.leave(14);
    await tab.files.deleteSlotFiles(SLOT);
    expect([notes.getItem(DELTA), await tab.files.readSummary(SLOT)]).toEqual([null, null]);
  });
});

describe('folding what a left page has noted', () => {
  // By default the fold runs in an instance that has not opened the slot. It goes through the
  // storage queue like other storage work.
  const fold = (files = new SaveFiles(() => driver)) =>
    files.enqueueStorageAction(() => files.foldDelta(SLOT));
  // Reads the file without the note, to show that the fold has really reached it.
  const readMain = async () => JSON.parse((await driver.readText(MAIN))!);

  it.each([0, 1, 2])(
    'never loses the state, when an older write had got through %i steps and the fold is cut short',
    async steps => {
      const tab = await Tab.open();
      const replace = driver.replaceText.bind(driver);
      let stepsLeft = steps;
      const cut = vi.spyOn(driver, 'replaceText').mockImplementation(async (path, text) => {
        if (stepsLeft-- <= 0) throw new Error('the page is gone');
        await replace(path, text);
      });
      const inFlight = tab.save(5).catch(() => {});
      tab.leave(6);
      await inFlight;
      // Each round allows the fold one more step than the last and starts from what the
      // interrupted round left behind. The loop ends once a fold gets far enough to remove the
      // note.
      for (stepsLeft = 0; notes.getItem(DELTA); ) {
        const allowed = stepsLeft;
        await fold().catch(() => {});
        expect(await Tab.open(), `after ${allowed} steps`).toMatchObject({
          game: tab.game,
          isRecovered: false,
        });
        stepsLeft = allowed + 1;
      }
      cut.mockRestore();
      expect(await readMain()).toEqual(tab.game);
      expect(JSON.parse((await driver.readText(`${MAIN}.bak`))!).time.totalMonths).toBeLessThan(6);
    },
  );

  it.each([
    ['saves', false],
    ['saves', true],
    ['leaves', false],
    ['leaves', true],
    ['deletes', false],
    ['deletes', true],
  ])(
    'never undoes what another window %s while the folding one is frozen; an older write was under way: %s',
    async (action, isOvertaken) => {
      const stored = (await driver.readText(MAIN))!;
      // Each round freezes the fold one call later. The round in which it finishes before its
      // freezing point leaves `isFrozen` false, and is the last.
      for (let calls = 0, isFrozen = true; isFrozen; calls++) {
        isFrozen = false;
        driver = new IndexedDbTextDriver(new IDBFactory(), notes);
        await driver.writeText(MAIN, stored);
        const left = await Tab.open();
        // Without an older write this is just false, and awaiting it below does nothing.
        const inFlight = isOvertaken && left.save(5);
        left.leave(6);
        await inFlight;

        let playing = left;
        const frozen = freezeAfter(driver, calls, async () => {
          isFrozen = true;
          // This tab uses the plain driver, since only the folding instance gets the frozen one.
          playing = await Tab.open();
          expect(playing.game.time.totalMonths).toBe(6);
          if (action === 'saves') await playing.save(100);
          else if (action === 'leaves') playing.leave(100);
          else await playing.files.deleteSlotFiles(SLOT);
        });
        // The fold may refuse to go on when it wakes up; what counts is the state found
        // afterwards.
        await fold(new SaveFiles(() => frozen)).catch(() => {});
        const found = await new SaveFiles(() => driver).readSlot(SLOT);
        const expected = !isFrozen ? 6 : action === 'deletes' ? null : 100;
        expect(found && summarizeSave(found.record).time?.totalMonths, `frozen after ${calls} calls`).toBe(
          expected,
        );
        // The window that saved must still be able to write after the other one has woken up.
        if (isFrozen && action === 'saves') await playing.save(101);
      }
    },
  );

  it('keeps a newer delta than the one that it folds', async () => {
    const tab = await Tab.open();
    tab.leave(2);
    const replace = driver.replaceText.bind(driver);
    // The page is left again just as the fold replaces its first text, so the note it would remove
    // is no longer the one it read.
    vi.spyOn(driver, 'replaceText').mockImplementationOnce(async (path, text) => {
      tab.leave(3);
      await replace(path, text);
    });
    await fold(tab.files);
    expect(await readMonth()).toBe(3);
  });

  it('leaves a damaged file to the next save, since another window may be about to replace it', async () => {
    const tab = await Tab.open();
    await tab.save(3333);
    tab.leave(7777);
    const damaged = (await driver.readText(MAIN))!.replace('3333', '3#33');
    await driver.writeText(MAIN, damaged);
    await expect(fold()).rejects.toThrow();
    expect([await driver.readText(MAIN), await readMonth()]).toEqual([damaged, 7777]);
  });

  it('leaves it to the next load to report a damaged delta, and removes an obsolete one', async () => {
    const tab = await Tab.open();
    tab.leave(777);
    const left = notes.getItem(DELTA)!;
    notes.setItem(DELTA, left.replace('777', '778'));
    await fold();
    expect(await Tab.open()).toMatchObject({ game: { time: { totalMonths: 1 } }, isRecovered: true });
    notes.setItem(DELTA, left);
    await fold();
    // The file already contains this delta, so the note is obsolete: the fold removes it and the
    // month stays 777.
    notes.setItem(DELTA, left);
    await fold();
    expect([notes.getItem(DELTA), await readMonth()]).toEqual([null, 777]);
  });
});

describe('two windows without a lock', () => {
  it.each(['save', 'leave'] as const)(
    'the idle one cannot write after the other one did a %s',
    async write => {
      const [playing, idle] = [await Tab.open(), await Tab.open()];
      await playing[write](12);
      // Each attempt raises the idle game's revision by two, so it ends six higher while the other
      // window's rose by one. A higher revision alone must not let it win.
      for (let attempt = 0; attempt < 3; attempt++) {
        await expect(idle.save(1)).rejects.toThrow(STALE);
        expect(idle.leave(1)).toBe(false);
      }
      expect(await readMonth()).toBe(12);
      await playing.save(13);
      expect(await readMonth()).toBe(13);
    },
  );

  it('are told apart by the file alone where there are no notes', async () => {
    // Without a store `isWrittenElsewhereSince` returns false whatever happened, so the stored
    // file has to reveal the other window's write.
    Object.assign(driver, { notes: undefined });
    const [playing, idle] = [await Tab.open(), await Tab.open()];
    await playing.save(12);
    await expect(idle.save(1)).rejects.toThrow(STALE);
    expect(await readMonth()).toBe(12);
  });

  it('do not bring back a game that the other one deleted', async () => {
    const [deleting, idle] = [await Tab.open(), await Tab.open()];
    await deleting.files.deleteSlotFiles(SLOT);
    await expect(idle.save(1)).rejects.toThrow(STALE);
  });
});

describe('a read that fails', () => {
  it('is tried again', async () => {
    await (await Tab.open()).save(13);
    // After two rejections the spy passes calls on to the real method. Month 13 without a recovery
    // notice shows that the load waited for the main file.
    vi.spyOn(driver, 'readText')
      .mockRejectedValueOnce(new Error('busy'))
      .mockRejectedValueOnce(new Error('busy'));
    expect(await Tab.open()).toMatchObject({ game: { time: { totalMonths: 13 } }, isRecovered: false });
  });

  it('for good is reported, and the file is neither passed over nor overwritten', async () => {
    const tab = await Tab.open();
    await tab.save(13);
    const read = driver.readText.bind(driver);
    // Only the main file fails. Other paths stay readable, yet the load must not quietly settle
    // for an older game.
    const failing = vi
      .spyOn(driver, 'readText')
      .mockImplementation(path => (path === MAIN ? Promise.reject(new Error('busy')) : read(path)));
    await expect(Tab.open()).rejects.toThrow('存档暂时无法读取');
    await expect(tab.save(14)).rejects.toThrow('存档暂时无法读取');
    failing.mockRestore();
    expect(await readMonth()).toBe(13);
    // The failed attempt must not shut the window out: it can save again once reading works.
    await tab.save(15);
    expect(await readMonth()).toBe(15);
  });
});

describe('the menu', () => {
  it('reads no file for a summary, except once for a game that was stored without one', async () => {
    (await Tab.open()).leave(9);
    const read = vi.spyOn(driver, 'readText');
    const countReads = async () => {
      read.mockClear();
      expect(await new Tab().files.readSummary(SLOT)).toMatchObject({ time: { totalMonths: 9 } });
      return read.mock.calls.length;
    };
    expect(await countReads()).toBe(0);
    notes.removeItem('vorelune2/slot_1/summary');
    // The file alone says month 1, so the rebuilt summary must take the delta into account. The
    // first read stores it again, hence 1 and then 0.
    expect([await countReads(), await countReads()]).toEqual([1, 0]);
  });

  it('stops listing a game as readable once its load has failed', async () => {
    // The summary note of the earlier save still exists, so only the failed load can make the menu
    // report the damage.
    await driver.writeText(MAIN, '{"cut');
    await expect(Tab.open()).rejects.toThrow('校验未通过');
    await expect(new Tab().files.readSummary(SLOT)).rejects.toThrow('校验未通过');
  });

  it('parses the chosen game once, also with a note to lay over it', async () => {
    (await Tab.open()).leave(9);
    const parse = vi.spyOn(JSON, 'parse');
    await Tab.open();
    // 500 people with 200 skills each take over 200,000 characters, so the limit counts parses of
    // the whole game and ignores those of the small notes.
    expect(parse.mock.calls.filter(([text]) => text.length > 100_000)).toHaveLength(1);
    parse.mockRestore();
  });
});
