/*
 * Pins down the building catalog with worked values: level lookups, the grouping of buildings by
 * peak and the farmland yield curve. A last test ties the workshop caps to the grades that sect
 * tasks may ask for, so changing either table alone can fail here.
 */
import { describe, expect, it } from 'vitest';
import { GRADES } from '../../base/Grade';
import { getSectTaskPlayerGradeWeights } from '../../tasks/sectTaskRules';
import {
  getProfessionalBuildingLevelCap,
  getRequiredSectLevelForProfessionalBuildingLevel,
  normalizeSectLevel,
  SECT_LEVEL_DEFINITIONS,
} from '../SectLevelConfig';
import {
  getBuildingLevelConfig,
  getFarmlandPlotLevelCap,
  getFarmlandPlotMonthlyYield,
  getProfessionalPeakForBuilding,
  isProfessionalPeakHall,
  listBuildings,
  PROFESSIONAL_PEAK_BUILDING_IDS,
} from './BuildingCatalog';

describe('building catalog', () => {
  it('floors a fractional level, and finds none beyond the list', () => {
    // Level 12.9 reads as 12, and the capacity is 20 + 15 × 11 = 185.
    expect(getBuildingLevelConfig('jusuo', 12.9)).toEqual({ level: 12, discipleCapacity: 185 });
    expect(getBuildingLevelConfig('alchemyRoom', 6)).toEqual({
      level: 6,
      upgradeLingShiCost: 30_000_000,
      upgradeMonths: 36,
      alchemyFurnaceSlots: 15,
      alchemyGroundFireLevelCap: 6,
      alchemyFurnaceGradeCap: 'immortal',
    });
    for (const level of [0, 7, Number.NaN]) expect(getBuildingLevelConfig('alchemyRoom', level)).toBeNull();
    // An inherited object name must not pass for a building.
    expect(getBuildingLevelConfig('constructor', 1)).toBeNull();
  });

  it('groups every building under its peak', () => {
    const grouped = Object.values(PROFESSIONAL_PEAK_BUILDING_IDS).flat();
    const listed = listBuildings().filter(({ id }) => getProfessionalPeakForBuilding(id));
    // Compares order as well as content, so the catalog has to list each peak's buildings in the
    // same sequence as the id table.
    expect(listed.map(({ id }) => id)).toEqual(grouped);
    expect(listBuildings().filter(({ id }) => isProfessionalPeakHall(id))).toHaveLength(5);
  });

  it('lets plots yield along the curve', () => {
    const yields = Array.from({ length: 36 }, (_, index) => getFarmlandPlotMonthlyYield(index + 1));
    expect(yields).toEqual([
      150, 300, 450, 600, 750, 1200, 1650, 2250, 3000, 3900, 4950, 6000, 7350, 9300, 11850, 15150, 19050,
      23700, 29100, 35250, 42300, 49950, 58500, 67950, 78150, 89250, 101250, 114150, 127950, 142500, 158100,
      174600, 192000, 210450, 229800, 250000,
    ]);
    // Level 0 counts as 1, 5.9 as 5 and 40 as 36.
    expect([0, 5.9, 40].map(getFarmlandPlotMonthlyYield)).toEqual([150, 750, 250_000]);
    // Farmland level 0 counts as 1 and gives 3, 20 counts as 12 and gives 36, and 3.5 counts as 3
    // and gives 9.
    expect([0, 20, 3.5].map(getFarmlandPlotLevelCap)).toEqual([3, 36, 9]);
  });
});

it('the workshops of each sect level can make what its commissions ask for, and everything from level 7 on', () => {
  expect([undefined, Number.NaN, 0, 13, 4.7, 12].map(normalizeSectLevel)).toEqual([1, 1, 1, 12, 4, 12]);
  for (const { level } of SECT_LEVEL_DEFINITIONS) {
    const weights = getSectTaskPlayerGradeWeights(level);
    const highestGrade = GRADES.findLastIndex(grade => weights[grade] > 0);
    // Grades are indexed from 0 but workshop levels from 1, hence the added one.
    expect(getProfessionalBuildingLevelCap(level)).toBeGreaterThanOrEqual(highestGrade + 1);
  }
  const required = [1, 2, 6, 7].map(getRequiredSectLevelForProfessionalBuildingLevel);
  // Workshop level 7 does not exist, so no sect level can unlock it.
  expect(required).toEqual([1, 2, 7, null]);
});
