import type { ScriptureKind } from '../../catalogs/scriptures/ScriptureCatalog';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import type { KunlunTheme } from './KunlunEdition';

export const KUNLUN_FIRST_MONTH = 60;
export const KUNLUN_INTERVAL_MONTHS = 480;
/** An edition is announced this long before it opens. */
export const KUNLUN_NOTICE_MONTHS = 36;
export const KUNLUN_MAX_REPRESENTATIVES = 3;
export const KUNLUN_MINIMUM_AGE = 16;
export const KUNLUN_BRACKET_SIZE = 8;
export const KUNLUN_HOST_FORCE_ID = 'kunlun_shengdi';
/** Sects of this level are holy lands, which don't compete. */
export const HOLY_LAND_LEVEL = 11;
/** The id of the sect's team. */
export const KUNLUN_PLAYER_ID = 'player';

interface ThemeRow {
  readonly name: string;
  /** What the contestants are compared by. */
  readonly skillLabel: string;
  /** The skill that the representatives gain. Except in `wu` it is also the one compared. */
  readonly skill: DiscipleSkill;
  /** The goods of a prize come from one recipe of this kind. */
  readonly recipeKind: ScriptureKind;
}

export const KUNLUN_THEMES: Readonly<Record<KunlunTheme, ThemeRow>> = Object.freeze({
  wu: { name: '斗法大会', skillLabel: '战力', skill: 'wudao', recipeKind: 'qipu' },
  dan: { name: '丹道大会', skillLabel: '丹道', skill: 'dandao', recipeKind: 'danfang' },
  qi: { name: '炼器大会', skillLabel: '炼器', skill: 'lianqi', recipeKind: 'qipu' },
  fu: { name: '符道大会', skillLabel: '符道', skill: 'fulu', recipeKind: 'fupu' },
  zhen: { name: '阵道大会', skillLabel: '阵道', skill: 'zhenfa', recipeKind: 'zhentu' },
});

export const KUNLUN_THEME_ROTATION: readonly KunlunTheme[] = ['dan', 'qi', 'wu', 'fu', 'zhen'];
