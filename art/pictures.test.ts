import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { describe, expect, it } from 'vitest';
import { firstCharacters } from './families/font';
import { readPictures } from './pictures';

const root = fileURLToPath(new URL('../src/', import.meta.url));
const sources = readdirSync(root, { recursive: true, encoding: 'utf8' })
  .filter(name => name.endsWith('.ts') && !name.endsWith('.test.ts'))
  .map(name => ({ name, text: readFileSync(root + name, 'utf8') }));

describe('the game code', () => {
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
      for (const character of text)
        if (character.length === 1 && character >= '\u2e80' && !known.has(character)) missing.add(character);
    }
    expect([...missing].join('')).toBe('');
  });
});
