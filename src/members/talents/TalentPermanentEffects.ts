import type { Grade } from '../../base/Grade';
import type { DiscipleRecord, TalentBonusRecord } from '../DiscipleRecord';
import { capCultivationAttribute } from '../stats/DiscipleAttributeRules';
import { resolveTalentValue, type TalentDefinition, type TalentEffect } from './TalentTypes';

function getValue(talent: TalentDefinition, grade: Grade): number {
  return talent.pendingSystem ? 0 : resolveTalentValue(talent.effect, grade);
}

/** The core stat or skill that an effect raises. */
function findAttribute(
  member: DiscipleRecord,
  effect: TalentEffect,
): { holder: Record<string, number>; key: string } | null {
  if (effect.kind === 'core_stat') {
    return { holder: member as unknown as Record<string, number>, key: effect.stat };
  }
  return effect.kind === 'skill_points' ? { holder: member.skills, key: effect.skill } : null;
}

/** Adds points to the effect's attribute, if it has one, and returns how many fitted under the cap. */
function addAttributePoints(member: DiscipleRecord, effect: TalentEffect, points: number): number {
  const attribute = findAttribute(member, effect);
  if (!attribute) return 0;
  const { holder, key } = attribute;
  const before = holder[key];
  holder[key] = capCultivationAttribute(before + points);
  return Math.max(0, holder[key] - before);
}

/** The trait bonus is computed from the talent on read, but a stored trait minimum must be adjusted with it. */
function moveTraitMinimum(member: DiscipleRecord, effect: TalentEffect, points: number): void {
  if (effect.kind !== 'root_stat') return;
  const minimum = member.spiritRootTraitMinimums[effect.stat];
  if (minimum !== undefined) member.spiritRootTraitMinimums[effect.stat] = Math.max(0, minimum + points);
}

function findBonus(
  member: DiscipleRecord,
  slot: number,
  talent: TalentDefinition,
  grade: Grade,
): TalentBonusRecord | null {
  const bonus = member.talentBonuses?.[slot];
  return bonus?.talentId === talent.id && bonus.grade === grade ? bonus : null;
}

function setBonus(member: DiscipleRecord, slot: number, bonus: TalentBonusRecord): void {
  member.talentBonuses ??= {};
  member.talentBonuses[slot] = bonus;
}

/** Those born in the sect carry inherited attributes, to which talents were not added. */
const hasInheritedAttributes = (member: DiscipleRecord) => member.id.startsWith('offspring_');

/** Applies a new talent's permanent bonus and records it under the slot. */
export function applyPermanentTalentEffect(
  member: DiscipleRecord,
  slot: number,
  talent: TalentDefinition,
  grade: Grade,
): void {
  const value = getValue(talent, grade);
  let amount = addAttributePoints(member, talent.effect, value);
  if (talent.effect.kind === 'lifespan_percent') {
    amount = Math.round((member.lifespan * value) / 100);
    member.lifespan += amount;
  }
  moveTraitMinimum(member, talent.effect, value);
  setBonus(member, slot, { talentId: talent.id, grade, amount, extraLifespan: 0 });
}

/** The extra years that the higher grade adds to a lifespan that already includes the lower grade's bonus. */
function getPromotedYears(
  lifespan: number,
  given: number,
  toValue: number,
  difference: number,
  isGivenKnown: boolean,
): number {
  if (difference <= 0) return 0;
  if (!isGivenKnown) return Math.round((lifespan * difference) / 100);
  return Math.max(0, Math.round((Math.max(1, lifespan - given) * toValue) / 100) - given);
}

/** Adds what a higher grade gives beyond the present one; the caller sets the slot's grade. */
export function promotePermanentTalentEffect(
  member: DiscipleRecord,
  slot: number,
  talent: TalentDefinition,
  fromGrade: Grade,
  toGrade: Grade,
): void {
  const { effect } = talent;
  const fromValue = getValue(talent, fromGrade);
  const toValue = getValue(talent, toGrade);
  const difference = Math.max(0, toValue - fromValue);
  const prior = findBonus(member, slot, talent, fromGrade);
  const assumed = findAttribute(member, effect) && !hasInheritedAttributes(member) ? fromValue : 0;
  const given = Math.max(0, prior?.amount ?? assumed);

  let added = addAttributePoints(member, effect, difference);
  if (effect.kind === 'lifespan_percent') {
    added = getPromotedYears(member.lifespan, given, toValue, difference, prior !== null);
    member.lifespan += added;
  }
  moveTraitMinimum(member, effect, difference);
  const extraLifespan = prior?.extraLifespan ?? 0;
  setBonus(member, slot, { talentId: talent.id, grade: toGrade, amount: given + added, extraLifespan });
}

/** Removes the bonus that a talent actually gave, which the cap may have reduced. */
export function removePermanentTalentEffect(
  member: DiscipleRecord,
  slot: number,
  talent: TalentDefinition,
  grade: Grade,
): void {
  const { effect } = talent;
  const value = getValue(talent, grade);
  const bonus = findBonus(member, slot, talent, grade);
  const assumed = effect.kind === 'lifespan_percent' || hasInheritedAttributes(member) ? 0 : value;
  const taken = Math.max(0, bonus?.amount ?? assumed);

  const attribute = findAttribute(member, effect);
  if (attribute) attribute.holder[attribute.key] = Math.max(0, attribute.holder[attribute.key] - taken);
  moveTraitMinimum(member, effect, -value);
  const years = (effect.kind === 'lifespan_percent' ? taken : 0) + (bonus?.extraLifespan ?? 0);
  if (years > 0) member.lifespan = Math.max(1, member.lifespan - years);
  if (member.talentBonuses) delete member.talentBonuses[slot];
}
