/*
 * Turns compact rows, grouped by grade, into full talisman recipes and indexes them by recipe id
 * and by product id. The suffix of a row settles its type and element, which in turn select the
 * craft time, the required skill, the expected material units, the texts and the effect.
 * Everything runs while the module loads: each row's materials are checked as it is built, then
 * the numbering and ids of the whole list, so any broken row stops the import.
 */
import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { indexUnique } from '../../base/indexUnique';
import type { CombatAttribute } from '../CombatAttribute';
import { getRawMaterial } from '../items/RawMaterialTable';
import { SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE } from '../scriptures/ScriptureRequirementTable';
import { type RecipeMaterial, readRecipeMaterials } from './RecipeMaterial';
import { FUPU_ROWS, type FupuRow } from './rows/FupuRows';
import { getTalismanEffect, type TalismanEffect, type TalismanType } from './rows/TalismanEffects';
import { describeTalisman, summarizeTalisman, TALISMAN_TYPE_NAMES } from './rows/TalismanTexts';

export interface FupuDefinition {
  readonly catalogNumber: number;
  readonly id: string;
  readonly name: string;
  readonly productId: string;
  readonly productName: string;
  readonly grade: Grade;
  readonly talismanType: TalismanType;
  readonly attribute: CombatAttribute | null;
  readonly fuluRequirement: number;
  readonly craftMonths: number;
  /** Talismans from one successful drawing. */
  readonly outputCount: number;
  readonly materials: readonly RecipeMaterial[];
  readonly description: string;
  readonly summary: string;
  readonly effectDescription: string;
  readonly effect: TalismanEffect;
}

/** A number for each grade, from common to immortal. */
type Ladder = readonly [number, number, number, number, number, number];

/**
 * Positions follow GRADES, as in all the ladders here; a lookup uses the grade's index there, so
 * reordering GRADES would silently shift every value.
 */
const QUICK: Ladder = [1, 2, 3, 4, 6, 8];
const SLOW: Ladder = [2, 3, 4, 5, 8, 10];

const CRAFT_MONTHS: Readonly<Record<TalismanType, Ladder>> = {
  empower: QUICK,
  attack: QUICK,
  guard: QUICK,
  speed: QUICK,
  seal: SLOW,
  formation_break: SLOW,
  explore: SLOW,
  blink: [3, 4, 5, 6, 10, 12],
};

/** The talisman skill required by each type; the grade's minimum may be higher. */
const FULU: Readonly<Record<TalismanType | 'empower_universal', Ladder>> = {
  empower: [55, 65, 75, 85, 95, 99],
  attack: [55, 65, 75, 85, 95, 99],
  empower_universal: [53, 63, 73, 83, 93, 97],
  speed: [53, 63, 73, 83, 93, 97],
  guard: [52, 62, 72, 82, 92, 98],
  seal: [58, 68, 78, 88, 95, 100],
  formation_break: [59, 69, 79, 89, 95, 100],
  blink: [59, 69, 79, 89, 95, 100],
  explore: [56, 66, 76, 86, 94, 99],
};

/**
 * Units are the sum of the counts over all ores of a recipe, not the number of different ores. A
 * recipe must match this sum and the one for herbs exactly.
 */
const ORE_UNITS: Readonly<Record<TalismanType, Ladder>> = {
  empower: [2, 3, 4, 5, 7, 9],
  attack: [3, 4, 5, 6, 7, 9],
  guard: [2, 3, 4, 5, 7, 9],
  seal: [3, 4, 5, 6, 8, 10],
  formation_break: [3, 5, 6, 7, 8, 10],
  speed: [3, 4, 5, 6, 8, 10],
  blink: [4, 6, 7, 8, 12, 15],
  explore: [3, 4, 5, 6, 8, 10],
};

const HERB_UNITS: Readonly<Record<TalismanType, Ladder>> = {
  empower: [3, 4, 5, 6, 7, 9],
  attack: [3, 4, 5, 6, 8, 10],
  guard: [4, 5, 6, 7, 8, 10],
  seal: [5, 6, 7, 8, 9, 11],
  formation_break: [5, 5, 6, 7, 9, 11],
  speed: [4, 5, 6, 7, 8, 10],
  blink: [8, 9, 11, 13, 14, 17],
  explore: [5, 6, 7, 8, 9, 11],
};

/** The common blood talisman takes one unit less of ore and one more of herb. */
const UNIT_OVERRIDES: Readonly<Record<string, string>> = { common_attack_blood: '2+4' };

/**
 * Rejects a recipe unless its ore and herb units match the tables, every material has the
 * talisman's own grade, and the ores are listed before the herbs.
 */
function checkMaterials(
  grade: Grade,
  type: TalismanType,
  row: FupuRow,
  materials: readonly RecipeMaterial[],
) {
  const [, suffix, product] = row;
  // An unknown id leaves item null here; it then fails the grade comparison below, since undefined
  // equals no grade.
  const items = materials.map(line => ({ ...line, item: getRawMaterial(line.itemId) }));
  const units = (kind: 'ore' | 'herb') =>
    items.filter(line => line.item?.kind === kind).reduce((sum, line) => sum + line.count, 0);
  const step = GRADES.indexOf(grade);
  // Written as ore+herb, so a common attack talisman expects 3+3, and the blood one 2+4 from the
  // override.
  const expected =
    UNIT_OVERRIDES[`${grade}_${suffix}`] ?? `${ORE_UNITS[type][step]}+${HERB_UNITS[type][step]}`;
  // Joins the kinds in listed order, so two ores and a herb give oreoreherb. The pattern below
  // needs at least one of each and refuses an ore after a herb.
  const kinds = items.map(line => line.item?.kind).join('');
  if (
    `${units('ore')}+${units('herb')}` !== expected ||
    items.some(line => line.item?.grade !== grade) ||
    !/^(ore)+(herb)+$/.test(kinds)
  ) {
    throw new Error(`[FupuCatalog] ${product}的材料不合规制：${row[3]}，应为${expected}`);
  }
}

/**
 * The order of steps matters: the type must be known before the tables can be read, and the
 * materials are parsed before they are checked.
 */
function buildDefinition(grade: Grade, row: FupuRow): FupuDefinition {
  const [catalogNumber, suffix, productName, materialText] = row;
  // Only empower and attack carry an element: attack_fire splits into attack and fire. Any other
  // suffix, such as formation_break, does not match and becomes the type as a whole, with
  // universal as its element.
  const [, type, element] = /^(empower|attack)_(.+)$/.exec(suffix) ?? [suffix, suffix, 'universal'];
  const talismanType = type as TalismanType;
  const attribute = element === 'universal' ? null : (element as CombatAttribute);
  // The cast above proves nothing at run time, so a misspelt suffix is caught here, before it is
  // used as a key into the unit tables.
  if (!TALISMAN_TYPE_NAMES[talismanType]) throw new Error(`[FupuCatalog] 未知符箓类型：${suffix}`);
  const materials = readRecipeMaterials(materialText, productName);
  checkMaterials(grade, talismanType, row, materials);
  const step = GRADES.indexOf(grade);
  // Universal empower talismans have a ladder of their own, 63 instead of 65 at refined grade.
  // Universal attack talismans share the ladder of the elemental ones.
  const fulu = FULU[suffix === 'empower_universal' ? suffix : talismanType][step];
  // Both ids are built from the same grade and suffix, so a suffix repeated within a grade clashes
  // in the indexes. The required skill is the higher of the ladder's value and the grade's
  // minimum.
  return Object.freeze({
    catalogNumber,
    id: `fupu_${grade}_${suffix}`,
    name: `${productName}谱`,
    productId: `talisman_${grade}_${suffix}`,
    productName,
    grade,
    talismanType,
    attribute,
    fuluRequirement: Math.max(fulu, SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE[grade]),
    craftMonths: CRAFT_MONTHS[talismanType][step],
    outputCount: 1,
    materials,
    description: `记载${productName}制作之法的${GRADE_NAMES[grade]}符谱，每次制作产出1张。`,
    summary: summarizeTalisman(grade, talismanType, attribute),
    effectDescription: describeTalisman(grade, talismanType, attribute),
    effect: Object.freeze(getTalismanEffect(grade, talismanType, attribute)),
  });
}

/** Throws at the first row whose number is out of order or whose ids are duplicates. */
export function indexFupu(catalog: readonly FupuDefinition[]) {
  // Numbers start at 1 and run on across the grades, so a row inserted in the middle means
  // renumbering all the rows after it.
  for (const [position, { catalogNumber }] of catalog.entries()) {
    if (catalogNumber === position + 1) continue;
    throw new Error(`[FupuCatalog] 策划编号不连续：期望${position + 1}，实际${catalogNumber}`);
  }
  return {
    byId: indexUnique(catalog, ({ id }) => id, '[FupuCatalog] 重复符谱ID'),
    byProductId: indexUnique(catalog, ({ productId }) => productId, '[FupuCatalog] 重复符箓成品ID'),
  };
}

/** The 156 talisman recipes in the order of their catalog numbers. */
export const FUPU_CATALOG: readonly FupuDefinition[] = Object.freeze(
  GRADES.flatMap(grade => FUPU_ROWS[grade].map(row => buildDefinition(grade, row))),
);

/**
 * Indexing right after the catalog is built makes the numbering and duplicate checks part of
 * loading the module.
 */
const { byId, byProductId } = indexFupu(FUPU_CATALOG);

export function getFupuDefinition(id: string | null | undefined): FupuDefinition | null {
  return byId.get(id ?? '') ?? null;
}

export function getFupuDefinitionByProductId(productId: string | null | undefined): FupuDefinition | null {
  return byProductId.get(productId ?? '') ?? null;
}
