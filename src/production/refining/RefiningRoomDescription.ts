/*
 * Describes the refining room to the shared facility code: its prices and refusals, its staff, how
 * a batch is assessed, locked and delivered, and the reports. A job's factors are summed into a
 * bonus, and the bonus sets the quality chances. `lock` rolls the quality at the start and returns
 * it for storage in the furnace; `deliver` later creates weapons from that stored result.
 */
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { WEAPON_QUALITY_NAMES } from '../../catalogs/instances/EquipmentInstanceTypes';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCraftTalentBonuses } from '../../members/talents/TalentEffectService';
import { getBuildingLevelConfig } from '../../sect/buildings/BuildingCatalog';
import { calculateCraftFactors, NO_FACTORS, sumFactors } from '../facility/craftingRules';
import {
  countFurnaces,
  furnaceReports,
  furnaceStaff,
  pricesFollowingRoom,
  scriptureRecipes,
} from '../facility/descriptionParts';
import type { Craft, FacilityDescription, Job, OutcomeFactors } from '../facility/FacilityDescription';
import {
  fromStoredFactors,
  getLockedMultiplier,
  lockDoubleYield,
  rollPercent,
  toStoredFactors,
} from '../facility/outcomeLocks';
import { calculateRefiningQualityChances, resolveWeaponQualityByChances } from './RefiningCraftingRules';
import {
  NO_QUALITY_LOCK,
  REFINING_FACTORS,
  type RefiningFurnace,
  refiningRoomSection,
} from './RefiningRoomSection';

/** By furnace level, from 1. */
export const REFINING_FURNACE_NAMES = [
  '玄铁熔炉',
  '赤炎熔炉',
  '青罡灵炉',
  '紫霄宝炉',
  '乾坤道炉',
  '太初仙炉',
] as const;

/**
 * Used for fresh jobs and for locked factors alike, so both get their chances by one formula. A
 * total of 31 gives 19, 45.5, 24.3 and 11.2 percent from the lowest quality up.
 */
function toOutlook(factors: OutcomeFactors) {
  const total = sumFactors(factors);
  return { factors, total, qualityChances: calculateRefiningQualityChances(total) };
}

/**
 * A skill exactly at the requirement counts as enough; anything below gets `NO_FACTORS`.
 */
function assess(job: Job) {
  return toOutlook(job.effectiveSkill < job.recipe.requirement ? NO_FACTORS : calculateCraftFactors(job));
}

function describeCraft(): Craft<RefiningFurnace> {
  return {
    skill: 'lianqi',
    canFail: false,
    talents: { read: member => getCraftTalentBonuses(member, 'lianqi'), savedUnits: 1 },
    ...scriptureRecipes('qipu'),
    countStock: () => EquipmentInstanceRepository.countStoredByTemplate(),
    assess,
    // Fixes the outcome at the start, so later changes to the member or furnace don't alter it.
    // With a total of 31 a roll of 70 passes the limits 19 and 64.5 but not 88.8, and locks
    // `upper`.
    lock(job, proficiencySnapshot, doubleYieldChance) {
      // Assessed once, so that the stored factors, chances and quality all belong to the same
      // roll.
      const { factors, qualityChances } = assess(job);
      const qualityRoll = rollPercent();
      return {
        proficiencySnapshot,
        effectiveLianqi: job.effectiveSkill,
        fortuneSnapshot: job.member.fortune,
        furnaceQualityBonus: factors.slot,
        qualityFactors: toStoredFactors(factors, REFINING_FACTORS),
        qualityChances,
        lockedQuality: resolveWeaponQualityByChances(qualityRoll, qualityChances),
        qualityRoll,
        ...lockDoubleYield(doubleYieldChance),
      };
    },
    noLock: NO_QUALITY_LOCK,
    // The chances are worked out again from the stored factors. Without factors the result is
    // null.
    readLockedOutlook: ({ qualityFactors }) =>
      qualityFactors && toOutlook(fromStoredFactors(qualityFactors, REFINING_FACTORS)),
    deliver(furnace, { productId }, craftedMonth) {
      // A furnace without a locked quality still delivers, at the lowest one.
      const quality = furnace.lockedQuality ?? 'lower';
      const options = { quality, crafterRosterIndex: furnace.discipleRosterIndex, craftedMonth };
      const weapons = Array.from({ length: getLockedMultiplier(furnace) }, () =>
        EquipmentInstanceRepository.create(productId, options),
      );
      // Counts only the weapons that were really created; `batchCompleted` reports a count of 0 as
      // a failure.
      return { count: weapons.filter(Boolean).length, quality };
    },
  };
}

export const REFINING_ROOM: FacilityDescription<RefiningFurnace> = {
  buildingId: 'refiningRoom',
  construction: {
    slotNoun: '熔炉',
    ...pricesFollowingRoom('refiningRoom'),
    getSlotCount: level =>
      countFurnaces(level, getBuildingLevelConfig('refiningRoom', level)?.refiningFurnaceSlots),
    ownRoomUpgrade: {
      // A function, so the state is read at each call and not once when this module loads.
      getState: () => refiningRoomSection.state,
      refusals: {
        running: '炼器室正在扩建中',
        atMaximum: '炼器室已达最高等级',
        stones: cost => `灵石不足，扩建需要${cost}灵石`,
      },
    },
    buildRefusals: {
      missing: '熔炉工位不存在',
      locked: '该工位尚未解锁',
      built: '该工位已有熔炉',
      building: '该工位正在建造中',
      stones: cost => `灵石不足，建造需要${cost}灵石`,
    },
    upgradeRefusals: {
      unbuilt: '当前熔炉无法升级',
      working: '熔炉正在炼器中',
      upgrading: '当前熔炉无法升级',
      atMaximum: '熔炉已达最高等级',
      roomTooLow: level => `请先将炼器室升至Lv.${level}`,
      stones: cost => `灵石不足，升级需要${cost}灵石`,
    },
  },
  staff: furnaceStaff('qi'),
  start: {
    checks: ['grade', 'reservation', 'worker', 'materials', 'skill'],
    refusals: {
      unbuilt: '当前熔炉无法开始炼器',
      upgrading: '当前熔炉正在升级中',
      working: '当前熔炉无法开始炼器',
      recipe: '请先选择器谱',
      grade: () => '当前熔炉品阶不足，无法炼制该器谱',
      worker: '请重新选择炼器师，该成员当前无法炼器',
      skill: ({ effectiveSkill, recipe }) =>
        `炼器能力不足：当前 ${Math.floor(effectiveSkill)}，需要 ${recipe.requirement}`,
      materials: () => '炼器材料不足，请查看所需材料',
      materialsChanged: '炼器材料状态发生变化，请重试',
    },
  },
  craft: describeCraft(),
  reports: {
    roomUpgraded: level => `炼器室已扩建至Lv.${level}`,
    ...furnaceReports('refining', REFINING_FURNACE_NAMES, '工位'),
    // Besides returning the text it adds an entry to the recent records, so it should run once per
    // batch. A count of 0 returns before that and leaves no entry.
    batchCompleted({ productName, discipleName, count, quality = 'lower' }) {
      if (count === 0) return `${productName}炼器失败`;
      const qualityName = WEAPON_QUALITY_NAMES[quality];
      RecordRepository.addRecent('affair', 'weapon_refined', [
        discipleName ?? '无名炼器师',
        productName,
        qualityName,
      ]);
      return `${productName}${count > 1 ? `×${count}` : ''}（${qualityName}）炼器成功`;
    },
    unknownProduct: '武器',
  },
};
