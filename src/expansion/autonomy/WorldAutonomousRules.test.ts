/*
 * Pins down the limits that autonomous teams act within: the reach from a source, the commissions
 * counted for it, the wording of its exploration line and the strength that a fight needs. The
 * round is built by hand from a fake row of cells or a short list of tasks, so no map or
 * repository is involved.
 */
import { expect, test } from 'vitest';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getDefensePowerShortage, isSafeFight } from './strength';
import { AutonomousActionRound, describeAutonomousExploration } from './WorldAutonomousRules';

/**
 * `discipleIds` starts empty, so each exploration made here counts as one explorer through the
 * minimum of 1 in `refreshTasks`.
 */
const task = (fields: Partial<ActiveTaskEntry>) =>
  ({ prototypeId: 'world_exploration_v1', discipleIds: [], ...fields }) as ActiveTaskEntry;
const explorers = (count: number, presetId: string) =>
  Array.from({ length: count }, () => task({ headquartersPresetId: presetId }));

test('a source reaches 15 steps, and not its own cell', () => {
  // The cells form a chain, so the index of a cell is also its number of steps from `c0`.
  const line = Array.from(
    { length: 18 },
    (_, index) => ({ id: `c${index}`, index, neighbors: [index - 1, index + 1] }) as unknown as WorldCell,
  );
  const round = new AutonomousActionRound({ getCells: () => line } as unknown as WorldMapCellData, []);
  expect([0, 15, 16].map(index => round.distance(line[0], line[index]))).toEqual([0, 15, null]);
  // The comparison is ordered: `c1` to `c15` must come nearest first, without the origin.
  expect([...round.cells(line[0]).keys()]).toEqual(line.slice(1, 16));
});

test("a commission counts for its branch before its preset, and anybody's target is taken", () => {
  // The first task names both a branch and a preset but counts only as `branch:b`. The second has
  // no source, yet its target is taken. The third is a conquest, so `c` isn't a target.
  const round = new AutonomousActionRound(null, [
    task({ locationId: 'a', branchSectBuildingId: 'b', headquartersPresetId: 'p' }),
    task({ locationId: 'b' }),
    task({ locationId: 'c', prototypeId: 'world_conquest_v1' }),
  ]);
  expect([...round.explorersBySource]).toEqual([['branch:b', 1]]);
  expect([...round.explorationTargets]).toEqual(['a', 'b']);
});

const war = task({ headquartersPresetId: 'p', prototypeId: 'world_conquest_v1' });

// The rows follow the order of the checks: switched off, fighting, source full, whole sect full,
// schedule. In the third row both limits are met (3 + 17 = 20) and the source's own is named. In
// the fifth, 7.2 - 5 = 2.2 months are rounded up to 3.
test.each([
  [[war, ...explorers(1, 'p')], 5, false, '探索在外 1/3 人 · 自动探索已关闭'],
  [[war], 5, true, '探索在外 0/3 人 · 等待战斗队伍返回'],
  [[...explorers(3, 'p'), ...explorers(17, 'q')], 5, true, '探索在外 3/3 人 · 本处探索名额已满'],
  [explorers(20, 'q'), 5, true, '探索在外 0/3 人 · 全宗门探索名额已满'],
  [[], 7.2, true, '探索在外 0/3 人 · 下次派遣 3 个月后'],
  [[], 5, true, '探索在外 0/3 人 · 等待派遣'],
])('exploration line %#', (tasks, dueMonth, isEnabled, text) => {
  const round = new AutonomousActionRound(null, tasks);
  expect(describeAutonomousExploration(round, 'headquarters:p', dueMonth, 5, isEnabled)).toBe(text);
});

test('a fight is safe from exactly one and a half times the power and an equal champion', () => {
  const enemy = { total: 2000, strongest: 1200 };
  expect(getDefensePowerShortage({ total: 3000, strongest: 1200 }, enemy)).toBeNull();
  expect(isSafeFight({ total: 2999, strongest: 1200 }, enemy)).toBe(false);
  expect(isSafeFight({ total: 3000, strongest: 1199 }, enemy)).toBe(false);
  // Both values miss by one, so the first line must name both shortages.
  expect(getDefensePowerShortage({ total: 2999, strongest: 1199 }, enemy)?.split('\n')).toEqual([
    '自动防御暂缓：总战力不足、最强单人不足',
    '本编队总战力：2,999',
    '敌方总战力：2,000',
    '需达到敌方1.5倍：3,000',
    '己方最强单人战力：1,199',
    '敌方最强单人战力：1,200',
    '要求己方不低于敌方，按战力而非境界比较',
  ]);
});
