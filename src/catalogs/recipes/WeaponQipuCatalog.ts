/*
 * Builds all weapon recipes once, when the module is loaded, from rows that hold only a name,
 * type, direction and list of ores. Grade and type decide the rest: the grade fixes how many ores
 * of which grade are needed, and the type scales their amounts. Each row is checked against its
 * grade first, because amounts are matched to ores purely by position. The finished list is then
 * indexed by recipe id and by product id, and a wrong number of ids or names throws.
 */
import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { indexUnique } from '../../base/indexUnique';
import { getWeaponAmpStats, type WeaponAmpStats } from '../instances/WeaponAmpRules';
import { gradesOfMaterials } from '../items/RawMaterialTable';
import { SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE } from '../scriptures/ScriptureRequirementTable';
import type { WeaponType } from '../WeaponType';
import { materialNamed, type RecipeMaterial } from './RecipeMaterial';
import { WEAPON_QIPU_ROWS, type WeaponDirection, type WeaponQipuRow } from './rows/WeaponQipuRows';

export interface WeaponQipuDefinition {
  readonly id: string;
  readonly name: string;
  readonly productId: string;
  readonly productName: string;
  readonly grade: Grade;
  readonly weaponType: WeaponType;
  readonly direction: WeaponDirection;
  /**
   * Depends on the grade alone and comes from the table that the scriptures use, so a change there
   * also changes weapons.
   */
  readonly lianqiRequirement: number;
  readonly craftMonths: number;
  /** The values at middle quality. */
  readonly ampStats: WeaponAmpStats;
  /** In hundredths. */
  readonly attackSpeed: number;
  /**
   * One line for each entry in the composition of the grade, in the same order.
   */
  readonly materials: readonly RecipeMaterial[];
}

export const WEAPON_DIRECTION_NAMES: Readonly<Record<WeaponDirection, string>> = Object.freeze({
  offense: '破军',
  guard: '护道',
  vitality: '养元',
  balanced: '均衡',
  fortress: '镇守',
});

/**
 * In hundredths, so 74 means 0.74. From grade to grade every type gains the same amount, 3 up to
 * treasure and 5 after that, which keeps the gaps between types constant.
 */
export const WEAPON_ATTACK_SPEED: Readonly<Record<Grade, Readonly<Record<WeaponType, number>>>> = {
  common: { sword: 74, saber: 71, spear: 72, staff: 68, hammer: 65 },
  refined: { sword: 77, saber: 74, spear: 75, staff: 71, hammer: 68 },
  spirit: { sword: 80, saber: 77, spear: 78, staff: 74, hammer: 71 },
  treasure: { sword: 83, saber: 80, spear: 81, staff: 77, hammer: 74 },
  dao: { sword: 88, saber: 85, spear: 86, staff: 82, hammer: 79 },
  immortal: { sword: 93, saber: 90, spear: 91, staff: 87, hammer: 84 },
};

/** The relative amount of ore that each weapon type needs. */
export const WEAPON_MATERIAL_SCALE: Readonly<Record<WeaponType, number>> = {
  sword: 0.8,
  saber: 0.88,
  spear: 1,
  staff: 1.16,
  hammer: 1.44,
};

/**
 * The pill rules hold the same months in a table of their own, so changing one does not change the
 * other.
 */
const CRAFT_MONTHS: Readonly<Record<Grade, number>> = {
  common: 3,
  refined: 5,
  spirit: 8,
  treasure: 12,
  dao: 18,
  immortal: 24,
};

/** Amount and grade of the ores, line by line, before the weapon's size is taken into account. */
const COMPOSITION: Readonly<Record<Grade, { counts: readonly number[]; grades: readonly Grade[] }>> = {
  common: { counts: [12, 9, 6, 3], grades: ['common', 'common', 'common', 'common'] },
  refined: { counts: [18, 9, 9, 6, 3], grades: ['refined', 'refined', 'common', 'common', 'common'] },
  spirit: { counts: [27, 9, 15, 9, 6], grades: ['spirit', 'spirit', 'refined', 'refined', 'common'] },
  treasure: {
    counts: [36, 12, 18, 12, 12],
    grades: ['treasure', 'treasure', 'spirit', 'spirit', 'refined'],
  },
  dao: {
    counts: [48, 16, 24, 12, 12, 8],
    grades: ['dao', 'dao', 'treasure', 'treasure', 'spirit', 'refined'],
  },
  immortal: {
    counts: [66, 22, 33, 22, 12, 10],
    grades: ['immortal', 'immortal', 'dao', 'dao', 'treasure', 'treasure'],
  },
};

/**
 * Common offense weapons use more of the first ore. Their amounts still add up to 30, like the
 * common composition, so the direction does not change the total that a weapon needs.
 */
function rawCounts(grade: Grade, type: WeaponType, direction: WeaponDirection): readonly number[] {
  if (grade !== 'common' || direction !== 'offense') return COMPOSITION[grade].counts;
  return type === 'spear' || type === 'staff' ? [15, 9, 3, 3] : [15, 6, 6, 3];
}

/** Scales ore counts for the weapon type, rounding by the largest remainder method. */
export function scaleWeaponMaterials(counts: readonly number[], type: WeaponType): number[] {
  // Shares are fractions of this total, so the counts must add up to more than zero.
  const total = counts.reduce((sum, count) => sum + count, 0);
  // Never below the number of lines, so that there is at least one unit for each ore.
  const target = Math.max(counts.length, Math.round(total * WEAPON_MATERIAL_SCALE[type]));
  const shares = counts.map(count => (count / total) * target);
  // Rounding down leaves the sum at or below the target, apart from lines raised to 1. For a
  // common offense sword, 12, 4.8, 4.8 and 2.4 become 12, 4, 4 and 2, two short of 24.
  const scaled = shares.map(share => Math.max(1, Math.floor(share)));
  const missing = target - scaled.reduce((sum, count) => sum + count, 0);
  const remainder = (line: number) => shares[line] - Math.floor(shares[line]);
  // Sorts line numbers, not amounts, so the result keeps the order of the ores. Equal remainders
  // fall back to the line number, which makes the earlier line win.
  const byRemainder = [...counts.keys()].sort((a, b) => remainder(b) - remainder(a) || a - b);
  // Rounding down loses less than one unit per line, so fewer units are missing than there are
  // lines and no line gains more than one.
  for (let unit = 0; unit < missing; unit++) scaled[byRemainder[unit % byRemainder.length]]++;
  return scaled;
}

function buildDefinition(grade: Grade, row: WeaponQipuRow): WeaponQipuDefinition {
  const [productName, weaponType, direction, ores] = row;
  const oreIds = ores.split(' ').map(ore => materialNamed(ore, productName).id);
  const expected = COMPOSITION[grade].grades;
  // The grades must agree in number and order, since the amounts are assigned by position. The
  // second test catches an ore named twice, which could have the right grades and still take up
  // two lines.
  if (gradesOfMaterials(oreIds).join() !== expected.join() || new Set(oreIds).size !== expected.length) {
    throw new Error(`[WeaponQipuCatalog] ${productName}的矿料不合${GRADE_NAMES[grade]}规制：${ores}`);
  }
  const counts = scaleWeaponMaterials(rawCounts(grade, weaponType, direction), weaponType);
  // Recipe and product share this key and differ in their prefix: weapon_qipu_common_sword_offense
  // makes weapon_common_sword_offense. Two rows with the same type and direction in one grade
  // would clash.
  const key = `${grade}_${weaponType}_${direction}`;
  return Object.freeze({
    id: `weapon_qipu_${key}`,
    name: `${productName}器谱`,
    productId: `weapon_${key}`,
    productName,
    grade,
    weaponType,
    direction,
    lianqiRequirement: SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE[grade],
    craftMonths: CRAFT_MONTHS[grade],
    ampStats: Object.freeze(getWeaponAmpStats(grade, weaponType, direction)),
    attackSpeed: WEAPON_ATTACK_SPEED[grade][weaponType],
    materials: Object.freeze(oreIds.map((itemId, line) => Object.freeze({ itemId, count: counts[line] }))),
  });
}

/** The 102 weapon recipes: by grade, then sword, saber, spear, staff and hammer. */
export const WEAPON_QIPU_CATALOG: readonly WeaponQipuDefinition[] = Object.freeze(
  GRADES.flatMap(grade => WEAPON_QIPU_ROWS[grade].map(row => buildDefinition(grade, row))),
);

const byId = indexUnique(WEAPON_QIPU_CATALOG, ({ id }) => id, '[WeaponQipuCatalog] 重复器谱 id');
const byProductId = indexUnique(
  WEAPON_QIPU_CATALOG,
  ({ productId }) => productId,
  '[WeaponQipuCatalog] 重复武器产物 id',
);

const distinctNames = new Set(WEAPON_QIPU_CATALOG.map(qipu => qipu.productName)).size;
// The ids and the names are counted separately, because two weapons with different ids could still
// share a name. Adding a weapon means changing 102 here and in the message.
if (byId.size !== 102 || distinctNames !== 102) {
  throw new Error(`[WeaponQipuCatalog] 器谱数量或名称错误：${byId.size}谱，${distinctNames}名，应为102`);
}

/** Also serves to test whether an item id is a weapon. */
export function getWeaponQipuByProductId(productId: string | null | undefined): WeaponQipuDefinition | null {
  // A missing id is looked up as an empty text, which matches nothing because each product id
  // starts with weapon_.
  return byProductId.get(productId ?? '') ?? null;
}
