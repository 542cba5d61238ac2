/*
 * Turns a member's record into lists of named figures, ready to be drawn as a grid. Derived or
 * effective values come from the stats services, the rest straight from the record's fields. Where
 * a figure has a rating word, `rate` adds it from the value. The order of each list is the order
 * in which the entries are handed to the grid.
 */
import type { SpiritRootTrait } from '../../../members/cultivation/SpiritRootTable';
import {
  getBoneRootLabel,
  getCommonStatLabel,
  getFortuneLabel,
  getInsightLabel,
  getRiskLabel,
} from '../../../members/DiscipleLabels';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DISCIPLE_SKILL_LIST, DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import { calculateCombatPower } from '../../../members/stats/CombatPowerService';
import {
  getEffectiveDaoHeart,
  getEffectiveDiscipleSkills,
  getEffectiveSpiritRootTrait,
} from '../../../members/stats/DiscipleEffectiveStats';
import { deriveFinalCombatStats } from '../../../members/stats/FinalCombatStatsService';

export interface StatEntry {
  readonly name: string;
  readonly value: number;
  /** A word that rates the value. */
  readonly label?: string;
  /** The fill of the bar; `value` / 100 by default. */
  readonly barRatio?: number;
}

/**
 * A trait appears in the grid by having a pair here, at the position of that pair.
 */
const TRAIT_NAMES: readonly (readonly [SpiritRootTrait, string])[] = [
  ['cultivation', '修炼'],
  ['offense', '攻伐'],
  ['survival', '生存'],
  ['guard', '护体'],
  ['agility', '灵动'],
  ['exploration', '探索'],
  ['eventAffinity', '事件'],
  ['risk', '风险'],
];

/**
 * Passing undefined for `getLabel` selects the common rating, which the trait entries rely on.
 */
function rate(name: string, value: number, getLabel = getCommonStatLabel): StatEntry {
  return { name, value, label: getLabel(value) };
}

export function getCombatStatEntries(member: DiscipleRecord): StatEntry[] {
  // Combat power is computed from these same stats, so it agrees with the figures listed below it.
  const stats = deriveFinalCombatStats(member);
  // Attack speed is stored in hundredths and its bar is full at 200: 150 is shown as 1.5 and fills
  // 0.75, where the default ratio would give 0.015.
  return [
    { name: '战力', value: calculateCombatPower(stats) },
    { name: '生命', value: stats.hp },
    { name: '攻击', value: stats.attack },
    { name: '防御', value: stats.defense },
    { name: '速度', value: stats.speed },
    { name: '攻速', value: stats.attackSpeed / 100, barRatio: stats.attackSpeed / 200 },
  ];
}

export function getCultivationStatEntries(member: DiscipleRecord): StatEntry[] {
  return [
    rate('根骨', member.boneRoot, getBoneRootLabel),
    rate('天资', member.insight, getInsightLabel),
    rate('气运', member.fortune, getFortuneLabel),
    rate('道心', getEffectiveDaoHeart(member)),
    rate('神识', member.divineSense),
    rate('威望', member.prestige),
  ];
}

export function getSkillStatEntries(member: DiscipleRecord): StatEntry[] {
  const skills = getEffectiveDiscipleSkills(member);
  return DISCIPLE_SKILL_LIST.map(skill => rate(DISCIPLE_SKILL_NAMES[skill], skills[skill]));
}

/**
 * Risk has its own rating words; the other traits share the common ones.
 */
export function getSpiritRootTraitEntries(member: DiscipleRecord): StatEntry[] {
  return TRAIT_NAMES.map(([trait, name]) =>
    rate(name, getEffectiveSpiritRootTrait(member, trait), trait === 'risk' ? getRiskLabel : undefined),
  );
}
