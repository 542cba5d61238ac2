/*
 * Checks the tables for roster structure and sect economy, together with the budgets and required
 * posts looked up by force type and level. The real tables must pass their validators without a
 * message, and altered copies must produce exact lists of messages, so the order of the checks
 * matters too.
 */
import { describe, expect, it } from 'vitest';
import { validateForceRosterStructureTable, validateSectEconomyLevelTable } from '../../testing/tableChecks';
import type { ForceType } from '../forces/ForceCatalog';
import {
  getMaxMonthlyCultivationBudget,
  getSectEconomyLevelDefinition,
  SECT_ECONOMY_LEVEL_DEFINITIONS,
} from '../resources/SectEconomyLevelTable';
import { getForceRosterPositionRoles, isForceRosterPositionRequired } from './ForcePosts';
import { FORCE_ROSTER_STRUCTURES, type ForceRosterStructure } from './ForceRosterStructureTable';
import { getForceRosterMonthlySupplyBudget } from './ForceRosterSupply';

describe('the tables behind the rosters', () => {
  it('pass their own checks', () => {
    expect(validateForceRosterStructureTable()).toEqual([]);
    expect(validateSectEconomyLevelTable()).toEqual([]);
  });

  it('are found out when they are wrong', () => {
    // A shallow copy: entries are deleted or replaced whole, which leaves the frozen original as
    // it is.
    const structures: Record<number, ForceRosterStructure> = { ...FORCE_ROSTER_STRUCTURES };
    const [fighters, fill] = structures[1].bands;
    delete structures[12];
    // Level 1 has just two bands, so swapping them puts the fill band first, where it may not
    // stand.
    structures[1] = { ...structures[1], bands: [fill, fighters] };
    // The reversed limits lead to two messages, as the share of low realms is also computed from
    // the total.
    structures[2] = { ...structures[2], total: [19, 10] };
    structures[3] = { ...structures[3], bands: [{ count: [3, 2], realms: [95, 90] }, fill] };
    expect(validateForceRosterStructureTable(structures)).toEqual([
      '1阶必须且只能在末尾配置一个补足人数带',
      '2阶总人数区间非法: 19~10',
      '2阶最坏抽取无法保留35%的炼气/筑基层',
      '3阶第1境界带人数非法',
      '3阶第1境界带范围非法',
      '缺少12阶人员结构',
      '人员结构表应有12阶，实际11阶',
    ]);
    // The second row stands first, so the following row has both the wrong level and a lower
    // income. The last row has the right level but repeats the income before it, and equal is not
    // enough.
    const [first, second] = SECT_ECONOMY_LEVEL_DEFINITIONS;
    expect(
      validateSectEconomyLevelTable([
        second,
        { ...first, cultivationBudgetRatio: 1 },
        { ...first, level: 3 },
      ]),
    ).toEqual([
      '宗门经济表索引 1 的 level=2',
      '宗门经济表索引 2 的 level=1',
      '1阶稳定月收入未严格高于前一阶',
      '1阶供养预算比例非法: 1',
      '3阶稳定月收入未严格高于前一阶',
      '宗门经济表应有12阶，实际3阶',
    ]);
  });

  it('take any number for an economy level', () => {
    // Values below the range and NaN give level 1, fractions are cut off, so 7.9 gives 7, and
    // values above the range give 12.
    const levels = [0, -3, Number.NaN, 7.9, 40].map(level => getSectEconomyLevelDefinition(level).level);
    expect(levels).toEqual([1, 1, 1, 7, 12]);
    expect(SECT_ECONOMY_LEVEL_DEFINITIONS.map(({ level }) => getMaxMonthlyCultivationBudget(level))).toEqual([
      660, 1650, 4400, 11000, 27500, 66000, 165000, 440000, 1100000, 2750000, 6600000, 16500000,
    ]);
  });

  // The type counts as well as the level: at level 1 a family gets three times the budget of a
  // sect.
  it.each<[ForceType, number, number]>([
    ['sect', 1, 1100],
    ['family', 1, 3300],
    ['sect', 4, 11000],
  ])('give a %s of level %i a supply budget', (type, level, budget) => {
    expect(getForceRosterMonthlySupplyBudget({ type, level })).toBe(budget);
  });

  it('say which posts must be held', () => {
    const isRequired = (type: ForceType, level: number, post: string) =>
      isForceRosterPositionRequired({ type, level }, post);
    // Levels 6 and 7 lie on either side of the threshold for this post.
    expect(isRequired('sect', 6, 'supreme_elder')).toBe(false);
    expect(isRequired('sect', 7, 'supreme_elder')).toBe(true);
    expect(isRequired('sect', 6, 'sect_heir') && isRequired('sect', 6, 'sect_steward')).toBe(true);
    // Joined with "or", so the result is false only if neither post is required.
    expect(isRequired('family', 2, 'family_heir') || isRequired('family', 2, 'family_steward')).toBe(false);
    // A post of another force type is not required, even at the highest level.
    expect(isRequired('sect', 12, 'family_head')).toBe(false);
    expect(getForceRosterPositionRoles('guild')).toEqual([]);
  });
});
