import { readFileSync } from 'node:fs';

/** One file the game loads: a row of `pictures.tsv`. Sounds and fonts have no size. */
export interface Picture {
  bundle: string;
  /** The path that the game loads, without extension. */
  path: string;
  width: number;
  height: number;
  /** Left, top, right, bottom of the nine-slice grid. */
  insets?: [number, number, number, number];
  /** The module that draws it: see `families.ts`. */
  family: string;
}

export function readPictures(): Picture[] {
  const [, ...rows] = readFileSync(new URL('./pictures.tsv', import.meta.url), 'utf8')
    .trimEnd()
    .split('\n');
  return rows.map(row => {
    const [bundle, path, width, height, insets, family] = row.split('\t');
    const picture: Picture = { bundle, path, width: Number(width), height: Number(height), family };
    if (insets) picture.insets = insets.split(',').map(Number) as Picture['insets'];
    return picture;
  });
}

/** Finds the entry whose key is the path or a suffix of it, so that a family's table can use short names. */
export function entryFor<T>(table: Record<string, T>, path: string): T | undefined {
  const parts = path.split('/');
  for (let from = 0; from < parts.length; from++) {
    const entry = table[parts.slice(from).join('/')];
    if (entry !== undefined) return entry;
  }
  return undefined;
}
