/*
 * Checks how a force spreads its members over strongholds and headquarters, whom it draws for a
 * detachment, and how a route becomes months of marching. Members are built from bare powers and
 * compared as powers, which keeps the tables short.
 */
import { expect, test } from 'vitest';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { ForceSecondaryStronghold } from '../../world/forces/ForceStrongholdService';
import {
  allocateDefenders,
  createRouteMeasure,
  type Defender,
  getMarchMonths,
  pickDetachment,
} from './ForceDefenseRules';

const toDefenders = (powers: number[]) => powers.map((power, index) => ({ id: `m${index}`, power }));
const toPowers = (members: readonly Defender[]) => members.map(({ power }) => power);

// In the third case the strongholds must hold 0.3 × 156 = 46.8. They start with 1 and 2, then the
// weaker one each time takes 3, 20 and 30, which makes 56 and leaves 100 at home.
test.each<[powers: number[], garrisons: number[][], headquarters: number[]]>([
  [[20, 10], [[10], [20], []], []],
  [
    [10, 10, 10, 10],
    [[10], [10]],
    [10, 10],
  ],
  [
    [100, 30, 20, 3, 2, 1],
    [
      [1, 3, 30],
      [2, 20],
    ],
    [100],
  ],
  [[5, 6], [], [5, 6]],
])('members of power %j man the strongholds as %j', (powers, garrisons, headquarters) => {
  const strongholds = garrisons.map((_, order) => ({ id: `s${order}`, order }) as ForceSecondaryStronghold);
  // Reversed on purpose to show that `order` decides, not the position in the list.
  const allocation = allocateDefenders(toDefenders(powers), strongholds.reverse());
  expect(allocation.garrisons.map(({ members }) => toPowers(members))).toEqual(garrisons);
  expect(toPowers(allocation.headquartersMembers)).toEqual(headquarters);
});

// With 100 in all and a reserve of 30, 70 may leave: 50 goes, 30 would make 80 and is passed over,
// 20 still fits.
test.each([
  [0, 0, []],
  [50, 0, [50]],
  [51, 0, [50, 30]],
  [500, 0, [50, 30, 20]],
  [500, 30, [50, 20]],
  [500, 60, [30]],
])('a need of %i with a reserve of %i draws %j', (need, reserve, picked) => {
  expect(toPowers(pickDetachment(toDefenders([20, 50, 30]), need, reserve))).toEqual(picked);
});

test('a route leads through own land, or else in a straight line, at three cells a month', () => {
  // The target lies far out, so the straight line from cell 3 is longer than the walk.
  const createRow = (owners: string) =>
    [...owners].map((owner, index) => ({
      id: `c${index}`,
      index,
      owner,
      center: [index === 0 ? -40 : 10 * index, 0],
      neighbors: [index - 1, index + 1],
    })) as unknown as WorldCell[];
  const measure = (row: WorldCell[]) => createRouteMeasure(row, row[0])('c3');
  // The gap at `c2` blocks the walk, so the line from 30 to -40 counts: 70 divided by the median
  // spacing of 10 gives 7.
  expect([measure(createRow('FFFFF')), measure(createRow('FF.FF'))]).toEqual([3, 7]);
  expect([0, 1, 3, 4, 7].map(getMarchMonths)).toEqual([1, 1, 1, 2, 3]);
});
