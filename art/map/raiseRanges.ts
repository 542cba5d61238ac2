/*
 * Models the map's relief as a flat list of tapering ridge segments. `raiseRanges` passes one
 * `RangeBuilder` through the stages for mountains, mounds, gorges and volcanoes, and the builder
 * collects their segments along with a running distance. Random numbers are seeded per cell and
 * stage, so results repeat, but an extra random call shifts all later values of that cell's stage.
 * The order of stages and cells matters too, because the running distance carries over from one to
 * the next.
 */
import { mulberry32 } from '../../src/base/random';
import type { WorldCell } from '../../src/world/cells/WorldCell';
import type { TerrainCategory } from '../../src/world/terrain/TerrainCategory';
import { clamp } from '../ink/noise';
import { packStrokes, type Strokes } from './Strokes';

/** The cross-section of a ridge. */
export enum Form {
  /**
   * Members are numbered in order and the number is packed with each ridge, so reordering them
   * changes the output data.
   */
  Rock,
  /** Low bare ridges with gorges between them. */
  Gorge,
  Hill,
  Drift,
  Volcano,
  /** Ribs of cooled lava on a volcano. */
  Lava,
}

/** x, z, x, z, height, height, width, width, distance along the ridge, form */
type Ridge = [number, number, number, number, number, number, number, number, number, Form];

/**
 * `z` is the cells' second map coordinate. Ridges are often shifted along it by part of their
 * height, because `height` is kept separately.
 */
interface Summit {
  readonly x: number;
  readonly z: number;
  readonly height: number;
}

export const VOLCANO = { height: 205, reach: 300, crater: 46 };

/** Steep at the rim and flatter further out; the crater is a bowl. */
export function getVolcanoHeight(distance: number): number {
  const { height, reach, crater } = VOLCANO;
  // Without the lower limit of 0, a distance beyond `reach` would raise a negative number to a
  // fractional power and give NaN.
  const slope = (far: number) => height * Math.max(0, 1 - far / reach) ** 1.55;
  // The bowl's factor is 0.68 + 0.32 = 1 at the rim, so it meets the slope without a step. The rim
  // stands about 158 high and the crater's middle about 108; `height` is only what the slope would
  // reach without a crater.
  return distance < crater ? slope(crater) * (0.68 + 0.32 * (distance / crater) ** 4) : slope(distance);
}

const rockWidth = (height: number) => height * 0.92 + 16;

class RangeBuilder {
  readonly ridges: Ridge[] = [];
  private along = 0;

  add(a: Summit, b: Summit, form: Form, width = rockWidth): void {
    this.ridges.push([
      a.x,
      a.z,
      b.x,
      b.z,
      a.height,
      b.height,
      width(a.height),
      width(b.height),
      this.along,
      form,
    ]);
    // Moves on by the segment's length plus 37 and wraps: from 4000, a segment of length 100 leads
    // to 4137 % 4096 = 41.
    this.along = (this.along + Math.hypot(b.x - a.x, b.z - a.z) + 37) % 4096;
  }

  /** A crest from summit to summit, with saddles and lesser peaks between, and spurs down to both sides. */
  link(a: Summit, b: Summit, random: () => number): void {
    const dx = b.x - a.x;
    const dz = b.z - a.z;
    // Falls back to 1 so that summits at the same place do not cause a division by zero.
    const length = Math.hypot(dx, dz) || 1;
    const sway = (random() - 0.5) * 46;
    const points: Summit[] = [a];
    for (const t of [0.24, 0.5, 0.76]) {
      // The offset runs along (-dz, dx), which is as long as the crest itself; dividing by
      // `length` turns it into a distance in map units.
      const side = (sway * Math.sin(Math.PI * t) + (random() - 0.5) * 22) / length;
      // The middle point keeps 86 to 96 percent of the interpolated height and the outer two 66 to
      // 80, which makes a lesser peak between two saddles.
      const sag = t === 0.5 ? 0.86 + random() * 0.1 : 0.66 + random() * 0.14;
      points.push({
        x: a.x + dx * t - dz * side,
        z: a.z + dz * t + dx * side,
        height: (a.height + (b.height - a.height) * t) * sag,
      });
    }
    points.push(b);
    points.slice(1).forEach((point, i) => {
      this.add(points[i]!, point, Form.Rock);
    });
    points.slice(1, -1).forEach((point, i) => {
      // Spurs leave at about 80 degrees, on alternating sides. The end summits get theirs in
      // `raiseMountains`.
      this.spur(point, Math.atan2(dz, dx) + (i % 2 ? 1 : -1) * 1.4, random);
    });
  }

  spur(from: Summit, angle: number, random: () => number): void {
    let at = { ...from, height: from.height * 0.9 };
    let turn = angle + (random() - 0.5) * 0.7;
    // Shares refer to the starting height and do not compound: from 100, a spur begins at 90,
    // drops to roughly 50 and ends near 14.
    for (const share of [0.5, 0.14]) {
      const step = from.height * (0.42 + random() * 0.3) + 8;
      const next = {
        x: at.x + Math.cos(turn) * step,
        z: at.z + Math.sin(turn) * step,
        height: from.height * share * (0.85 + random() * 0.3),
      };
      this.add(at, next, Form.Rock);
      at = next;
      turn += (random() - 0.5) * 0.9;
    }
  }
}

/**
 * The salt gives each stage its own sequence, so changing one stage leaves the random numbers of
 * the others alone.
 */
const randomFor = ({ index }: WorldCell, salt: number) => mulberry32(index * 7919 + salt);

function raiseMountains(
  cells: readonly WorldCell[],
  isHigh: (cell: WorldCell) => boolean,
  builder: RangeBuilder,
): void {
  const byIndex = new Map(cells.map(cell => [cell.index, cell]));
  const summits = new Map<WorldCell, Summit>();
  for (const cell of cells) {
    if (!isHigh(cell)) continue;
    const random = randomFor(cell, 1);
    // A cell at height 64 gets 58 + 66 * 0.5 = 91, then a random factor between 0.84 and 1.14. A
    // missing height counts as 50.
    const height = (58 + 66 * clamp(((cell.height ?? 50) - 44) / 40)) * (0.84 + random() * 0.3);
    const [x, y] = cell.center!;
    // Offset so that the mountain's body, not its base, covers the cell's centre.
    summits.set(cell, { x: x + (random() - 0.5) * 40, z: y + height * 0.5 + (random() - 0.5) * 30, height });
  }
  // Needs all summits in place, since crests depend on the heights of neighbours.
  for (const [cell, summit] of summits) {
    const random = randomFor(cell, 2);
    const around = cell.neighbors.map(index => byIndex.get(index)!).filter(next => summits.has(next));
    const upward = around.sort((a, b) => summits.get(b)!.height - summits.get(a)!.height)[0];
    // Two summits that link to each other need only one crest.
    const isMutual =
      upward &&
      summits.get(upward)!.height < summit.height &&
      upward.neighbors.every(
        index =>
          !summits.has(byIndex.get(index)!) || summits.get(byIndex.get(index)!)!.height <= summit.height,
      );
    // The higher of a pair leaves the crest to the lower one, provided that none of the lower
    // one's neighbours rises above this summit. With 100 beside 80 and nothing higher around, only
    // the 80 draws it.
    if (upward && !isMutual) builder.link(summit, summits.get(upward)!, random);
    const first = random() * Math.PI;
    const count = 4 + Math.floor(random() * 2);
    for (let i = 0; i < count; i++) builder.spur(summit, first + (i / count) * Math.PI * 2, random);
  }
}

/** Rounded hills in loose rows across a cell. */
function raiseMounds(
  cell: WorldCell,
  builder: RangeBuilder,
  form: Form,
  count: number,
  size: number,
  gap: number,
): void {
  const random = randomFor(cell, 3);
  const places: [number, number][] = [];
  const [cx, cy] = cell.center!;
  // The limit on tries ends the search in a crowded cell, which then gets fewer mounds than
  // `count`.
  for (let tries = 0; places.length < count && tries < 60; tries++) {
    const angle = random() * Math.PI * 2;
    // The square root spreads places evenly over the disc; without it they would crowd at the
    // centre.
    const far = Math.sqrt(random()) * 88;
    const x = cx + Math.cos(angle) * far;
    const y = cy + Math.sin(angle) * far;
    // Vertical distance counts 1.7 times, so a gap of 44 is met by about 26 pixels up or down,
    // which packs the mounds into rows.
    if (!places.every(([px, py]) => Math.hypot(px - x, (py - y) * 1.7) > gap)) continue;
    places.push([x, y]);
    const height = size * (0.5 + random() ** 1.5);
    const reach = height * (0.25 + random() * 0.9);
    const tilt = (random() - 0.5) * 0.8;
    const side = random() < 0.5 ? 1 : -1;
    const low = {
      x: x - side * Math.cos(tilt) * reach,
      z: y - Math.sin(tilt) * reach + height / 2,
      height: height * 0.55,
    };
    const high = {
      x: x + side * Math.cos(tilt) * reach * 0.4,
      z: y + Math.sin(tilt) * reach + height / 2,
      height,
    };
    builder.add(low, high, form, h => 12 + h * 1.25);
  }
}

/** Ridges that run out from the range behind them, side by side, with gorges between. */
function raiseGorges(cell: WorldCell, high: readonly WorldCell[], builder: RangeBuilder): void {
  const random = randomFor(cell, 4);
  const [cx, cy] = cell.center!;
  // Without a mountain beside the cell this is NaN, but `out` then takes a random direction and
  // does not read it.
  const fromX = high.reduce((sum, { center }) => sum + center![0], 0) / high.length;
  const fromY = high.reduce((sum, { center }) => sum + center![1], 0) / high.length;
  const out = high.length ? Math.atan2(cy - fromY, cx - fromX) : random() * Math.PI * 2;
  for (const lane of [-60, -24, 14, 56]) {
    const side = lane + (random() - 0.5) * 30;
    const height = 24 + random() ** 1.4 * 44;
    if (random() < 0.15) continue;
    let turn = out + (random() - 0.5) * 0.4;
    // Starts behind the cell's centre, on the side of the range. Outer lanes start less far back:
    // 78 in the middle, 60 at a `side` of 60.
    let at = {
      x: cx - Math.sin(out) * side - Math.cos(out) * (78 - Math.abs(side) * 0.3),
      z: cy + Math.cos(out) * side - Math.sin(out) * (78 - Math.abs(side) * 0.3) + height * 0.5,
      height,
    };
    for (const share of [1.1, 0.7, 0.85, 0.32]) {
      const step = 20 + random() * 24;
      const next = {
        x: at.x + Math.cos(turn) * step,
        z: at.z + Math.sin(turn) * step,
        height: height * share,
      };
      builder.add(at, next, Form.Gorge, h => 9 + h * 0.52);
      at = next;
      // Turns from `out` afresh each time, unlike a spur, so a ridge wanders without curling back.
      turn = out + (random() - 0.5) * 1.3;
    }
  }
}

function raiseVolcanoes(cells: readonly WorldCell[], builder: RangeBuilder): void {
  const peaks = new Map<number, WorldCell>();
  for (const cell of cells) {
    // A volcano may span several cells; only the highest cell of each feature carries the cone.
    const best = peaks.get(cell.feature!);
    if (!best || cell.height! > best.height!) peaks.set(cell.feature!, cell);
  }
  for (const cell of peaks.values()) {
    const random = randomFor(cell, 5);
    const top = { x: cell.center![0], z: cell.center![1] + VOLCANO.height * 0.42, height: VOLCANO.height };
    // The cone is a ridge only one unit long, whose constant width supplies its full reach.
    builder.add(top, { ...top, x: top.x + 1 }, Form.Volcano, () => VOLCANO.reach);
    const count = 15;
    for (let i = 0; i < count; i++) {
      let turn = ((i + random() * 0.7) / count) * Math.PI * 2;
      // Reads `turn` at the time of the call, so `turn` must be changed before the next place is
      // computed.
      const place = (far: number, above: number) => ({
        x: top.x + Math.cos(turn) * far,
        z: top.z + Math.sin(turn) * far,
        height: getVolcanoHeight(far) + above,
      });
      let at = place(VOLCANO.crater + 4, 5);
      const end = VOLCANO.reach * (0.7 + random() * 0.32);
      for (const share of [0.3, 0.6, 1]) {
        turn += (random() - 0.5) * 0.16;
        // The ribs stand 14.5, 10 and finally 4 above the slope, sinking into it on the way down.
        const next = place(VOLCANO.crater + (end - VOLCANO.crater) * share, 15 * (1 - share) + 4);
        builder.add(at, next, Form.Lava, h => h * 0.9 + 2);
        at = next;
      }
    }
  }
}

/** Builds all relief, from mountain ranges to single mounds. */
export function raiseRanges(
  cells: readonly WorldCell[],
  terrain: ReadonlyMap<number, TerrainCategory>,
): Strokes {
  const builder = new RangeBuilder();
  const of = (kind: TerrainCategory) => cells.filter(({ index }) => terrain.get(index) === kind);
  raiseMountains(cells, ({ index }) => ['mountain', 'glacier'].includes(terrain.get(index)!), builder);
  for (const cell of of('hill')) raiseMounds(cell, builder, Form.Hill, 7, 30, 44);
  for (const cell of of('snowfield')) raiseMounds(cell, builder, Form.Drift, 1, 24, 90);
  const byIndex = new Map(cells.map(cell => [cell.index, cell]));
  for (const cell of of('canyon')) {
    // Only mountain neighbours set the direction; glaciers do not count here, although they are
    // raised as mountains too.
    const high = cell.neighbors.flatMap(index =>
      terrain.get(index) === 'mountain' ? byIndex.get(index)! : [],
    );
    raiseGorges(cell, high, builder);
  }
  raiseVolcanoes(of('volcano'), builder);
  return packStrokes(builder.ridges);
}
