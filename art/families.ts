import { existsSync, readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Picture } from './pictures';

/** Paints one picture on an empty, transparent canvas of its size; the origin is at the top left. */
export type Draw = (ctx: SKRSContext2D, picture: Picture) => void | Promise<void>;

/**
 * A family module's exports: `draw` for pictures, `files` for sounds and fonts. Tables are keyed by path or path
 * suffix.
 */
export interface Family {
  draw?: Draw | Record<string, Draw>;
  files?: Record<string, () => Promise<Uint8Array> | Uint8Array>;
}

/** Families that do not live in `families/<family>.ts`. */
const specialModules: [start: string, module: string][] = [
  ['portrait-', './portraits/index.ts'],
  ['thumb-', './portraits/index.ts'],
  ['music', './sound/index.ts'],
  ['sound', './sound/index.ts'],
];

const here = dirname(fileURLToPath(import.meta.url));

export function familyModule(family: string): string {
  const room = specialModules.find(([start]) => family.startsWith(start));
  return resolve(here, room ? room[1] : `./families/${family}.ts`);
}

export async function loadFamily(family: string): Promise<Family> {
  const module = await import(familyModule(family));
  return { draw: module.draw, files: module.files ?? module.sounds };
}

/** A module and its transitive imports. Their content decides whether pictures are out of date. */
export function sourcesOf(module: string, seen = new Set<string>()): Set<string> {
  if (seen.has(module) || !existsSync(module)) return seen;
  seen.add(module);
  for (const [, name] of readFileSync(module, 'utf8').matchAll(/(?:from|import)\s*\(?'(\.[^']+)'/g)) {
    const base = resolve(dirname(module), name);
    const file = [base, `${base}.ts`, `${base}/index.ts`].find(
      path => /\.\w+$/.test(path) && existsSync(path),
    );
    if (file) sourcesOf(file, seen);
  }
  return seen;
}
