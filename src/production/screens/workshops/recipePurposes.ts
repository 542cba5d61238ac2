/*
 * Turns a recipe into a short label for what its product does. The recipe's kind selects the
 * lookup: weapons, talismans and formations map straight from their type fields, while pills go
 * through a chain of product id, text patterns and usage category. The tables are constant, so
 * equal recipes get equal labels.
 */
import { getPillUsageCategory, type PillUsageCategory } from '../../../catalogs/items/PillUsage';
import type { FormationClass, FormationType } from '../../../catalogs/recipes/FormationTypes';
import type { TalismanType } from '../../../catalogs/recipes/rows/TalismanEffects';
import type { WeaponDirection } from '../../../catalogs/recipes/rows/WeaponQipuRows';
import type { ScriptureDefinition, ScriptureOfKind } from '../../../catalogs/scriptures/ScriptureCatalog';

export type RecipeScripture = Extract<ScriptureDefinition, { productId: string }>;

/**
 * Checked by product id before the patterns, so wording in a summary can't give these pills
 * another label. An id that isn't listed yields undefined at run time, which the ?? in
 * getPillPurpose relies on.
 */
const HARMFUL_PILLS: Readonly<Record<string, string>> = {
  pill_mihun: '迷魂控制',
  pill_zhenyan: '审讯控制',
  pill_suoling: '封锁灵力',
  pill_huagong: '削减修为',
  pill_fugu: '致命毒药',
  pill_shimai: '经脉毒害',
  pill_fengling: '封锁灵力',
  pill_xiaohun: '神魂毒害',
  pill_lianxi: '隐匿气息',
};

/** The first pattern that matches the recipe's summary wins. */
const PILL_EFFECTS: readonly (readonly [RegExp, string])[] = [
  [/复活|复生/, '复活人物'],
  [/修炼速度\+/, '修炼加速'],
  [/突破成功率|大境界突破|渡劫/, '突破辅助'],
  [/重伤|断肢|神魂伤/, '疗愈伤势'],
  [/根骨/, '根骨提升'],
  [/天资/, '天资提升'],
  [/神识/, '神识提升'],
  [/恢复最大生命值/, '战斗回血'],
  [/最大生命值\+/, '生命提升'],
  [/攻击力\+/, '攻击提升'],
  [/防御力\+/, '防御提升'],
  [/速度\+/, '速度提升'],
  [/道心\+/, '道心提升'],
  [/丹毒-/, '净化丹毒'],
  [/清除.*毒|免疫.*毒|外毒/, '解除外毒'],
  [/面容|易容/, '伪装易容'],
  [/寿元/, '延长寿元'],
  [/灵根|适合度/, '灵根提升'],
  [/小境界/, '境界提升'],
];

/**
 * The last resort for pills. The Record type demands a label for each category, so a new category
 * fails to compile until it gets one.
 */
const PILL_CATEGORIES: Readonly<Record<PillUsageCategory, string>> = {
  cultivation: '修炼加速',
  breakthrough: '突破辅助',
  combat: '战斗增益',
  longevity: '延长寿元',
  revive: '复活人物',
  special: '特殊用途',
  enhancement: '属性强化',
};

const WEAPONS: Readonly<Record<WeaponDirection, string>> = {
  offense: '攻击提升',
  guard: '防御提升',
  vitality: '生命提升',
  balanced: '攻守均衡',
  fortress: '防御生存',
};

const TALISMANS: Readonly<Record<TalismanType, string>> = {
  empower: '神通增幅',
  attack: '战斗攻击',
  guard: '抵挡伤害',
  seal: '封锁灵力',
  formation_break: '破解阵法',
  speed: '速度提升',
  blink: '瞬间挪移',
  explore: '探索辅助',
};

/**
 * The inner records are partial because the classes support different types: team has no trap, for
 * instance. Shared types can read differently, as empower does in all three classes.
 */
const FORMATIONS: Readonly<Record<FormationClass, Partial<Record<FormationType, string>>>> = {
  fixed: {
    kill: '阵法攻击',
    guard: '阵法防御',
    empower: '阵法增幅',
    suppress: '压制敌人',
    trap: '困住敌人',
    illusion: '幻境干扰',
    conceal: '隐匿区域',
    spirit_gather: '聚集灵气',
  },
  team: {
    unite_strike: '队伍合击',
    defend: '队伍防御',
    swift: '队伍提速',
    empower: '队伍增幅',
    suppress: '压制敌人',
    siege: '围困敌人',
  },
  sect: { defense: '宗门防御', attack: '宗门攻击', empower: '宗门增幅', resonance: '阵法共鸣' },
};

/**
 * An empty summary gives way to the effect text. Pattern order matters: 修炼速度+10 would also match
 * the general speed pattern, but the cultivation pattern stands earlier and gives 修炼加速.
 */
function getPillPurpose({ productId, summary, effect }: ScriptureOfKind<'danfang'>): string {
  return (
    HARMFUL_PILLS[productId] ??
    PILL_EFFECTS.find(([pattern]) => pattern.test(summary || effect))?.[1] ??
    PILL_CATEGORIES[getPillUsageCategory(productId)]
  );
}

/** Four characters that say what a recipe's product is for. */
export function getRecipePurpose(recipe: RecipeScripture): string {
  switch (recipe.kind) {
    case 'danfang':
      return getPillPurpose(recipe);
    case 'qipu':
      return WEAPONS[recipe.weaponDirection];
    case 'fupu':
      return TALISMANS[recipe.fupuType];
    case 'zhentu':
      return FORMATIONS[recipe.zhentuClass][recipe.zhentuType] ?? '阵盘炼制';
  }
}
