/*
 * Describes the formation hall to the shared facility code: how its desks are built, staffed and
 * started, how a batch is judged and delivered, and which messages result. The outcome is locked
 * on the desk first and only read back at delivery, so deliver depends on what lock or
 * reviewLoadedBatch has written there.
 */
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { calculateSuccess, canCraftGrade, NO_FACTORS } from '../facility/craftingRules';
import { deskConstruction, deskStaff, deskStart, scriptureRecipes } from '../facility/descriptionParts';
import type { FacilityDescription } from '../facility/FacilityDescription';
import { getLockedOutput, lockSuccess, readSuccessOutlook } from '../facility/outcomeLocks';
import { NO_SUCCESS_LOCK } from '../ProductionSlot';
import { FORMATION_FACTORS, type FormationDesk } from './FormationHallSection';

/** Older saves locked every batch as a certain success, with a skill factor that the formula can't reach. */
function hasLegacyLock({
  successChancePercent,
  successRoll,
  successFactors: factors,
}: FormationDesk): boolean {
  // All three conditions must hold. A desk without stored factors gives undefined for each name,
  // which equals neither 100 nor 0, so it doesn't count as a legacy lock.
  return (
    successChancePercent === 100 &&
    successRoll === 0 &&
    FORMATION_FACTORS.every(name => factors?.[name] === (name === 'zhenfa' ? 100 : 0))
  );
}

export const FORMATION_HALL: FacilityDescription<FormationDesk> = {
  buildingId: 'formationHall',
  construction: deskConstruction('formationHall', 'formationDeskSlots', '制阵台', {
    build: '该工位当前无法建造制阵台',
    upgrade: '制阵台当前无法升级',
    hallTooLow: '请先升级阵堂',
  }),
  staff: deskStaff('zhen'),
  start: deskStart('制阵台当前不可用', {
    recipe: '请先选择阵图',
    worker: '请重新选择阵师，该成员当前无法制阵',
    grade: () => '制阵台品阶不足',
    // Rounds down, so that a skill of 59.9 against a requirement of 60 reads as 59 and not as a
    // requirement already met.
    skill: ({ effectiveSkill, recipe }) =>
      `阵法不足：当前${Math.floor(effectiveSkill)}，需要${recipe.requirement}`,
    materials: () => '制盘材料不足',
    materialsChanged: '制盘材料状态发生变化',
  }),
  craft: {
    skill: 'zhenfa',
    canFail: true,
    ...scriptureRecipes('zhentu'),
    countStock: () => ArrayPlateInstanceRepository.countStoredByTemplate(),
    // A desk whose grade is too low for the recipe gets a total of 0 with empty factors instead of
    // an error.
    assess: job =>
      canCraftGrade(job.slotGrade, job.recipe.grade)
        ? calculateSuccess(job)
        : { factors: NO_FACTORS, total: 0 },
    lock: (job, proficiencySnapshot) => ({
      proficiencySnapshot,
      ...lockSuccess(job, FORMATION_FACTORS, 0),
    }),
    noLock: NO_SUCCESS_LOCK,
    readLockedOutlook: desk => readSuccessOutlook(desk, FORMATION_FACTORS),
    deliver(desk, { productId }, craftedMonth) {
      // A failed batch creates no plate, and its count of 0 makes batchCompleted choose the
      // failure message.
      if (getLockedOutput(desk) === 0) return { count: 0 };
      ArrayPlateInstanceRepository.create(productId, {
        crafterRosterIndex: desk.discipleRosterIndex,
        craftedMonth,
      });
      return { count: 1 };
    },
    reviewLoadedBatch(desk, job) {
      // Changes the loaded desk in place: the newly locked fields overwrite the legacy ones, and
      // fields that lockSuccess doesn't return stay.
      if (hasLegacyLock(desk)) Object.assign(desk, lockSuccess(job, FORMATION_FACTORS, 0));
    },
  },
  reports: {
    roomUpgraded: level => `阵堂已升级至Lv.${level}`,
    slotBuilt: () => '新制阵台已建成',
    slotUpgraded: () => '制阵台升级完成',
    isInSlotOrder: true,
    batchCompleted: ({ productName, count }) =>
      count > 0 ? `${productName}×${count}制阵成功` : `${productName}制阵失败`,
    continued: '已续制',
    unknownProduct: '未知阵盘',
  },
};
