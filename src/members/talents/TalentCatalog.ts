/*
 * Builds the list of all talents and an index of it by id, both once, when the module loads. Each
 * row names a talent and its target, and the target's kind supplies the category and the values
 * per grade, so talents of one kind can't differ in strength. The definitions are frozen because
 * every reader shares the same objects. Draws depend on the order of the list, while lookups by id
 * do not.
 */
import { indexUnique } from '../../base/indexUnique';
import type {
  TalentCategory,
  TalentDefinition,
  TalentEffect,
  TalentEffectKind,
  TalentTarget,
} from './TalentTypes';

/** All talents of a kind are equally strong: their values from the lowest grade to the highest. */
const KINDS: Readonly<Record<TalentEffectKind, readonly [TalentCategory, readonly number[]]>> = {
  speed_flat: ['cultivation', [5, 7, 10, 15, 20, 25]],
  speed_secluded: ['cultivation', [10, 14, 20, 30, 40, 50]],
  travel_relief: ['cultivation', [15, 20, 26, 34, 42, 50]],
  environment_multiplier: ['cultivation', [110, 114, 118, 124, 132, 140]],
  breakthrough_extra: ['cultivation', [6, 9, 12, 18, 24, 30]],
  weapon_attack: ['combat', [10, 15, 20, 30, 40, 55]],
  weapon_shentong: ['combat', [5, 10, 15, 20, 25, 30]],
  universal_shentong: ['combat', [5, 10, 15, 20, 25, 30]],
  attribute_shentong: ['combat', [5, 10, 15, 20, 25, 30]],
  root_stat: ['combat', [3, 5, 7, 10, 13, 16]],
  skill_points: ['craft', [3, 5, 7, 10, 12, 15]],
  craft_save: ['craft', [8, 12, 16, 24, 32, 40]],
  craft_speed: ['craft', [10, 15, 20, 30, 40, 50]],
  craft_double: ['craft', [2, 3, 4, 6, 8, 10]],
  formation_strength: ['craft', [5, 8, 12, 16, 20, 25]],
  garden_yield: ['craft', [5, 8, 12, 16, 20, 25]],
  core_stat: ['fate', [3, 5, 7, 10, 13, 16]],
  lifespan_percent: ['fate', [5, 8, 12, 16, 20, 25]],
  heal_speed: ['fate', [10, 15, 20, 30, 40, 50]],
  lingtian_yield: ['economy', [1, 3, 5, 7, 10, 15]],
};

/** Effect kinds that no game system reads yet. */
const PENDING_KINDS: ReadonlySet<TalentEffectKind> = new Set(['formation_strength']);

/**
 * The target holds the kind and what it applies to, such as a weapon or a craft, but no numbers;
 * toDefinition adds those.
 */
type Row = readonly [id: string, name: string, target: TalentTarget];

/**
 * The position of a row here is its position in TALENT_CATALOG. Inserting, removing or moving a
 * row changes which talents a given seed draws, even if no id changes.
 */
const ROWS: readonly Row[] = [
  ['qinxiu_buchuo', '勤修不辍', { kind: 'speed_flat' }],
  ['xinwu_pangwu', '心无旁骛', { kind: 'speed_secluded' }],
  ['xinglu_wudao', '行路悟道', { kind: 'travel_relief' }],
  ['lingqi_qinhe', '灵气亲和', { kind: 'environment_multiplier' }],
  ['houji_bofa', '厚积薄发', { kind: 'breakthrough_extra' }],
  ['jianxin_tongming', '剑心通明', { kind: 'weapon_attack', weapon: 'sword' }],
  ['daoyi_zongheng', '刀意纵横', { kind: 'weapon_attack', weapon: 'saber' }],
  ['qiangchu_rulong', '枪出如龙', { kind: 'weapon_attack', weapon: 'spear' }],
  ['gunsao_qianjun', '棍扫千军', { kind: 'weapon_attack', weapon: 'staff' }],
  ['chuihan_shanhe', '锤撼山河', { kind: 'weapon_attack', weapon: 'hammer' }],
  ['jianfa_tongshen', '剑法通神', { kind: 'weapon_shentong', weapon: 'sword' }],
  ['daofa_tongshen', '刀法通神', { kind: 'weapon_shentong', weapon: 'saber' }],
  ['qiangjue_tongshen', '枪法通神', { kind: 'weapon_shentong', weapon: 'spear' }],
  ['gunfa_tongshen', '棍法通神', { kind: 'weapon_shentong', weapon: 'staff' }],
  ['chuifa_tongshen', '锤法通神', { kind: 'weapon_shentong', weapon: 'hammer' }],
  ['wanfa_ronghui', '万法融会', { kind: 'universal_shentong' }],
  ['gongfa_tiancheng', '攻伐天成', { kind: 'root_stat', stat: 'offense' }],
  ['shengcun_tiancheng', '生存天成', { kind: 'root_stat', stat: 'survival' }],
  ['huti_tiancheng', '护体天成', { kind: 'root_stat', stat: 'guard' }],
  ['lingdong_tiancheng', '灵动天成', { kind: 'root_stat', stat: 'agility' }],
  ['jinxi_shentong', '金锋通神', { kind: 'attribute_shentong', attribute: 'metal' }],
  ['huoxi_shentong', '炎阳通神', { kind: 'attribute_shentong', attribute: 'fire' }],
  ['bingxi_shentong', '寒魄通神', { kind: 'attribute_shentong', attribute: 'ice' }],
  ['leixi_shentong', '雷霆通神', { kind: 'attribute_shentong', attribute: 'thunder' }],
  ['fengxi_shentong', '巽风通神', { kind: 'attribute_shentong', attribute: 'wind' }],
  ['anxi_shentong', '幽冥通神', { kind: 'attribute_shentong', attribute: 'dark' }],
  ['duxi_shentong', '万毒通神', { kind: 'attribute_shentong', attribute: 'poison' }],
  ['xuexi_shentong', '血煞通神', { kind: 'attribute_shentong', attribute: 'blood' }],
  ['yingxi_shentong', '幽影通神', { kind: 'attribute_shentong', attribute: 'shadow' }],
  ['wudao_tongshen', '武道通神', { kind: 'skill_points', skill: 'wudao' }],
  ['danxin_miaoshou', '丹心妙手', { kind: 'skill_points', skill: 'dandao' }],
  ['qiaoduo_tiangong', '巧夺天工', { kind: 'skill_points', skill: 'lianqi' }],
  ['zhendao_tiancheng', '阵道天成', { kind: 'skill_points', skill: 'zhenfa' }],
  ['fuyi_tongling', '符意通灵', { kind: 'skill_points', skill: 'fulu' }],
  ['caomu_qinhe', '草木亲和', { kind: 'skill_points', skill: 'yaodao' }],
  ['tongda_sifang', '通达四方', { kind: 'skill_points', skill: 'waiwu' }],
  ['liandan_shengliao', '百草知心', { kind: 'craft_save', craft: 'dandao' }],
  ['liandan_jiasu', '火候天成', { kind: 'craft_speed', craft: 'dandao' }],
  ['liandan_shuangbei', '丹成双璧', { kind: 'craft_double', craft: 'dandao' }],
  ['lianqi_shengliao', '器性通明', { kind: 'craft_save', craft: 'lianqi' }],
  ['lianqi_jiasu', '熔炉之魂', { kind: 'craft_speed', craft: 'lianqi' }],
  ['lianqi_shuangbei', '器成双生', { kind: 'craft_double', craft: 'lianqi' }],
  ['fulu_shengliao', '墨韵通灵', { kind: 'craft_save', craft: 'fulu' }],
  ['fulu_jiasu', '运笔如神', { kind: 'craft_speed', craft: 'fulu' }],
  ['fulu_shuangbei', '符成双影', { kind: 'craft_double', craft: 'fulu' }],
  ['zhenfa_zengxiao', '地脉通灵', { kind: 'formation_strength' }],
  ['yaoyuan_zengyi', '灵植丰盈', { kind: 'garden_yield' }],
  ['tiansheng_daogu', '天生道骨', { kind: 'core_stat', stat: 'boneRoot' }],
  ['lingtai_qingming', '灵台清明', { kind: 'core_stat', stat: 'insight' }],
  ['fuyuan_shenhou', '福缘深厚', { kind: 'core_stat', stat: 'fortune' }],
  ['chizi_zhixin', '赤子之心', { kind: 'core_stat', stat: 'daoHeart' }],
  ['tianyan_tongming', '天眼通明', { kind: 'core_stat', stat: 'divineSense' }],
  ['tiansheng_qixiang', '天生气象', { kind: 'core_stat', stat: 'prestige' }],
  ['guihe_xialing', '龟鹤遐龄', { kind: 'lifespan_percent' }],
  ['hunyuan_ziyu', '混元自愈', { kind: 'heal_speed' }],
  ['lingzhi_miaofa', '灵植妙法', { kind: 'lingtian_yield' }],
];

/**
 * Joins a row with the data of its kind. The row of 'jianxin_tongming' has the kind
 * `weapon_attack`, so it gets the category `combat` and the values 10 to 55, and keeps `weapon:
 * 'sword'` in its effect.
 */
function toDefinition([id, name, target]: Row): TalentDefinition {
  // The record type of KINDS demands an entry for each effect kind, so this lookup can't miss; a
  // new kind has to be entered there before it compiles.
  const [category, values] = KINDS[target.kind];
  // Object.freeze is shallow, so the effect and its values are frozen on their own, apart from the
  // definition. Talents of one kind share a single values array; freezing it again for the next
  // row changes nothing.
  const effect: TalentEffect = Object.freeze({ ...target, values: Object.freeze(values) });
  // The flag follows from the kind alone: taking a kind out of PENDING_KINDS activates all its
  // talents at once. Today only 'zhenfa_zengxiao' carries it.
  return Object.freeze({ id, name, category, effect, pendingSystem: PENDING_KINDS.has(target.kind) });
}

/** Seeded draws index into this list, so its order must never change. */
export const TALENT_CATALOG: readonly TalentDefinition[] = Object.freeze(ROWS.map(toDefinition));

/** Throws on a duplicate id. */
export function indexTalents(catalog: readonly TalentDefinition[]): ReadonlyMap<string, TalentDefinition> {
  // The label opens the error message, and the repeated id follows it.
  return indexUnique(catalog, ({ id }) => id, '[TalentCatalog] 重复天赋 id');
}

/**
 * Built on import, so a duplicate id in ROWS stops the module from loading instead of hiding one
 * of the two talents. It has to stand below TALENT_CATALOG, which is not initialized before that
 * point.
 */
const TALENTS_BY_ID = indexTalents(TALENT_CATALOG);

/**
 * Accepts the id of a slot as it is stored: an empty slot's null gives null, and so does an id
 * that no talent has. Callers can therefore skip a talent they don't know without a check of their
 * own.
 */
export function getTalentDefinition(id: string | null | undefined): TalentDefinition | null {
  return TALENTS_BY_ID.get(id ?? '') ?? null;
}
