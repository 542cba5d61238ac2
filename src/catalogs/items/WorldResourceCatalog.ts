/*
 * Lists the ores and herbs found in the world's cells as compact rows and expands them into frozen
 * option objects. RawMaterialTable.ts sends its reward-only materials through the same expander,
 * so world and reward materials share one shape. The row order carries over into RAW_MATERIALS
 * and, within a grade, into the list of material values, so moving a row changes those lists too.
 */
import type { Grade } from '../../base/Grade';

/** A raw material as the catalogs and the resource filter of the world map list it. */
export interface WorldResourceOption {
  /**
   * Keys the scarcity factors and appears in recipe materials, so a renamed id must be changed
   * there as well.
   */
  readonly id: string;
  /**
   * Must be unique among all raw materials, because RawMaterialTable.ts also indexes by name and
   * refuses to load on a repeat.
   */
  readonly name: string;
  readonly grade: Grade;
  /** File name of the icon without its extension; some names contain a space. */
  readonly iconFile: string;
}

/**
 * Has no slash at the end, so the caller must put one before the icon's file name.
 */
export const WORLD_ORE_ICON_BASE_PATH = 'textures/world/resource_icons/ores';
export const WORLD_HERB_ICON_BASE_PATH = 'textures/world/resource_icons/herbs';

/**
 * The labels only document the positions: id, name and iconFile are all strings, so the compiler
 * accepts a row with two of them swapped. A misspelt grade is rejected.
 */
type ResourceRow = readonly [id: string, name: string, grade: Grade, iconFile: string];

/**
 * Keeps the row order and does not look for duplicates; that check comes later, when
 * RawMaterialTable.ts has joined all the lists.
 */
export function expandResourceRows(rows: readonly ResourceRow[]): readonly WorldResourceOption[] {
  // Freezes the array as well as each option, because freezing is shallow and the array's freeze
  // alone would leave the options open to change.
  return Object.freeze(
    rows.map(([id, name, grade, iconFile]) => Object.freeze({ id, name, grade, iconFile })),
  );
}

/** The ores that lie in the cells of the world. */
export const WORLD_ORE_FILTER_OPTIONS = expandResourceRows([
  ['iron_ore', '铁矿', 'common', 'Iron Ore'],
  ['copper_ore', '铜矿', 'common', 'Copper Ore'],
  ['tin_ore', '锡矿', 'common', 'Tin Ore'],
  ['lead_ore', '铅矿', 'common', 'Lead Ore'],
  ['zinc_ore', '锌矿', 'common', 'Zinc Ore'],
  ['quartz_ore', '石英矿', 'common', 'Quartz Ore'],
  ['silver_ore', '银矿', 'refined', 'Silver Ore'],
  ['gold_ore', '金矿', 'refined', 'Gold Ore'],
  ['cinnabar_ore', '丹砂矿', 'refined', 'Cinnabar Ore'],
  ['jade_ore', '玉石矿', 'refined', 'Jade Ore'],
  ['obsidian', '黑曜石', 'refined', 'Obsidian'],
  ['spirit_iron_ore', '灵铁矿', 'spirit', 'Spirit Iron Ore'],
  ['scarlet_copper_ore', '赤铜矿', 'spirit', 'Cuprite Ore'],
  ['cold_crystal_ore', '寒晶矿', 'spirit', 'Frost Crystal'],
  ['flame_crystal_ore', '炎晶矿', 'spirit', 'Flame Crystal'],
  ['spirit_jade_ore', '灵玉矿', 'spirit', 'Spirit Jade'],
  ['mystic_iron_ore', '玄铁矿', 'treasure', 'Dark Iron Ore'],
  ['mithril_ore', '秘银矿', 'treasure', 'Mithril Ore'],
  ['refined_gold_ore', '精金矿', 'treasure', 'Orichalcum Ore'],
  ['earth_marrow_crystal', '地髓晶', 'treasure', 'Earth Marrow Crystal'],
]);

/** The herbs that grow in the cells of the world. */
export const WORLD_HERB_ICON_OPTIONS = expandResourceRows([
  ['hemostatic_grass', '止血草', 'common', 'HemostasisGrass'],
  ['clear_heart_grass', '清心草', 'common', 'HeartClearingGrass'],
  ['detox_grass', '解毒草', 'common', 'DetoxGrass'],
  ['tranquil_flower', '宁神花', 'common', 'TranquilFlower'],
  ['mountain_ginseng', '山参', 'common', 'MountainGinseng'],
  ['water_heart_grass', '水心草', 'common', 'WaterHeartGrass'],
  ['desert_thorn_grass', '沙棘草', 'common', 'SeabuckthornGrass'],
  ['bitter_cold_grass', '苦寒草', 'common', 'BitterColdGrass'],
  ['lingzhi', '灵芝', 'refined', 'ReishiMushroom'],
  ['polygonatum', '黄精', 'refined', 'SolomonSeal'],
  ['danshen', '丹参', 'refined', 'RedSage'],
  ['moonlight_grass', '月华草', 'refined', 'MoonlightGrass'],
  ['poison_heart_vine', '毒心藤', 'refined', 'PoisonHeartVine'],
  ['fire_tinder_flower', '火绒花', 'refined', 'FireVelvetFlower'],
  ['essence_grass', '凝元草', 'spirit', 'EssenceCondensingGrass'],
  ['soul_nourishing_flower', '养魂花', 'spirit', 'SoulNourishingFlower'],
  ['dragon_blood_vine', '龙血藤', 'spirit', 'DragonBloodVine'],
  ['ice_heart_lotus', '冰心莲', 'spirit', 'IceHeartLotus'],
  ['scarlet_flame_flower', '赤炎花', 'spirit', 'CrimsonFlameFlower'],
  ['water_spirit_lotus', '水灵莲', 'spirit', 'WaterSpiritLotus'],
  ['nine_leaf_lingzhi', '九叶灵芝', 'treasure', 'NineLeafReishi'],
  ['earth_vein_ginseng', '地脉参', 'treasure', 'EarthVeinGinseng'],
  ['mystic_ice_lotus', '玄冰莲', 'treasure', 'ProfoundIceLotus'],
  ['fire_phoenix_fruit', '火凤果', 'treasure', 'FirePhoenixFruit'],
]);
