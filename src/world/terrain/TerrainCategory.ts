/*
 * Lists the kinds of terrain, with the name and map tint of each.
 */
import { type MapTint, mapTint } from '../cells/MapTint';

/**
 * Both tables below are records over this union, so a new kind doesn't compile until it has a name
 * and a tint.
 */
export type TerrainCategory =
  | 'plain'
  | 'hill'
  | 'mountain'
  | 'forest'
  | 'wetland'
  | 'desert'
  | 'snowfield'
  | 'glacier'
  | 'volcano'
  | 'canyon'
  | 'coast'
  | 'water';

export const TERRAIN_NAMES: Readonly<Record<TerrainCategory, string>> = Object.freeze({
  plain: '平原',
  hill: '丘陵',
  mountain: '高山',
  forest: '林地',
  wetland: '湿地',
  desert: '荒漠',
  snowfield: '雪原',
  glacier: '冰川',
  volcano: '火山',
  canyon: '峡谷',
  coast: '海岸',
  water: '水域',
});

/**
 * The volcano differs from the others in its last number too, 175 instead of 120.
 */
export const TERRAIN_TINTS: Readonly<Record<TerrainCategory, MapTint>> = Object.freeze({
  plain: mapTint(185, 180, 140, 120),
  hill: mapTint(160, 145, 115, 120),
  mountain: mapTint(115, 115, 125, 120),
  forest: mapTint(100, 140, 110, 120),
  wetland: mapTint(105, 145, 135, 120),
  desert: mapTint(195, 165, 105, 120),
  snowfield: mapTint(205, 215, 220, 120),
  glacier: mapTint(155, 195, 215, 120),
  volcano: mapTint(195, 67, 45, 175),
  canyon: mapTint(165, 115, 85, 120),
  coast: mapTint(175, 175, 125, 120),
  water: mapTint(95, 135, 175, 120),
});
