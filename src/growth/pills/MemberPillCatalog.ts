import type { Grade } from '../../base/Grade';

export interface AwakeningEffect {
  readonly kind: 'awakening';
  /** The pill fills the first empty one of these talent slots. */
  readonly slots: readonly number[];
  /** The chance of each talent grade in tenths, from the common grade upwards. */
  readonly gradeTenths: readonly number[];
  readonly slotsFullReason: string;
  /** The refusal while an earlier slot is still empty. */
  readonly earlierSlotsReason?: string;
}

export interface PromotionEffect {
  readonly kind: 'promotion';
  readonly fromGrade: Grade;
  readonly toGrade: Grade;
}

export type MemberPillEffect =
  | AwakeningEffect
  | PromotionEffect
  | { readonly kind: 'stat'; readonly stat: 'boneRoot' | 'insight' | 'divineSense'; readonly amount: number }
  | { readonly kind: 'dao_heart'; readonly months: number }
  /** `years` has one entry for each use. */
  | { readonly kind: 'lifespan'; readonly years: readonly number[] }
  /** Adds a share of the major realm's base lifespan. */
  | { readonly kind: 'realm_lifespan'; readonly share: number }
  | { readonly kind: 'appearance' }
  | { readonly kind: 'marrow' | 'detox'; readonly amount: number }
  | { readonly kind: 'spirit_root'; readonly amount: number; readonly target: 'next' | 'heaven' }
  /** Shortens the rest by `months`; null ends it and clears all toxicity. */
  | { readonly kind: 'healing'; readonly months: number | null };

export interface MemberPillDefinition {
  readonly productId: string;
  readonly name: string;
  readonly grade: Grade;
  /** How many a member may take in a lifetime; null means no limit. */
  readonly limit: number | null;
  readonly summary: string;
  readonly effect: MemberPillEffect;
}

type Row = readonly [
  key: string,
  name: string,
  grade: Grade,
  limit: number | null,
  summary: string,
  effect: MemberPillEffect,
];

const stat = (stat: 'boneRoot' | 'insight' | 'divineSense', amount: number) =>
  ({ kind: 'stat', stat, amount }) as const;
const lifespan = (...years: number[]) => ({ kind: 'lifespan', years }) as const;
const spiritRoot = (target: 'next' | 'heaven', amount: number) =>
  ({ kind: 'spirit_root', target, amount }) as const;
const promotion = (fromGrade: Grade, toGrade: Grade) => ({ kind: 'promotion', fromGrade, toGrade }) as const;
const detox = (amount: number) => ({ kind: 'detox', amount }) as const;

const FIRST_THREE_SLOTS: AwakeningEffect = {
  kind: 'awakening',
  slots: [1, 2, 3],
  gradeTenths: [4, 3, 3],
  slotsFullReason: '前三个天赋槽均已觉醒',
};
const FOURTH_SLOT: AwakeningEffect = {
  kind: 'awakening',
  slots: [4],
  gradeTenths: [4, 3, 2, 1],
  slotsFullReason: '第 4 个天赋槽已觉醒',
  earlierSlotsReason: '需先觉醒前三个天赋槽',
};
const FIFTH_SLOT: AwakeningEffect = {
  kind: 'awakening',
  slots: [5],
  gradeTenths: [3, 3, 2, 1, 1],
  slotsFullReason: '第 5 个天赋槽已觉醒',
  earlierSlotsReason: '需先觉醒前四个天赋槽',
};

// biome-ignore format: one pill to a line
const ROWS: readonly Row[] = [
  ['zhuanggu', '壮骨丹', 'common', 3, '根骨永久 +2', stat('boneRoot', 2)],
  ['kaihui', '开慧丹', 'common', 3, '天资永久 +2', stat('insight', 2)],
  ['zhuangshen', '壮神丹', 'common', 3, '神识永久 +2', stat('divineSense', 2)],
  ['qingxin', '清心丹', 'common', null, '道心 +10，持续 6 个月', { kind: 'dao_heart', months: 6 }],
  ['longxue', '龙血丹', 'spirit', 2, '根骨永久 +5', stat('boneRoot', 5)],
  ['yangsheng', '养生丹', 'common', 1, '寿元上限 +5 年', lifespan(5)],
  ['changchun', '长春丹', 'common', 3, '寿元上限 +10 / +5 / +2 年', lifespan(10, 5, 2)],
  ['yanshou', '延寿丹', 'refined', 3, '寿元上限 +20 / +10 / +5 年', lifespan(20, 10, 5)],
  ['jiazi', '甲子丹', 'treasure', 3, '寿元上限 +60 / +30 / +15 年', lifespan(60, 30, 15)],
  ['zhuyan', '驻颜丹', 'common', 1, '永久固定服用时的外貌年龄', { kind: 'appearance' }],
  ['xisui', '洗髓丹', 'refined', 1, '灵根评分与全部适合度 +3，风险 -3', { kind: 'marrow', amount: 3 }],
  ['tuotaihuangu', '脱胎换骨丹', 'dao', 1, '普通灵根提升一级，适合度 +10、风险 -10、根骨 +10', spiritRoot('next', 10)],
  ['jiuzhuanjindan', '九转金丹', 'immortal', 1, '普通灵根直达天灵根，适合度 +20、风险 -20、根骨 +20', spiritRoot('heaven', 20)],
  ['lingtaiqiqiao', '灵台启窍丹', 'spirit', null, '觉醒前三槽，最高灵级', FIRST_THREE_SLOTS],
  ['lingtaixianzhen', '灵台显真丹', 'dao', null, '觉醒第 4 槽，最高宝级', FOURTH_SLOT],
  ['taiyiyanming', '太一衍命丹', 'immortal', null, '觉醒第 5 槽，最高道级', FIFTH_SLOT],
  ['talent_upgrade_spirit', '灵级升品丹', 'spirit', null, '指定天赋凡级升精级，保留原天赋', promotion('common', 'refined')],
  ['talent_upgrade_treasure', '宝级升品丹', 'treasure', null, '指定天赋精级升灵级，保留原天赋', promotion('refined', 'spirit')],
  ['talent_upgrade_dao', '道级升品丹', 'dao', null, '指定天赋灵级升宝级，保留原天赋', promotion('spirit', 'treasure')],
  ['talent_upgrade_immortal', '仙级升品丹', 'immortal', null, '指定天赋宝级升道级，保留原天赋', promotion('treasure', 'dao')],
  ['wanshou', '万寿丹', 'immortal', 1, '寿元增加当前大境界基础寿元的 50%', { kind: 'realm_lifespan', share: 0.5 }],
  ['runmai', '润脉丹', 'common', null, '丹毒 -30', detox(30)],
  ['huazhuo', '化浊丹', 'refined', null, '丹毒 -50', detox(50)],
  ['jingmai', '净脉丹', 'spirit', null, '丹毒 -80', detox(80)],
  ['wugou', '无垢丹', 'treasure', null, '丹毒清零', detox(100)],
  ['xuduan', '续断丹', 'refined', null, '当前静养缩短 6 个月', { kind: 'healing', months: 6 }],
  ['jiuyehuisheng', '九叶回生丹', 'treasure', null, '清除当前肉身伤势', { kind: 'healing', months: null }],
];

/** The pills that change or heal a living member, in the order in which screens list them. */
export const MEMBER_PILLS: readonly MemberPillDefinition[] = Object.freeze(
  ROWS.map(([key, name, grade, limit, summary, effect]) =>
    Object.freeze({ productId: `pill_${key}`, name, grade, limit, summary, effect }),
  ),
);

const PILLS_BY_ID = new Map(MEMBER_PILLS.map(pill => [pill.productId, pill]));

export function getMemberPillDefinition(productId: string): MemberPillDefinition | null {
  return PILLS_BY_ID.get(productId) ?? null;
}

function listByKind(...kinds: MemberPillEffect['kind'][]): readonly MemberPillDefinition[] {
  return Object.freeze(MEMBER_PILLS.filter(({ effect }) => kinds.includes(effect.kind)));
}

/** The strengthening pills with a lifetime limit. Those that involve a choice of root or age are not among them. */
export const LIMITED_PILLS = listByKind('stat', 'lifespan', 'marrow', 'realm_lifespan');
export const DETOX_PILLS = listByKind('detox');
export const HEALING_PILLS = listByKind('healing');
export const TALENT_AWAKENING_PILLS = listByKind('awakening');
export const TALENT_PROMOTION_PILLS = listByKind('promotion');
