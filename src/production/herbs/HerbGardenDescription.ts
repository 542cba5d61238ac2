/*
 * Describes the herb garden to the shared facility code: prices, slot counts, the choice of
 * caretakers, refusal texts and the craft itself. Catalog herbs become recipes, and a job of
 * field, seed and caretaker becomes a yield through `calculateHerbYield`. The same yield feeds the
 * outlook and the lock that a planted field stores. The harvest is then delivered from that lock,
 * not from a new calculation.
 */
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../catalogs/items/ItemCatalog';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { getBuildingLevelConfig } from '../../sect/buildings/BuildingCatalog';
import { deliverToWarehouse, pricesFollowingRoom } from '../facility/descriptionParts';
import type {
  Craft,
  FacilityDescription,
  FacilityRecipe,
  Job,
  Outlook,
  StoneShortage,
} from '../facility/FacilityDescription';
import { getGradeRank } from '../ProductionSlot';
import {
  calculateHerbYield,
  HERB_CULTIVATION_MONTHS_BY_GRADE,
  HERB_FIELD_NAMES,
  HERB_YAODAO_REQUIREMENT_BY_GRADE,
} from './HerbGardenRules';
import { type HerbField, type HerbYield, herbGardenSection } from './HerbGardenSection';

const FIELD_IN_USE = '当前药田正在使用，无法升级';

const stones: StoneShortage = cost => `灵石不足，需要${cost}灵石`;

/**
 * A herb is its own seed: one piece of the item is the material and the same item is the product,
 * so `id`, `productId` and the material's `itemId` must agree.
 */
function listSeeds(): FacilityRecipe[] {
  return listItemDefinitions()
    .filter(({ kind }) => kind === 'herb')
    .map(({ id, name, grade }) => ({
      id,
      name,
      grade,
      productId: id,
      productName: name,
      requirement: HERB_YAODAO_REQUIREMENT_BY_GRADE[grade],
      months: HERB_CULTIVATION_MONTHS_BY_GRADE[grade],
      materials: [{ itemId: id, count: 1 }],
    }));
}

/**
 * The rank of the slot's grade serves as the field level in the formula.
 */
function getYield({ slotGrade, recipe, member }: Job): HerbYield {
  return calculateHerbYield(getGradeRank(slotGrade), recipe.grade, member);
}

/**
 * The factors leave out the talent bonus, which only `total` and `herbYield` contain. With terms
 * that sum to 10 and a talent of 20%, the factors add up to 10 but the total is 12.
 */
function toOutlook(herbYield: HerbYield): Outlook {
  const { yaodaoBonus, divineSenseBonus, fortuneBonus, fieldBonus, total } = herbYield;
  const factors = {
    skill: yaodaoBonus,
    divineSense: divineSenseBonus,
    fortune: fortuneBonus,
    slot: fieldBonus,
    room: 0,
  };
  return { factors, total, herbYield };
}

/**
 * Runs once, while `HERB_GARDEN` is being created, so the item catalog must be able to list its
 * herbs when this module loads. The list and its index by id are then shared by the callbacks.
 */
function describeCraft(): Craft<HerbField> {
  const seeds = listSeeds();
  const byId = new Map<string | null, FacilityRecipe>(seeds.map(seed => [seed.id, seed]));
  return {
    skill: 'yaodao',
    canFail: false,
    findRecipe: id => byId.get(id) ?? null,
    // Stock is read at each call, so the offered seeds follow the inventory although the list of
    // seeds is fixed.
    listRecipes: () => seeds.filter(({ id }) => InventoryRepository.has(id)),
    // A seed may be chosen before it is in stock.
    owns: () => true,
    assess: job => toOutlook(getYield(job)),
    // The skill is rounded down as in the yield formula, so that the snapshot shows the value that
    // counted. `base` is 0 because the present formula has no such term.
    lock: (job, snapshot) => ({
      proficiencySnapshot: { ...snapshot, effectiveSkill: Math.floor(snapshot.effectiveSkill) },
      lockedYield: { base: 0, ...getYield(job) },
    }),
    noLock: { lockedYield: null },
    readLockedOutlook: ({ lockedYield }) => lockedYield && toOutlook(lockedYield),
    // Gives whole herbs and at least one: a locked total of 7.8 delivers 7, and a field without a
    // lock delivers 1.
    deliver: ({ lockedYield }, seed) =>
      deliverToWarehouse(seed, Math.max(1, Math.floor(lockedYield?.total ?? 1))),
    // A yield involves no roll, so each load locks it again by the present formula and the caretaker's present values.
    reviewLoadedBatch(field, job) {
      // Only an existing lock is replaced; a field whose lock is null keeps null.
      field.lockedYield &&= { base: 0, ...getYield(job) };
    },
  };
}

export const HERB_GARDEN: FacilityDescription<HerbField> = {
  buildingId: 'herbGarden',
  construction: {
    slotNoun: '药田',
    ...pricesFollowingRoom('herbGarden'),
    // A level without a catalog entry gives no fields.
    getSlotCount: level => getBuildingLevelConfig('herbGarden', level)?.herbFieldSlots ?? 0,
    canSelectUnbuilt: true,
    ownRoomUpgrade: {
      getState: () => herbGardenSection.state,
      refusals: { running: '药圃正在升级中', atMaximum: '药圃已达最高等级', stones },
    },
    buildRefusals: {
      missing: '该药田尚未解锁',
      locked: '该药田尚未解锁',
      built: '该药田当前无法建造',
      building: '该药田当前无法建造',
      stones,
    },
    upgradeRefusals: {
      unbuilt: FIELD_IN_USE,
      working: FIELD_IN_USE,
      upgrading: FIELD_IN_USE,
      atMaximum: '药田已达最高等级',
      roomTooLow: () => '请先升级药圃，提高药田等级上限',
      roomTooLowInBulk: '请先升级药圃',
      stones,
    },
  },
  staff: {
    peak: 'dan',
    getSortValues: member => [
      getEffectiveDiscipleSkill(member, 'yaodao'),
      member.divineSense,
      member.fortune,
    ],
    checksGradeOnChoice: true,
    checksSkillOnChoice: true,
    automaticTiers: [({ peak }) => peak === 'dan', ({ peak }) => peak !== 'dan'],
    tiesGoByRosterOrder: true,
  },
  start: {
    checks: ['grade', 'reservation', 'worker', 'skill', 'otherSlot', 'materials'],
    refusals: {
      unbuilt: '当前药田尚未建造',
      upgrading: '当前药田暂不可培育',
      working: '当前药田正在培育中',
      recipe: '请选择可培育的种源',
      // Levels count from 1 and the names from index 0, so level 1 reads the first name.
      grade: (seed, field) => `${HERB_FIELD_NAMES[field.level - 1]}无法培育${seed.name}`,
      worker: '请选择当前可用的丹峰照料弟子',
      // Rounding down keeps a skill of 39.7 from being shown as 40 beside a requirement of 40.
      skill: ({ recipe, member, effectiveSkill }) =>
        `${recipe.name}需要药道${recipe.requirement}，${member.name}当前药道${Math.floor(effectiveSkill)}`,
      otherSlot: '该弟子正在照料其他药田',
      materials: seed => `${seed.name}不足，需要1份种源`,
    },
  },
  craft: describeCraft(),
  reports: {
    roomUpgraded: level => `药圃已升级至Lv.${level}`,
    // The name is that of level 1, at which the fields of a new garden begin.
    slotBuilt: slotNumber => `第${slotNumber}块青木药田已建成`,
    slotUpgraded: (slotNumber, level) => `第${slotNumber}块药田已升至Lv.${level}`,
    batchCompleted: ({ productName, count }) => `${productName}×${count}收获完成`,
    continued: '已续种',
    unknownProduct: '草药',
    isHarvest: true,
  },
};
