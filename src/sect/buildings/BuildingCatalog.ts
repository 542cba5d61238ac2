/*
 * Defines every building with its values level by level, and answers questions about levels, peaks
 * and farmland plots. Two helpers build the list: one makes twelve levels for buildings that
 * belong to the sect itself, the other makes six paid levels for workshops. The finished list is
 * indexed by id once, when the module loads, and lookups go through that index. Farmland adds a
 * second scale, as each plot has its own level, capped by the level of the farmland.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import type { PeakId, ProfessionalPeakId } from '../../members/peaks';

/** A building's values at one level. Only the fields relevant to that building are set. */
export interface BuildingLevelConfig {
  readonly level: number;
  /**
   * The price of reaching this level, stored on the target and not on the level being left: going
   * from 1 to 2 reads the 50,000 of level 2.
   */
  readonly upgradeLingShiCost?: number;
  readonly upgradeMonths?: number;
  readonly discipleCapacity?: number;
  /** The monthly yield of a level 1 plot. */
  readonly monthlyLingShiPerPlot?: number;
  /**
   * Also the least number of plots at this level; a save may hold more.
   */
  readonly initialPlots?: number;
  readonly taskSlots?: number;
  readonly alchemyFurnaceSlots?: number;
  readonly alchemyGroundFireLevelCap?: number;
  readonly alchemyFurnaceGradeCap?: Grade;
  readonly herbFieldSlots?: number;
  readonly herbFieldLevelCap?: number;
  readonly trainingSlots?: number;
  readonly trainingWudaoGainCap?: number;
  readonly deploymentPresetSlots?: number;
  readonly refiningFurnaceSlots?: number;
  readonly refiningFurnaceGradeCap?: Grade;
  readonly refiningGroundFireLevelCap?: number;
  readonly talismanDeskSlots?: number;
  readonly talismanDeskGradeCap?: Grade;
  readonly talismanAuraLevelCap?: number;
  readonly talismanSacrificeSlots?: number;
  readonly talismanSacrificeGradeCap?: Grade;
  readonly formationDeskSlots?: number;
  readonly formationDeskGradeCap?: Grade;
  readonly mountainGuardArraySlots?: number;
  readonly mountainGuardArrayGradeCap?: Grade;
}

export interface BuildingDefinition {
  readonly id: string;
  readonly name: string;
  readonly summary: string;
  readonly peak: PeakId;
  /** The first entry is level 1. */
  readonly levels: readonly BuildingLevelConfig[];
}

/**
 * Leaves out the level because the builders number the levels by position.
 */
type LevelFields = Omit<BuildingLevelConfig, 'level'>;

const SECT_BUILDING_LEVELS = 12;

export const FARMLAND_PLOT_LEVELS_PER_BUILDING_LEVEL = 3;
export const FARMLAND_PLOT_MIN_LEVEL = 1;
/**
 * 12 farmland levels × 3 plot levels each = 36.
 */
export const FARMLAND_PLOT_MAX_LEVEL = SECT_BUILDING_LEVELS * FARMLAND_PLOT_LEVELS_PER_BUILDING_LEVEL;
export const FARMLAND_PLOT_LEVEL_1_MONTHLY_YIELD = 150;
export const FARMLAND_PLOT_MAX_MONTHLY_YIELD = 250_000;

/** The hall of each peak first, then its two workshops. */
export const PROFESSIONAL_PEAK_BUILDING_IDS: Readonly<
  Record<ProfessionalPeakId, readonly [hall: string, facility: string, facility: string]>
> = Object.freeze({
  dan: ['danPeakHall', 'alchemyRoom', 'herbGarden'],
  wu: ['wuPeakHall', 'trainingGround', 'dianjiangPlatform'],
  qi: ['qiPeakHall', 'refiningRoom', 'xilianPlatform'],
  fu: ['fuPeakHall', 'talismanHall', 'talismanSacrificePlatform'],
  zhen: ['zhenPeakHall', 'formationHall', 'mountainGuardArrayNexus'],
});

/** The upgrade costs shared by all workshops. Level 1 exists from the founding. */
const FACILITY_UPGRADES: readonly LevelFields[] = [
  {},
  { upgradeLingShiCost: 50_000, upgradeMonths: 3 },
  { upgradeLingShiCost: 250_000, upgradeMonths: 6 },
  { upgradeLingShiCost: 1_200_000, upgradeMonths: 12 },
  { upgradeLingShiCost: 6_000_000, upgradeMonths: 24 },
  { upgradeLingShiCost: 30_000_000, upgradeMonths: 36 },
];

/**
 * One entry per workshop level, with level 1 at index 0. It needs as many entries as there are
 * upgrade rows, since the lookups below assert that a value exists.
 */
const COMMON_SLOTS = [3, 5, 7, 9, 12, 15];

/** A building whose level follows the sect level. */
function sectBuilding(
  id: string,
  name: string,
  peak: PeakId,
  summary: string,
  fieldsOf: (level: number) => LevelFields = () => ({}),
): BuildingDefinition {
  // Passes the level itself, counted from 1, whereas the workshop builder passes an index counted
  // from 0. The formulas in the list depend on that difference.
  const levels = Array.from({ length: SECT_BUILDING_LEVELS }, (_, index) =>
    Object.freeze({ level: index + 1, ...fieldsOf(index + 1) }),
  );
  // The objects are handed to callers without copying, so the definition, its list and each level
  // are all frozen.
  return Object.freeze({ id, name, summary, peak, levels: Object.freeze(levels) });
}

/** A workshop that the sect pays for, level by level. */
function facility(
  id: string,
  name: string,
  peak: ProfessionalPeakId,
  summary: string,
  fieldsOf: (index: number) => LevelFields = () => ({}),
): BuildingDefinition {
  // The number of upgrade rows sets the number of levels. Fields of the building are spread last
  // and would replace a shared cost of the same name.
  const levels = FACILITY_UPGRADES.map((upgrade, index) =>
    Object.freeze({ level: index + 1, ...upgrade, ...fieldsOf(index) }),
  );
  return Object.freeze({ id, name, summary, peak, levels: Object.freeze(levels) });
}

/**
 * The order is visible to callers through the listing. Within each peak the hall comes first and
 * its workshops follow as in the id table.
 */
const BUILDINGS: readonly BuildingDefinition[] = Object.freeze([
  sectBuilding('mainHall', '主殿', 'main', '宗主理事之所，执掌职司、门规与宗门晋升。'),
  sectBuilding('shanmen', '山门', 'main', '迎来送往，每年在此择选入门弟子。'),
  sectBuilding('jusuo', '居所', 'main', '弟子起居之地，决定宗门可容纳的人数。', level => ({
    discipleCapacity: 20 + 15 * (level - 1),
  })),
  sectBuilding('cangjingge', '藏经阁', 'main', '收藏功法、神通与各类秘方。'),
  sectBuilding('lingtian', '灵田', 'main', '耕种灵植，按月产出灵石。', level => ({
    monthlyLingShiPerPlot: FARMLAND_PLOT_LEVEL_1_MONTHLY_YIELD,
    initialPlots: level + 2,
  })),
  sectBuilding('kufang', '库房', 'main', '存放丹药、符箓、法器与各类材料。'),
  sectBuilding('renwutang', '任务堂', 'main', '张榜各方委托，派遣弟子下山历练。', level => ({
    taskSlots: level + 3,
  })),
  sectBuilding('danPeakHall', '峰主殿', 'dan', '丹峰峰主理事之所。'),
  facility('alchemyRoom', '炼丹房', 'dan', '引地火开炉，炼制各阶丹药。', index => ({
    alchemyFurnaceSlots: COMMON_SLOTS[index]!,
    alchemyGroundFireLevelCap: index + 1,
    alchemyFurnaceGradeCap: GRADES[index]!,
  })),
  facility('herbGarden', '药圃', 'dan', '栽培寻常草药，供应丹房。', index => ({
    herbFieldSlots: COMMON_SLOTS[index]!,
    herbFieldLevelCap: index + 1,
  })),
  sectBuilding('wuPeakHall', '峰主殿', 'wu', '武峰峰主理事之所。'),
  facility('trainingGround', '演武堂', 'wu', '安排宗门成员日常演武，每十二个月永久提升一点武道。', index => ({
    trainingSlots: [3, 5, 8, 12, 18, 25][index]!,
    trainingWudaoGainCap: 10 + 5 * index,
  })),
  facility('dianjiangPlatform', '点将台', 'wu', '预先编定出征的队伍与补给。', index => ({
    deploymentPresetSlots: COMMON_SLOTS[index]!,
  })),
  sectBuilding('qiPeakHall', '峰主殿', 'qi', '器峰峰主理事之所。'),
  facility('refiningRoom', '炼器室', 'qi', '熔炼矿材，锻造各阶法器。', index => ({
    refiningFurnaceSlots: COMMON_SLOTS[index]!,
    refiningFurnaceGradeCap: GRADES[index]!,
    refiningGroundFireLevelCap: index + 1,
  })),
  facility('xilianPlatform', '洗炼台', 'qi', '消耗同阶矿材小幅增强成品武器属性。'),
  sectBuilding('fuPeakHall', '峰主殿', 'fu', '符峰峰主理事之所。'),
  facility('talismanHall', '制符堂', 'fu', '以灵墨绘制各阶符箓。', index => ({
    talismanDeskSlots: COMMON_SLOTS[index]!,
    talismanDeskGradeCap: GRADES[index]!,
    talismanAuraLevelCap: index + 1,
  })),
  facility('talismanSacrificePlatform', '祭符台', 'fu', '消耗成品符箓激活宗门级限时增益。', index => ({
    talismanSacrificeSlots: [1, 1, 2, 2, 3, 4][index]!,
    talismanSacrificeGradeCap: GRADES[index]!,
  })),
  sectBuilding('zhenPeakHall', '峰主殿', 'zhen', '阵峰峰主理事之所。'),
  facility('formationHall', '阵堂', 'zhen', '推演阵图，炼制各阶阵盘。', index => ({
    formationDeskSlots: COMMON_SLOTS[index]!,
    formationDeskGradeCap: GRADES[index]!,
  })),
  facility('mountainGuardArrayNexus', '护山阵枢', 'zhen', '安置阵盘，撑起护山大阵。', index => ({
    mountainGuardArraySlots: [1, 2, 2, 3, 3, 4][index]!,
    mountainGuardArrayGradeCap: GRADES[index]!,
  })),
]);

/**
 * A map, unlike a plain object, finds nothing under inherited names such as "constructor".
 */
const buildingsById = new Map(BUILDINGS.map(building => [building.id, building]));

export function listBuildings(): readonly BuildingDefinition[] {
  return BUILDINGS;
}

export function getBuildingDefinition(buildingId: string): BuildingDefinition | null {
  return buildingsById.get(buildingId) ?? null;
}

export function getBuildingLevelConfig(buildingId: string, level: number): BuildingLevelConfig | null {
  // Levels count from 1 and the array from 0: 12.9 becomes 12 and reads index 11. Level 0 reads
  // index -1, and NaN or a level past the end finds no entry either, so all of them give null.
  return buildingsById.get(buildingId)?.levels[Math.floor(level) - 1] ?? null;
}

/**
 * Gives a fresh record on each call, which the caller may change freely.
 */
export function createInitialBuildingLevels(): Record<string, number> {
  return Object.fromEntries(BUILDINGS.map(({ id }) => [id, 1]));
}

export function getProfessionalPeakBuildingIds(peak: ProfessionalPeakId): readonly string[] {
  return PROFESSIONAL_PEAK_BUILDING_IDS[peak];
}

/** Null for the buildings of the main peak. */
export function getProfessionalPeakForBuilding(buildingId: string): ProfessionalPeakId | null {
  const peak = buildingsById.get(buildingId)?.peak;
  // An unknown id also gives null, so null alone does not prove that a building belongs to the
  // main peak.
  return peak && peak !== 'main' ? peak : null;
}

export function getProfessionalPeakHallId(peak: ProfessionalPeakId): string {
  return PROFESSIONAL_PEAK_BUILDING_IDS[peak][0];
}

export function isProfessionalPeakHall(buildingId: string): boolean {
  const peak = getProfessionalPeakForBuilding(buildingId);
  return peak !== null && getProfessionalPeakHallId(peak) === buildingId;
}

function clampWhole(value: number, lowest: number, highest: number): number {
  // NaN and 0 are both falsy and become the lowest value before clamping; otherwise NaN could pass
  // through into the result.
  return clamp(Math.floor(value) || lowest, lowest, highest);
}

/** The highest level that one plot may reach while the farmland stands at this level. */
export function getFarmlandPlotLevelCap(farmlandLevel: number): number {
  // Farmland level 4 allows plots up to level 12. Out-of-range farmland levels are clamped first,
  // so the result lies between 3 and 36.
  return clampWhole(farmlandLevel, 1, SECT_BUILDING_LEVELS) * FARMLAND_PLOT_LEVELS_PER_BUILDING_LEVEL;
}

/** Rises gently at first and steeply from the twelfth level on, always in steps of the first level's yield. */
export function getFarmlandPlotMonthlyYield(plotLevel: number): number {
  const level = clampWhole(plotLevel, FARMLAND_PLOT_MIN_LEVEL, FARMLAND_PLOT_MAX_LEVEL);
  const step = FARMLAND_PLOT_LEVEL_1_MONTHLY_YIELD;
  // The top level is returned directly because 250,000 is not a multiple of 150; rounding to steps
  // would give 250,050.
  if (level === FARMLAND_PLOT_MAX_LEVEL) return FARMLAND_PLOT_MAX_MONTHLY_YIELD;
  // Runs from 0 at level 1 to 1 at level 36 and carries the yield from 150 towards 75,000.
  const early = (level - 1) / 35;
  // Stays 0 up to level 12 and then grows to 1 at level 36, adding the remaining 175,000.
  const late = Math.max(0, level - 12) / 24;
  const yieldOfCurve =
    step + (75_000 - step) * early ** 2.2 + (FARMLAND_PLOT_MAX_MONTHLY_YIELD - 75_000) * late ** 2.2;
  // The curve is too flat at the start, so the yield never falls below 150 per level. At level 3
  // the curve gives about 288, rounded to 300, and the floor lifts it to 450; at level 6 about
  // 1,185 rounds to 1,200, above the floor of 900.
  return Math.max(step * level, step * Math.round(yieldOfCurve / step));
}
