import { compareIds } from '../../base/collation';
import { fnv1a32, scramble32 } from '../../base/random';
import { listItemDefinitions } from '../../catalogs/items/ItemCatalog';
import type { RareMaterialGrade } from './TerritoryRareMaterialState';

/** For each cell and month. */
const RARE_MATERIAL_CHANCE = 0.002;

export function getRareMaterialGradeForDanger(danger: string): RareMaterialGrade | null {
  if (danger === '禁区') return 'immortal';
  return danger === '凶地' ? 'dao' : null;
}

/** In [0, 1), and the same after every reload. */
export function getRareMaterialRoll(seed: number, cellId: string, month: number, purpose: string): number {
  return scramble32(fnv1a32(`territory-rare-v1|${seed}|${cellId}|${month}|${purpose}`)) / 2 ** 32;
}

/** The id of the item that a cell yields in a month; nearly always null. */
export function rollRareMaterial(
  seed: number,
  cellId: string,
  month: number,
  grade: RareMaterialGrade,
): string | null {
  if (getRareMaterialRoll(seed, cellId, month, 'chance') >= RARE_MATERIAL_CHANCE) return null;
  const pool = listItemDefinitions()
    .filter(item => item.grade === grade && (item.kind === 'ore' || item.kind === 'herb'))
    .map(({ id }) => id)
    .sort(compareIds);
  return pool[Math.floor(getRareMaterialRoll(seed, cellId, month, 'material') * pool.length)] ?? null;
}
