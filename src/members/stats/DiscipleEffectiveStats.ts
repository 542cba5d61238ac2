import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import { type GongfaLayerEffect, resolveGongfaLayerEffect } from '../../catalogs/gongfa/GongfaLayerEffects';
import { GONGFA_SKILL_BY_FOCUS, getGongfaRealmCap } from '../../catalogs/gongfa/GongfaRules';
import type { GongfaDefinition } from '../../catalogs/gongfa/GongfaTypes';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getMentorshipTeachingGain } from '../cultivation/MentorshipTeachingRules';
import {
  getSpiritRootById,
  isGongfaAttributeCompatibleWithSpiritRoot,
  type SpiritRootTrait,
} from '../cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DISCIPLE_SKILL_LIST, type DiscipleSkill, type DiscipleSpiritRootTrait } from '../DiscipleTypes';
import { getTalentRootStatBonus } from '../talents/TalentEffectService';
import { capCultivationAttribute, DISCIPLE_ATTRIBUTE_CAP } from './DiscipleAttributeRules';

/** The technique that a member practises, with what it gives at the member's realm. */
export interface ActiveGongfaState {
  readonly definition: GongfaDefinition;
  readonly effect: GongfaLayerEffect;
  readonly adaptation: 1;
}

const QINGXIN_PILL_DAO_HEART = 10;
/** The score assumed for a root that isn't in the table. */
const UNKNOWN_ROOT_SCORE = 30;
const UNKNOWN_ROOT_TRAIT = 50;

/** Pill bonuses are missing in old profiles. */
function toBonus(value: number | undefined): number {
  return Math.max(0, value ?? 0);
}

/** Null without a technique, or when the member's root cannot practise it. */
function findActiveGongfa(
  member: Pick<DiscipleRecord, 'currentGongfaId' | 'spiritRootId'>,
): ActiveGongfaState['definition'] | null {
  const definition = getGongfaDefinition(member.currentGongfaId);
  return definition && isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, definition.attribute)
    ? definition
    : null;
}

export function resolveActiveGongfaState(
  member: Pick<DiscipleRecord, 'currentGongfaId' | 'spiritRootId' | 'realm'>,
): ActiveGongfaState | null {
  const definition = findActiveGongfa(member);
  if (!definition) return null;
  return { definition, effect: resolveGongfaLayerEffect(definition, member.realm, 1), adaptation: 1 };
}

function getSkillBonus(
  member: DiscipleRecord,
  skill: DiscipleSkill,
  gongfa: ActiveGongfaState | null,
): number {
  if (!gongfa || GONGFA_SKILL_BY_FOCUS[gongfa.definition.focus] !== skill) return 0;
  const rate = gongfa.effect.skillBonusRate;
  if (rate <= 0) return 0;
  const own = member.skills[skill] + toBonus(member.spiritRootAptitudeBonus);
  return Math.min(DISCIPLE_ATTRIBUTE_CAP - capCultivationAttribute(own), Math.round(own * rate));
}

function getSkillWithoutTeaching(
  member: DiscipleRecord,
  skill: DiscipleSkill,
  gongfa: ActiveGongfaState | null,
): number {
  const own = member.skills[skill] + toBonus(member.spiritRootAptitudeBonus);
  return capCultivationAttribute(own + getSkillBonus(member, skill, gongfa));
}

/** Points taught by a master are added separately and are not amplified by the technique. */
function getSkill(member: DiscipleRecord, skill: DiscipleSkill, gongfa: ActiveGongfaState | null): number {
  const taught = getMentorshipTeachingGain(member, skill);
  return capCultivationAttribute(getSkillWithoutTeaching(member, skill, gongfa) + taught);
}

/** How much the technique adds to a skill, limited by the attribute cap. */
export function getEffectiveDiscipleSkillBonus(member: DiscipleRecord, skill: DiscipleSkill): number {
  return getSkillBonus(member, skill, resolveActiveGongfaState(member));
}

/** The skill value that determines how much a member still learns by working. */
export function getEffectiveDiscipleSkillWithoutTeaching(
  member: DiscipleRecord,
  skill: DiscipleSkill,
): number {
  return getSkillWithoutTeaching(member, skill, resolveActiveGongfaState(member));
}

export function getEffectiveDiscipleSkill(member: DiscipleRecord, skill: DiscipleSkill): number {
  // Whole rosters are ranked by one skill, and most members' techniques don't amplify it.
  const focus = getGongfaDefinition(member.currentGongfaId)?.focus;
  const isAmplified = focus && GONGFA_SKILL_BY_FOCUS[focus] === skill;
  return getSkill(member, skill, isAmplified ? resolveActiveGongfaState(member) : null);
}

export function getEffectiveDiscipleSkills(member: DiscipleRecord): Record<DiscipleSkill, number> {
  const gongfa = resolveActiveGongfaState(member);
  const skills = DISCIPLE_SKILL_LIST.map(skill => [skill, getSkill(member, skill, gongfa)]);
  return Object.fromEntries(skills) as Record<DiscipleSkill, number>;
}

/** The member's best skill; ties go to the first in list order. */
export function getPrimaryEffectiveDiscipleSkill(member: DiscipleRecord): DiscipleSkill {
  const skills = getEffectiveDiscipleSkills(member);
  return DISCIPLE_SKILL_LIST.reduce((best, skill) => (skills[skill] > skills[best] ? skill : best));
}

export function getEffectiveDaoHeart(
  member: Pick<DiscipleRecord, 'daoHeart' | 'qingxinPillUntilMonth'>,
): number {
  const until = member.qingxinPillUntilMonth;
  const isClear = typeof until === 'number' && until > GameTimeService.totalMonths;
  return capCultivationAttribute(member.daoHeart + (isClear ? QINGXIN_PILL_DAO_HEART : 0));
}

/** The realm ceiling, limited by the technique's cap. A member without a technique cannot advance. */
export function getEffectiveRealmCeiling(
  member: Pick<DiscipleRecord, 'currentGongfaId' | 'spiritRootId' | 'realm' | 'realmCeiling'>,
): number {
  const gongfa = findActiveGongfa(member);
  return gongfa ? Math.max(0, Math.min(member.realmCeiling, getGongfaRealmCap(gongfa))) : 0;
}

export function getEffectiveSpiritRootScore(
  member: Pick<DiscipleRecord, 'spiritRootId' | 'spiritRootScoreBonus'>,
): number {
  const score = getSpiritRootById(member.spiritRootId)?.score ?? UNKNOWN_ROOT_SCORE;
  return score + toBonus(member.spiritRootScoreBonus);
}

export function getEffectiveSpiritRootTrait(member: DiscipleRecord, trait: SpiritRootTrait): number {
  const ownValue = getSpiritRootById(member.spiritRootId)?.[trait] ?? UNKNOWN_ROOT_TRAIT;
  const value = ownValue + getTalentRootStatBonus(member, trait);
  if (trait === 'risk') return Math.max(0, value - toBonus(member.spiritRootRiskReduction));
  if (trait === 'eventAffinity') return value;
  const raised = value + toBonus(member.spiritRootAptitudeBonus);
  const minimum = member.spiritRootTraitMinimums?.[trait as DiscipleSpiritRootTrait];
  return Number.isFinite(minimum) ? Math.max(raised, minimum!) : raised;
}
