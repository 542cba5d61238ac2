/*
 * Turns the table rows of each grade into full pill recipes once, when the module is loaded, and
 * throws if a row breaks a rule. A row supplies the key, name, skill and materials, its grade
 * supplies months, toxicity and the required number of units, and a second table supplies the
 * texts under the same key. The ids of recipe and product both come from that key, so renaming it
 * changes both.
 */
import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { getRawMaterial } from '../items/RawMaterialTable';
import { SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE } from '../scriptures/ScriptureRequirementTable';
import { type RecipeMaterial, readRecipeMaterials } from './RecipeMaterial';
import { PILL_RECIPE_ROWS, type PillRecipeRow } from './rows/PillRecipeRows';
import { PILL_TEXTS } from './rows/PillTexts';

/** A pill recipe, in the same shape that the scripture catalog uses. */
export interface PillRecipeDefinition {
  readonly id: string;
  readonly name: string;
  readonly kind: 'danfang';
  readonly grade: Grade;
  readonly skillRequirement: { readonly skill: 'dandao'; readonly value: number };
  readonly summary: string;
  readonly description: string;
  readonly productId: string;
  readonly productName: string;
  readonly effect: string;
  readonly toxicity: number;
  readonly craftMonths: number;
  readonly materials: readonly RecipeMaterial[];
}

interface PillGradeRule {
  readonly craftMonths: number;
  readonly toxicity: number;
  readonly units: number;
  /** The units used instead by pills that awaken or promote a talent. */
  readonly talentUnits: number;
}

const RULES: Readonly<Record<Grade, PillGradeRule>> = {
  common: { craftMonths: 3, toxicity: 5, units: 4, talentUnits: 4 },
  refined: { craftMonths: 5, toxicity: 8, units: 6, talentUnits: 6 },
  spirit: { craftMonths: 8, toxicity: 12, units: 8, talentUnits: 12 },
  treasure: { craftMonths: 12, toxicity: 18, units: 10, talentUnits: 14 },
  dao: { craftMonths: 18, toxicity: 25, units: 12, talentUnits: 18 },
  immortal: { craftMonths: 24, toxicity: 35, units: 15, talentUnits: 23 },
};

/** These pills have no toxicity. */
const DETOX_PILLS = ['runmai', 'huazhuo', 'jingmai', 'wugou'];
/**
 * Matches whole keys only. It makes a difference from the spirit grade up, since common and
 * refined use the same units for both kinds of pill.
 */
const TALENT_PILL = /^(talent_upgrade_.+|lingtaiqiqiao|lingtaixianzhen|taiyiyanming)$/;

export function buildPillRecipe(grade: Grade, row: PillRecipeRow): PillRecipeDefinition {
  const [key, productName, dandao, materialText] = row;
  const materials = readRecipeMaterials(materialText, productName);
  const rule = RULES[grade];
  // Adds up amounts, not lines: "宁神花2 清心草1 山参1" gives 4, which is what a common pill needs.
  const units = materials.reduce((sum, line) => sum + line.count, 0);
  if (units !== (TALENT_PILL.test(key) ? rule.talentUnits : rule.units)) {
    throw new Error(`[PillRecipeCatalog] ${productName}的材料总数不合${GRADE_NAMES[grade]}规制：${units}`);
  }
  // The first material is the main one, so the order within a row matters; the others may have any
  // grade. There is always a first one, because readRecipeMaterials throws on an empty list.
  if (getRawMaterial(materials[0].itemId)?.grade !== grade) {
    throw new Error(`[PillRecipeCatalog] ${productName}的主材不是${GRADE_NAMES[grade]}材料`);
  }
  // The first text becomes the summary and the second the effect.
  const text = PILL_TEXTS[key];
  if (!text) throw new Error(`[PillRecipeCatalog] ${productName}缺少药效说明`);
  // The skill in a row can raise the requirement of the grade but not lower it: where the grade
  // asks for 60, a row with 53 gives 60 and one with 75 gives 75.
  return {
    id: `${key}_danfang`,
    name: `${productName}方`,
    kind: 'danfang',
    grade,
    skillRequirement: {
      skill: 'dandao',
      value: Math.max(dandao, SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE[grade]),
    },
    summary: text[0],
    description: `记载${productName}炼制之法的${GRADE_NAMES[grade]}丹方。`,
    productId: `pill_${key}`,
    productName,
    effect: text[1],
    toxicity: DETOX_PILLS.includes(key) ? 0 : rule.toxicity,
    craftMonths: rule.craftMonths,
    materials,
  };
}

/** The 78 pill recipes in catalog order. */
export const PILL_RECIPE_CATALOG: readonly PillRecipeDefinition[] = Object.freeze(
  GRADES.flatMap(grade => PILL_RECIPE_ROWS[grade].map(row => buildPillRecipe(grade, row))),
);

/**
 * A repeated name is counted once here, so it makes this number smaller than the catalog. Adding
 * or removing a pill means changing 78 in the check and in its message.
 */
const distinctNames = new Set(PILL_RECIPE_CATALOG.map(recipe => recipe.productName)).size;
if (PILL_RECIPE_CATALOG.length !== 78 || distinctNames !== 78) {
  throw new Error(
    `[PillRecipeCatalog] 丹方数量或名称错误：${PILL_RECIPE_CATALOG.length}方，${distinctNames}名，应为78`,
  );
}
