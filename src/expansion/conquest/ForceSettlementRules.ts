/*
 * Works out what a subdued force is worth: the monthly tribute of a vassal and the one-time loot
 * of a destroyed force. The level, held to the range of the tribute table, sets the amounts and
 * the highest scripture grade, while the tradition picks the materials and the kinds of scripture.
 * The functions only compute and format, so a preview and the real settlement can both call them
 * without side effects.
 */
import { compareIds } from '../../base/collation';
import { GRADES } from '../../base/Grade';
import { fnv1a32 } from '../../base/random';
import { clamp } from '../../base/rounding';
import { GONGFA_SKILL_BY_FOCUS } from '../../catalogs/gongfa/GongfaRules';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import {
  listScriptureCatalog,
  type ScriptureDefinition,
  type ScriptureKind,
} from '../../catalogs/scriptures/ScriptureCatalog';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import { getInheritedGrade } from '../../world/forces/ForceGongfaInheritanceTable';

type Tradition = ForceDefinition['tradition'];

export interface LootItem {
  readonly id: string;
  readonly name: string;
  readonly quantity: number;
}

export interface ScriptureLootEntry extends LootItem {
  readonly kind: ScriptureKind;
  readonly source: 'professional' | 'gongfa';
}

interface TraditionLoot {
  /** From the most plentiful to the rarest. */
  readonly materialIds: readonly string[];
  readonly professionalKind: ScriptureKind;
}

/**
 * Indexed by level. Its length also sets the highest level, 12, and the 0 at the front is never
 * paid because levels start at 1.
 */
const MONTHLY_TRIBUTE_BY_LEVEL: readonly number[] = Object.freeze([
  0, 300, 800, 2500, 7000, 13_000, 35_000, 70_000, 150_000, 300_000, 1_000_000, 2_000_000, 5_000_000,
]);
const LOOT_IN_MONTHS_OF_TRIBUTE = 24;
/**
 * Matches materialIds position by position: level 7 gives 210, 84, 28 and 1, the last from 1.75
 * rounded down. A material without a rate here would get the quantity NaN.
 */
const MATERIALS_PER_LEVEL = [30, 12, 4, 0.25];
/** One of this many eligible scriptures is looted. */
const SCRIPTURES_PER_LOOTED = 10;

const LOOT_BY_TRADITION: Readonly<Record<Tradition, TraditionLoot>> = {
  wudao: {
    materialIds: ['iron_ore', 'copper_ore', 'spirit_iron_ore', 'mystic_iron_ore'],
    professionalKind: 'shentong',
  },
  dandao: {
    materialIds: ['hemostatic_grass', 'lingzhi', 'essence_grass', 'nine_leaf_lingzhi'],
    professionalKind: 'danfang',
  },
  lianqi: {
    materialIds: ['iron_ore', 'silver_ore', 'spirit_iron_ore', 'mystic_iron_ore'],
    professionalKind: 'qipu',
  },
  zhenfa: {
    materialIds: ['quartz_ore', 'jade_ore', 'spirit_jade_ore', 'earth_marrow_crystal'],
    professionalKind: 'zhentu',
  },
  fulu: {
    materialIds: ['cinnabar_ore', 'tranquil_flower', 'scarlet_copper_ore', 'soul_nourishing_flower'],
    professionalKind: 'fupu',
  },
};

const clampLevel = (level: number) => clamp(Math.floor(level), 1, MONTHLY_TRIBUTE_BY_LEVEL.length - 1);

export function getMonthlyTributeForLevel(level: number): number {
  return MONTHLY_TRIBUTE_BY_LEVEL[clampLevel(level)];
}

export function getDefeatLootLingShi(level: number): number {
  return LOOT_IN_MONTHS_OF_TRIBUTE * getMonthlyTributeForLevel(level);
}

/**
 * Each material id must exist in the item catalog, because its name is read without a check.
 */
export function getDefeatLootItems(tradition: Tradition, level: number): LootItem[] {
  return LOOT_BY_TRADITION[tradition].materialIds.map((id, index) => ({
    id,
    name: getItemDefinition(id)!.name,
    quantity: Math.max(1, Math.floor(MATERIALS_PER_LEVEL[index] * clampLevel(level))),
  }));
}

/** The same for the same seed and force, so that the player gets what the preview showed. In catalog order. */
export function getDefeatScriptureLoot(
  forceId: string,
  tradition: Tradition,
  level: number,
  seed: number,
): ScriptureLootEntry[] {
  const { professionalKind } = LOOT_BY_TRADITION[tradition];
  // Grades are compared by their position, so this relies on GRADES running from the lowest to the
  // highest.
  const highestGrade = GRADES.indexOf(getInheritedGrade(clampLevel(level)));
  const select = (
    source: ScriptureLootEntry['source'],
    fits: (scripture: ScriptureDefinition) => boolean,
  ) => {
    const pool = listScriptureCatalog().filter(
      each => fits(each) && GRADES.indexOf(each.grade) <= highestGrade,
    );
    // Ranks the pool by a hash of seed, force, source and id, which looks random but can be
    // repeated; equal hashes fall back to the id. Rounding up means that 11 eligible scriptures
    // yield 2, a single one still yields 1, and an empty pool yields none.
    const looted = pool
      .map(({ id }) => ({ id, hash: fnv1a32(`${seed}|${forceId}|${source}|${id}`) }))
      .sort((a, b) => a.hash - b.hash || compareIds(a.id, b.id))
      .slice(0, Math.ceil(pool.length / SCRIPTURES_PER_LOOTED))
      .map(({ id }) => id);
    // Filtering the pool again restores the order that sorting by hash has lost.
    return pool
      .filter(({ id }) => looted.includes(id))
      .map(({ id, name, kind }) => ({ id, name, kind, source, quantity: 1 }));
  };
  // No professional kind is 'gongfa', so the two pools can't overlap and no scripture is looted
  // twice.
  return [
    ...select('professional', ({ kind }) => kind === professionalKind),
    ...select(
      'gongfa',
      each => each.kind === 'gongfa' && GONGFA_SKILL_BY_FOCUS[each.gongfaFocus] === tradition,
    ),
  ];
}

export function formatLootItems(items: readonly LootItem[]): string {
  return items.map(({ name, quantity }) => `${name}×${quantity}`).join('、');
}

/**
 * Without scriptures the result is an empty string, not a bare heading.
 */
export function formatScriptureLoot(scriptures: readonly ScriptureLootEntry[]): string {
  const titles = scriptures.map(({ name, quantity }) => `《${name}》×${quantity}`);
  return titles.length > 0 ? `典藏${titles.join('、')}` : '';
}
