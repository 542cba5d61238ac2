import { clamp } from '../base/rounding';
import type { DiscipleRecord } from './DiscipleRecord';
import type { PeakId } from './peaks';

export type DiscipleGender = 'male' | 'female';
export type SectPeakId = PeakId;

export const DISCIPLE_GENDER_NAMES: Readonly<Record<DiscipleGender, string>> = Object.freeze({
  male: '男',
  female: '女',
});

export const SECT_PEAK_NAMES: Readonly<Record<SectPeakId, string>> = Object.freeze({
  main: '主峰',
  dan: '丹峰',
  wu: '武峰',
  qi: '器峰',
  fu: '符峰',
  zhen: '阵峰',
});

export const DISCIPLE_IDENTITY_NAMES = Object.freeze({
  wild_cultivator: '游荡修士',
  supreme_elder: '太上长老',
  sect_master: '宗主',
  elder: '长老',
  peak_master: '峰主',
  true_disciple: '真传弟子',
  inner_disciple: '内门弟子',
  outer_disciple: '外门弟子',

  family_patriarch: '老祖',
  family_head: '家主',
  family_heir: '少主',
  family_elder: '族老',
  family_house_master: '房主',
  family_direct_line: '嫡系子弟',
  family_steward: '总管',
  family_collateral: '旁系子弟',
  family_servant: '仆役',

  dynasty_taishang: '太上皇',
  dynasty_emperor: '皇帝',
  dynasty_prince: '皇子',
  dynasty_king: '亲王',
  dynasty_retainer: '供奉',
  dynasty_governor: '州主',
  dynasty_official: '官吏',
  dynasty_soldier: '兵卒',
  dynasty_servant: '仆役',

  merchant_taishang: '太上会首',
  merchant_head: '会长',
  merchant_heir: '少主',
  merchant_elder: '元老',
  merchant_manager: '大掌柜',
  merchant_core: '掌柜',
  merchant_steward: '管事',
  merchant_outer: '伙计',
  merchant_base: '学徒',

  escort_taishang: '老当家',
  escort_head: '总镖头',
  escort_heir: '少当家',
  escort_elder: '镖头',
  escort_manager: '镖师',
  escort_core: '趟子手',
  escort_steward: '账房',
  escort_outer: '伙计',
  escort_base: '杂役',
});
export type DiscipleIdentity = keyof typeof DISCIPLE_IDENTITY_NAMES;

/** The ranks of members without an office. */
export const REGULAR_DISCIPLE_IDENTITIES = Object.freeze([
  'true_disciple',
  'inner_disciple',
  'outer_disciple',
] as const satisfies readonly DiscipleIdentity[]);
export type RegularDiscipleIdentity = (typeof REGULAR_DISCIPLE_IDENTITIES)[number];

export const DISCIPLE_STATUS_NAMES = Object.freeze({
  idle: '空闲',
  cultivating: '修炼中',
  training: '演武中',
  alchemy: '炼丹中',
  crafting: '炼器中',
  talisman: '制符中',
  formation: '制阵中',
  gardening: '照料药田',
  injured: '受伤',
  secluded: '闭关',
  out: '外出',
  fallen: '已陨落',
});
export type DiscipleStatus = keyof typeof DISCIPLE_STATUS_NAMES;

/** The display and iteration order of the skills. */
export const DISCIPLE_SKILL_LIST = Object.freeze([
  'wudao',
  'dandao',
  'lianqi',
  'zhenfa',
  'fulu',
  'yaodao',
  'waiwu',
] as const);
export type DiscipleSkill = (typeof DISCIPLE_SKILL_LIST)[number];

export const DISCIPLE_SKILL_NAMES: Readonly<Record<DiscipleSkill, string>> = Object.freeze({
  wudao: '武道',
  dandao: '丹道',
  lianqi: '炼器',
  zhenfa: '阵法',
  fulu: '符箓',
  yaodao: '药道',
  waiwu: '外务',
});

export const TALENT_SLOT_NUMBERS: readonly number[] = Object.freeze([1, 2, 3, 4, 5]);

/** The number of talisman slots, and also of combat pill slots. */
export const MEMBER_LOADOUT_SLOT_COUNT = 5;

export function createEmptyLoadoutSlots(): (string | null)[] {
  return Array(MEMBER_LOADOUT_SLOT_COUNT).fill(null);
}

/** The traits of a spirit root that pills can raise to a minimum. */
export const DISCIPLE_SPIRIT_ROOT_POSITIVE_TRAITS = Object.freeze([
  'cultivation',
  'offense',
  'survival',
  'guard',
  'agility',
  'alchemy',
  'crafting',
  'formation',
  'talisman',
  'exploration',
] as const);
export type DiscipleSpiritRootTrait = (typeof DISCIPLE_SPIRIT_ROOT_POSITIVE_TRAITS)[number];

/** The share of full health that a member away in the world recovers in a month. */
export const WORLD_MONTHLY_HP_RECOVERY_RATIO = 0.15;

export const MAJOR_REALM_NAMES: readonly string[] = Object.freeze([
  '筑基',
  '金丹',
  '元婴',
  '化神',
  '炼虚',
  '合体',
  '大乘',
  '渡劫',
  '人仙',
  '地仙',
  '天仙',
  '真仙',
  '玄仙',
  '金仙',
  '太乙金仙',
  '大罗金仙',
]);

const QI_LAYER_WORDS = [...'一二三四五六七八九'];
const REALM_STAGE_NAMES = ['初期', '中期', '后期', '圆满', '大圆满'];
/** 筑基初期. */
export const FIRST_MAJOR_REALM = QI_LAYER_WORDS.length + 1;
export const STAGES_PER_MAJOR_REALM = REALM_STAGE_NAMES.length;

/** 凡人, nine layers of 炼气, then five stages of each major realm. */
export const REALM_NAMES: readonly string[] = Object.freeze([
  '凡人',
  ...QI_LAYER_WORDS.map(word => `炼气${word}层`),
  ...MAJOR_REALM_NAMES.flatMap(name => REALM_STAGE_NAMES.map(stage => name + stage)),
]);
export const MAX_REALM_INDEX = REALM_NAMES.length - 1;

/** 0 up to the last layer of 炼气, then 1 for 筑基 to 16 for 大罗金仙. */
export function getMajorRealmTier(realm: number): number {
  if (realm < FIRST_MAJOR_REALM) return 0;
  return 1 + Math.floor((realm - FIRST_MAJOR_REALM) / STAGES_PER_MAJOR_REALM);
}

export function getRealmName(realm: number): string {
  return REALM_NAMES[clamp(Math.floor(realm) || 0, 0, MAX_REALM_INDEX)];
}

export function isDiscipleIdentity(value: unknown): value is DiscipleIdentity {
  return typeof value === 'string' && Object.hasOwn(DISCIPLE_IDENTITY_NAMES, value);
}

export function isRegularDiscipleIdentity(value: unknown): value is RegularDiscipleIdentity {
  return REGULAR_DISCIPLE_IDENTITIES.includes(value as RegularDiscipleIdentity);
}

export function isSectPeakId(value: unknown): value is SectPeakId {
  return typeof value === 'string' && Object.hasOwn(SECT_PEAK_NAMES, value);
}

/** Titles that a disciple holds in addition to the rank. */
export const HOLY_SON_POSITION = '圣子';
export const DEACON_POSITION = '执事';

/** The displayed rank, including the peak for members who belong to one. */
export function formatDiscipleIdentity({
  identity,
  peak,
  position,
}: Pick<DiscipleRecord, 'identity' | 'peak'> & { position?: string | null }): string {
  const title = position?.trim();
  const isRegular = isRegularDiscipleIdentity(identity);
  if (isRegular && title === DEACON_POSITION) return title;
  if (identity === 'true_disciple' && title === HOLY_SON_POSITION) return `${SECT_PEAK_NAMES[peak]}·${title}`;
  const name = DISCIPLE_IDENTITY_NAMES[identity];
  return isRegular || identity === 'peak_master' ? `${SECT_PEAK_NAMES[peak]}·${name}` : name;
}

export type DisciplePortraitStage = 'teen' | 'adult' | 'elder';

const YOUNGEST_PORTRAIT_AGE = 8;
const OLDEST_TEEN_AGE = 15;

/** Which of the three portraits fits the member's apparent age; small children have none. */
export function getDisciplePortraitStage(
  member: Pick<DiscipleRecord, 'age' | 'lifespan' | 'appearanceAge' | 'appearanceLifespanAtLock'>,
): DisciplePortraitStage | null {
  if (member.age < YOUNGEST_PORTRAIT_AGE) return null;
  const age = member.appearanceAge ?? member.age;
  if (age <= OLDEST_TEEN_AGE) return 'teen';
  const lifespan = member.appearanceLifespanAtLock ?? member.lifespan;
  return age < Math.ceil((3 * lifespan) / 5) ? 'adult' : 'elder';
}

type Body = Pick<DiscipleRecord, 'status' | 'currentHp'>;

function toMaxHp(maxHp: number): number {
  return Number.isFinite(maxHp) ? Math.max(1, maxHp) : 1;
}

export function resolveDiscipleCurrentHp(member: Body, maxHp: number): number {
  if (member.status === 'fallen') return 0;
  const max = toMaxHp(maxHp);
  const hp = member.currentHp;
  return hp === null || !Number.isFinite(hp) ? max : clamp(hp, 0, max);
}

/** A maximum that is not finite sets no limit. */
export function setDiscipleCurrentHp(member: Pick<DiscipleRecord, 'currentHp'>, hp: number, maxHp: number) {
  const cap = Number.isFinite(maxHp) ? Math.max(1, maxHp) : Number.POSITIVE_INFINITY;
  const value = Number.isFinite(hp) ? clamp(hp, 0, cap) : 0;
  member.currentHp = Math.round(value * 100) / 100;
}

/** Heals a share of full health and returns whether the member's health increased. */
export function recoverDiscipleCurrentHp(
  member: Body,
  maxHp: number,
  ratio: number,
  multiplier = 1,
): boolean {
  const max = toMaxHp(maxHp);
  const before = resolveDiscipleCurrentHp(member, maxHp);
  if (member.status === 'fallen' || before >= max) return false;
  setDiscipleCurrentHp(member, before + max * Math.max(0, ratio) * Math.max(0, multiplier), max);
  return member.currentHp! > before;
}

/** The six core stats, in the order in which they are rolled and shown. */
export const CULTIVATION_CORE_KEYS = Object.freeze([
  'boneRoot',
  'insight',
  'fortune',
  'daoHeart',
  'divineSense',
  'prestige',
] as const);
export type DiscipleCoreStat = (typeof CULTIVATION_CORE_KEYS)[number];
