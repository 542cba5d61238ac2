/*
 * Reads the command line and hands the work to one of several tools: a screenshot server, the
 * README pictures, an art sheet, contact sheets or a single screenshot. The modes are tested in a
 * fixed order, since the first two need no file or size and the later ones do. Most tools are
 * imported only when chosen, so a plain screenshot doesn't load them.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { port, takeShots, version } from './shot/client';
import { readSaveText, SAVE_CHOICES } from './simulation/samples/sampleSaves';

const USAGE = `Usage: npm run shot -- WHAT FILE.png [options]
  WHAT is a scene (MainMenuScene), a panel (panel:kufang or panel:WarehousePanelView), pictures (art FAMILY),
  a cell's popup (cell:seat, own, branch, mine, border, force, water, scouted, fog or a cell's id),
  or a team on the map or its enemies, by part of the commission's title (team:征服 or enemy:征服)
  --size 1080x2400     the window (540x1200 for sheets)
  --save FILE          ${SAVE_CHOICES}; a new game by default
  --tap TEXT           taps the node with this text or name; repeatable, applied in order
  --wait SECONDS       lets that much time pass at the end
   or: npm run shot -- sheets FOLDER [--size 1440x900] [--only PATTERN]
  draws every screen of tools/shot/screenTable.ts, or those whose name matches, and lays them out on contact sheets
   or: npm run shot -- readme
  draws the README's pictures into docs/
After each step it prints the texts that are cut, too small, out of place or unfilled.`;

async function main(): Promise<void> {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      size: { type: 'string' },
      save: { type: 'string' },
      tap: { type: 'string', multiple: true, default: [] },
      wait: { type: 'string', default: '0' },
      only: { type: 'string', default: '' },
      serve: { type: 'boolean', default: false },
    },
  });
  // For art the second word is the family and the third the file: 'art trees out.png' draws trees
  // into out.png, and without the third word the file is trees.png.
  const [what, file, artFile] = positionals;
  if (values.serve) return (await import('./shot/daemon')).serveShots(version, port);
  if (what === 'readme') return (await import('./shot/readmePictures')).drawReadmePictures();
  // '1440x900' gives the groups 1440 and 900; anything else, such as '1440', gives null and leads
  // to the usage text and exit code 2. The default depends on the mode.
  const size = /^(\d+)x(\d+)$/.exec(values.size ?? (what === 'sheets' ? '540x1200' : '1080x2400'));
  if (!what || !file || !size) {
    console.error(USAGE);
    process.exitCode = 2;
    return;
  }
  if (what === 'art') return (await import('../art/sheet')).drawSheet(file, artFile ?? `${file}.png`);
  const window = { width: Number(size[1]), height: Number(size[2]) };
  if (what === 'sheets')
    return (await import('./shot/sheets')).drawSheets(file, window, new RegExp(values.only));

  // Null asks for a new game.
  const save = values.save ? await readSaveText(values.save) : null;
  // A single screen, whose taps keep the order of the command line.
  const screens = [{ what, taps: values.tap, wait: Number(values.wait) }];
  for await (const picture of takeShots({ ...window, save, screens })) {
    // A page that failed before it could be captured gives no picture; nothing is written then,
    // and a file from an earlier run stays as it was.
    if (!picture) continue;
    mkdirSync(dirname(resolve(file)), { recursive: true });
    writeFileSync(file, picture);
    console.log(`${file} (${size[0]})`);
  }
}

await main();
