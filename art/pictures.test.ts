/*
 * Checks that the picture table, the game's source text and the font subset agree. The sources are
 * read once as plain text and searched with patterns, while paths chosen by data come from the
 * game's own catalogs through `listChosenPaths`. That list serves two tests: its paths must exist
 * in the table, and they count as shown even if no code spells them out.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname } from 'node:path/posix';
import { fileURLToPath } from 'node:url';
import { describe, expect, it } from 'vitest';
import { listItemDefinitions } from '../src/catalogs/items/ItemCatalog';
import { FIXED_FORMATION_TYPE_NAMES } from '../src/catalogs/recipes/FormationTypes';
import { getGradeGroundPath, getScriptureIconPath } from '../src/catalogs/screens/library/scripturePictures';
import { listScriptureCatalog } from '../src/catalogs/scriptures/ScriptureCatalog';
import { getCraft, getPoseArt, POSES } from '../src/events/tournament/screens/venue/arena/arenaArt';
import { BUILDING_ENTRIES } from '../src/hud/BuildingTable';
import {
  DISCIPLE_PORTRAIT_SET_IDS,
  getPortraitSetPath,
  PORTRAIT_LOOK_COUNT,
} from '../src/members/generation/DisciplePortraits';
import { BEAST_FAMILIES } from '../src/members/npc/WorldCreatureCombatRules';
import { firstCharacters } from './families/font';
import { readPictures } from './pictures';

const root = fileURLToPath(new URL('../src/', import.meta.url));
/**
 * Names are relative to `root`, which ends in a slash, so the two can simply be joined. Test files
 * are left out, so a path mentioned only in a test doesn't count as used.
 */
const sources = readdirSync(root, { recursive: true, encoding: 'utf8' })
  .filter(name => name.endsWith('.ts') && !name.endsWith('.test.ts'))
  .map(name => ({ name, text: readFileSync(root + name, 'utf8') }));

/** The pictures that the game's tables choose. */
function listChosenPaths(): string[] {
  // No ring picture is demanded for `conceal`; each other type needs at least its first frame.
  const rings = Object.keys(FIXED_FORMATION_TYPE_NAMES).filter(type => type !== 'conceal');
  return [
    ...listItemDefinitions().map(item => item.iconPath),
    ...listScriptureCatalog().flatMap(row => [getScriptureIconPath(row), getGradeGroundPath(row.grade)]),
    ...BUILDING_ENTRIES.flatMap(({ id, sign }) => [`textures/sect_base/buildings/${id}`, sign]),
    ...BEAST_FAMILIES.map(({ portraitId }) => `textures/common/creature_portraits/${portraitId}`),
    ...rings.map(type => `textures/formation/world_fx/fixed_${type}/1`),
    ...POSES.flatMap(pose => [getPoseArt('left', pose), getPoseArt('right', pose)]),
    ...(['dan', 'qi', 'fu', 'zhen'] as const).map(theme => getCraft(theme)!.workplace),
    ...(['male', 'female'] as const).flatMap(gender =>
      DISCIPLE_PORTRAIT_SET_IDS[gender].flatMap(set =>
        (['teen', 'adult', 'elder'] as const).flatMap(stage =>
          Array.from({ length: PORTRAIT_LOOK_COUNT }, (_, look) =>
            getPortraitSetPath(gender, set, stage, look),
          ),
        ),
      ),
    ),
  ];
}

/** Whether the code spells out the path, or builds it from a folder or a template and the file's name. */
function isNamedIn(code: string): (path: string) => boolean {
  const words = new Set(code.match(/\w+/g));
  const patterns = [...code.matchAll(/'((?:textures|audio|fonts)\/[^']*)'|`(textures\/[^`]*)`/g)].map(
    ([, literal, template]) => (literal ?? template).replace(/\$\{.*?\}/g, '*').replace(/\/$/, ''),
  );
  const fits = (pattern: string, path: string) =>
    new RegExp(`^${pattern.replaceAll('*', '[^/]+')}$`).test(path);
  return path => {
    const name = basename(path);
    // A file name ending in a digit, such as `walk_3`, passes as a numbered one that code can
    // count up to. A version suffix is removed first, so `panel_v2` still has to appear as a word.
    const isNameKnown = words.has(name) || /\d$/.test(name.replace(/_v\d$/, ''));
    return patterns.some(pattern =>
      fits(pattern, path) ? isNameKnown || !pattern.endsWith('/*') : isNameKnown && pattern === dirname(path),
    );
  };
}

describe('the game code', () => {
  it('has a picture for every row of its tables', () => {
    const paths = new Set(readPictures().map(picture => picture.path));
    expect(listChosenPaths().filter(path => !paths.has(path))).toEqual([]);
  });

  it('shows every picture that is drawn', () => {
    // Loading a picture or showing it in a test scene or debug view doesn't prove that players see
    // it.
    const showing = sources.filter(({ name }) => !/Preloader|^testing|debug/.test(name));
    const isNamed = isNamedIn(showing.map(({ text }) => text).join('\n'));
    const chosen = new Set(listChosenPaths());
    const paths = readPictures().map(picture => picture.path);
    expect(paths.filter(path => !chosen.has(path) && !isNamed(path))).toEqual([]);
  });

  it('refers only to assets, or asset folders, listed in pictures.tsv', () => {
    const paths = readPictures().map(picture => picture.path);
    const wrong = sources.flatMap(({ name, text }) =>
      [...text.matchAll(/(['"`])((?:textures|audio|fonts)\/[^'"`$<]*)\1/g)]
        .map(([, , path]) => path.replace(/\/spriteFrame$/, '').replace(/\/$/, ''))
        .filter(path => !paths.some(known => known === path || known.startsWith(`${path}/`)))
        .map(path => `${name}: ${path}`),
    );
    expect(wrong).toEqual([]);
  });

  it('uses only characters in the font subset', () => {
    const known = new Set(firstCharacters());
    const missing = new Set<string>();
    for (const { text } of sources) {
      // Scans the whole text, comments included. Iteration goes by code point, so characters
      // outside the basic plane have length 2 and are skipped, as is everything below U+2E80.
      for (const character of text)
        if (character.length === 1 && character >= '\u2e80' && !known.has(character)) missing.add(character);
    }
    expect([...missing].join('')).toBe('');
  });
});
