import { isPointInCell } from './cellGeometry';
import type { WorldCell } from './WorldCell';

const SQUARE_SIZE = 384;
/** Larger than any map's row of squares, so that square keys never collide. */
const ROW_LENGTH = 4096;

const squareOf = (value: number) => Math.floor(value / SQUARE_SIZE);

/** A spatial grid for finding the cell under a point. */
export class CellGrid {
  private readonly squares = new Map<number, WorldCell[]>();

  constructor(cells: readonly WorldCell[]) {
    // Where polygons overlap, the later cell wins.
    for (const cell of cells.toReversed()) this.add(cell);
  }

  find(x: number, y: number): WorldCell | null {
    const near = this.squares.get(squareOf(y) * ROW_LENGTH + squareOf(x));
    return near?.find(cell => isPointInCell(x, y, cell)) ?? null;
  }

  private add(cell: WorldCell): void {
    const { minX, minY, maxX, maxY } = cell.bounds;
    const lastRow = squareOf(maxY);
    const lastColumn = squareOf(maxX);
    for (let row = squareOf(minY); row <= lastRow; row++) {
      for (let column = squareOf(minX); column <= lastColumn; column++) {
        const key = row * ROW_LENGTH + column;
        const square = this.squares.get(key);
        if (square) square.push(cell);
        else this.squares.set(key, [cell]);
      }
    }
  }
}
