// Workshops that are ready for work. Tools use this file too, so it must not import vitest.
import type { Grade } from '../../base/Grade';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import { createGongfaProficiencySnapshot } from '../../catalogs/gongfa/GongfaProficiencyRules';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../catalogs/items/ItemCatalog';
import { listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getFacility } from '../../production/facilities';
import type { FacilityRecipe } from '../../production/facility/FacilityDescription';
import type { ProductionFacilityKind } from '../../production/facility/stored/facilityStores';
import { setSlotLevel, type WorkSlot } from '../../production/facility/WorkSlot';
import { addRecruit } from '../members';

/** Every recipe or seed of the facility, whether the sect owns it or not. */
export function listAllRecipes(kind: ProductionFacilityKind, grade?: Grade): FacilityRecipe[] {
  const { craft } = getFacility(kind).description;
  return [...listScriptureCatalog(), ...listItemDefinitions()]
    .flatMap(({ id }) => craft.findRecipe(id) ?? [])
    .filter(recipe => !grade || recipe.grade === grade);
}

/** Gives the sect the recipe and the materials for some batches. By default it is the facility's first common one. */
export function stockWorkshop(
  kind: ProductionFacilityKind,
  batches = 1,
  recipe = listAllRecipes(kind, 'common')[0],
): FacilityRecipe {
  ScriptureRepository.collect(recipe.id, false);
  InventoryRepository.addMany(
    recipe.materials.map(({ itemId, count }) => ({ id: itemId, count: count * batches })),
    false,
  );
  return recipe;
}

/** Recruits a disciple of the facility's peak, with no talents or technique and with neutral attributes. */
export function addWorker(
  kind: ProductionFacilityKind,
  skill = 100,
  fields: Partial<DiscipleRecord> = {},
): DiscipleRecord {
  const { staff, craft } = getFacility(kind).description;
  const member = addRecruit({ seed: 500 + DiscipleRepository.listAll().length, spiritRootId: 'fire' });
  member.skills[craft.skill] = skill;
  return Object.assign(member, {
    peak: staff.peak,
    identity: 'outer_disciple',
    peakAssignmentMode: 'manual',
    identityAssignmentMode: 'manual',
    divineSense: 50,
    fortune: 50,
    currentGongfaId: null,
    talents: member.talents.map(({ slot }) => ({ slot, talentId: null, grade: null })),
    talentBonuses: {},
    ...fields,
  });
}

/** Gives the member a technique with which work in this facility teaches, where one is needed. */
export function teachCraftGongfa(kind: ProductionFacilityKind, member: DiscipleRecord): void {
  const { skill } = getFacility(kind).description.craft;
  const teaches = ({ id }: { id: string }) =>
    createGongfaProficiencySnapshot({ ...member, currentGongfaId: id }, skill).eligible;
  member.currentGongfaId = GONGFA_CATALOG.find(teaches)?.id ?? member.currentGongfaId;
}

/** Builds a slot at once and free of charge. */
export function grantSlot(slot: WorkSlot, level = 1): WorkSlot {
  Object.assign(slot, { built: true, unlocked: true });
  setSlotLevel(slot, level);
  return slot;
}
