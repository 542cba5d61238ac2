/*
 * Checks the imports below `src/` against the layering of the rooms, where a room is the first
 * folder of a path. Source files are listed, their import statements are read with a pattern, and
 * each import is judged by its file and its target alone. Every offending import gives one line on
 * the error output, and any such line makes the exit code 1.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, normalize, relative, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

const source = fileURLToPath(new URL('../src', import.meta.url));
/**
 * Matches the end of a file name, so `MapPanel.ts` is a screen wherever it lies, while
 * `PanelRows.ts` is not.
 */
const screenFile = /(Panel|PanelView|View|Dialog|Controller|Scene|Overlay|Popup)\.ts$/;
const screenRooms = new Set(['ui', 'hud', 'shell', 'member_screens', 'worldmap']);
/** What logic may use of the engine: everything that runs without a screen. */
const screenFreeEngine = new Set(['engine/Time', 'engine/Assets', 'engine/guard']);
/** What the kit may use of the other rooms: font and sound, facts about the platform, and plain sums. */
const kitServices = new Set([
  'shell/FontManager',
  'shell/GameAudioService',
  'shell/ScreenAdapter',
  'core/calendar',
  'core/rounding',
]);

interface Import {
  file: string;
  target: string;
  typeOnly: boolean;
}

function sourceFiles(folder: string): string[] {
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) return sourceFiles(path);
    return entry.name.endsWith('.ts') && !entry.name.endsWith('.test.ts') ? [path] : [];
  });
}

/**
 * Paths come out relative to `src/` with forward slashes. In `core/time/a.ts`, '../../engine/Time'
 * becomes `engine/Time`, without an extension, which is the form that the sets above use. Package
 * names stay as written.
 */
function importsOf(path: string): Import[] {
  const file = relative(source, path).split(sep).join('/');
  // Matches statements that start a line and put the path in single quotes. The names before
  // `from` may span several lines. The second alternative is for imports without names, whose path
  // lands in the third group.
  const pattern = /^(?:import|export)\s+(type\s+)?[^'";]*?from\s+'([^']+)'|^import\s+'([^']+)'/gm;
  return [...readFileSync(path, 'utf8').matchAll(pattern)].map(match => {
    const name = match[2] ?? match[3]!;
    const target = name.startsWith('.')
      ? normalize(join(dirname(file), name))
          .split(sep)
          .join('/')
      : name;
    return { file, target, typeOnly: Boolean(match[1]) };
  });
}

function isScreen(path: string): boolean {
  // Importing files carry their extension and targets don't. Adding `.ts` and folding a double one
  // makes `hud/MapPanel` and `hud/MapPanel.ts` give the same answer.
  return screenFile.test(`${path}.ts`.replace(/\.ts\.ts$/, '.ts'));
}

/** The sentence that tells what is wrong with an import, or nothing. */
function fault({ file, target, typeOnly }: Import): string | undefined {
  const room = file.split('/')[0]!;
  const targetRoom = target.split('/')[0]!;
  if (target === 'pixi.js' && !file.startsWith('engine/render/'))
    return 'only engine/render may import the drawing library';
  // Packages and files directly in `src/` have no slash and pass from here on, as do type-only
  // imports. The drawing library is tested before this, so even its types are confined to
  // engine/render.
  if (!target.includes('/') || typeOnly) return undefined;
  if (room === 'engine' && targetRoom !== 'engine' && !target.startsWith('pixi'))
    return 'the engine knows nothing of the game';
  if (room === 'ui' && !['ui', 'engine'].includes(targetRoom) && !kitServices.has(target))
    return 'the UI kit uses the engine, font, sound and plain sums only';
  // A file directly in `src/` is its own room, which is why `main.ts` stands among the rooms here.
  // Logic is what remains after the screen rooms, the engine and files with a screen's name.
  const logic = !screenRooms.has(room) && !['engine', 'main.ts'].includes(room) && !isScreen(file);
  if (!logic) return undefined;
  if (targetRoom === 'engine' && !screenFreeEngine.has(target))
    return 'game logic uses only the screen-free part of the engine';
  if (targetRoom === 'ui' || isScreen(target)) return 'game logic imports no screen';
  return undefined;
}

const faults = sourceFiles(source)
  .flatMap(importsOf)
  .flatMap(found => (fault(found) ? [`src/${found.file} imports ${found.target}: ${fault(found)}`] : []));
for (const line of faults) console.error(line);
if (faults.length > 0) process.exitCode = 1;
else console.log('Import rules hold.');
