/*
 * Joins the materials of the world and the rarer reward materials into one frozen list, marks each
 * as ore or herb, and indexes it by id and by name. All of this happens while the module loads,
 * and a count check stops the load if an id or name occurs twice. The lookup functions then read
 * the finished maps and never change them.
 */
import type { Grade } from '../../base/Grade';
import {
  expandResourceRows,
  WORLD_HERB_ICON_OPTIONS,
  WORLD_ORE_FILTER_OPTIONS,
  type WorldResourceOption,
} from './WorldResourceCatalog';

export interface RawMaterial extends WorldResourceOption {
  readonly kind: 'ore' | 'herb';
}

/** No world cell yields these; they come only from rewards such as caves and auctions. */
const HIGH_ORES = expandResourceRows([
  ['taiyi_gold_essence', '太乙金精', 'dao', 'TaiyiGoldEssence'],
  ['star_sand', '星辰砂', 'dao', 'StarSand'],
  ['divine_fire_sand', '离火神砂', 'dao', 'DivineFireSand'],
  ['kunyuan_earth_soul', '坤元地魄', 'dao', 'KunyuanEarthSoul'],
  ['azure_celestial_crystal', '天青神晶', 'immortal', 'AzureCelestialCrystal'],
  ['moon_soul_jade', '月魄寒玉', 'immortal', 'MoonSoulJade'],
  ['primordial_chaos_stone', '混沌元石', 'immortal', 'PrimordialChaosStone'],
  ['taisu_immortal_crystal', '太素仙晶', 'immortal', 'TaisuImmortalCrystal'],
]);

const HIGH_HERBS = expandResourceRows([
  ['nine_turn_soul_herb', '九转还魂草', 'dao', 'NineTurnSoulHerb'],
  ['enlightenment_tea', '悟道茶', 'dao', 'EnlightenmentTea'],
  ['red_sun_ginseng', '赤阳神参', 'dao', 'RedSunGinseng'],
  ['golden_sun_reishi', '大日金芝', 'dao', 'GoldenSunReishi'],
  ['moon_osmanthus', '广寒月桂', 'immortal', 'MoonOsmanthus'],
  ['azure_celestial_moss', '空青仙苔', 'immortal', 'AzureCelestialMoss'],
  ['immortal_peach', '蟠桃', 'immortal', 'ImmortalPeach'],
  ['undying_celestial_herb', '不死仙草', 'immortal', 'UndyingCelestialHerb'],
]);

/**
 * Copies each option before adding the kind, since the options from expandResourceRows are frozen
 * and cannot take a new field.
 */
function ofKind(kind: RawMaterial['kind'], options: readonly WorldResourceOption[]): RawMaterial[] {
  return options.map(option => Object.freeze({ ...option, kind }));
}

/** Every ore and herb, in the order of the item registry. */
export const RAW_MATERIALS: readonly RawMaterial[] = Object.freeze([
  ...ofKind('ore', WORLD_ORE_FILTER_OPTIONS),
  ...ofKind('herb', WORLD_HERB_ICON_OPTIONS),
  ...ofKind('ore', HIGH_ORES),
  ...ofKind('herb', HIGH_HERBS),
]);

const materialsById = new Map(RAW_MATERIALS.map(material => [material.id, material]));
const materialsByName = new Map(RAW_MATERIALS.map(material => [material.name, material]));

// A map keeps one entry per key, so a duplicate shows up as a size below 60: two materials sharing
// only a name give 60 ids and 59 names. The total is 20 world ores, 24 world herbs and 8 high
// materials of each kind, so adding a material means raising 60 here and in the message.
if (materialsById.size !== 60 || materialsByName.size !== 60) {
  throw new Error(
    `[RawMaterialTable] 原料编号或名称重复：编号${materialsById.size}/60，名称${materialsByName.size}/60`,
  );
}

export function getRawMaterial(id: string): RawMaterial | null {
  return materialsById.get(id) ?? null;
}

/**
 * Expects the full display name, such as 铁矿, not the id.
 */
export function getRawMaterialByName(name: string): RawMaterial | null {
  return materialsByName.get(name) ?? null;
}

/** The grade of each of a recipe's materials, for checking the composition rules. */
export function gradesOfMaterials(itemIds: readonly string[]): (Grade | undefined)[] {
  // The result has one entry per id in the same order, repeats included; an unknown id leaves
  // undefined in its place instead of shortening the list.
  return itemIds.map(id => materialsById.get(id)?.grade);
}
