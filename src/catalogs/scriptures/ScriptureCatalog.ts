/*
 * Brings six catalogs into one common shape and joins them into a single frozen list that can be
 * searched by id or position. Five kinds go through a mapping function each, while pill recipes
 * already have the shape and are taken as they are; `freezeScripture` then finishes every entry.
 * All this runs once when the module loads, so a formation scripture without its plate or a
 * duplicate id fails the import. The lookups afterwards only read the list and its index.
 */
import { GRADE_NAMES, type Grade } from '../../base/Grade';
import type { CombatAttribute } from '../CombatAttribute';
import { formatGongfaDescription, GONGFA_CATALOG } from '../gongfa/GongfaCatalog';
import { formatGongfaEffect } from '../gongfa/GongfaLayerEffects';
import { getGongfaRealmCap, getGongfaSwitchMonths } from '../gongfa/GongfaRules';
import type { GongfaAttribute, GongfaDefinition, GongfaFocus } from '../gongfa/GongfaTypes';
import { describeWeaponEffect, type WeaponAmpStats } from '../instances/WeaponAmpRules';
import { getArrayPlateByZhentuId } from '../recipes/ArrayPlateCatalog';
import type { FormationClass, FormationType } from '../recipes/FormationTypes';
import { FUPU_CATALOG, type FupuDefinition } from '../recipes/FupuCatalog';
import { PILL_RECIPE_CATALOG } from '../recipes/PillRecipeCatalog';
import type { RecipeMaterial } from '../recipes/RecipeMaterial';
import type { TalismanEffect, TalismanType } from '../recipes/rows/TalismanEffects';
import type { WeaponDirection } from '../recipes/rows/WeaponQipuRows';
import {
  WEAPON_DIRECTION_NAMES,
  WEAPON_QIPU_CATALOG,
  type WeaponQipuDefinition,
} from '../recipes/WeaponQipuCatalog';
import { ZHENTU_CATALOG, type ZhentuDefinition } from '../recipes/ZhentuCatalog';
import {
  ACTIVE_SHENTONG_CATALOG,
  formatActiveShentongEffect,
  type ShentongDefinition,
} from '../shentong/ShentongCatalog';
import { markUnused } from '../unusedGoods';
import { WEAPON_TYPE_NAMES, type WeaponType } from '../WeaponType';

export interface ScriptureSkillRequirement {
  readonly skill: 'wudao' | 'dandao' | 'lianqi' | 'fulu' | 'zhenfa';
  readonly value: number;
}

/**
 * Every kind fills all of these. Scriptures that craft nothing have 0 months and an empty list
 * instead of missing fields.
 */
interface CommonFields {
  readonly id: string;
  readonly name: string;
  readonly grade: Grade;
  readonly skillRequirement: ScriptureSkillRequirement | null;
  readonly description: string;
  readonly effect: string;
  readonly craftMonths: number;
  readonly materials: readonly RecipeMaterial[];
}

/**
 * Mixed into the four recipe kinds, so a `productId` tells a recipe from a technique.
 */
interface Product {
  readonly productId: string;
  readonly productName: string;
}

/**
 * The fields that each kind adds to the common ones. A kind added here also enters
 * `ScriptureKind`, `FieldName` and the union of all scriptures.
 */
interface FieldsByKind {
  gongfa: {
    readonly gongfaAttribute: GongfaAttribute;
    readonly gongfaFocus: GongfaFocus;
    readonly gongfaSeriesId: string;
    readonly gongfaRealmCap: number;
    readonly gongfaTotalLayers: number;
    readonly switchMonths: number;
  };
  shentong: {
    readonly weaponType: WeaponType;
    readonly shentongAffinityKind: ShentongDefinition['affinityKind'];
    readonly shentongRootAttribute: CombatAttribute | null;
    readonly shentongGradeExclusiveDamageMultiplier: number;
    readonly shentongDamageMultiplier: number;
    readonly shentongMismatchedRootDamageMultiplier: number | null;
    readonly shentongChargeAttacks: number;
  };
  danfang: Product & { readonly summary: string; readonly toxicity: number };
  qipu: Product & {
    readonly weaponType: WeaponType;
    readonly weaponDirection: WeaponDirection;
    readonly ampStats: WeaponAmpStats;
    readonly attackSpeed: number;
  };
  fupu: Product & {
    readonly fupuType: TalismanType;
    readonly fupuAttribute: CombatAttribute | null;
    readonly fupuEffect: TalismanEffect;
  };
  zhentu: Product & { readonly zhentuClass: FormationClass; readonly zhentuType: FormationType };
}

export type ScriptureKind = keyof FieldsByKind;

/**
 * Takes the keys kind by kind and then joins them. `keyof` on the union of the kinds would give
 * only the names that all of them share.
 */
type FieldName = { [K in ScriptureKind]: keyof FieldsByKind[K] }[ScriptureKind];

/**
 * For "danfang", `ampStats` is an optional undefined, so `scripture.ampStats` compiles for any
 * scripture. `weaponType` belongs to both "shentong" and "qipu" and stays a real field in both.
 */
export type ScriptureOfKind<K extends ScriptureKind> = CommonFields & {
  readonly kind: K;
} & FieldsByKind[K] & {
    // Fields of other kinds are typed as undefined, so that they can be read without narrowing by kind.
    readonly [F in Exclude<FieldName, keyof FieldsByKind[K]>]?: undefined;
  };

/** A scripture of any kind, discriminated by `kind`. */
export type ScriptureDefinition = { [K in ScriptureKind]: ScriptureOfKind<K> }[ScriptureKind];

/**
 * One frozen array shared by all scriptures without materials.
 */
const NO_MATERIALS: readonly RecipeMaterial[] = Object.freeze([]);

/**
 * The number of layers is the realm cap itself, so both fields come from the same call: a cap of
 * 19 means 19 layers.
 */
function fromGongfa(gongfa: GongfaDefinition): ScriptureOfKind<'gongfa'> {
  return {
    id: gongfa.id,
    name: gongfa.name,
    kind: 'gongfa',
    grade: gongfa.grade,
    skillRequirement: null,
    description: formatGongfaDescription(gongfa),
    effect: formatGongfaEffect(gongfa),
    craftMonths: 0,
    materials: NO_MATERIALS,
    gongfaAttribute: gongfa.attribute,
    gongfaFocus: gongfa.focus,
    gongfaSeriesId: gongfa.seriesId,
    gongfaRealmCap: getGongfaRealmCap(gongfa),
    gongfaTotalLayers: getGongfaRealmCap(gongfa),
    switchMonths: getGongfaSwitchMonths(gongfa),
  };
}

/**
 * Only a null requirement means none; a requirement of 0 would still give an object with the value
 * 0.
 */
function fromShentong(shentong: ShentongDefinition): ScriptureOfKind<'shentong'> {
  return {
    id: shentong.id,
    name: shentong.name,
    kind: 'shentong',
    grade: shentong.grade,
    skillRequirement:
      shentong.wudaoRequirement === null ? null : { skill: 'wudao', value: shentong.wudaoRequirement },
    description: shentong.description,
    effect: formatActiveShentongEffect(shentong),
    craftMonths: 0,
    materials: NO_MATERIALS,
    weaponType: shentong.weaponType,
    shentongAffinityKind: shentong.affinityKind,
    shentongRootAttribute: shentong.rootAttribute,
    shentongGradeExclusiveDamageMultiplier: shentong.gradeExclusiveDamageMultiplier,
    shentongDamageMultiplier: shentong.damageMultiplier,
    shentongMismatchedRootDamageMultiplier: shentong.mismatchedRootDamageMultiplier,
    shentongChargeAttacks: shentong.chargeAttacks,
  };
}

/**
 * The description is put together from names. A common sword of the offense direction reads as a
 * "凡级剑器谱" whose product follows "破军". Stats and materials are passed on by reference, so freezing
 * the scripture's parts freezes them in the source catalog too.
 */
function fromQipu(qipu: WeaponQipuDefinition): ScriptureOfKind<'qipu'> {
  const weapon = WEAPON_TYPE_NAMES[qipu.weaponType];
  const direction = WEAPON_DIRECTION_NAMES[qipu.direction];
  return {
    id: qipu.id,
    name: qipu.name,
    kind: 'qipu',
    grade: qipu.grade,
    skillRequirement: { skill: 'lianqi', value: qipu.lianqiRequirement },
    description: `记载${qipu.productName}炼制之法的${GRADE_NAMES[qipu.grade]}${weapon}器谱，成品走${direction}路线。`,
    productId: qipu.productId,
    productName: qipu.productName,
    effect: describeWeaponEffect(qipu.ampStats, qipu.attackSpeed),
    craftMonths: qipu.craftMonths,
    materials: qipu.materials,
    weaponType: qipu.weaponType,
    weaponDirection: qipu.direction,
    ampStats: qipu.ampStats,
    attackSpeed: qipu.attackSpeed,
  };
}

/**
 * `effect` is the text to display, while `fupuEffect` carries the structured effect.
 */
function fromFupu(fupu: FupuDefinition): ScriptureOfKind<'fupu'> {
  return {
    id: fupu.id,
    name: fupu.name,
    kind: 'fupu',
    grade: fupu.grade,
    skillRequirement: { skill: 'fulu', value: fupu.fuluRequirement },
    description: fupu.description,
    productId: fupu.productId,
    productName: fupu.productName,
    effect: fupu.effectDescription,
    craftMonths: fupu.craftMonths,
    materials: fupu.materials,
    fupuType: fupu.talismanType,
    fupuAttribute: fupu.attribute,
    fupuEffect: fupu.effect,
  };
}

/**
 * Combines two sources: name, grade, requirement and effect come from the scripture, but product,
 * months and materials from the plate that it teaches.
 */
export function createZhentuScripture(zhentu: ZhentuDefinition): ScriptureOfKind<'zhentu'> {
  const plate = getArrayPlateByZhentuId(zhentu.id);
  // A scripture without a plate would have no product or materials, so the catalog refuses to load
  // instead of listing half an entry.
  if (!plate) throw new Error(`[ScriptureCatalog] 阵图缺少阵盘定义：${zhentu.id}`);
  return {
    id: zhentu.id,
    name: zhentu.name,
    kind: 'zhentu',
    grade: zhentu.grade,
    skillRequirement: { skill: 'zhenfa', value: zhentu.zhenfaRequirement },
    description: zhentu.description,
    productId: plate.productId,
    productName: plate.name,
    effect: zhentu.effectDescription,
    craftMonths: plate.craftMonths,
    materials: plate.materials,
    zhentuClass: zhentu.formationClass,
    zhentuType: zhentu.formationType,
  };
}

function freezeScripture(scripture: ScriptureDefinition): ScriptureDefinition {
  // Techniques may have null here, and most kinds have no `ampStats`. `Object.freeze` hands such
  // values back unchanged, so no checks are needed.
  Object.freeze(scripture.skillRequirement);
  Object.freeze(scripture.ampStats);
  for (const material of scripture.materials) Object.freeze(material);
  Object.freeze(scripture.materials);
  // The nested parts are frozen in place, but the scripture itself is copied, as its effect text
  // is replaced. An object from the source catalog keeps its own text.
  return Object.freeze({ ...scripture, effect: markUnused(scripture.productId, scripture.effect) });
}

/** Maps ids to catalog positions. Throws on a duplicate id. */
export function indexScriptures(catalog: readonly { readonly id: string }[]): ReadonlyMap<string, number> {
  const positions = new Map<string, number>();
  for (const [position, { id }] of catalog.entries()) {
    // Checked before `set`, which would silently replace the earlier position. The ids a, b give 0
    // and 1; a, a throws.
    if (positions.has(id)) throw new Error(`[ScriptureCatalog] 重复典籍 id：${id}`);
    positions.set(id, position);
  }
  return positions;
}

/**
 * The order of these lines fixes every position, so a new kind put anywhere but last moves the
 * ones behind it. The mapping functions run right here, which is why `NO_MATERIALS` has to be
 * defined above.
 */
const SCRIPTURE_CATALOG: readonly ScriptureDefinition[] = Object.freeze(
  [
    ...GONGFA_CATALOG.map(fromGongfa),
    ...ACTIVE_SHENTONG_CATALOG.map(fromShentong),
    ...PILL_RECIPE_CATALOG,
    ...WEAPON_QIPU_CATALOG.map(fromQipu),
    ...FUPU_CATALOG.map(fromFupu),
    ...ZHENTU_CATALOG.map(createZhentuScripture),
  ].map(freezeScripture),
);

/**
 * Built from the finished list, so its positions are valid indices into it.
 */
const POSITIONS = indexScriptures(SCRIPTURE_CATALOG);

/** All scriptures. Displays are sorted in this order, and seeded rewards index into it. */
export function listScriptureCatalog(): readonly ScriptureDefinition[] {
  // The shared array itself and not a copy. It is frozen, so a caller that wants another order has
  // to copy it before sorting.
  return SCRIPTURE_CATALOG;
}

export function getScriptureDefinition(id: string | null | undefined): ScriptureDefinition | null {
  // Null and undefined are looked up as an empty id, so callers needn't check first.
  const position = POSITIONS.get(id ?? '');
  // Compared with undefined because position 0 is a valid result.
  return position === undefined ? null : SCRIPTURE_CATALOG[position];
}

/** The position of a scripture in the catalog; unknown ids sort after every known one. */
export function getScriptureCatalogOrder(id: string): number {
  // `??` keeps position 0, which `||` would turn into the fallback. Two unknown ids get the same
  // number and tie.
  return POSITIONS.get(id) ?? Number.MAX_SAFE_INTEGER;
}
