/*
 * Holds the fixed tables that describe techniques by grade, attribute and focus, with small
 * functions that look up a definition's entry. The stat calculation, the effect texts and the
 * proficiency check read these tables directly, so a changed entry reaches all of them. The
 * exported tables are frozen because they are shared.
 */
import type { Grade } from '../../base/Grade';
import type {
  GongfaAttribute,
  GongfaDefinition,
  GongfaFocus,
  GongfaFocusClass,
  GongfaSkill,
} from './GongfaTypes';

/**
 * The highest layer that counts for each grade. The caps must rise in grade order, and the first
 * new layer segment of a grade in GongfaLayerEffects must start right after the cap beneath it:
 * common ends at 19, so refined starts at 20. Up to the lower cap, a technique takes the lower
 * grade's stats times 1.3.
 */
export const GONGFA_REALM_CAP_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 19,
  refined: 24,
  spirit: 34,
  treasure: 44,
  dao: 64,
  immortal: 89,
});

/**
 * Must change together with the numeric caps: layer 19 is 金丹大圆满 here and in the milestone text of
 * common techniques.
 */
const REALM_CAP_NAME_BY_GRADE: Readonly<Record<Grade, string>> = {
  common: '金丹大圆满',
  refined: '元婴大圆满',
  spirit: '炼虚大圆满',
  treasure: '大乘大圆满',
  dao: '天仙大圆满',
  immortal: '大罗金仙大圆满',
};

export const GONGFA_SWITCH_MONTHS_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 3,
  refined: 12,
  spirit: 36,
  treasure: 60,
  dao: 120,
  immortal: 180,
});

/** Shown as "<name>系". */
export const GONGFA_ATTRIBUTE_NAMES: Readonly<Record<GongfaAttribute, string>> = Object.freeze({
  metal: '金',
  wood: '木',
  water: '水',
  fire: '火',
  earth: '土',
  ice: '冰',
  thunder: '雷',
  wind: '风',
  dark: '暗',
  light: '光',
  poison: '毒',
  blood: '血',
  soul: '魂',
  star: '星',
  sound: '音',
  dream: '梦',
  shadow: '影',
  universal: '通',
});

/** Shown as "主<name>". */
export const GONGFA_FOCUS_NAMES: Readonly<Record<GongfaFocus, string>> = Object.freeze({
  combat: '攻伐',
  crafting: '炼器',
  formation: '阵法',
  talisman: '符箓',
  alchemy: '丹药',
  universal: '通用',
});

/** The skill that a technique amplifies; the universal one amplifies none. */
export const GONGFA_SKILL_BY_FOCUS: Readonly<Partial<Record<GongfaFocus, GongfaSkill>>> = Object.freeze({
  combat: 'wudao',
  alchemy: 'dandao',
  crafting: 'lianqi',
  talisman: 'fulu',
  formation: 'zhenfa',
});

/** What suits a sect's founding pursuit; a sect that recruits all kinds has no focus of its own. */
export const GONGFA_FOCUS_BY_PURSUIT: Readonly<Partial<Record<string, GongfaFocus>>> = Object.freeze({
  alchemy: 'alchemy',
  crafting: 'crafting',
  demon_slaying: 'combat',
  path_formation: 'formation',
  path_talisman: 'talisman',
});

/** The name of that skill in bonus texts. */
export const GONGFA_DISPLAYED_SKILL_NAMES: Readonly<Record<GongfaFocus, string>> = Object.freeze({
  combat: '武道',
  crafting: '炼器',
  formation: '阵法',
  talisman: '符箓',
  alchemy: '丹道',
  universal: '通用',
});

export function getGongfaRealmCap(definition: GongfaDefinition): number {
  return GONGFA_REALM_CAP_BY_GRADE[definition.grade];
}

export function getGongfaRealmCapName(definition: GongfaDefinition): string {
  return REALM_CAP_NAME_BY_GRADE[definition.grade];
}

export function getGongfaSwitchMonths(definition: GongfaDefinition): number {
  return GONGFA_SWITCH_MONTHS_BY_GRADE[definition.grade];
}

/**
 * A universal focus also lands in support here, so getCommonStats picks the combat row for it
 * before calling this function.
 */
export function getGongfaFocusClass(focus: GongfaFocus): GongfaFocusClass {
  return focus === 'combat' ? 'combat' : 'support';
}
