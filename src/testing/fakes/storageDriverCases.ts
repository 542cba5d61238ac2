/*
 * Describes the behaviour of a text store as a list of named cases that any caller can run. Each
 * `run` opens its own driver, changes some entries, reads them back and compares them through
 * `expectSame`, whose error rejects the promise; a case that resolves has passed. The cases expect
 * a store without entries from an earlier run, since some begin by checking that a file is
 * missing.
 */
import { serializeSaveText } from '../../core/save/files/SaveText';
import { storeText } from '../../core/save/files/storeText';
import type { TextStorageDriver } from '../../core/storage/TextStorageDriver';

/** One store under test. `reopen` gives a new driver for the same texts, as after a reload of the page. */
export interface StoreUnderTest {
  open(): TextStorageDriver;
  reopen?(): TextStorageDriver;
}

export interface StorageDriverCase {
  name: string;
  run(store: StoreUnderTest): Promise<void>;
}

function expectSame(actual: unknown, expected: unknown, what: string): void {
  if (actual === expected) return;
  // `JSON.stringify` returns undefined for undefined, hence the fallback. The cut keeps a text of
  // two million characters out of the error message.
  const show = (value: unknown) => (JSON.stringify(value) ?? 'undefined').slice(0, 80);
  throw new Error(`${what}: expected ${show(expected)}, got ${show(actual)}`);
}

/** The contract of every storage driver. It needs no test runner, so it runs under Node and in a real browser. */
export function storageDriverCases(): StorageDriverCase[] {
  return [
    {
      name: 'returns any text exactly as it was stored',
      async run(store) {
        const driver = store.open();
        // The samples cover an empty text, a character that takes two UTF-16 units, a null
        // character, characters that JSON escapes, and about 6 MB of UTF-8. They share one path,
        // so each must replace the one before it completely.
        const texts = ['', '仙元十二年，𠮷祥门立派。\u0000\n"\\', '山'.repeat(2_000_000)];
        for (const text of texts) {
          await driver.replaceText('slots/text.json', text);
          expectSame(await driver.readText('slots/text.json'), text, 'text');
        }
        // Nothing has created these folders, so the driver must cope with that by itself.
        await driver.writeText('slots/deep/er/text.json', 'x');
        expectSame(await driver.readText('slots/deep/er/text.json'), 'x', 'text in new folders');
      },
    },
    {
      name: 'finds an entry under every spelling of its path',
      async run(store) {
        const driver = store.open();
        await driver.writeText('\\settings\\audio.json', 'a');
        for (const path of ['settings/audio.json', '//settings/audio.json', 'settings\\audio.json']) {
          expectSame(await driver.readText(path), 'a', path);
        }
      },
    },
    {
      name: 'distinguishes missing from empty, and ignores the deletion of a missing file',
      async run(store) {
        const driver = store.open();
        expectSame(await driver.readText('none.json'), null, 'never written');
        expectSame(await driver.exists('none.json'), false, 'exists');
        await driver.delete('none.json');
        await driver.writeText('some.json', '');
        // An empty text is falsy, so a driver that tests the text instead of the entry fails here.
        expectSame(await driver.exists('some.json'), true, 'exists when empty');
        await driver.delete('some.json');
        expectSame(await driver.readText('some.json'), null, 'deleted');
      },
    },
    {
      name: 'leaves no temporary file after a replace',
      async run(store) {
        const driver = store.open();
        await driver.replaceText('index.json', 'first');
        // Unlike the first replace, this one meets an existing file.
        await driver.replaceText('index.json', 'second');
        expectSame(await driver.readText('index.json'), 'second', 'text');
        expectSame(await driver.exists('index.json.tmp'), false, 'temporary file');
      },
    },
    {
      name: 'keeps the last valid text as the backup, and never a damaged one',
      async run(store) {
        const driver = store.open();
        const [first, second, third] = [1, 2, 3].map(revision => serializeSaveText({ revision }));
        const commit = (text: string, keepsBackup = true) =>
          storeText(driver, 'slots/a.json', text, {
            keepsBackup,
            // No text may count as valid merely because it lacks a checksum.
            isValidWithoutChecksum: () => false,
          });
        await commit(first);
        // The first commit has no predecessor to keep, so there must be no backup yet.
        expectSame(await driver.readText('slots/a.json.bak'), null, 'backup of nothing');
        await commit(second);
        expectSame(await driver.readText('slots/a.json.bak'), first, 'backup');
        // Cutting off the last nine characters damages the current file, as an interrupted write
        // would. The next commit must not copy it over the backup, which therefore stays `first`
        // while the file becomes `third`.
        await driver.writeText('slots/a.json', second.slice(0, -9));
        await commit(third);
        expectSame(await driver.readText('slots/a.json'), third, 'text');
        expectSame(await driver.readText('slots/a.json.bak'), first, 'backup beside a damaged file');
        // The file now holds the valid `third`, which would become the backup if `keepsBackup`
        // were true. With false, `first` has to survive.
        await commit(second, false);
        expectSame(await driver.readText('slots/a.json'), second, 'text without a new backup');
        expectSame(await driver.readText('slots/a.json.bak'), first, 'backup that must stay');
      },
    },
    {
      name: 'replaces nothing if another window has stored something since the old text was read',
      async run(store) {
        const driver = store.open();
        // Only a browser has several windows.
        if (driver.name !== 'indexed-db') return;
        await driver.writeText('slots/b.json', 'newer');
        await driver.writeText('slots/b.json.bak', 'old');
        // The caller still believes in `old`, but the file says `newer`, so the driver must
        // refuse. A driver without this method yields undefined, which fails the comparison with
        // false below.
        const isReplaced = await driver.replaceTextWithBackup?.(
          'slots/b.json',
          'x',
          'slots/b.json.bak',
          'old',
        );
        expectSame(isReplaced, false, 'answer');
        expectSame(await driver.readText('slots/b.json'), 'newer', 'text');
        expectSame(await driver.readText('slots/b.json.bak'), 'old', 'backup');
      },
    },
    {
      name: 'keeps its texts when it is reopened',
      async run(store) {
        // A store that can't be reopened passes without a check.
        if (!store.reopen) return;
        await store.open().replaceText('slots/kept.json', '留');
        // The text is read through the new driver, so one that was held only in the first driver's
        // memory would be missed.
        expectSame(await store.reopen().readText('slots/kept.json'), '留', 'text');
      },
    },
  ];
}
