/*
 * Describes the alchemy room as data and small functions for the code that runs facilities in
 * general. Shared helpers supply part of the prices, staff rules, recipes and reports, and the
 * room adds its own texts and limits. A batch's outcome is assessed, locked into the furnace when
 * work starts, and read back from there for display and delivery.
 */
import { isNegativePillProductId } from '../../catalogs/items/PillUsage';
import { getCraftTalentBonuses } from '../../members/talents/TalentEffectService';
import { getBuildingLevelConfig } from '../../sect/buildings/BuildingCatalog';
import { calculateSuccess } from '../facility/craftingRules';
import {
  countFurnaces,
  deliverToWarehouse,
  furnaceReports,
  furnaceStaff,
  pricesFollowingRoom,
  scriptureRecipes,
} from '../facility/descriptionParts';
import type { FacilityDescription, StoneShortage } from '../facility/FacilityDescription';
import { getLockedOutput, lockSuccess, readSuccessOutlook } from '../facility/outcomeLocks';
import { NO_SUCCESS_LOCK } from '../ProductionSlot';
import { ALCHEMY_FACTORS, type AlchemyFurnace, alchemyRoomSection } from './AlchemyRoomSection';

/** By furnace level, from 1. */
export const ALCHEMY_FURNACE_NAMES = [
  '玄铜丹炉',
  '赤纹丹炉',
  '青灵丹炉',
  '紫霄丹炉',
  '乾坤道炉',
  '九转仙炉',
] as const;

/**
 * The text names the stones still missing, not the price, which is ignored here.
 */
const stones: StoneShortage = (_, shortfall) => `灵石不足，还需${shortfall}灵石`;

/**
 * The order of the start checks matters: a member who lacks the skill is refused for that before
 * the materials are looked at.
 */
export const ALCHEMY_ROOM: FacilityDescription<AlchemyFurnace> = {
  buildingId: 'alchemyRoom',
  construction: {
    slotNoun: '丹炉',
    ...pricesFollowingRoom('alchemyRoom'),
    getSlotCount: level =>
      countFurnaces(level, getBuildingLevelConfig('alchemyRoom', level)?.alchemyFurnaceSlots),
    ownRoomUpgrade: {
      getState: () => alchemyRoomSection.state,
      refusals: { running: '炼丹房正在扩建中', atMaximum: '炼丹房已达最高等级', stones },
    },
    buildRefusals: {
      missing: '炉位不存在',
      locked: '该炉位尚未解锁',
      built: '该炉位已有丹炉',
      building: '该炉位正在建造中',
      stones,
    },
    upgradeRefusals: {
      unbuilt: '当前炉位尚未建造',
      working: '丹炉正在炼制中，无法升级',
      upgrading: '丹炉正在升级中',
      atMaximum: '丹炉已达最高等级',
      roomTooLow: level => `请先将炼丹房升至Lv.${level}`,
      stones,
    },
  },
  staff: furnaceStaff('dan'),
  start: {
    checks: ['grade', 'reservation', 'worker', 'skill', 'materials'],
    refusals: {
      unbuilt: '当前炉位尚未建造',
      upgrading: '当前丹炉正在升级中',
      working: '当前丹炉正在炼制中',
      recipe: '请先选择丹方',
      grade: () => '当前丹炉品级不足，无法炼制该丹方',
      worker: '请重新选择炼丹弟子，该弟子当前无法炼丹',
      // Rounding down keeps a near miss from looking like enough: a skill of 59.7 against 60 shows
      // as 59.
      skill: ({ effectiveSkill, recipe }) =>
        `丹道不足：当前 ${Math.floor(effectiveSkill)}，需要 ${recipe.requirement}`,
      materials: () => '炼丹材料不足，请查看所需材料',
      materialsChanged: '炼丹材料状态发生变化，请重试',
    },
  },
  craft: {
    skill: 'dandao',
    canFail: true,
    talents: { read: member => getCraftTalentBonuses(member, 'dandao'), savedUnits: 1 },
    ...scriptureRecipes('danfang'),
    isManualOnly: ({ productId }) => isNegativePillProductId(productId),
    assess: calculateSuccess,
    // Renames the two skill values to the names that this room's save uses; the rest of the
    // snapshot is stored unchanged.
    lock: (job, { effectiveSkill, requiredSkill, ...snapshot }, doubleYieldChance) => ({
      proficiencySnapshot: {
        ...snapshot,
        effectiveDandao: effectiveSkill,
        requiredDandao: requiredSkill,
      },
      ...lockSuccess(job, ALCHEMY_FACTORS, doubleYieldChance),
    }),
    noLock: NO_SUCCESS_LOCK,
    readLockedOutlook: furnace => readSuccessOutlook(furnace, ALCHEMY_FACTORS),
    // The amount comes from the outcome locked in the furnace, so nothing is rolled at delivery.
    deliver: (furnace, recipe) => deliverToWarehouse(recipe, getLockedOutput(furnace)),
  },
  reports: {
    roomUpgraded: level => `炼丹房已扩建至Lv.${level}`,
    ...furnaceReports('alchemy', ALCHEMY_FURNACE_NAMES, '炉位'),
    // A failed batch is reported with a count of 0.
    batchCompleted: ({ productName, count }) =>
      count > 0 ? `${productName}×${count}炼丹成功` : `${productName}炼丹失败`,
    unknownProduct: '丹药',
  },
};
