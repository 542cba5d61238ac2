/*
 * Derives one craftable plate from each formation diagram and indexes the plates by their own id
 * and by the diagram's. Fixed and sect plates take over the diagram's materials, while team plates
 * compute theirs from a fixed formation of the same grade. The catalog is built and checked while
 * the module loads, so a bad entry stops the import and the lookups work on complete maps.
 */
import type { Grade } from '../../base/Grade';
import type { FixedFormationType, FormationClass, FormationType, TeamFormationType } from './FormationTypes';
import type { RecipeMaterial } from './RecipeMaterial';
import { ZHENTU_CATALOG, type ZhentuDefinition } from './ZhentuCatalog';

export interface ArrayPlateDefinition {
  readonly productId: string;
  readonly zhentuId: string;
  readonly name: string;
  readonly grade: Grade;
  readonly formationClass: FormationClass;
  readonly formationType: FormationType;
  readonly materials: readonly RecipeMaterial[];
  readonly craftMonths: number;
  readonly effectDescription: string;
  readonly percentEffect: number | null;
  /** Only sect plates wear out; a fixed formation keeps its durability where it stands. */
  readonly durabilityMax: number | null;
}

/**
 * Each class takes twice as long as the one above it at the same grade: a common plate needs 2, 4
 * or 8 months.
 */
const CRAFT_MONTHS: Readonly<Record<FormationClass, Readonly<Record<Grade, number>>>> = {
  team: { common: 2, refined: 3, spirit: 4, treasure: 6, dao: 8, immortal: 10 },
  fixed: { common: 4, refined: 6, spirit: 8, treasure: 12, dao: 16, immortal: 20 },
  sect: { common: 8, refined: 12, spirit: 16, treasure: 24, dao: 32, immortal: 40 },
};

/** Each team formation takes a quarter of the ores of this fixed formation. */
const REFERENCE_TYPE: Readonly<Record<TeamFormationType, FixedFormationType>> = {
  unite_strike: 'kill',
  defend: 'guard',
  swift: 'spirit_gather',
  empower: 'empower',
  suppress: 'suppress',
  siege: 'trap',
};

/**
 * Needs the full list of diagrams, not just the one at hand, since a team formation looks up its
 * reference there. The list's order does not matter for finding it, unless two fixed diagrams
 * share grade and type; then the first wins.
 */
function materialsOf(
  zhentu: ZhentuDefinition,
  diagrams: readonly ZhentuDefinition[],
): readonly RecipeMaterial[] {
  if (zhentu.formationClass !== 'team') return zhentu.materials;
  // The cast relies on the class check above: past that line only team formations remain, and
  // their types are the keys of REFERENCE_TYPE.
  const referenceType = REFERENCE_TYPE[zhentu.formationType as TeamFormationType];
  // Comparing the class is necessary because empower and suppress are type names in both classes;
  // without it, a team formation could match itself.
  const reference = diagrams.find(
    other =>
      other.grade === zhentu.grade &&
      other.formationClass === 'fixed' &&
      other.formationType === referenceType,
  );
  // Covers both a reference that was not found and one whose material list is empty.
  if (!reference?.materials.length) {
    throw new Error(`[ArrayPlateCatalog] 战阵阵盘缺少参考固定阵盘：${zhentu.id}`);
  }
  // Each line is rounded up by itself, so the total can exceed a quarter: counts of 18 and 9
  // become 5 and 3, 8 units out of 27. The lower bound of 1 keeps a line from dropping to zero.
  return reference.materials.map(({ itemId, count }) => ({
    itemId,
    count: Math.max(1, Math.ceil(count / 4)),
  }));
}

/** One plate for each diagram, in the order of the diagrams. */
export function buildArrayPlates(diagrams: readonly ZhentuDefinition[]): ArrayPlateDefinition[] {
  const productIds = new Set<string>();
  const zhentuIds = new Set<string>();
  return diagrams.map(zhentu => {
    // Only a suffix at the end is replaced: luanren_zhentu becomes luanren_array_plate.
    const productId = `${zhentu.id.replace(/_zhentu$/, '')}_array_plate`;
    const materials = materialsOf(zhentu, diagrams);
    if (productIds.has(productId)) throw new Error(`[ArrayPlateCatalog] 重复阵盘 productId：${productId}`);
    if (zhentuIds.has(zhentu.id)) throw new Error(`[ArrayPlateCatalog] 重复阵图映射：${zhentu.id}`);
    if (materials.length === 0) throw new Error(`[ArrayPlateCatalog] 阵盘配方不得为空：${productId}`);
    productIds.add(productId);
    zhentuIds.add(zhentu.id);
    // The material lines are copied before freezing, so the plate shares no line objects with its
    // diagram. In the name, an ending of 战阵, 大阵 or 阵 is dropped before 阵盘 is added, which turns
    // 合击战阵 into 合击阵盘.
    return Object.freeze({
      productId,
      zhentuId: zhentu.id,
      name: `${zhentu.formationName.replace(/(战阵|大阵|阵)$/, '')}阵盘`,
      grade: zhentu.grade,
      formationClass: zhentu.formationClass,
      formationType: zhentu.formationType,
      materials: Object.freeze(materials.map(line => Object.freeze({ ...line }))),
      craftMonths: CRAFT_MONTHS[zhentu.formationClass][zhentu.grade],
      effectDescription: zhentu.effectDescription,
      percentEffect: zhentu.percentEffect,
      durabilityMax: zhentu.formationClass === 'sect' ? zhentu.durabilityMax : null,
    });
  });
}

export const ARRAY_PLATE_CATALOG: readonly ArrayPlateDefinition[] = Object.freeze(
  buildArrayPlates(ZHENTU_CATALOG),
);

// The expected count is written out, so adding or removing a diagram means changing 108 here and
// in the message.
if (ARRAY_PLATE_CATALOG.length !== 108) {
  throw new Error(`[ArrayPlateCatalog] 阵盘目录数量错误：${ARRAY_PLATE_CATALOG.length}/108`);
}
// Two formations whose names differ only in the dropped ending would get the same plate name; this
// catches them.
if (new Set(ARRAY_PLATE_CATALOG.map(plate => plate.name)).size !== ARRAY_PLATE_CATALOG.length) {
  throw new Error('[ArrayPlateCatalog] 阵盘名称重复');
}

const byProductId = new Map(ARRAY_PLATE_CATALOG.map(plate => [plate.productId, plate]));
/**
 * No plate is lost in this map, because buildArrayPlates refuses a repeated diagram.
 */
const byZhentuId = new Map(ARRAY_PLATE_CATALOG.map(plate => [plate.zhentuId, plate]));

/** Also serves to test whether an item id is a plate. */
export function getArrayPlateDefinition(productId: string | null | undefined): ArrayPlateDefinition | null {
  return byProductId.get(productId ?? '') ?? null;
}

/** Null also for a plate of another formation class. */
export function findTeamPlate(productId: string | null | undefined): ArrayPlateDefinition | null {
  const plate = getArrayPlateDefinition(productId);
  return plate?.formationClass === 'team' ? plate : null;
}

export function getArrayPlateByZhentuId(zhentuId: string | null | undefined): ArrayPlateDefinition | null {
  return byZhentuId.get(zhentuId ?? '') ?? null;
}
