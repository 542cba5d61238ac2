import type { Grade } from '../../base/Grade';
import type {
  GongfaAttribute,
  GongfaDefinition,
  GongfaFocus,
  GongfaFocusClass,
  GongfaSkill,
} from './GongfaTypes';

export const FAN_GONGFA_REALM_CAP = 19;
export const JING_GONGFA_REALM_CAP = 24;
export const LING_GONGFA_REALM_CAP = 34;
export const BAO_GONGFA_REALM_CAP = 44;
export const DAO_GONGFA_REALM_CAP = 64;
export const XIAN_GONGFA_REALM_CAP = 89;

export const FAN_GONGFA_REALM_CAP_NAME = '金丹大圆满';
export const JING_GONGFA_REALM_CAP_NAME = '元婴大圆满';
export const LING_GONGFA_REALM_CAP_NAME = '炼虚大圆满';
export const BAO_GONGFA_REALM_CAP_NAME = '大乘大圆满';
export const DAO_GONGFA_REALM_CAP_NAME = '天仙大圆满';
export const XIAN_GONGFA_REALM_CAP_NAME = '大罗金仙大圆满';

export const FAN_GONGFA_SWITCH_MONTHS = 3;
export const JING_GONGFA_SWITCH_MONTHS = 12;
export const LING_GONGFA_SWITCH_MONTHS = 36;
export const BAO_GONGFA_SWITCH_MONTHS = 60;
export const DAO_GONGFA_SWITCH_MONTHS = 120;
export const XIAN_GONGFA_SWITCH_MONTHS = 180;

export const GONGFA_REALM_CAP_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: FAN_GONGFA_REALM_CAP,
  refined: JING_GONGFA_REALM_CAP,
  spirit: LING_GONGFA_REALM_CAP,
  treasure: BAO_GONGFA_REALM_CAP,
  dao: DAO_GONGFA_REALM_CAP,
  immortal: XIAN_GONGFA_REALM_CAP,
});

const REALM_CAP_NAME_BY_GRADE: Readonly<Record<Grade, string>> = {
  common: FAN_GONGFA_REALM_CAP_NAME,
  refined: JING_GONGFA_REALM_CAP_NAME,
  spirit: LING_GONGFA_REALM_CAP_NAME,
  treasure: BAO_GONGFA_REALM_CAP_NAME,
  dao: DAO_GONGFA_REALM_CAP_NAME,
  immortal: XIAN_GONGFA_REALM_CAP_NAME,
};

export const GONGFA_SWITCH_MONTHS_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: FAN_GONGFA_SWITCH_MONTHS,
  refined: JING_GONGFA_SWITCH_MONTHS,
  spirit: LING_GONGFA_SWITCH_MONTHS,
  treasure: BAO_GONGFA_SWITCH_MONTHS,
  dao: DAO_GONGFA_SWITCH_MONTHS,
  immortal: XIAN_GONGFA_SWITCH_MONTHS,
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

export function getGongfaFocusClass(focus: GongfaFocus): GongfaFocusClass {
  return focus === 'combat' ? 'combat' : 'support';
}
