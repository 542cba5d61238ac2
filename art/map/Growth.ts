/*
 * Scatters plants, waves and volcano smoke over one rectangle of the map. Positions come from a
 * hash of the world grid cell, not of the rectangle, so an object keeps its place whichever
 * rectangle is painted. Waves go down first, then plants row by row from north to south so that
 * nearer ones cover farther ones, and smoke last. Raised ground appears higher on the canvas, so a
 * plant standing at z has its foot at y = z minus the rise.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { TerrainCategory } from '../../src/world/terrain/TerrainCategory';
import type { Land } from './Land';
import type { NoiseSheet } from './NoiseSheet';
import type { Relief } from './Relief';
import { Form, getVolcanoHeight } from './raiseRanges';
import { createSprites, type Sprite, type Sprites } from './sprites';
import { KINDS } from './WorldFields';

/** Size in pixels of a grid cell that holds at most one plant. */
const COLUMN = 13;
const ROW = 9;
/**
 * Size in pixels of a grid cell that holds at most one wave.
 */
const WAVE_COLUMN = 132;
const WAVE_ROW = 66;
/** Forests are broadleaf south of this y and coniferous north of it. */
const CONIFER_LINE = 3900;

/**
 * Rise in pixels above which a cell stays empty.
 */
const TREE_LINE = 62;

type Plant = keyof Sprites;

/** The plants of each terrain, with their density in the thickest groves and the extent of the groves. */
const PLANTS: Readonly<
  Partial<Record<TerrainCategory, readonly (readonly [plant: Plant, share: number, reach: number])[]>>
> = {
  forest: [['leafTrees', 0.78, 0.3]],
  hill: [
    ['leafTrees', 0.34, 0.1],
    ['grass', 0.03, 0.5],
  ],
  plain: [
    ['leafTrees', 0.3, -0.34],
    ['grass', 0.05, 0.3],
  ],
  coast: [
    ['leafTrees', 0.3, -0.1],
    ['boulders', 0.012, 0.5],
  ],
  wetland: [
    ['reeds', 0.26, 0.16],
    ['leafTrees', 0.2, -0.2],
  ],
  mountain: [['pines', 0.12, -0.12]],
  canyon: [['pines', 0.12, -0.1]],
  desert: [['boulders', 0.012, 0.2]],
  snowfield: [['snowyPines', 0.24, -0.3]],
};

/** Hashes a grid cell to two numbers from 0 to 1. */
function hashCell(column: number, row: number): [number, number] {
  // Math.imul keeps the products in 32 bits, also for negative cells. The low and high halves of
  // the final hash give the two results, so both stay below 1.
  let hash = Math.imul(column, 0x9e3779b1) ^ Math.imul(row, 0x85ebca6b);
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d);
  hash = Math.imul(hash ^ (hash >>> 12), 0x297a2d39);
  hash ^= hash >>> 15;
  return [(hash & 0xffff) / 0x10000, (hash >>> 16) / 0x10000];
}

/** Places trees, reeds and waves by world position, so that neighbouring parts of the map match. */
export class Growth {
  private readonly sprites = createSprites();

  constructor(
    private readonly relief: Relief,
    private readonly cloud: NoiseSheet,
  ) {}

  /** `isVisible` returns false where a mountain hides the point. */
  paint(
    ctx: SKRSContext2D,
    land: Land,
    left: number,
    top: number,
    width: number,
    height: number,
    isVisible: (x: number, z: number, y: number) => boolean,
  ): void {
    // Puts the bottom centre of a sprite on a world point. With whole left and top, the rounding
    // lands on the same world pixel in every rectangle.
    const stand = (sprite: Sprite, x: number, y: number) =>
      ctx.drawImage(
        sprite.canvas,
        Math.round(x - left - sprite.width / 2),
        Math.round(y - top - sprite.height),
      );
    this.paintWaves(land, left, top, width, height, stand);
    const margin = 34;
    // Ground far below the bottom edge can be lifted into view, hence the 230 extra pixels of z.
    for (let row = Math.floor((top - margin) / ROW); row * ROW < top + height + 230; row++) {
      for (
        let column = Math.floor((left - margin) / COLUMN);
        column * COLUMN < left + width + margin;
        column++
      ) {
        const [first, second] = hashCell(column, row);
        const x = (column + first) * COLUMN;
        const z = (row + second) * ROW;
        if (land.shoreAt(x, z) < 9) continue;
        // A second hash, from a shifted column, keeps the choice of plant independent of the
        // offset within the cell.
        const plant = this.choose(land, x, z, hashCell(column + 7001, row));
        if (!plant) continue;
        // The comparison with Form.Volcano relies on the numeric order of the forms: that form and
        // those after it stay bare.
        const rise = this.relief.heightAt(land, x, z);
        // Nothing grows on lava, or near the snow of the summits.
        if (rise > 0 && (this.relief.slope.form >= Form.Volcano || rise > TREE_LINE)) continue;
        const y = z - rise;
        // Sprites stand upwards from y, so a foot above the top edge shows nothing, while one
        // slightly below the bottom edge can still reach in.
        if (y < top - 4 || y > top + height + margin || this.relief.riverAt(x, z) < 5 || !isVisible(x, z, y))
          continue;
        const sprites = this.sprites[plant];
        // Multiplying by 977 separates the sprite from the x offset, which uses the same number:
        // 0.5 gives 488, which is sprite 3 of 5.
        stand(sprites[Math.floor(first * 977) % sprites.length]!, x, y);
      }
    }
    this.relief.volcanoes.forEach(({ x, z }, i) => {
      const y = z - getVolcanoHeight(0);
      // Smoke also stands upwards from its point, so a summit up to 210 pixels below the picture
      // still counts.
      if (Math.abs(x - left - width / 2) > width / 2 + 100 || y < top || y > top + height + 210) return;
      stand(this.sprites.smoke[i % 2]!, x, y);
    });
  }

  /**
   * Returns null when luck lies beyond the summed densities, which leaves the cell empty.
   */
  private choose(land: Land, x: number, z: number, [luck, other]: [number, number]): Plant | null {
    const grove = this.cloud.soft(x * 0.55, z * 0.75 + 77) + 0.4 * this.cloud.soft(x / 6 + 40, z / 6);
    let from = 0;
    for (const kind of land.present) {
      const share = land.shareOf(kind, x, z);
      if (share < 0.2) continue;
      for (const [plant, most, reach] of PLANTS[KINDS[kind]!] ?? []) {
        // Woods thin out towards their edges.
        const thick = Math.min(1, Math.max(0, (grove + reach + 0.7 * (share - 0.85)) * 2.6));
        // The plants take successive slices of the range of luck. In pure hill with grove 0, trees
        // get 0.34 * 0.533 = 0.18 and grass the next 0.03, so luck 0.1 gives a tree, 0.2 grass and
        // 0.3 nothing.
        from += most * thick;
        if (luck >= from) continue;
        // The border between the woods is scattered over 700 pixels either way. At z 3550 three
        // quarters of the leaf trees turn into pines, and far south 8% still do.
        const needles = plant === 'leafTrees' && (other < 0.08 || z + (other - 0.5) * 1400 < CONIFER_LINE);
        return needles ? 'pines' : plant;
      }
    }
    return null;
  }

  private paintWaves(
    land: Land,
    left: number,
    top: number,
    width: number,
    height: number,
    stand: (sprite: Sprite, x: number, y: number) => void,
  ): void {
    for (let row = Math.floor(top / WAVE_ROW) - 1; row * WAVE_ROW < top + height + 30; row++) {
      for (
        let column = Math.floor(left / WAVE_COLUMN) - 1;
        column * WAVE_COLUMN < left + width + 90;
        column++
      ) {
        // The shifted row gives waves other hash values than the plants of the same cell.
        const [first, second] = hashCell(column, row + 5003);
        // Odd rows move by half a cell so that waves don't line up. A wave can land 1.3 cells
        // right of its column's start, which is why the loop begins a column early.
        const x = (column + first * 0.8 + (row % 2) * 0.5) * WAVE_COLUMN;
        const y = (row + second * 0.7) * WAVE_ROW;
        // Waves keep 95 pixels from the shore, and low noise leaves calm patches.
        if (land.shoreAt(x, y) > -95 || this.cloud.soft(x / 7, y / 7 + 31) < 0.06) continue;
        stand(this.sprites.waves[Math.floor(second * 977) % this.sprites.waves.length]!, x, y);
      }
    }
  }
}
