import { clamp } from '../base/rounding';
export interface SectLevelDefinition {
  readonly level: number;
  /** The numeral shown before 阶. */
  readonly numeral: string;
  readonly title: string;
}

const NUMERALS = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十', '十一', '十二'];

/** These titles are also shown for other forces, so they must suit sects, clans, courts and guilds alike. */
const TITLES = [
  '初立山门',
  '小有声名',
  '名动乡郡',
  '一方翘楚',
  '威震一州',
  '雄踞数州',
  '名门大派',
  '群峰仰望',
  '执道牛耳',
  '万宗来朝',
  '仙道砥柱',
  '万古仙门',
];

export const SECT_LEVEL_DEFINITIONS: readonly SectLevelDefinition[] = Object.freeze(
  TITLES.map((title, index) => Object.freeze({ level: index + 1, numeral: NUMERALS[index]!, title })),
);

export const MAX_SECT_LEVEL = SECT_LEVEL_DEFINITIONS.length;

/** Converts any stored value to an integer level that all tables cover. */
export function normalizeSectLevel(value: unknown): number {
  const level = Number.isFinite(value) ? Math.floor(value as number) : 1;
  return clamp(level, 1, MAX_SECT_LEVEL);
}

export function getSectLevelDefinition(level: unknown): SectLevelDefinition {
  return SECT_LEVEL_DEFINITIONS[normalizeSectLevel(level) - 1]!;
}

export function formatSectLevel(level: unknown): string {
  return `${getSectLevelDefinition(level).numeral}阶`;
}

/**
 * The level cap of the peaks' workshops at each sect level. Up to level 6 it is the highest grade among the commissions of
 * that level; level 7 opens everything, because no sect gets much further in a thousand years. The elders find techniques
 * up to the same grade. These limit the members' realms, and with them the combat power that the sect can gather for its
 * next level.
 */
const PROFESSIONAL_BUILDING_LEVEL_CAPS = [1, 2, 3, 4, 4, 4, 6, 6, 6, 6, 6, 6];

export function getProfessionalBuildingLevelCap(sectLevel: unknown): number {
  return PROFESSIONAL_BUILDING_LEVEL_CAPS[normalizeSectLevel(sectLevel) - 1]!;
}

/** The lowest sect level that allows a facility level; null when none does. */
export function getRequiredSectLevelForProfessionalBuildingLevel(buildingLevel: number): number | null {
  const found = SECT_LEVEL_DEFINITIONS.find(
    ({ level }) => getProfessionalBuildingLevelCap(level) >= buildingLevel,
  );
  return found?.level ?? null;
}
