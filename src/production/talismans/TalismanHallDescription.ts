/*
 * Describes the talisman hall to the shared facility code as one object of data and callbacks. It
 * covers building, staffing, starting a batch, the craft itself and the reports. What a batch
 * locks at its start is read back later for the outlook and the delivery, so lock,
 * readLockedOutlook and deliver must agree on the same factors and fields.
 */
import { getFupuDefinition } from '../../catalogs/recipes/FupuCatalog';
import { getCraftTalentBonuses } from '../../members/talents/TalentEffectService';
import { calculateSuccess } from '../facility/craftingRules';
import {
  deliverToWarehouse,
  deskConstruction,
  deskStaff,
  deskStart,
  scriptureRecipes,
} from '../facility/descriptionParts';
import type { FacilityDescription } from '../facility/FacilityDescription';
import { getLockedOutput, lockSuccess, readSuccessOutlook } from '../facility/outcomeLocks';
import { NO_SUCCESS_LOCK } from '../ProductionSlot';
import { TALISMAN_FACTORS, type TalismanDesk } from './TalismanHallSection';

export const TALISMAN_HALL: FacilityDescription<TalismanDesk> = {
  buildingId: 'talismanHall',
  construction: deskConstruction('talismanHall', 'talismanDeskSlots', '符案', {
    build: '该工位当前无法建造符案',
    upgrade: '符案当前无法升级',
    hallTooLow: '请先升级制符堂',
  }),
  staff: deskStaff('fu'),
  start: deskStart('符案当前不可用', {
    recipe: '请先选择符谱',
    worker: '请重新选择制符师，该成员当前无法制符',
    grade: () => '符案品阶不足',
    // Rounding down keeps the message consistent: a skill of 49.9 against 50 shows as 49, not as a
    // 50 that seems to be enough.
    skill: ({ effectiveSkill, recipe }) =>
      `符箓不足：当前${Math.floor(effectiveSkill)}，需要${recipe.requirement}`,
    materials: () => '制符材料不足',
    materialsChanged: '制符材料状态发生变化',
  }),
  craft: {
    skill: 'fulu',
    canFail: true,
    // Unlike at a furnace, a saving spares all of the first material.
    talents: {
      read: member => getCraftTalentBonuses(member, 'fulu'),
      savedUnits: Number.POSITIVE_INFINITY,
    },
    ...scriptureRecipes('fupu'),
    assess: calculateSuccess,
    // The spread comes last, so a proficiencySnapshot returned by lockSuccess would replace the
    // one given here.
    lock: (job, proficiencySnapshot, doubleYieldChance) => ({
      proficiencySnapshot,
      ...lockSuccess(job, TALISMAN_FACTORS, doubleYieldChance),
    }),
    noLock: NO_SUCCESS_LOCK,
    readLockedOutlook: desk => readSuccessOutlook(desk, TALISMAN_FACTORS),
    // The locked output counts batches' worth of product, not pieces: an output of 2 with an
    // outputCount of 3 delivers 6. The recipe must exist in the catalog, as the assertion assumes.
    deliver: (desk, recipe) =>
      deliverToWarehouse(recipe, getLockedOutput(desk) * getFupuDefinition(recipe.id)!.outputCount),
  },
  reports: {
    roomUpgraded: level => `制符堂已升级至Lv.${level}`,
    slotBuilt: () => '新符案已建成',
    slotUpgraded: () => '符案升级完成',
    isInSlotOrder: true,
    // A count of 0 is how a failed batch is reported.
    batchCompleted: ({ productName, count }) =>
      count > 0 ? `${productName}×${count}制符成功` : `${productName}制符失败`,
    continued: '已续制',
    unknownProduct: '未知符箓',
  },
};
