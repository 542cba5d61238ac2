/*
 * Builds small maps from rows of characters, loads them into a WorldMapCellData and checks the
 * terrain and names it gives to their cells. The maps are shaped around the limits of the rules,
 * and cells are read by index, counted row by row. Only the guessTerrain test needs no map.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { drawTestLand } from '../../testing/world/testLand';
import type { WorldCellEntry, WorldCellsDocument } from '../cells/WorldCell';
import { WorldMapCellData } from '../cells/WorldMapCellData';
import { guessTerrain } from './WorldTerrainRules';

/**
 * Another width leaves the cell centres as drawn, but changes what fraction of the map they stand
 * for.
 */
function readTerrain(document: WorldCellsDocument, width = document.width): string[] {
  const world = new WorldMapCellData(null, '');
  world.build({ ...document, width });
  return world.getCells().map(cell => world.getTerrainCategory(cell));
}

/** A wide strip of land far south of the snow, so that nothing but the middle matters. */
const southern = (cell: WorldCellEntry) => ({ center: [cell.center![0], 900] as const });

// A map this small lacks most resources, which logs warnings.
beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

describe('terrain', () => {
  it('follows height, climate and coast', () => {
    const tall = ['9999', '9999', '9999', '9999'];
    const terrain = readTerrain(drawTestLand([...tall, '2222', '2222', '2222', '2222']));
    expect(terrain[0]).toBe('glacier');
    expect(terrain[8]).toBe('mountain');
    expect(terrain[28]).toBe('plain');
    expect(readTerrain(drawTestLand(['222', '222', '222', '222'])).slice(0, 3)).toEqual(
      Array(3).fill('snowfield'),
    );
    const icy = drawTestLand(['22', '22'], cell => ({ ...southern(cell), biome: 11 }));
    expect(readTerrain(icy)[3]).toBe('glacier');
  });

  it('lets a single cell follow the country around it', () => {
    // The middle cell is a wood; how many of its four neighbours are woods decides whether it stays one.
    const plant = (woods: readonly number[]) =>
      readTerrain(
        drawTestLand(['222', '222', '222'], cell => ({
          ...southern(cell),
          biome: cell.index === 4 || woods.includes(cell.index) ? 7 : 4,
        })),
      )[4];
    expect(plant([])).toBe('plain');
    // One wood around the cell leaves three plains, which reach the needed max(3, 1 + 2) = 3. Two
    // woods raise this to 4, and the two plains left fall short.
    expect(plant([1])).toBe('plain');
    expect(plant([1, 5])).toBe('forest');
  });

  it('keeps deserts to one connected piece of the main land', () => {
    // The sea in the last row is needed: without a shore no cell has steps inland, and the desert
    // takes only cells at least one step from the shore.
    const rows = ['22222222222222222222', ...Array(18).fill('22222222222222222222'), '~~~~~~~~~~~~~~~~~~~~'];
    const terrain = readTerrain(
      // A marsh cuts the desert box in two unequal parts.
      drawTestLand(rows, cell => ({ biome: cell.index % 20 === 5 ? 12 : 4 })),
    );
    expect(terrain[10 * 20 + 7]).toBe('desert');
    // Column 4 is in the smaller part west of the marsh, and column 14 is past the box's eastern
    // limit of 0.5.
    expect(terrain[10 * 20 + 4]).toBe('plain');
    expect(terrain[10 * 20 + 14]).toBe('plain');
  });

  it('raises one volcano on an eastern island of the right size', () => {
    const island = (rows: number) => {
      const land = Array.from({ length: rows }, (_, row) => (row === 3 ? '~~22992~' : '~~22222~'));
      // The raised patch reaches two steps from its middle, so after two rounds of averaging only
      // the middle keeps the full 88 and becomes the peak.
      return drawTestLand(['~~~~~~~~', ...land, '~~~~~~~~'], cell => ({
        center: [20_000 + cell.center![0], 900 + cell.center![1]],
        height: cell.isWater
          ? 0
          : Math.abs((cell.index % 8) - 4) + Math.abs(Math.floor(cell.index / 8) - 4) < 3
            ? 88
            : 22,
      }));
    };
    const volcanoes = (rows: number, width = 21_504) =>
      readTerrain(island(rows), width).filter(terrain => terrain === 'volcano').length;
    // Six rows of five make 30 cells, the least allowed, and the peak with its four neighbours
    // makes 5. Five rows give only 25 cells. On a map 40,000 wide the western limit moves to
    // 28,800, beyond the island.
    expect(volcanoes(6)).toBe(5);
    expect(volcanoes(5)).toBe(0);
    expect(volcanoes(6, 40_000)).toBe(0);
  });

  it('guesses from the cell alone outside a loaded world', () => {
    expect(guessTerrain({ isWater: false, height: 70, biome: 7 })).toBe('mountain');
    expect(guessTerrain({ isWater: false, height: 30, biome: 12 })).toBe('wetland');
    expect(guessTerrain({ isWater: false, height: 30, biome: 6 })).toBe('plain');
    expect(guessTerrain({ isWater: false, biome: 8 })).toBe('forest');
    expect(guessTerrain({ isWater: true, biome: 11 })).toBe('water');
  });
});

describe('landmasses and seas', () => {
  const readNames = (counts: readonly number[]) => {
    // One row of land for each feature, with sea between the rows.
    const width = Math.max(...counts);
    const rows = counts.flatMap(count => ['2'.repeat(count).padEnd(width, '~'), '~'.repeat(width)]);
    const world = new WorldMapCellData(null, '');
    // Row 2i belongs to feature 40 + i. With a width of 81, index 162 gives 40 + floor(162 / 81 /
    // 2) = 41.
    world.build(
      drawTestLand(rows, cell => ({ feature: cell.isWater ? 1 : 40 + Math.floor(cell.index / width / 2) })),
    );
    return counts.map((_, i) => world.getLandmassName(world.getCellByIndex(2 * i * width)!));
  };

  it('names land by its size, and islets after the nearest landmass', () => {
    // The sizes sit on both sides of the limits: 81 cells make a 洲, 80 and 30 an 岛, and the 29
    // cells of feature 43 take the name of feature 42.
    expect(readNames([81, 80, 30, 29])).toEqual(['未名洲40', '未名岛41', '未名岛42', '未名岛42']);
    expect(readNames([5])).toEqual(['未知之地']);
  });

  it('names the seas by quarters', () => {
    const world = new WorldMapCellData(null, '');
    world.build(drawTestLand(['~~~', '~~~', '~~~']));
    const names = world.getCells().map(cell => world.getLandmassName(cell));
    expect(names).toEqual(['北海', '东海', '东海', '西海', '南海', '南海', '西海', '南海', '南海']);
  });
});
