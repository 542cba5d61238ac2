import type { WorldCellEntry, WorldCellsDocument } from '../../world/cells/WorldCell';

const SIZE = 100;

/**
 * A small world with one square cell per character, numbered row by row. `~` is sea and a digit is land of ten times
 * that height; `change` overrides other fields.
 */
export function drawTestLand(
  rows: readonly string[],
  change: (cell: WorldCellEntry) => Partial<WorldCellEntry> = () => ({}),
): WorldCellsDocument {
  const columns = rows[0]!.length;
  const letters = [...rows.join('')];
  const cells = letters.map((letter, index): WorldCellEntry => {
    const column = index % columns;
    const row = Math.floor(index / columns);
    const [x, y] = [column * SIZE, row * SIZE];
    const isWater = letter === '~';
    const cell: WorldCellEntry = {
      id: `qorvin_cell_${index}`,
      index,
      owner: 'none',
      height: isWater ? 10 : 10 * Number(letter),
      feature: isWater ? 1 : 4,
      biome: 0,
      population: 0,
      isWater,
      polygon: [
        [x, y],
        [x + SIZE, y],
        [x + SIZE, y + SIZE],
        [x, y + SIZE],
      ],
      center: [x + SIZE / 2, y + SIZE / 2],
      neighbors: [
        ...(row > 0 ? [index - columns] : []),
        ...(column < columns - 1 ? [index + 1] : []),
        ...(row < rows.length - 1 ? [index + columns] : []),
        ...(column > 0 ? [index - 1] : []),
      ],
    };
    return { ...cell, ...change(cell) };
  });
  return { width: columns * SIZE, height: rows.length * SIZE, cells };
}
