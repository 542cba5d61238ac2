/*
 * Builds the full list of weapon arts from compact tables of name stems and looks them up by id.
 * Each space-separated stem becomes one frozen definition, and its position within its grade and
 * weapon decides its root attribute, id and description. The list is built and then checked when
 * the module loads, so a duplicate or a wrong count throws on import. Damage resolution and the
 * effect text work from a finished definition, and the text takes its percentages from the same
 * resolver, so the two can't disagree.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { indexUnique } from '../../base/indexUnique';
import { roundDecimal } from '../../base/rounding';
import { COMBAT_ATTRIBUTES, type CombatAttribute } from '../CombatAttribute';
import { SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE } from '../scriptures/ScriptureRequirementTable';
import { WEAPON_TYPE_NAMES, WEAPON_TYPES, type WeaponType } from '../WeaponType';
import { COMMON_SHENTONG_TEXTS } from './CommonShentongTexts';
import {
  SHENTONG_ATTRIBUTE_PHRASES,
  SHENTONG_WEAPON_CLAUSES,
  UNIVERSAL_SHENTONG_CLAUSES,
} from './ShentongPhrases';
import { SHENTONG_STEMS } from './ShentongStems';

export interface ShentongDefinition {
  readonly id: string;
  readonly name: string;
  readonly grade: Grade;
  readonly weaponType: WeaponType;
  /**
   * Built arts are `exclusive` exactly when `rootAttribute` is set.
   */
  readonly affinityKind: 'exclusive' | 'universal';
  /** Null for universal arts. */
  readonly rootAttribute: CombatAttribute | null;
  /**
   * The grade's exclusive value, also filled in for universal arts: a common universal art has 1.2
   * here but deals 1.14.
   */
  readonly gradeExclusiveDamageMultiplier: number;
  /**
   * Applies when the root matches, and to every member for a universal art.
   */
  readonly damageMultiplier: number;
  /** Used when the member's root lacks the attribute; null for universal arts. */
  readonly mismatchedRootDamageMultiplier: number | null;
  /** Normal attacks that charge one release. */
  readonly chargeAttacks: number;
  readonly wudaoRequirement: number | null;
  readonly description: string;
}

/**
 * Appended to a stem to form the art's name, which must be unique across the whole catalog.
 */
export const SHENTONG_WEAPON_STYLE_NAMES: Readonly<Record<WeaponType, string>> = Object.freeze({
  sword: '剑法',
  saber: '刀法',
  spear: '枪诀',
  staff: '棍法',
  hammer: '锤法',
});

interface ShentongGradeDamage {
  readonly exclusive: number;
  readonly universal: number;
  readonly mismatchedRoot: number;
}

/**
 * In every grade a universal art lies between an exclusive art with a matching root and one
 * without, for example 1.2 > 1.14 > 1.12. `Object.freeze` is shallow, so each row is frozen
 * separately.
 */
export const SHENTONG_GRADE_DAMAGE: Readonly<Record<Grade, ShentongGradeDamage>> = Object.freeze({
  common: Object.freeze({ exclusive: 1.2, universal: 1.14, mismatchedRoot: 1.12 }),
  refined: Object.freeze({ exclusive: 1.4, universal: 1.28, mismatchedRoot: 1.24 }),
  spirit: Object.freeze({ exclusive: 1.6, universal: 1.42, mismatchedRoot: 1.36 }),
  treasure: Object.freeze({ exclusive: 1.8, universal: 1.56, mismatchedRoot: 1.48 }),
  dao: Object.freeze({ exclusive: 2, universal: 1.7, mismatchedRoot: 1.6 }),
  immortal: Object.freeze({ exclusive: 2.3, universal: 1.91, mismatchedRoot: 1.78 }),
});

const MOMENTUM_PHRASES: Readonly<Record<WeaponType, string>> = {
  sword: '凝聚剑势',
  saber: '催动刀势',
  spear: '凝聚枪势',
  staff: '运转棍势',
  hammer: '蓄积锤势',
};

/**
 * Totals over all five weapons. Only the sum per grade is checked, so a stem moved from one weapon
 * to another in the same grade would not be noticed.
 */
const EXPECTED_COUNTS: Readonly<Record<Grade, number>> = {
  common: 75,
  refined: 70,
  spirit: 65,
  treasure: 60,
  dao: 55,
  immortal: 50,
};

const CHARGE_ATTACKS = 5;

function describe(grade: Grade, weaponType: WeaponType, stem: string, index: number): string {
  // Common arts have one finished text per stem, so those texts must keep the order of the stems.
  // Returning here also leaves only the grades that the phrase table covers.
  if (grade === 'common') return COMMON_SHENTONG_TEXTS[weaponType][index];
  const attribute = COMBAT_ATTRIBUTES[index];
  if (attribute) {
    return `${SHENTONG_ATTRIBUTE_PHRASES[grade][attribute]}，${SHENTONG_WEAPON_CLAUSES[weaponType]}`;
  }
  // Universal arts follow the attributes: with nine attributes, index 9 takes clause 0. Each
  // weapon needs at least as many clauses as it has universal stems in any grade above common.
  const clause = UNIVERSAL_SHENTONG_CLAUSES[weaponType][index - COMBAT_ATTRIBUTES.length];
  return `${WEAPON_TYPE_NAMES[weaponType]}势取“${stem}”之意，${clause}`;
}

function buildShentong(
  grade: Grade,
  weaponType: WeaponType,
  stem: string,
  index: number,
): ShentongDefinition {
  // Stems past the end of the attribute list have no root and become universal. Inserting a stem
  // earlier in a list would therefore shift the roots and ids of those after it.
  const rootAttribute = COMBAT_ATTRIBUTES[index] ?? null;
  // Index 9 gives "01". For a bound art the result is zero or negative and goes unused.
  const number = String(index - COMBAT_ATTRIBUTES.length + 1).padStart(2, '0');
  const damage = SHENTONG_GRADE_DAMAGE[grade];
  return Object.freeze({
    id: `shentong_${grade}_${weaponType}_${rootAttribute ?? `universal_${number}`}`,
    name: `${stem}${SHENTONG_WEAPON_STYLE_NAMES[weaponType]}`,
    grade,
    weaponType,
    affinityKind: rootAttribute ? 'exclusive' : 'universal',
    rootAttribute,
    gradeExclusiveDamageMultiplier: damage.exclusive,
    damageMultiplier: rootAttribute ? damage.exclusive : damage.universal,
    mismatchedRootDamageMultiplier: rootAttribute ? damage.mismatchedRoot : null,
    chargeAttacks: CHARGE_ATTACKS,
    wudaoRequirement: SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE[grade],
    description: describe(grade, weaponType, stem, index),
  });
}

/** Indexes the arts by id. Throws on a duplicate id or name, or a wrong count in a grade. */
export function indexShentong(
  catalog: readonly ShentongDefinition[],
): ReadonlyMap<string, ShentongDefinition> {
  const byId = indexUnique(catalog, ({ id }) => id, '[ShentongCatalog] 重复神通 id');
  indexUnique(catalog, ({ name }) => name, '[ShentongCatalog] 重复神通名');
  for (const grade of GRADES) {
    const actual = catalog.filter(definition => definition.grade === grade).length;
    if (actual !== EXPECTED_COUNTS[grade]) {
      throw new Error(`[ShentongCatalog] ${grade} 数量错误：期望 ${EXPECTED_COUNTS[grade]}，实际 ${actual}`);
    }
  }
  return byId;
}

/** All 375 arts by grade, weapon and root. Seeded picks elsewhere index into it, so its order must never change. */
export const ACTIVE_SHENTONG_CATALOG: readonly ShentongDefinition[] = Object.freeze(
  GRADES.flatMap(grade =>
    WEAPON_TYPES.flatMap(weaponType =>
      SHENTONG_STEMS[grade][weaponType]
        .split(' ')
        .map((stem, index) => buildShentong(grade, weaponType, stem, index)),
    ),
  ),
);

/**
 * Runs on import, which is what enforces the checks on the real catalog.
 */
const SHENTONG_BY_ID = indexShentong(ACTIVE_SHENTONG_CATALOG);

/**
 * Gives null for an absent or unknown id instead of throwing, so callers must handle it.
 */
export function getActiveShentongDefinition(id: string | null | undefined): ShentongDefinition | null {
  return SHENTONG_BY_ID.get(id ?? '') ?? null;
}

/** The damage multiplier of one release, before talents and talismans. */
export function resolveActiveShentongDamageMultiplier(
  definition: ShentongDefinition,
  rootMatches: boolean,
): number {
  if (definition.affinityKind === 'universal' || rootMatches) return definition.damageMultiplier;
  // The fallback satisfies the nullable type; exclusive arts built here have a mismatch value.
  return definition.mismatchedRootDamageMultiplier ?? definition.damageMultiplier;
}

export function formatActiveShentongEffect(definition: ShentongDefinition): string {
  // Rounding is needed because 100 * 1.14 is 113.99999999999999 in floating point, which should
  // read as 114.
  const percent = (rootMatches: boolean) =>
    roundDecimal(100 * resolveActiveShentongDamageMultiplier(definition, rootMatches));
  if (definition.affinityKind === 'universal') {
    return `${MOMENTUM_PHRASES[definition.weaponType]}，攻击一名目标，造成普通攻击${percent(true)}%的伤害。`;
  }
  return `同属性弟子使用时，攻击一名目标，造成普通攻击${percent(true)}%的伤害；非同属性弟子使用时，造成普通攻击${percent(false)}%的伤害。`;
}
