import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join, posix, sep } from 'node:path';
import { type Expression, parseSync, Visitor } from 'oxc-parser';

/** The foundations, lowest first. Each may import only itself and those before it. */
const FOUNDATIONS = ['base/', 'engine/', 'ui/'];
/** Rooms that consist of screens, apart from their `services/` folder. */
const SCREEN_ROOMS = ['hud/', 'worldmap/', 'member_screens/', 'shell/'];
const ENTRY_FILES = ['main.ts', 'scenes.ts'];
/** Used by the tools only, and loaded only on a development or `?debug` page, so it may import test helpers. */
const DEBUG_API = 'shell/debug/DebugApi.ts';
/** The parts of the engine that run without a display. */
const HEADLESS_ENGINE = ['engine/Time.ts', 'engine/Point.ts', 'engine/Rect.ts', 'engine/assets/Assets.ts'];
/** The files in `core/` that assemble a save record and therefore import the owners of its sections. */
const RECORD_ASSEMBLERS = ['core/save/sectionTable.ts', 'core/save/newGame/', 'core/save/migration/'];

/** A path that ends in a slash stands for everything below that folder. */
function isIn(file: string, ...paths: string[]): boolean {
  return paths.some(path => (path.endsWith('/') ? file.startsWith(path) : file === path));
}

function isScreen(file: string): boolean {
  if (file.includes('/screens/') || isIn(file, ...ENTRY_FILES)) return true;
  return SCREEN_ROOMS.some(room => isIn(file, room) && !isIn(file, `${room}services/`));
}

const isLogic = (file: string) => !isIn(file, ...FOUNDATIONS, 'testing/') && !isScreen(file);
const isFeature = (file: string) => !isIn(file, ...FOUNDATIONS, 'core/');
const isTestCode = (file: string) => isIn(file, 'testing/') || file.endsWith('.test.ts');

/** Both paths are relative to the source folder. Type-only imports count like any other. */
const RULES: Record<string, (file: string, target: string) => boolean> = {
  'the game never imports test code': (file, target) =>
    !isIn(file, 'testing/', DEBUG_API) && isTestCode(target),
  'base, engine and ui import nothing above them': (file, target) => {
    const level = FOUNDATIONS.findIndex(room => isIn(file, room));
    return level >= 0 && !isIn(target, ...FOUNDATIONS.slice(0, level + 1));
  },
  'logic imports no screen and no ui': (file, target) =>
    isLogic(file) && (isScreen(target) || isIn(target, 'ui/')),
  'logic imports only the headless parts of the engine': (file, target) =>
    isLogic(file) && isIn(target, 'engine/') && !isIn(target, ...HEADLESS_ENGINE),
  'core/time and core/storage know no feature': (file, target) =>
    isIn(file, 'core/time/', 'core/storage/') && isFeature(target),
  'in core, only the files that assemble a record import features': (file, target) =>
    isIn(file, 'core/') && isLogic(file) && !isIn(file, ...RECORD_ASSEMBLERS) && isFeature(target),
};

export interface ImportFault {
  file: string;
  /** As written in the file. */
  specifier: string;
  rule: string;
}

const COMPUTED_PATH = '(a computed path)';

function literalPath(source: Expression): string {
  return source.type === 'Literal' && typeof source.value === 'string' ? source.value : COMPUTED_PATH;
}

interface Imports {
  readonly all: ReadonlySet<string>;
  /** The modules that load together with the file: neither types nor lazy imports. */
  readonly eager: ReadonlySet<string>;
}

function listSpecifiers(path: string): Imports {
  const all = new Set<string>();
  const eager = new Set<string>();
  const add = ({ source }: { source: Expression | null }) => {
    if (source) all.add(literalPath(source));
  };
  const addEager = (node: { source: Expression | null }, kind?: string, names: readonly object[] = []) => {
    add(node);
    const areTypes =
      names.length > 0 && names.every(name => 'importKind' in name && name.importKind === 'type');
    if (node.source && kind !== 'type' && !areTypes) eager.add(literalPath(node.source));
  };
  new Visitor({
    ImportDeclaration: node => addEager(node, node.importKind, node.specifiers),
    ExportAllDeclaration: node => addEager(node, node.exportKind),
    ExportNamedDeclaration: node => addEager(node, node.exportKind),
    ImportExpression: add,
    TSImportType: add,
  }).visit(parseSync(path, readFileSync(path, 'utf8')).program);
  return { all, eager };
}

function resolve(root: string, file: string, specifier: string): string | undefined {
  const path = posix.join(posix.dirname(file), specifier.replace(/\?.*/, ''));
  return [`${path}.ts`, posix.join(path, 'index.ts'), path].find(
    candidate => existsSync(join(root, candidate)) && statSync(join(root, candidate)).isFile(),
  );
}

function findBrokenRule(root: string, file: string, specifier: string): string | undefined {
  if (specifier === COMPUTED_PATH || specifier.startsWith('/')) return 'the import cannot be resolved';
  if (!specifier.startsWith('.')) {
    const isMisplaced = /^@?pixi\b/.test(specifier) && !isIn(file, 'engine/render/');
    return isMisplaced ? 'only engine/render imports PixiJS' : undefined;
  }
  const target = resolve(root, file, specifier);
  if (!target) return 'the import cannot be resolved';
  return Object.keys(RULES).find(rule => RULES[rule]!(file, target));
}

function listSourceFiles(root: string): string[] {
  return readdirSync(root, { recursive: true, encoding: 'utf8' })
    .map(path => path.replaceAll(sep, '/'))
    .filter(file => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .sort();
}

/** Checks every source file below `root`. Tests may import anything. */
export function findImportFaults(root: string): ImportFault[] {
  return listSourceFiles(root).flatMap(file =>
    [...listSpecifiers(join(root, file)).all].flatMap(specifier => {
      const rule = findBrokenRule(root, file, specifier);
      return rule ? [{ file, specifier, rule }] : [];
    }),
  );
}

/** For each file of the game, the files that load before it. */
export function readImportGraph(root: string): Map<string, readonly string[]> {
  const files = listSourceFiles(root).filter(file => !isIn(file, 'testing/', DEBUG_API));
  return new Map(
    files.map(file => [
      file,
      [...listSpecifiers(join(root, file)).eager].flatMap(specifier =>
        specifier.startsWith('.') ? (resolve(root, file, specifier) ?? []) : [],
      ),
    ]),
  );
}
