/*
 * Checks on small drawn maps how land is shared out among forces and where their secondary
 * strongholds then stand. Both services keep their results in static fields and write owners into
 * the cells, so each test builds fresh cells, assigns territories first and only then reads
 * locations or rebuilds strongholds.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { drawTestLand } from '../../testing/world/testLand';
import type { WorldCell } from '../cells/WorldCell';
import { WorldMapCellData } from '../cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition } from './ForceCatalog';
import { ForceStrongholdService } from './ForceStrongholdService';
import { ForceTerritoryService } from './ForceTerritoryService';

/**
 * Starts from the real catalog entry, so type and level still decide the order of claims. The
 * fixed anchor is cleared because catalog anchors needn't exist on a test map; `change` can set
 * one again.
 */
function createForce(id: string, cellCount: number, change: Partial<ForceDefinition> = {}): ForceDefinition {
  return { ...getForceDefinition(id)!, landmass: '昆仑洲', cellCount, anchorCellId: undefined, ...change };
}

/** The cells of a small map, all unowned. */
function createLand(rows: readonly string[]): WorldCell[] {
  const world = new WorldMapCellData(null, '');
  world.build(drawTestLand(rows));
  // Assignment claims only unowned cells, so any owner left here would block it.
  for (const cell of world.getCells()) cell.owner = 'none';
  return [...world.getCells()];
}

const countLand = (cells: readonly WorldCell[], owner: string) =>
  cells.filter(cell => cell.owner === owner).length;

// A map this small lacks most resources, which logs warnings.
beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());
// An empty run replaces the static headquarters and centers with empty maps, so none leak into the
// next test.
afterEach(() => ForceTerritoryService.assignForceTerritories([], []));

describe('territories', () => {
  it('places anchored forces first, then the strongest', () => {
    const cells = createLand(['2222222222', '2222222222', '2222222222']);
    // The three forces on this landmass want 3 + 8 + 4 = 15 of 30 cells, so each can be served in
    // full. Cell 14 is row 1, column 4 of ten, and its center is (450, 150) with cells 100 wide.
    ForceTerritoryService.assignForceTerritories(cells, [
      createForce('caolu_men', 3),
      createForce('kunlun_shengdi', 8),
      createForce('tianji_shanghui', 4, { anchorCellId: 'qorvin_cell_14' }),
      createForce('taixu_xianmen', 2, { landmass: '雪魄岛' }),
    ]);
    expect(ForceTerritoryService.getForceHeadquartersLocation('tianji_shanghui')).toEqual({
      cellId: 'qorvin_cell_14',
      x: 450,
      y: 150,
    });
    // The map has no land of this landmass, so the force is skipped and gets no headquarters.
    expect(ForceTerritoryService.getForceHeadquartersLocation('taixu_xianmen')).toBeNull();
    expect(countLand(cells, 'kunlun_shengdi')).toBe(8);
    expect(countLand(cells, 'tianji_shanghui')).toBe(4);
    expect(countLand(cells, 'caolu_men')).toBe(3);
  });

  it('takes what is left when the land is too small, and crosses water only for more', () => {
    const cells = createLand(['222~22']);
    ForceTerritoryService.assignForceTerritories(cells, [
      createForce('kunlun_shengdi', 4),
      createForce('caolu_men', 3),
      createForce('yehe_pai', 3),
    ]);
    // The mean x of the five land cells is 290, so the anchor is the cell at 250. It takes its
    // whole side, 3 cells, then jumps to the nearest free cell beyond the water for the fourth.
    // One cell is left for the next force and none for the last.
    expect(countLand(cells, 'kunlun_shengdi')).toBe(4);
    expect(countLand(cells, 'caolu_men')).toBe(1);
    expect(ForceTerritoryService.getForceHeadquartersLocation('yehe_pai')).toBeNull();
  });

  it('gives small pockets of a large land to the neighbour, and leaves larger ones unowned', () => {
    // The force settles in the middle of a strip and leaves as much at either end.
    const countFree = (leftAtEachEnd: number) => {
      // 130 cells exceed the 100 that a landmass needs before its pockets are absorbed.
      const cells = createLand(['2'.repeat(130)]);
      ForceTerritoryService.assignForceTerritories(cells, [
        createForce('kunlun_shengdi', 130 - 2 * leftAtEachEnd),
      ]);
      return countLand(cells, 'none');
    };
    // Seven free cells at each end are still a pocket and go to the force; eight are too many, so
    // 2 * 8 = 16 stay free.
    expect(countFree(7)).toBe(0);
    expect(countFree(8)).toBe(16);
  });
});

describe('strongholds', () => {
  // Assigns a single cell just to record the headquarters, then overwrites the owners from the
  // letters. The recorded location survives this, even where the seat itself ends up unowned.
  const place = (rows: readonly string[], owners: string, seat: string) => {
    const cells = createLand(rows);
    ForceTerritoryService.assignForceTerritories(cells, [
      createForce('kunlun_shengdi', 1, { anchorCellId: seat }),
    ]);
    [...owners].forEach((letter, index) => {
      if (!cells[index]!.isWater) cells[index]!.owner = letter === 'k' ? 'kunlun_shengdi' : 'none';
    });
    return ForceStrongholdService.rebuildForceSecondaryStrongholds(cells);
  };

  it('spreads over the land of a force, away from its headquarters', () => {
    // Cells 8 and 9 tie on worst coverage (4), cells gained (5) and total coverage (26), so the
    // lower index wins. Cell 12 is then exactly 4 steps from cell 8. Cell 4 stays uncovered, being
    // only 4 steps from the headquarters, where 5 are needed.
    const strongholds = place(['2222222222222'], 'kkkkkkkkkkkkk', 'qorvin_cell_0');
    expect(
      strongholds.map(({ cellId, distanceFromHeadquarters }) => [cellId, distanceFromHeadquarters]),
    ).toEqual([
      ['qorvin_cell_8', 8],
      ['qorvin_cell_12', 12],
    ]);
    expect(strongholds[0]).toMatchObject({
      id: 'kunlun_shengdi:sect_branch:1',
      kind: 'sect_branch',
      order: 1,
    });
  });

  it('gives each cut-off piece one of its own, also after the headquarters was lost', () => {
    const strongholds = place(['222222222'], '.kk..kk..', 'qorvin_cell_0');
    expect(strongholds.map(({ cellId }) => cellId)).toEqual(['qorvin_cell_1', 'qorvin_cell_5']);
    // Foreign cells 3 and 4 cut off cell 5, so its distance is the straight line: 500 units / a
    // typical step of 100 = 5.
    expect(strongholds.map(({ distanceFromHeadquarters }) => distanceFromHeadquarters)).toEqual([1, 5]);
  });

  it('forgets those of a fallen force', () => {
    place(['222222222'], '.kk..kk..', 'qorvin_cell_0');
    ForceStrongholdService.removeForceSecondaryStrongholds('kunlun_shengdi');
    expect(ForceStrongholdService.listForceSecondaryStrongholds()).toEqual([]);
    expect(ForceStrongholdService.getForceSecondaryStrongholdKindName('tower')).toBe('据点');
  });
});
