/*
 * Turns scripture definitions into the Chinese lines of cards, badges and drawers. The subtitle
 * joins kind, traits and skill requirement, the introduction gives description, effect and time,
 * and two further functions list the figures of a gongfa or a shentong. Most of the work is a
 * switch on the kind, with names looked up in tables from the other catalogs. The functions keep
 * no state and change nothing they are given.
 */
import { DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import { COMBAT_ATTRIBUTE_NAMES } from '../../CombatAttribute';
import { getGongfaDefinition } from '../../gongfa/GongfaCatalog';
import { resolveGongfaLayerEffect } from '../../gongfa/GongfaLayerEffects';
import {
  GONGFA_ATTRIBUTE_NAMES,
  GONGFA_DISPLAYED_SKILL_NAMES,
  GONGFA_FOCUS_NAMES,
  getGongfaRealmCapName,
} from '../../gongfa/GongfaRules';
import { FORMATION_CLASS_NAMES } from '../../recipes/FormationTypes';
import { TALISMAN_TYPE_NAMES } from '../../recipes/rows/TalismanTexts';
import type {
  ScriptureDefinition,
  ScriptureKind,
  ScriptureOfKind,
  ScriptureSkillRequirement,
} from '../../scriptures/ScriptureCatalog';
import { SHENTONG_WEAPON_STYLE_NAMES } from '../../shentong/ShentongCatalog';
import { WEAPON_TYPE_NAMES } from '../../WeaponType';

export const SCRIPTURE_KIND_NAMES: Readonly<Record<ScriptureKind, string>> = Object.freeze({
  gongfa: '功法',
  shentong: '神通',
  danfang: '丹方',
  qipu: '器谱',
  zhentu: '阵图',
  fupu: '符谱',
});

/**
 * A gongfa has no label because its introduction returns before the effect line. The type still
 * demands one for each other kind.
 */
export const EFFECT_LABELS: Readonly<Record<Exclude<ScriptureKind, 'gongfa'>, string>> = {
  shentong: '效果',
  danfang: '药效',
  qipu: '属性',
  zhentu: '效果',
  fupu: '符效',
};

const DIGITS = ['零', '一', '二', '三', '四', '五', '六', '七', '八', '九'];

/** Whole numbers below 100 in Chinese, larger ones in digits. */
export function formatChineseInteger(value: number): string {
  // Negative values become 0 and fractions are cut, so -3 gives 零 and 2.9 gives 二.
  const whole = Math.max(0, Math.floor(value));
  if (whole < 10) return DIGITS[whole]!;
  if (whole >= 100) return String(whole);
  const tens = Math.floor(whole / 10);
  const units = whole % 10;
  // A single ten has no digit in front and a zero unit is left out: 12 gives 十二, 20 gives 二十, 21
  // gives 二十一.
  return `${tens > 1 ? DIGITS[tens] : ''}十${units > 0 ? DIGITS[units] : ''}`;
}

/** Whole years where it comes out even. */
function formatSwitchDuration(months: number): string {
  // 36 months read 三年 and 18 read 十八个月. Zero needs its own test, since 0 % 12 is also 0 and would
  // otherwise read as zero years.
  return months > 0 && months % 12 === 0
    ? `${formatChineseInteger(months / 12)}年`
    : `${formatChineseInteger(months)}个月`;
}

function formatCraftMonths(months: number): string {
  // Twelve gives 十二个月 but 18 gives 18个月, so the change to digits comes much earlier than in
  // formatChineseInteger.
  return `${months > 12 ? months : formatChineseInteger(months)}个月`;
}

function describeRequirement({ skill, value }: ScriptureSkillRequirement): string {
  // A skill without a display name appears under its raw key.
  return `${DISCIPLE_SKILL_NAMES[skill] ?? skill}≥${value}`;
}

/**
 * The list may contain false for a part that does not apply, and subtitleText filters it out.
 */
function describeKind(scripture: ScriptureDefinition): (string | false)[] {
  switch (scripture.kind) {
    case 'gongfa': {
      // A universal gongfa names neither a focus nor a required root, so it returns before those
      // lookups.
      if (scripture.gongfaAttribute === 'universal') return ['功法', '通系', '任意灵根'];
      const attribute = GONGFA_ATTRIBUTE_NAMES[scripture.gongfaAttribute];
      const focus = GONGFA_FOCUS_NAMES[scripture.gongfaFocus];
      return ['功法', `${attribute}系`, `主${focus}`, `需含${attribute}灵根`];
    }
    case 'shentong': {
      const root = scripture.shentongRootAttribute;
      const style = SHENTONG_WEAPON_STYLE_NAMES[scripture.weaponType];
      return ['神通', style, root ? `${COMBAT_ATTRIBUTE_NAMES[root]}属性专属` : '通用'];
    }
    case 'danfang':
      return ['丹方'];
    case 'qipu':
      return ['器谱', WEAPON_TYPE_NAMES[scripture.weaponType]];
    case 'fupu': {
      const { fupuAttribute: attribute, fupuType: type } = scripture;
      const isOpenToAll = type === 'empower' || type === 'attack';
      // Without an attribute, just these two types say 通用. For the others the expression is false,
      // so a speed talisman reads 符谱·神行 and then its requirement.
      const affinity = attribute ? `${COMBAT_ATTRIBUTE_NAMES[attribute]}属性` : isOpenToAll && '通用';
      return ['符谱', affinity, TALISMAN_TYPE_NAMES[type]];
    }
    case 'zhentu':
      return ['阵图', FORMATION_CLASS_NAMES[scripture.zhentuClass]];
  }
}

/** A scripture's kind and requirement, in one line. */
export function subtitleText(scripture: ScriptureDefinition): string {
  const { kind, skillRequirement } = scripture;
  // A gongfa never shows a skill requirement here, because describeKind already states which root
  // it needs. For other kinds a missing requirement is falsy and drops out of the join.
  const requirement = kind !== 'gongfa' && skillRequirement && describeRequirement(skillRequirement);
  return [...describeKind(scripture), requirement].filter(Boolean).join('·');
}

/** The one character of the badge on its picture; none for kinds that know no attributes. */
export function attributeCharacter(scripture: ScriptureDefinition): string | null {
  switch (scripture.kind) {
    case 'gongfa':
      return GONGFA_ATTRIBUTE_NAMES[scripture.gongfaAttribute];
    // An art without a root attribute still gets a badge, with the universal character. Null is
    // kept for kinds that have no badge at all.
    case 'shentong':
      return scripture.shentongRootAttribute
        ? COMBAT_ATTRIBUTE_NAMES[scripture.shentongRootAttribute]
        : GONGFA_ATTRIBUTE_NAMES.universal;
    case 'fupu':
      return scripture.fupuAttribute
        ? COMBAT_ATTRIBUTE_NAMES[scripture.fupuAttribute]
        : GONGFA_ATTRIBUTE_NAMES.universal;
    default:
      return null;
  }
}

function describeTime(scripture: ScriptureDefinition): string {
  switch (scripture.kind) {
    case 'gongfa':
      return `最长转修：${formatSwitchDuration(scripture.switchMonths)}`;
    case 'shentong':
      // With a charge of 5 the line says that five attacks add up and the next one triggers the
      // art.
      return `充能规则：累计${scripture.shentongChargeAttacks}次，下一次出手触发`;
    case 'zhentu':
      return `布阵耗时：${formatCraftMonths(scripture.craftMonths)}`;
    case 'fupu':
      return `制符耗时：${formatCraftMonths(scripture.craftMonths)}`;
    default:
      return `炼制耗时：${formatCraftMonths(scripture.craftMonths)}`;
  }
}

export interface ScriptureLine {
  readonly text: string;
  /** How it is coloured: plainly, by the scripture's grade, or as something harmless or harmful. */
  readonly tone: 'plain' | 'grade' | 'harmless' | 'harmful';
}

/** The lines in the left half of a scripture's drawer. */
export function introduceScripture(scripture: ScriptureDefinition): ScriptureLine[] {
  // The time line ends the list for each kind, and the tests pick it from there.
  const { kind, description, effect } = scripture;
  const time: ScriptureLine = { text: describeTime(scripture), tone: 'grade' };
  // Returning early also narrows the kind, which the lookup in EFFECT_LABELS below needs in order
  // to compile.
  if (kind === 'gongfa') return [{ text: description, tone: 'plain' }, time];
  const lines: ScriptureLine[] = [
    { text: `${SCRIPTURE_KIND_NAMES[kind]}说明：${description}`, tone: 'plain' },
    { text: `${EFFECT_LABELS[kind]}：${effect}`, tone: 'plain' },
  ];
  // A toxicity of 3 reads 丹毒：+3 and is toned harmful, while 0 reads 丹毒：0 and is toned harmless.
  if (kind === 'danfang') {
    const { toxicity } = scripture;
    lines.push({
      text: toxicity > 0 ? `丹毒：+${toxicity}` : '丹毒：0',
      tone: toxicity === 0 ? 'harmless' : 'harmful',
    });
  }
  return [...lines, time];
}

export function informAboutGongfa(scripture: ScriptureOfKind<'gongfa'>): string[] {
  // Each gongfa scripture must share its id with a definition in the gongfa catalog. The assertion
  // satisfies the compiler and checks nothing at run time.
  const definition = getGongfaDefinition(scripture.id)!;
  const { gongfaAttribute, gongfaFocus } = scripture;
  const isUniversal = gongfaAttribute === 'universal';
  const attribute = GONGFA_ATTRIBUTE_NAMES[gongfaAttribute];
  const cap = getGongfaRealmCapName(definition);
  // The effect is resolved at the realm cap, so the figures are those of the highest realm, as
  // their heading 最高境界属性 says.
  const { fixedStats, skillBonusRate } = resolveGongfaLayerEffect(definition, scripture.gongfaRealmCap);
  const lines = [
    `学习要求：${isUniversal ? '任意灵根' : `灵根含${attribute}属性`}`,
    `境界要求：不高于${cap}`,
    `功法属性：${attribute}系`,
    `主修方向：${isUniversal ? '无' : GONGFA_FOCUS_NAMES[gongfaFocus]}`,
    `最高境界：${cap}`,
    '最高境界属性：',
    `生命+${fixedStats.hp}`,
    `攻击+${fixedStats.attack}`,
    `防御+${fixedStats.defense}`,
    `速度+${fixedStats.speed}`,
  ];
  if (!isUniversal) {
    const skill = GONGFA_DISPLAYED_SKILL_NAMES[gongfaFocus];
    // A rate of 0.1 becomes 10%. Rounding removes floating-point remainders: 0.07 × 100 is
    // 7.000000000000001 in JavaScript.
    lines.push(`${skill}+${Math.round(skillBonusRate * 100)}%基础技艺`);
  }
  return lines;
}

export function informAboutShentong(scripture: ScriptureOfKind<'shentong'>): string[] {
  const { skillRequirement, shentongRootAttribute: root, shentongChargeAttacks: charge } = scripture;
  const mismatched = scripture.shentongMismatchedRootDamageMultiplier;
  const style = SHENTONG_WEAPON_STYLE_NAMES[scripture.weaponType];
  // A multiplier of 1.24 is shown as 124% of a normal attack.
  const percent = (multiplier: number) => `普通攻击${Math.round(multiplier * 100)}%`;
  const lines = [
    `学习要求：${skillRequirement ? describeRequirement(skillRequirement) : '无悟道门槛'}`,
    `施展要求：装备${WEAPON_TYPE_NAMES[scripture.weaponType]}`,
    '神通类型：主动',
    `武器类型：${style}`,
    `适配属性：${root ? `${COMBAT_ATTRIBUTE_NAMES[root]}属性专属` : '通用神通'}`,
    `${root ? '同属性伤害' : '神通伤害'}：${percent(scripture.shentongDamageMultiplier)}`,
  ];
  // Null means there is no separate figure for other attributes, so the line is left out. Zero
  // would still be shown.
  if (mismatched !== null) lines.push(`非同属性伤害：${percent(mismatched)}`);
  return [...lines, `充能阈值：${charge}`, '满充能后：下一次出手触发'];
}
