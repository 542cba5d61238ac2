import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import { type Class, type Node, parseSync, Visitor } from 'oxc-parser';

/** PixiJS and the engine's life cycle call these members under names that no source file spells out. */
const CALLED_FROM_OUTSIDE = ['src/engine/render/', 'src/engine/Component.ts'];
/** Part of the platform layer's interface, although a browser has no use for it. */
const PLATFORM_HOOKS = ['installAdapter'];
/** Part of the interface of their services, although the game has other ways to the same end so far. */
const SERVICE_INTERFACE = [
  'attachSectDefenseCombatBridge',
  'canEnemyTargetGuardMember',
  'getSecondsPerMonthAtCurrentSpeed',
  'isPlayerTerritoryCell',
  'removeBySource',
  'getIncident',
];
const WITHOUT_CALLER = [...PLATFORM_HOOKS, ...SERVICE_INTERFACE];

interface Declaration {
  readonly file: string;
  readonly name: string;
  /** The class of a member. */
  readonly owner?: string;
  readonly isStatic?: boolean;
}

/** What all files together mention. It goes by names, so it may miss dead code, but it needs no type checker. */
class Mentions {
  /** Identifiers outside imports, exports and their own declaration, other than on the left of a dot. */
  readonly values = new Set<string>();
  /** Identifiers on the left of a dot. */
  readonly objects = new Set<string>();
  /** Names that are read from an object, and texts, since these can serve as keys. */
  readonly keys = new Set<string>();
  /** `Class.member`, also where the class is written as `this` or under an import's alias. */
  readonly pairs = new Set<string>();

  has({ name, owner, isStatic }: Declaration): boolean {
    if (!owner) return this.values.has(name) || this.objects.has(name) || this.keys.has(name);
    // Once a class is passed on as a value, its static members can be reached under any name.
    return isStatic && !this.values.has(owner) ? this.pairs.has(`${owner}.${name}`) : this.keys.has(name);
  }
}

const nameOf = (node: Node | null) => (node?.type === 'Identifier' ? node.name : undefined);

function listMembers(file: string, { id, body }: Class): Declaration[] {
  return body.body.flatMap(member => {
    if (!('key' in member) || member.computed || member.override) return [];
    const name = nameOf(member.key);
    return id && name && name !== 'constructor'
      ? [{ file, name, owner: id.name, isStatic: member.static }]
      : [];
  });
}

/** Adds what a file mentions to `mentions`, and returns its exports and class members. */
function readSource(file: string, code: string, mentions: Mentions): Declaration[] {
  const declarations: Declaration[] = [];
  const aliases = new Map<string, string>();
  const classes: (string | undefined)[] = [];
  /** Identifiers that their parent node has already dealt with, by position. */
  const handled = new Set<number>();
  const skip = (...nodes: (Node | null)[]) => {
    for (const node of nodes) if (node?.type === 'Identifier') handled.add(node.start);
  };
  const resolve = (name: string) => aliases.get(name) ?? name;
  const declareExport = (id: Node | null) => {
    const name = nameOf(id);
    if (name) declarations.push({ file, name });
    skip(id);
  };
  new Visitor({
    ImportSpecifier({ imported, local }) {
      aliases.set(local.name, nameOf(imported) ?? local.name);
      skip(imported, local);
    },
    ExportSpecifier({ local, exported }) {
      if (nameOf(local) === nameOf(exported)) skip(local, exported);
    },
    ExportNamedDeclaration({ declaration }) {
      if (declaration?.type === 'VariableDeclaration') {
        for (const { id } of declaration.declarations) declareExport(id);
      } else if (declaration && 'id' in declaration) declareExport(declaration.id);
    },
    ClassDeclaration(node) {
      classes.push(node.id?.name);
      declarations.push(...listMembers(file, node));
      skip(
        node.id,
        ...node.body.body.map(member => ('key' in member && !member.computed ? member.key : null)),
      );
    },
    'ClassDeclaration:exit': () => void classes.pop(),
    MemberExpression({ object, property, computed }) {
      if (computed || property.type !== 'Identifier') return;
      const name = nameOf(object);
      if (name) mentions.objects.add(resolve(name));
      const owner = name ? resolve(name) : object.type === 'ThisExpression' && classes.at(-1);
      if (owner) mentions.pairs.add(`${owner}.${property.name}`);
      // A class that is taken from a lazily imported module is known only as a key.
      if (object.type === 'MemberExpression')
        mentions.pairs.add(`${nameOf(object.property)}.${property.name}`);
      mentions.keys.add(property.name);
      skip(object, property);
    },
    ObjectPattern({ properties }) {
      for (const property of properties) {
        if (property.type === 'Property') mentions.keys.add(nameOf(property.key) ?? '');
      }
    },
    Literal({ value }) {
      if (typeof value === 'string') mentions.keys.add(value);
    },
    Identifier({ name, start }) {
      if (!handled.has(start)) mentions.values.add(resolve(name));
    },
  }).visit(parseSync(file, code).program);
  return declarations;
}

/**
 * Lists the game's exports and class members that nothing but tests mentions. knip sees neither class members nor
 * exports that a test imports. `sources` holds the code of each file by its path from the project's root.
 */
export function findUnusedCode(sources: Readonly<Record<string, string>>): string[] {
  const mentions = new Mentions();
  return Object.entries(sources)
    .filter(([file]) => !/\.(test|e2e)\.ts$/.test(file))
    .flatMap(([file, code]) => readSource(file, code, mentions))
    .filter(({ file }) => file.startsWith('src/') && !file.startsWith('src/testing/'))
    .filter(({ file, owner }) => !owner || !CALLED_FROM_OUTSIDE.some(path => file.startsWith(path)))
    .filter(declaration => !mentions.has(declaration) && !WITHOUT_CALLER.includes(declaration.name))
    .map(({ file, owner, name }) => `${file}: ${owner ? `${owner}.` : ''}${name}`);
}

export function readSources(root: string): Record<string, string> {
  const files = ['src', 'art', 'tools', 'e2e'].flatMap(folder =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter(path => path.endsWith('.ts'))
      .map(path => `${folder}/${path.replaceAll(sep, '/')}`),
  );
  return Object.fromEntries(files.map(file => [file, readFileSync(join(root, file), 'utf8')]));
}
