/*
 * Prices each raw material in spirit stones, from a base value for its grade and a factor for
 * scarce items. The whole list is worked out once, when the module loads, and indexed by item id;
 * the exported functions only read it. A material added to RAW_MATERIALS gets a price without an
 * entry here.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { RAW_MATERIALS } from './RawMaterialTable';

export interface MaterialValueDefinition {
  readonly itemId: string;
  readonly grade: Grade;
  /** In spirit stones, at least 1. */
  readonly unitValue: number;
}

export const MATERIAL_BASE_VALUE_BY_GRADE: Readonly<Record<Grade, number>> = {
  common: 8,
  refined: 38,
  spirit: 188,
  treasure: 938,
  dao: 11250,
  immortal: 75000,
};

/** Materials that are harder to come by than others of their grade. */
export const MATERIAL_SCARCITY_MULTIPLIER_BY_ID: Readonly<Record<string, number>> = {
  tin_ore: 1.05,
  lead_ore: 1.1,
  zinc_ore: 1.05,
  desert_thorn_grass: 1.1,
  bitter_cold_grass: 1.05,
  gold_ore: 1.08,
  cinnabar_ore: 1.08,
  obsidian: 1.15,
  fire_tinder_flower: 1.12,
  scarlet_copper_ore: 1.08,
  flame_crystal_ore: 1.15,
  spirit_jade_ore: 1.12,
  scarlet_flame_flower: 1.15,
  mystic_iron_ore: 1.08,
  refined_gold_ore: 1.12,
  nine_leaf_lingzhi: 1.12,
  mystic_ice_lotus: 1.08,
  fire_phoenix_fruit: 1.15,
};

function toValue({ id, grade }: { id: string; grade: Grade }): MaterialValueDefinition {
  // Rounding can swallow the scarcity factor at low grades: tin_ore gives 8 * 1.05 = 8.4 and stays
  // at 8, while lead_ore gives 8.8 and becomes 9. An id without a factor keeps the plain base
  // value.
  const value = MATERIAL_BASE_VALUE_BY_GRADE[grade] * (MATERIAL_SCARCITY_MULTIPLIER_BY_ID[id] ?? 1);
  return Object.freeze({ itemId: id, grade, unitValue: Math.max(1, Math.round(value)) });
}

/** Grade by grade, the ores of each before its herbs. */
const values: readonly MaterialValueDefinition[] = GRADES.flatMap(grade =>
  RAW_MATERIALS.filter(material => material.grade === grade).map(toValue),
);
const valuesById = new Map(values.map(value => [value.itemId, value]));

export function getMaterialValueDefinition(
  itemId: string | null | undefined,
): MaterialValueDefinition | null {
  return valuesById.get(itemId ?? '') ?? null;
}

/**
 * Copies the array so that a caller may sort or filter it without disturbing the shared order; the
 * entries themselves are shared but frozen.
 */
export function listMaterialValueDefinitions(): MaterialValueDefinition[] {
  return [...values];
}
