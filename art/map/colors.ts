/*
 * Holds the map's fixed colours as `Rgb` triples and derives from a table by terrain a list of
 * ground washes that can be looked up with an index into `KINDS`.
 */
import type { TerrainCategory } from '../../src/world/terrain/TerrainCategory';
import type { Rgb } from '../ink/palette';
import { KINDS } from './WorldFields';

/** Mineral pigments on old paper. */
export const malachite: Rgb = [92, 140, 112];
export const hillGreen: Rgb = [104, 146, 110];
export const malachitePale: Rgb = [162, 180, 134];
export const azurite: Rgb = [66, 104, 132];
export const ochre: Rgb = [194, 160, 112];
export const ochreRed: Rgb = [160, 122, 92];
export const bone: Rgb = [246, 241, 228];
export const snowShade: Rgb = [150, 176, 196];
export const basalt: Rgb = [104, 88, 80];
export const ember: Rgb = [206, 74, 40];
export const glow: Rgb = [244, 190, 96];
/** Ink for ice: blue-black. */
export const iceInk: Rgb = [52, 76, 100];
export const seaShallow: Rgb = [158, 190, 180];
export const seaMiddle: Rgb = [130, 169, 170];
export const seaDeep: Rgb = [90, 130, 144];

/**
 * Partial, so a new entry in `KINDS` raises no type error when its wash is missing here; it
 * silently gets `bone` through the fallback in `GROUND`.
 */
const WASHES: Readonly<Partial<Record<TerrainCategory, Rgb>>> = {
  plain: [214, 207, 162],
  hill: [192, 190, 140],
  mountain: [176, 172, 136],
  forest: [158, 178, 126],
  wetland: [178, 194, 152],
  desert: [229, 199, 140],
  snowfield: [240, 238, 230],
  glacier: [214, 226, 230],
  volcano: [186, 158, 130],
  canyon: [206, 194, 148],
  coast: [226, 210, 166],
};

/** The wash of each kind of land, in the order of `KINDS`. */
export const GROUND: readonly Rgb[] = KINDS.map(kind => WASHES[kind] ?? bone);
