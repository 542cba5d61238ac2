/** Line segments in one flat array, `stride` numbers each, so that a worker can load them without conversion. */
export interface Strokes {
  readonly stride: number;
  readonly values: Float32Array;
}

export function packStrokes(rows: readonly (readonly number[])[]): Strokes {
  return { stride: rows[0]?.length ?? 1, values: Float32Array.from(rows.flat()) };
}

const SQUARE = 64;

/** A grid index of the strokes that may reach a point. A stroke's first four numbers are its two end points. */
export class StrokeIndex {
  private readonly columns: number;
  private readonly starts: Uint32Array;
  private readonly members: Uint32Array;

  constructor({ stride, values }: Strokes, width: number, height: number, reach: (offset: number) => number) {
    this.columns = Math.ceil(width / SQUARE) + 1;
    const rows = Math.ceil(height / SQUARE) + 1;
    const counts = new Uint32Array(this.columns * rows + 1);
    const visit = (action: (square: number, offset: number) => void) => {
      for (let offset = 0; offset < values.length; offset += stride) {
        const [x1, y1, x2, y2] = values.subarray(offset, offset + 4) as unknown as number[];
        const far = reach(offset);
        const column = (x: number) => Math.min(this.columns - 1, Math.max(0, Math.floor(x / SQUARE)));
        const row = (y: number) => Math.min(rows - 1, Math.max(0, Math.floor(y / SQUARE)));
        const right = column(Math.max(x1!, x2!) + far);
        const bottom = row(Math.max(y1!, y2!) + far);
        for (let r = row(Math.min(y1!, y2!) - far); r <= bottom; r++) {
          for (let c = column(Math.min(x1!, x2!) - far); c <= right; c++) {
            const px = (c + 0.5) * SQUARE;
            const py = (r + 0.5) * SQUARE;
            const dx = x2! - x1!;
            const dy = y2! - y1!;
            const t = Math.min(
              1,
              Math.max(0, ((px - x1!) * dx + (py - y1!) * dy) / (dx * dx + dy * dy || 1)),
            );
            if (Math.hypot(px - x1! - dx * t, py - y1! - dy * t) < far + SQUARE * 0.71) {
              action(r * this.columns + c, offset);
            }
          }
        }
      }
    };
    visit(square => counts[square + 1]!++);
    for (let i = 1; i < counts.length; i++) counts[i]! += counts[i - 1]!;
    this.starts = counts.slice();
    this.members = new Uint32Array(counts[counts.length - 1]!);
    visit((square, offset) => {
      this.members[counts[square]!++] = offset;
    });
  }

  /** The grid square of a point. Its strokes in the index end where those of the next square begin. */
  squareAt(x: number, y: number): number {
    const last = this.starts.length / this.columns - 1;
    const row = Math.min(last | 0, Math.max(0, (y / SQUARE) | 0));
    return row * this.columns + Math.min(this.columns - 1, Math.max(0, (x / SQUARE) | 0));
  }

  list(square: number): Uint32Array {
    return this.members.subarray(this.starts[square]!, this.starts[square + 1]!);
  }
}
