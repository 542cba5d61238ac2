/*
 * Turns a member's main technique into display texts: a short name, a row with a progress ratio,
 * and a factor sheet of its bonuses. The row and the sheet both read the member record and change
 * nothing in it. Both ask resolveActiveGongfaState whether the technique works for this member, so
 * a missing spirit root yields an explanation instead of bonuses. During a switch they differ: the
 * row is about the target, while the sheet goes on describing the current technique, which still
 * gives the bonuses, and adds the target as one more line.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { clamp } from '../../../base/rounding';
import { getGongfaDefinition, resolveGongfaSwitchDuration } from '../../../catalogs/gongfa/GongfaCatalog';
import { GONGFA_SKILL_BONUS_RATE } from '../../../catalogs/gongfa/GongfaLayerEffects';
import {
  GONGFA_ATTRIBUTE_NAMES,
  GONGFA_DISPLAYED_SKILL_NAMES,
  GONGFA_FOCUS_NAMES,
  GONGFA_SKILL_BY_FOCUS,
  getGongfaRealmCap,
  getGongfaRealmCapName,
} from '../../../catalogs/gongfa/GongfaRules';
import type { GongfaDefinition } from '../../../catalogs/gongfa/GongfaTypes';
import { SectOffspringService } from '../../../growth/kinship/SectOffspringService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { YOUNGEST_MEMBER_AGE } from '../../../members/roster/RecruitedMembers';
import {
  type ActiveGongfaState,
  getEffectiveDiscipleSkillBonus,
  resolveActiveGongfaState,
} from '../../../members/stats/DiscipleEffectiveStats';
import { isSwitchingGongfa } from '../../../members/techniques/GongfaAssignment';
import type { FactorRow, FactorSheet } from '../../breakdowns/FactorSheet';

const NO_GONGFA = '尚未主修';

export interface GongfaRowDisplay {
  /** The technique that the row is about: during a switch, its target. */
  gongfa: GongfaDefinition | null;
  value: string;
  progress: string;
  ratio: number;
}

/**
 * The pending id counts only while isSwitchingGongfa holds; otherwise the result is null, which
 * callers read as "no switch under way".
 */
function findSwitchTarget(member: DiscipleRecord): GongfaDefinition | null {
  return isSwitchingGongfa(member) ? getGongfaDefinition(member.pendingGongfaId) : null;
}

export function getCurrentGongfaName(member: DiscipleRecord): string {
  return getGongfaDefinition(member.currentGongfaId)?.name ?? NO_GONGFA;
}

/** "火系 · 主攻伐" */
export function formatGongfaKind({ attribute, focus }: GongfaDefinition): string {
  return `${GONGFA_ATTRIBUTE_NAMES[attribute]}系 · 主${GONGFA_FOCUS_NAMES[focus]}`;
}

/**
 * The cases are tried in a fixed order: child, switch, no technique, unsuited technique, working
 * technique. The switch has to come before the last three, or a member who is moving away from a
 * missing or unsuited technique would show that state instead of the months left.
 */
export function getGongfaRowDisplay(member: DiscipleRecord): GongfaRowDisplay {
  if (SectOffspringService.isChild(member.id)) {
    // The bar fills with age and reaches 1 at YOUNGEST_MEMBER_AGE. The caption spells the age out
    // in words, so the two have to change together.
    const ratio = member.age / YOUNGEST_MEMBER_AGE;
    return { gongfa: null, value: '尚未启蒙', progress: '八岁后可修炼', ratio };
  }
  const target = findSwitchTarget(member);
  if (target) {
    // At least one month, because the total is the divisor of the ratio below.
    const total = Math.max(1, resolveGongfaSwitchDuration(member, target).months);
    // Capped at the total so that the ratio can't drop below 0. With a total of 6, 8 months left
    // count as 6 and give 0, while 2 months left give 1 - 2/6, about 0.67.
    const left = Math.min(total, member.gongfaSwitchMonthsLeft);
    return {
      gongfa: target,
      value: `转修 · ${target.name}`,
      progress: `剩${left}月`,
      ratio: 1 - left / total,
    };
  }
  const gongfa = getGongfaDefinition(member.currentGongfaId);
  if (!gongfa) return { gongfa, value: NO_GONGFA, progress: '等待授法', ratio: 0 };
  // The member has a technique here but it is not active, which the row presents as a missing
  // spirit root with an empty bar.
  if (!resolveActiveGongfaState(member)) {
    const progress = `缺少${GONGFA_ATTRIBUTE_NAMES[gongfa.attribute]}灵根，无法修炼`;
    return { gongfa, value: gongfa.name, progress, ratio: 0 };
  }
  const cap = getGongfaRealmCap(gongfa);
  // A realm above the technique's cap counts as the cap: realm 7 with a cap of 5 shows 5/5 and a
  // full bar.
  const layer = clamp(member.realm, 0, cap);
  const value = `${gongfa.name} · ${GRADE_NAMES[gongfa.grade]}`;
  return { gongfa, value, progress: `${layer}/${cap}层`, ratio: layer / cap };
}

/**
 * One shared object is returned for every member without a technique, so callers must not alter
 * it.
 */
const NO_GONGFA_SHEET: FactorSheet = {
  title: '主修内功',
  rows: [
    { name: '当前状态', value: NO_GONGFA, detail: '该成员尚未取得正式内功，当前不会获得任何功法加成。' },
  ],
  total: { name: '功法境界', value: '凡人' },
  note: '只能选择藏经阁已收录且与灵根适配的内功',
};

function describeUnsuitedGongfa({ name, attribute }: GongfaDefinition): FactorSheet {
  const element = GONGFA_ATTRIBUTE_NAMES[attribute];
  const detail = `该${element}系功法需要对应属性灵根，当前无法修炼，也不提供功法加成。`;
  return {
    title: '主修内功',
    rows: [{ name: '当前内功', value: name, detail }],
    total: { name: '修炼状态', value: `缺少${element}灵根` },
    note: '多灵根须包含功法对应属性；五行杂灵根仅匹配金木水火土，通用功法不限灵根',
  };
}

/**
 * Gives null for a universal technique or a focus that has no skill; describeActiveGongfa filters
 * that row out.
 */
function describeSkillBonus(member: DiscipleRecord, active: ActiveGongfaState): FactorRow | null {
  const { attribute, focus, grade } = active.definition;
  const skill = GONGFA_SKILL_BY_FOCUS[focus];
  if (!skill || attribute === 'universal') return null;
  // Both percentages are rounded for reading only: a rate of 0.125 shows as 13%. The bonus itself
  // comes from getEffectiveDiscipleSkillBonus and not from these figures, so the shown product
  // need not match it exactly.
  const percent = Math.round(100 * active.effect.skillBonusRate);
  const fullPercent = Math.round(100 * GONGFA_SKILL_BONUS_RATE[grade]);
  return {
    name: GONGFA_DISPLAYED_SKILL_NAMES[focus],
    value: `+${getEffectiveDiscipleSkillBonus(member, skill)}`,
    detail: `基础${member.skills[skill]} × ${percent}%（满层${fullPercent}%）`,
  };
}

function describeActiveGongfa(member: DiscipleRecord, active: ActiveGongfaState): FactorSheet {
  const { definition, effect } = active;
  const { hp, attack, defense, speed } = effect.fixedStats;
  const target = findSwitchTarget(member);
  // Two entries can be null, the skill bonus and the switch line. They keep their place in the
  // order here and drop out in the filter below.
  const rows = [
    {
      name: '功法路数',
      value: `${GRADE_NAMES[definition.grade]} · ${GONGFA_ATTRIBUTE_NAMES[definition.attribute]}系`,
      detail: `主${GONGFA_FOCUS_NAMES[definition.focus]}，当前第${effect.layer}层 / 共${getGongfaRealmCap(definition)}层`,
    },
    { name: '生命', value: `+${hp}` },
    { name: '攻击', value: `+${attack}` },
    { name: '防御', value: `+${defense}` },
    { name: '速度', value: `+${speed}` },
    describeSkillBonus(member, active),
    target && {
      name: '正在转修',
      value: `${target.name} · 剩${member.gongfaSwitchMonthsLeft}月`,
      detail: '转修完成前仍由当前内功提供全部加成。',
    },
  ];
  return {
    title: definition.name,
    rows: rows.filter(row => row !== null),
    total: { name: '最高境界', value: getGongfaRealmCapName(definition) },
    note: target ? '转修期间无法取消或改换目标；完成前继续使用以上旧内功加成' : '以上为当前境界实际生效加成',
  };
}

/** What the member's main technique gives, or why it gives nothing. */
export function describeMainGongfa(member: DiscipleRecord): FactorSheet {
  // An active state settles the matter first. Without one, the bare definition tells an unsuited
  // technique, which is explained by its element, from no technique at all.
  const active = resolveActiveGongfaState(member);
  if (active) return describeActiveGongfa(member, active);
  const gongfa = getGongfaDefinition(member.currentGongfaId);
  return gongfa ? describeUnsuitedGongfa(gongfa) : NO_GONGFA_SHEET;
}
