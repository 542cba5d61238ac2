/*
 * Joins the herb and ore catalogs to terrain weights and holds the chance of finding either kind
 * on each terrain. The catalogs decide which resources exist and in what order, while the tables
 * here only add where each one belongs. The join runs once, when the module is loaded, and its
 * result is frozen, so users share the same definitions. Adding a resource to a catalog therefore
 * also needs an entry in one of the weight tables.
 */
import type { Grade } from '../../base/Grade';
import {
  WORLD_HERB_ICON_OPTIONS,
  WORLD_ORE_FILTER_OPTIONS,
  type WorldResourceOption,
} from '../../catalogs/items/WorldResourceCatalog';
import type { TerrainCategory } from '../terrain/TerrainCategory';

export type WorldResourceKind = 'herb' | 'ore';

/**
 * A terrain that is left out is not the same as a low weight: the search for anchor cells never
 * looks at it.
 */
type TerrainWeights = Readonly<Partial<Record<TerrainCategory, number>>>;

/** A herb or ore and the terrain it is found in. */
export interface WorldResourceDefinition {
  /**
   * Must equal a key of the weight table for its kind, because the two are joined by it.
   */
  readonly id: string;
  readonly name: string;
  readonly grade: Grade;
  /** The terrain listed first is searched first when the resource's anchor cells are placed. */
  readonly weights: TerrainWeights;
}

/**
 * When anchors are placed, 0.1 of weight counts as much as one step of abundance. For iron_ore at
 * equal abundance, canyon scores 13 and mountain 12.5, so a roll below 1 can still tip the choice
 * to a mountain. No ore lists water, in line with the ore chance of 0 for water below.
 */
const ORE_WEIGHTS: Readonly<Record<string, TerrainWeights>> = {
  iron_ore: { mountain: 1.25, canyon: 1.3, hill: 1.15, plain: 0.35, snowfield: 0.45, wetland: 0.15 },
  copper_ore: {
    hill: 1.1,
    canyon: 1.1,
    desert: 1.15,
    mountain: 0.55,
    volcano: 0.7,
    plain: 0.25,
    coast: 0.2,
  },
  tin_ore: { hill: 0.9, mountain: 0.65, canyon: 0.5, plain: 0.2 },
  lead_ore: { canyon: 0.9, mountain: 0.65, hill: 0.55 },
  zinc_ore: { hill: 0.9, canyon: 0.75, mountain: 0.55, desert: 0.35 },
  quartz_ore: { mountain: 0.9, desert: 1, canyon: 0.85, coast: 0.55, forest: 0.2, glacier: 0.25 },
  silver_ore: { mountain: 0.42, snowfield: 0.45, canyon: 0.3, glacier: 0.3 },
  gold_ore: { desert: 0.45, mountain: 0.3, canyon: 0.25, volcano: 0.2 },
  cinnabar_ore: { canyon: 0.4, volcano: 0.5, hill: 0.18 },
  jade_ore: { mountain: 0.42, forest: 0.5, hill: 0.2, canyon: 0.2, wetland: 0.08 },
  obsidian: { volcano: 0.9 },
  spirit_iron_ore: { mountain: 0.2, canyon: 0.18, snowfield: 0.12 },
  scarlet_copper_ore: { volcano: 0.25, desert: 0.16, canyon: 0.1 },
  cold_crystal_ore: { glacier: 0.42, snowfield: 0.22, mountain: 0.05 },
  flame_crystal_ore: { volcano: 0.35, desert: 0.08 },
  spirit_jade_ore: { mountain: 0.12, glacier: 0.18, forest: 0.06 },
  mystic_iron_ore: { mountain: 0.055, canyon: 0.04, snowfield: 0.025 },
  mithril_ore: { mountain: 0.07, glacier: 0.12, canyon: 0.04 },
  refined_gold_ore: { desert: 0.045, mountain: 0.025, volcano: 0.04 },
  earth_marrow_crystal: { canyon: 0.05, mountain: 0.03, volcano: 0.06 },
};

/**
 * Together the herbs cover all twelve terrains, but a single herb may depend on one of them. In a
 * world without volcano cells, fire_phoenix_fruit gets no anchor, only a warning. The order of the
 * keys within an entry matters too, since the first terrain searched keeps the cell on an equal
 * score.
 */
const HERB_WEIGHTS: Readonly<Record<string, TerrainWeights>> = {
  hemostatic_grass: { plain: 1.2, hill: 1, forest: 0.6 },
  clear_heart_grass: { plain: 1, forest: 0.75, coast: 0.45 },
  detox_grass: { forest: 1, wetland: 1, hill: 0.3 },
  tranquil_flower: { plain: 0.9, hill: 0.75, coast: 0.5, forest: 0.35 },
  mountain_ginseng: { forest: 1.1, hill: 0.65, mountain: 0.4 },
  water_heart_grass: { wetland: 1.2, water: 1, coast: 0.75 },
  desert_thorn_grass: { desert: 1.3, canyon: 0.35 },
  bitter_cold_grass: { snowfield: 1.3, glacier: 0.8, mountain: 0.15 },
  lingzhi: { forest: 0.5, mountain: 0.3, hill: 0.15 },
  polygonatum: { forest: 0.55, hill: 0.35, mountain: 0.15 },
  danshen: { hill: 0.45, canyon: 0.45, plain: 0.12 },
  moonlight_grass: { forest: 0.4, wetland: 0.35, coast: 0.18, water: 0.1 },
  poison_heart_vine: { wetland: 0.5, forest: 0.3, canyon: 0.2 },
  fire_tinder_flower: { volcano: 0.75, desert: 0.25 },
  essence_grass: { mountain: 0.2, forest: 0.14, hill: 0.05 },
  soul_nourishing_flower: { forest: 0.16, wetland: 0.15, mountain: 0.08 },
  dragon_blood_vine: { canyon: 0.22, forest: 0.1, mountain: 0.07 },
  ice_heart_lotus: { snowfield: 0.22, glacier: 0.3, mountain: 0.03 },
  scarlet_flame_flower: { volcano: 0.35, desert: 0.08 },
  water_spirit_lotus: { wetland: 0.22, water: 0.25, coast: 0.1 },
  nine_leaf_lingzhi: { forest: 0.04, mountain: 0.025 },
  earth_vein_ginseng: { mountain: 0.04, canyon: 0.05, hill: 0.01 },
  mystic_ice_lotus: { glacier: 0.08, snowfield: 0.025 },
  fire_phoenix_fruit: { volcano: 0.08 },
};

/** Rolls depend on the order of these lists, which must always match the catalog's. */
function defineResources(
  options: readonly WorldResourceOption[],
  weightsById: Readonly<Record<string, TerrainWeights>>,
): readonly WorldResourceDefinition[] {
  return Object.freeze(
    options.map(({ id, name, grade }) => {
      const weights = weightsById[id];
      // Fails while loading, instead of leaving a resource that no cell could ever be chosen for.
      // The reverse goes unnoticed: weights whose id is not in the catalog are simply never read.
      if (!weights) throw new Error(`[WorldResourceTable] ${id} grows nowhere`);
      // Freezing returns the same object, so this locks the entry of the weight table itself, not
      // a copy.
      return Object.freeze({ id, name, grade, weights: Object.freeze(weights) });
    }),
  );
}

/**
 * A resource's position in its list also determines its anchor salt, so inserting one in the
 * middle changes the rolls of those after it.
 */
export const WORLD_RESOURCES: Readonly<Record<WorldResourceKind, readonly WorldResourceDefinition[]>> =
  Object.freeze({
    herb: defineResources(WORLD_HERB_ICON_OPTIONS, HERB_WEIGHTS),
    ore: defineResources(WORLD_ORE_FILTER_OPTIONS, ORE_WEIGHTS),
  });

/** The chance that a cell has any herbs or any ores. */
export const NATURAL_RESOURCE_CHANCES: Readonly<
  Record<TerrainCategory, Readonly<Record<WorldResourceKind, number>>>
> = Object.freeze({
  plain: { herb: 0.28, ore: 0.12 },
  hill: { herb: 0.32, ore: 0.58 },
  mountain: { herb: 0.25, ore: 0.78 },
  forest: { herb: 0.55, ore: 0.1 },
  wetland: { herb: 0.62, ore: 0.08 },
  desert: { herb: 0.13, ore: 0.62 },
  snowfield: { herb: 0.2, ore: 0.48 },
  glacier: { herb: 0.12, ore: 0.82 },
  volcano: { herb: 0.08, ore: 0.92 },
  canyon: { herb: 0.22, ore: 0.82 },
  coast: { herb: 0.35, ore: 0.12 },
  water: { herb: 0.2, ore: 0 },
});
