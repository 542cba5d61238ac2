/*
 * Builds one registry of every item in the game out of the raw material table and the weapon,
 * talisman, pill and array plate catalogs. Importing the module fills it: each source is mapped to
 * the common ItemDefinition shape and passes through `registerItemDefinition`, which guards the
 * ids. A final check of the totals makes the import itself fail if the content is incomplete or
 * ambiguous. Afterwards other code looks items up by id or lists them in registration order.
 */
import type { Grade } from '../../base/Grade';
import { describeWeaponEffect } from '../instances/WeaponAmpRules';
import { ARRAY_PLATE_CATALOG } from '../recipes/ArrayPlateCatalog';
import { FUPU_CATALOG } from '../recipes/FupuCatalog';
import { PILL_RECIPE_CATALOG } from '../recipes/PillRecipeCatalog';
import { WEAPON_QIPU_CATALOG } from '../recipes/WeaponQipuCatalog';
import { getFormationIconPath } from '../recipes/ZhentuCatalog';
import { markUnused } from '../unusedGoods';
import { RAW_MATERIALS } from './RawMaterialTable';
import { WORLD_HERB_ICON_BASE_PATH, WORLD_ORE_ICON_BASE_PATH } from './WorldResourceCatalog';

/**
 * `ore` and `herb` are raw materials; the other four are products made from recipes.
 */
export type ItemKind = 'ore' | 'herb' | 'pill' | 'talisman' | 'equipment' | 'array_plate';

export interface ItemDefinition {
  /**
   * Key of the registry, unique across all kinds and not just within one.
   */
  readonly id: string;
  readonly name: string;
  readonly kind: ItemKind;
  readonly grade: Grade;
  /** File name without extension. */
  readonly iconFile: string;
  /**
   * Stored in full, because the folder can't be derived from `kind` alone: plates get their path
   * from `getFormationIconPath`.
   */
  readonly iconPath: string;
  /** What a product does, in one line; raw materials have none. */
  readonly effect?: string;
}

const ICON_FOLDER = 'textures/world/resource_icons';

/** Pills share icons by purpose; unlisted ones use the cultivation pill's icon. */
const PILL_ICON_KEYS: Readonly<Record<string, string>> = {
  pill_breakthrough: 'guyuan zhuji jiejin bingxin jieying due',
  pill_combat: 'buxue shengxue huiyuan shengji jiuyehuisheng',
  pill_combat_attack: 'manli baoxue pojun fengming',
  pill_combat_defense: 'tiefu tiegu xuanjia jingang',
  pill_combat_health: 'qiangti xueyuan xuepo diyuan',
  pill_combat_speed: 'qingshen shenxing yufeng tianxing',
  pill_body: 'zhuanggu xisui longxue xuduan tuotaihuangu',
  pill_mind: 'kaihui zhuangshen qingxin dingpo yanghun wudao',
  pill_cleansing: 'qingdu runmai huazhuo jingmai wugou bidu',
  pill_lingtaiqiqiao: 'lingtaiqiqiao',
  pill_lingtaixianzhen: 'lingtaixianzhen',
  pill_taiyiyanming: 'taiyiyanming',
  pill_talent_upgrade:
    'talent_upgrade_spirit talent_upgrade_treasure talent_upgrade_dao talent_upgrade_immortal',
  pill_longevity: 'yangsheng changchun zhuyan yanshou jiazi wanshou',
  pill_revive: 'fansheng huihun huanyang niepan huanhun taisuhuitian',
  pill_negative: 'mihun zhenyan suoling huagong fugu yirong shimai fengling xiaohun lianxi',
};

/**
 * Turns the table around, from icon to pills into pill to icon: `buxue` under `pill_combat`
 * becomes the entry `pill_buxue` → `pill_combat`. If a key stood under two icons, the later one
 * would win.
 */
const pillIcons = new Map(
  Object.entries(PILL_ICON_KEYS).flatMap(([icon, keys]) => keys.split(' ').map(key => [`pill_${key}`, icon])),
);

/**
 * A Map keeps insertion order, and the order of `listItemDefinitions` rests on that.
 */
const items = new Map<string, ItemDefinition>();

/**
 * A missing id is looked up as an empty string, so callers may pass an optional id directly. The
 * result is the shared frozen object, not a copy.
 */
export function getItemDefinition(id: string | null | undefined): ItemDefinition | null {
  return items.get(id ?? '') ?? null;
}

/** Every item in the order of its registration, as a new list. */
export function listItemDefinitions(): ItemDefinition[] {
  return [...items.values()];
}

/**
 * Rejects a taken id before anything is stored, so the first definition stays in place. What is
 * stored is a frozen copy: later changes to the caller's object don't reach the registry.
 */
export function registerItemDefinition(definition: ItemDefinition): void {
  if (items.has(definition.id)) throw new Error(`[ItemCatalog] 重复物品 id：${definition.id}`);
  items.set(definition.id, Object.freeze({ ...definition }));
}

function registerProduct(
  kind: ItemKind,
  product: { id: string; name: string; grade: Grade; effect: string },
  iconFile: string,
  iconPath: string,
): void {
  const { id, name, grade } = product;
  // The stored effect is what `markUnused` returns for this id and text, not the catalog's text
  // directly.
  const effect = markUnused(id, product.effect);
  registerItemDefinition({ id, name, kind, grade, iconFile, iconPath, effect });
}

/** Runs at module load, so that no lookup can see an incomplete registry. */
function registerEverything(): void {
  // The order of these five loops is the order of the item list. Raw materials skip
  // `registerProduct`, which leaves their `effect` undefined.
  for (const { id, name, kind, grade, iconFile } of RAW_MATERIALS) {
    const folder = kind === 'ore' ? WORLD_ORE_ICON_BASE_PATH : WORLD_HERB_ICON_BASE_PATH;
    registerItemDefinition({ id, name, kind, grade, iconFile, iconPath: `${folder}/${iconFile}` });
  }
  for (const qipu of WEAPON_QIPU_CATALOG) {
    // Weapons have their text computed from their numbers, while the other products bring theirs
    // from the catalog.
    const effect = describeWeaponEffect(qipu.ampStats, qipu.attackSpeed);
    const icon = `weapon_${qipu.weaponType}`;
    const product = { id: qipu.productId, name: qipu.productName, grade: qipu.grade, effect };
    registerProduct('equipment', product, icon, `${ICON_FOLDER}/weapons/${icon}`);
  }
  for (const fupu of FUPU_CATALOG) {
    // `||` rather than `??`, so that an empty summary also falls back to the longer description.
    const effect = fupu.summary || fupu.effectDescription;
    const icon = `talisman_${fupu.talismanType}`;
    const product = { id: fupu.productId, name: fupu.productName, grade: fupu.grade, effect };
    registerProduct('talisman', product, icon, `${ICON_FOLDER}/talismans/${icon}`);
  }
  for (const pill of PILL_RECIPE_CATALOG) {
    const effect = pill.summary || pill.effect;
    const icon = pillIcons.get(pill.productId) ?? 'pill_cultivation';
    const product = { id: pill.productId, name: pill.productName, grade: pill.grade, effect };
    registerProduct('pill', product, icon, `${ICON_FOLDER}/pills/${icon}`);
  }
  for (const plate of ARRAY_PLATE_CATALOG) {
    const { productId, name, grade, formationClass, formationType } = plate;
    const product = { id: productId, name, grade, effect: plate.effectDescription };
    const iconPath = getFormationIconPath('array_plate', formationClass, formationType);
    // The file name joins class and type, such as `fixed_kill`.
    registerProduct('array_plate', product, `${formationClass}_${formationType}`, iconPath);
  }
}

// Must stay below `pillIcons` and `items`: the function is hoisted, but these constants can't be
// read before their own lines have run. It must also precede the check below, which counts the
// result.
registerEverything();

// Players tell items apart by their names alone: two of one kind and grade must not share one.
const distinctLabels = new Set(
  [...items.values()].map(({ kind, grade, name }) => `${kind} ${grade} ${name}`),
);
// The first count notices missing or extra items, the second notices shared names: two pills of
// one grade with the same name would give 504 items but 503 labels. The same name in another grade
// is allowed. Anyone adding an item must raise the number here and in the message.
if (items.size !== 504 || distinctLabels.size !== 504) {
  throw new Error(`[ItemCatalog] 物品数量或名称错误：${items.size}件，${distinctLabels.size}名，应为504`);
}
