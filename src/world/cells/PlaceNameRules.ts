/*
 * Builds a cell's name from a prefix and a suffix, both picked by the cell's index, so that equal
 * input gives an equal name and nothing needs storing. Reordering or resizing a list therefore
 * renames cells.
 */
import type { TerrainCategory } from '../terrain/TerrainCategory';

const LAND_PREFIXES = [
  '青岚',
  '云麓',
  '玄泽',
  '栖霞',
  '灵溪',
  '白石',
  '苍梧',
  '丹丘',
  '望舒',
  '归墟',
  '紫霄',
  '玉京',
  '金顶',
  '银屏',
  '赤焰',
  '翠微',
];
const SEA_PREFIXES = [
  '沧溟',
  '玄渊',
  '碧海',
  '琉璃',
  '沉沙',
  '星河',
  '断潮',
  '无涯',
  '蓬莱',
  '瀛洲',
  '扶桑',
  '方丈',
  '鲛绡',
  '龙宫',
  '珊瑚',
  '蜃楼',
];

/** Towns and villages by minimum population, largest first. */
const SETTLEMENTS: readonly (readonly [population: number, suffixes: readonly string[]])[] = [
  [80, ['城', '府', '州']],
  [60, ['镇', '乡']],
  [40, ['集', '坊', '埠', '市']],
  [20, ['村', '庄', '寨', '屯']],
];

/**
 * No list may be empty: the remainder by its length would be NaN and the suffix undefined.
 */
const TERRAIN_SUFFIXES: Readonly<Record<TerrainCategory, readonly string[]>> = {
  plain: ['原', '野', '坪', '甸', '畴', '田', '垠', '皋'],
  hill: ['丘', '陇', '陵', '岗', '坡', '梁', '塬'],
  mountain: ['峰', '崖', '岭', '巅', '峦', '岳', '嶂', '岩'],
  forest: ['林', '森', '麓', '荫', '柯', '樾', '榭', '柏'],
  wetland: ['泽', '沼', '淀', '汀', '荡', '浦', '泊', '洲'],
  desert: ['漠', '沙', '碛', '砾', '荒', '原', '沙海', '沙丘'],
  snowfield: ['雪原', '寒野', '霜原', '雪岭', '冰原', '寒甸'],
  glacier: ['冰川', '冰谷', '冰原', '雪川', '寒川', '冰岭'],
  volcano: ['火山', '炎岭', '赤峰', '熔岳', '火口', '焰山'],
  canyon: ['峡', '谷', '涧', '壑', '隘', '沟', '裂谷', '石峡'],
  coast: ['湾', '岸', '滨', '浦', '滩', '岬', '汀', '海角'],
  water: ['海', '洋', '渊', '泊', '潭', '港', '湾', '渚', '岛', '礁', '濑', '湄'],
};

/** A populated cell is named as a settlement, any other after its terrain. */
export function createPlaceName(index: number, terrain: TerrainCategory, population: number): string {
  // NaN becomes 0, and a negative index would miss the arrays.
  const position = Math.abs(index || 0);
  const prefixes = terrain === 'water' ? SEA_PREFIXES : LAND_PREFIXES;
  const settlement = SETTLEMENTS.find(([least]) => population >= least);
  // A settlement's population threshold doubles as its stride. Index 35 on an unpeopled plain
  // gives prefix 35 % 16 = 3 and suffix floor(35 / 16) = 2: 栖霞坪.
  const [stride, suffixes] = settlement ?? [prefixes.length, TERRAIN_SUFFIXES[terrain]];
  return prefixes[position % prefixes.length]! + suffixes[Math.floor(position / stride) % suffixes.length]!;
}
