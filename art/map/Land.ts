/*
 * Cuts a rectangle out of the world fields and answers questions about any pixel in it. The
 * constructor copies the shore distances and gives each grid node one terrain kind, fetched from a
 * noisily displaced cell, then softens these 0 or 1 fields into weights. Reads interpolate between
 * nodes. Displacement depends on world position alone, so borders run on from one instance to the
 * next.
 */
import { createNoise, fbm } from '../ink/noise';
import { KINDS, STEP, soften, type WorldFields } from './WorldFields';

const bend = createNoise('land borders');

/** How far terrain borders deviate from the cell edges, in field steps. */
const BEND = 10;

/** Blended terrain weights and shore distances around one part of the map. */
export class Land {
  /**
   * World grid index of the first column, margin included.
   */
  private readonly left: number;
  private readonly top: number;
  private readonly columns: number;
  private readonly rows: number;
  /**
   * Indexed by terrain kind, with null for kinds that don't occur here.
   */
  private readonly shares: (Float32Array | null)[];
  private readonly shores: Float32Array;
  /** The terrain kinds that occur in this part. */
  readonly present: readonly number[];

  constructor(fields: WorldFields, x: number, y: number, width: number, height: number) {
    // Extra nodes on each side serve callers that read slightly outside the rectangle, such as for
    // shifted samples or overhanging trees.
    const margin = 6;
    this.left = Math.floor(x / STEP) - margin;
    this.top = Math.floor(y / STEP) - margin;
    this.columns = Math.ceil(width / STEP) + 2 * margin + 2;
    this.rows = Math.ceil(height / STEP) + 2 * margin + 2;
    const count = this.columns * this.rows;
    const raw: (Float32Array | null)[] = KINDS.map(() => null);
    this.shores = new Float32Array(count);
    // Nodes beyond the world repeat its edge cells.
    const clampTo = (value: number, end: number) => Math.max(0, Math.min(end - 1, value));
    for (let row = 0; row < this.rows; row++) {
      for (let column = 0; column < this.columns; column++) {
        const at = row * this.columns + column;
        const gx = this.left + column;
        const gy = this.top + row;
        const here = clampTo(gy, fields.rows) * fields.columns + clampTo(gx, fields.columns);
        // The field stores sixteenths of a pixel: 160 means 10 pixels inland.
        const shore = fields.shore[here]! / 16;
        this.shores[at] = shore;
        // Open sea gets no kind. The nearer strip of water does, so that softened or shifted
        // samples at the shore still find weights.
        if (shore < -120) continue;
        const px = gx * STEP;
        const py = gy * STEP;
        const bx = Math.round(gx + BEND * fbm(bend, px / 190, py / 190, 4));
        // The offset of 60 makes the vertical displacement independent of the horizontal one.
        const by = Math.round(gy + BEND * fbm(bend, px / 190 + 60, py / 190, 4));
        const kind = fields.kinds[clampTo(by, fields.rows) * fields.columns + clampTo(bx, fields.columns)]!;
        (raw[kind] ??= new Float32Array(count))[at] = 1;
      }
    }
    this.shares = raw.map(field => field && soften(field, this.columns, this.rows, 2, 2));
    // Kinds are listed in ascending order, which callers then follow.
    this.present = KINDS.flatMap((_, kind) => (raw[kind] ? [kind] : []));
  }

  private read(field: Float32Array, x: number, y: number): number {
    // The upper limit keeps the next node inside the array: with 20 columns gx stops at 18.999, so
    // nodes 18 and 19 are read. Points outside take the values at the edge.
    const gx = Math.max(0, Math.min(this.columns - 1.001, x / STEP - this.left));
    const gy = Math.max(0, Math.min(this.rows - 1.001, y / STEP - this.top));
    const column = gx | 0;
    const row = gy | 0;
    const fx = gx - column;
    const at = row * this.columns + column;
    const above = field[at]! + (field[at + 1]! - field[at]!) * fx;
    const below =
      field[at + this.columns]! + (field[at + this.columns + 1]! - field[at + this.columns]!) * fx;
    return above + (below - above) * (gy - row);
  }

  /** Signed distance to the painted shore in pixels; positive on land. */
  shoreAt(x: number, y: number): number {
    return this.read(this.shores, x, y);
  }

  /** Weight of a terrain kind at a point, from 0 to 1. */
  shareOf(kind: number, x: number, y: number): number {
    const field = this.shares[kind];
    return field ? this.read(field, x, y) : 0;
  }
}
