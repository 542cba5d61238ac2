import { smooth } from '../ink/noise';
import { darker, lighter, mix, type Rgb } from '../ink/palette';
import type { Coat, Solid, Vec } from './Solid';

export interface RoofStyle {
  /** Half the width and depth between the eaves, and their height. */
  wide: number;
  deep: number;
  eave: number;
  rise: number;
  /** Half the length of the ridge. */
  ridge: number;
  /** Fraction of the slope taken up by vertical gables; 0 gives a hip roof. */
  gable?: number;
  /** Fraction of the slope at which the roof starts, for a skirt roof around an upper storey. */
  from?: number;
  tiles: Rgb;
  /** Colours of the edge trim and of the gable wall. */
  edging?: Rgb;
  wood?: Rgb;
  /** Beasts on the ends of the ridge. */
  crowned?: boolean;
  /** How far the corners curve up, as a fraction of the half-width. */
  swing?: number;
}

/** Round tiles in rows that run down the slope, with the gutters between them. */
const tiled = (
  tiles: Rgb,
  acrossAt: (u: number, v: number) => number,
  gap: number,
  courses: number,
): Coat => {
  const [gutter, crest] = [darker(tiles, 0.42), lighter(tiles, 0.3)];
  return (u, v) => {
    const phase = acrossAt(u, v) / gap;
    const p = phase - Math.floor(phase);
    const row = v * courses;
    const lap = smooth(0.82, 1, row - Math.floor(row)) * 0.3;
    const body =
      p < 0.42
        ? mix(gutter, tiles, 0.2 * p)
        : mix(tiles, crest, Math.sin(((p - 0.42) / 0.58) * Math.PI) * 0.75);
    return lap ? mix(body, gutter, lap) : body;
  };
};

/** A Chinese roof with concave slopes and upturned corners. */
export function raiseRoof(solid: Solid, style: RoofStyle): void {
  const { wide, deep, eave, rise, ridge, gable = 0, from = 0, tiles, crowned } = style;
  const { edging = mix(tiles, [176, 168, 146], 0.42), wood = [132, 52, 38], swing = 0.15 } = style;
  const reachAt = (t: number) => (t <= gable ? ridge : ridge + ((wide - ridge) * (t - gable)) / (1 - gable));
  const heightAt = (t: number) => eave + rise * ((1 - t) * 0.42 + (1 - t) ** 2 * 0.58);
  const on = (x: number, y: number, s: number, t: number): Vec => {
    const corner = Math.abs(s) ** 5 * t ** 3;
    return [x * (1 + 0.045 * corner), y * (1 + 0.045 * corner), heightAt(t) + swing * wide * corner];
  };
  const front = (s: number, t: number) => on(reachAt(t) * s, -deep * t, s, t);
  const side = (s: number, t: number) => on(reachAt(t), deep * t * s, s, t);
  const gap = Math.max(wide / 24, 0.1);
  const courses = Math.max(4, Math.round((deep + rise) / gap / 1.5));
  const low = Math.max(from, gable);
  const thick = wide * 0.026;
  for (const way of [1, -1]) {
    const turn = ([x, y, z]: Vec): Vec => [x * way, y * way, z];
    const down = (t: number, v: number) => t + (1 - t) * v;
    const long = tiled(tiles, (u, v) => (u * 2 - 1) * reachAt(down(from, v)) + 50, gap, courses);
    solid.sheet((u, v) => turn(front(u * 2 - 1, down(from, v))), 26, 12, long);
    const short = tiled(tiles, (u, v) => (u * 2 - 1) * deep * down(low, v) + 50, gap, courses);
    solid.sheet((u, v) => turn(side(u * 2 - 1, down(low, v))), 18, 10, short);
    // The ends of the tiles, and the rafters in their shade.
    const ends = (length: number): Coat => {
      const [lit, dim] = [lighter(edging, 0.25), darker(tiles, 0.4)];
      return u => (((u * length * 2) / gap) % 1 > 0.42 ? lit : dim);
    };
    for (const [edge, length] of [
      [front, wide],
      [side, deep],
    ] as const) {
      const hem = (drop: number, inwards: number) => (u: number, v: number) => {
        const [x, y, z] = edge(u * 2 - 1, 1);
        const k = 1 - inwards * v;
        return turn([x * k, y * k, z - drop * v]);
      };
      solid.sheet(hem(thick, 0), 26, 1, ends(length));
      solid.sheet(hem(thick * 4, 0.16), 26, 2, darker(wood, 0.35));
    }
    if (gable > from) {
      const foot = heightAt(gable);
      const board: Coat = (u, v) =>
        v > 0.86 || Math.abs(u - 0.5) < 0.012 ? lighter(wood, 0.2) : mix(wood, tiles, 0.2);
      solid.sheet(
        (u, v) => {
          const s = u * 2 - 1;
          return turn([ridge * 0.95, deep * gable * s, foot + (heightAt(Math.abs(s) * gable) - foot) * v]);
        },
        12,
        3,
        board,
      );
    }
    const cord = Array.from({ length: 15 }, (_, i) => i / 14);
    const thin = thick * 0.95;
    for (const s of [-1, 1]) {
      const hip = cord.map(v => {
        const [x, y, z] = front(s, down(low, v));
        return turn([x, y, z + thin * 0.5]);
      });
      const [[ax, ay], [bx, by, bz]] = [hip[12], hip[14]];
      hip.push([bx + (bx - ax) * 0.35, by + (by - ay) * 0.35, bz + thick * 1.6]);
      solid.rod(hip, t => thin * (t > 0.9 ? 0.8 : 1), edging, 8);
      if (gable > from)
        solid.rod(
          cord.map(v => {
            const [x, y, z] = front(s, gable * v);
            return turn([x, y, z + thin * 0.5]);
          }),
          thin * 0.9,
          edging,
          8,
        );
    }
  }
  if (from > 0) return;
  const top = eave + rise;
  const thickRidge = thick * 1.25;
  solid.box(
    -ridge,
    -thickRidge * 0.7,
    top - thick * 0.5,
    ridge * 2,
    thickRidge * 1.4,
    thickRidge * 2.4,
    edging,
  );
  if (ridge < wide * 0.05) return;
  for (const way of [-1, 1]) {
    const at = (x: number, z: number): Vec => [way * (ridge + x * thick), 0, top + z * thick];
    solid.rod(
      [at(-0.4, 0), at(0.5, 1.4), at(0.7, 3), at(-0.1, 4.4), at(-1.2, 4.6), at(-1.4, 3.8)],
      t => thick * (1.25 - t * 0.85),
      edging,
      8,
    );
  }
  if (crowned) {
    const gold: Rgb = [206, 164, 86];
    solid.ball(0, 0, top + thick * 4, thick * 1.5, gold);
    solid.ball(0, 0, top + thick * 6.2, thick * 0.9, gold, thick * 1.2);
  }
}
