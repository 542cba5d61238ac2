/*
 * Checks the one-roll fight at two levels. The first group feeds numbers straight into the pure
 * rules, including the borders of each range and unusable input. The second resolves whole fights
 * for a small team and compares rolls, casualties, talismans and summary; its members are rebuilt
 * before each test, because a fight can empty their talisman slots.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { mulberry32 } from '../../base/random';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { calculateTeamFormationPower } from '../../members/stats/TeamFormationService';
import { createTestMember, loadBareSect } from '../../testing';
import { TaskCombatResolutionService, type TaskCombatTask } from './TaskCombatResolutionService';
import {
  calculateTaskAcceleratedReturnMonths,
  calculateTaskCombatCasualtyChances,
  calculateTaskCombatVictoryChance,
  getTaskCombatRiskLevel,
  getTaskEscapeTalismanKind,
} from './TaskCombatRules';

describe('rules of the one-roll fight', () => {
  // Between half and full power the chance rises in a line from 0.05 to 0.9: 75 against 100 gives
  // 0.05 + 0.25 / 0.5 * 0.85 = 0.475. At equality it jumps to 1. NaN counts as 0 for the team and
  // as 1 for the enemy, which explains the last two rows.
  it.each([
    [100, 100, 1],
    [99.999999, 100, 0.9],
    [75, 100, 0.475],
    [50, 100, 0.05],
    [49, 100, 0],
    [Number.NaN, 100, 0],
    [1, Number.NaN, 1],
  ])('%d against %d wins with chance %d', (team, enemy, chance) => {
    expect(calculateTaskCombatVictoryChance(team, enemy)).toBeCloseTo(chance, 6);
  });

  // A lead of 0.5 would push both chances of a victory below zero, so the minimums 0.002 and
  // 0.0001 apply. A defeat at 75 has a gap of 0.25: 0.32 + 0.48 * 0.25 = 0.44 for injury and 0.08
  // + 0.2 * 0.25 = 0.13 for death.
  it.each([
    [true, 100, 0.02, 0.001],
    [true, 150, 0.002, 0.0001],
    [true, 75, 0.135, 0.01175],
    [false, 75, 0.44, 0.13],
    [false, 0, 0.8, 0.28],
  ])('victory %s with power %d of 100: injury %d, death %d', (victory, team, injury, death) => {
    const chances = calculateTaskCombatCasualtyChances(victory, team, 100);
    expect(chances.injuryChance).toBeCloseTo(injury, 12);
    expect(chances.deathChance).toBeCloseTo(death, 12);
  });

  it('names the risk and the talisman that saves from it', () => {
    const levels = [120, 100, 90, 75, 50, 49].map(power => getTaskCombatRiskLevel(power, 100));
    expect(levels).toEqual(['overwhelming', 'advantage', 'favorable', 'even', 'dangerous', 'certain_defeat']);
    // 100 is exactly twice 50, and the border belongs to blink; twice 51 is 102, so speed still
    // suffices.
    expect(getTaskEscapeTalismanKind(50, 100)).toBe('blink');
    expect(getTaskEscapeTalismanKind(51, 100)).toBe('speed');
  });

  // 200 percent triples the speed, so 12 boosted months cover 36. A way of 10 takes 10 / 3,
  // rounded up to 4; a way of 50 takes 12 + 50 - 36 = 26. Lists of unequal length, a mean speed of
  // 0 or no boost leave the rounded-up months unchanged.
  it.each([
    [10, [100], [200], 12, 4],
    [50, [100], [200], 12, 26],
    [9.2, [100, 100], [0, 0], 12, 10],
    [10, [100, 100], [200], 12, 10],
    [10, [0], [200], 12, 10],
    [0, [100], [200], 12, 0],
    [1, [100], [200], 12, 1],
  ])('a way home of %d months with speeds %j and %j percent for %d months takes %d', (...args) => {
    const [months, speeds, percents, duration, expected] = args;
    expect(calculateTaskAcceleratedReturnMonths(months, speeds, percents, duration)).toBe(expected);
  });
});

describe('a fight of a commission', () => {
  // Names no enemy power, so the fight falls back to the team's own power unless a test gives one.
  const task: TaskCombatTask = {
    id: 'task_1',
    startMonth: 3,
    outboundMonths: 2,
    targetId: 'wild:1',
    locationId: 'qorvin_cell_1',
  };
  let team: DiscipleRecord[];

  beforeEach(() => {
    loadBareSect();
    team = [1, 2, 3].map(number => createTestMember({ id: `fighter_${number}`, prestige: 100 }));
  });

  it('refuses battles that are fought by the individual engine', () => {
    const conquest = { ...task, combatMode: 'realtime_individual' };
    expect(() => TaskCombatResolutionService.resolve(conquest, team)).toThrow('不得回退到概率伤亡结算');
  });

  it('adds the leader and wins without a draw against equals', () => {
    const result = TaskCombatResolutionService.resolve(task, team);
    // Prestige 100 of the first member reaches the leader bonus cap of 20 percent, hence the
    // factor 1.2. The month 6 below is 3 + 2 + 1.
    const power = Math.floor(calculateTeamFormationPower(team, null) * 1.2);
    expect(result).toMatchObject({
      outcome: 'victory',
      teamPower: power,
      enemyPower: power,
      resolvedAtMonth: 6,
      rewardMultiplier: 1,
      summary: '战斗告捷，全员无恙',
    });
    expect(TaskCombatResolutionService.resolve(task, team)).toEqual(result);
    const alone = TaskCombatResolutionService.resolve(task, [team[0]]);
    expect(alone.teamPower).toBe(calculateTeamFormationPower([team[0]], null));
  });

  it('uses the first roll for the first member’s fate when victory is impossible', () => {
    // The start month is part of the seed, so each pass of the loop tests other rolls.
    for (let startMonth = 0; startMonth < 40; startMonth++) {
      const fight = { ...task, startMonth, combatEnemyPower: 1e9, discipleRosterIndices: [7, 8, 9] };
      const result = TaskCombatResolutionService.resolve(fight, team);
      const first = mulberry32(result.seed)();
      expect(result.fallenRosterIndices.includes(7)).toBe(first < 0.28);
      // With a gap of almost 1, death takes rolls below 0.28 and injury the next 0.8. Together
      // they exceed 1, so nobody who rolls comes away unhurt.
      expect(result.injuredMembers.some(({ rosterIndex }) => rosterIndex === 7)).toBe(
        first >= 0.28 && first < 1.08,
      );
      expect(result.outcome).toBe(result.fallenRosterIndices.length === 3 ? 'defeat' : 'retreat');
      // 3 + 12 * gap lies just under 15 here, and rounding up brings even the smallest second draw
      // to 15.
      expect(result.injuredMembers.every(({ recoveryMonths }) => recoveryMonths >= 15)).toBe(true);
    }
  });

  it('lets beaten members escape with the talisman that is fast enough', () => {
    team[0].equippedTalismanProductIds = ['talisman_common_speed', null, 'talisman_common_blink', null, null];
    // This member carries only the speed kind, which the strong enemy rules out, so it rolls for
    // its fate and keeps the talisman.
    team[1].equippedTalismanProductIds = ['talisman_common_speed', null, null, null, null];
    const result = TaskCombatResolutionService.resolve(task, team, { enemyPower: 1e9, seedSalt: 'road' });
    expect(result.escapedRosterIndices).toEqual([0]);
    expect(result.escapeTalismanUses).toEqual([
      expect.objectContaining({ rosterIndex: 0, productId: 'talisman_common_blink', kind: 'blink' }),
    ]);
    expect(result.consumedItems).toEqual([{ itemName: expect.any(String), quantity: 1 }]);
    expect(result.summary).toMatch(/^战斗失利，队伍撤回，1人借挪移符脱战/);
    expect(team[0].equippedTalismanProductIds).toEqual(['talisman_common_speed', null, null, null, null]);
    expect(team[1].equippedTalismanProductIds[0]).toBe('talisman_common_speed');
    // Both calls meet the same enemy power; only the salt differs, as 'main' is used when none is
    // given.
    expect(result.seed).not.toBe(TaskCombatResolutionService.resolve(task, team, { enemyPower: 1e9 }).seed);
  });
});
