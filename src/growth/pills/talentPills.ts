/*
 * Pills either awaken a talent in an empty slot or raise the grade of a talent already held. Both
 * ways start with a block reason, where null means that the pill may be used. Awakening then rolls
 * slot, talent and grade without touching the member, and a separate step writes the result.
 * Promotion finds the entry first and changes it in place. When the talent raises the bone root,
 * both ways refresh the lifespan and book the years gained under the slot's bonuses.
 */
import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { pickOne } from '../../base/random';
import { Time } from '../../engine/Time';
import type { DiscipleRecord, TalentSlot } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_SKILL_LIST, type DiscipleSkill, TALENT_SLOT_NUMBERS } from '../../members/DiscipleTypes';
import { getTalentDefinition } from '../../members/talents/TalentCatalog';
import { listTalentCandidates } from '../../members/talents/TalentDraws';
import {
  applyPermanentTalentEffect,
  promotePermanentTalentEffect,
} from '../../members/talents/TalentPermanentEffects';
import { TalentReshapeRepository } from '../../members/talents/TalentReshapeRepository';
import { raisesBoneRoot, type TalentDefinition } from '../../members/talents/TalentTypes';
import type { AwakeningEffect, PromotionEffect } from './MemberPillCatalog';
import { refreshBoneRootDerivedValues } from './spiritRootPills';

/** The chance that an awakened talent serves one of the member's strongest skills. */
const MATCHING_TALENT_CHANCE = 0.3;

export interface TalentAwakening {
  slot: number;
  talent: TalentDefinition;
  grade: Grade;
}

/**
 * An entry lacking either its talent or its grade counts as empty, so an awakening can take its
 * slot.
 */
function isAwakened(member: DiscipleRecord, slot: number): boolean {
  return member.talents.some(entry => entry.slot === slot && entry.talentId && entry.grade);
}

/**
 * Held talents whose definition can't be found are left out, because the empty array adds nothing
 * to the flattened list.
 */
function listAwakeningCandidates(member: DiscipleRecord): TalentDefinition[] {
  const held = member.talents.flatMap(({ talentId }) => getTalentDefinition(talentId) ?? []);
  return listTalentCandidates(member.spiritRootId, held);
}

/**
 * The kind of effect decides before the category: a combat talent that speeds up a craft serves
 * that craft, not `wudao`. Null means that the talent serves no skill and can never match.
 */
function getServedSkill({ category, effect }: TalentDefinition): DiscipleSkill | null {
  switch (effect.kind) {
    case 'skill_points':
      return effect.skill;
    case 'craft_save':
    case 'craft_speed':
    case 'craft_double':
      return effect.craft;
    case 'formation_strength':
      return 'zhenfa';
    case 'garden_yield':
    case 'lingtian_yield':
      return 'yaodao';
    default:
      return category === 'combat' ? 'wudao' : null;
  }
}

export function findAwakeningSlot(member: DiscipleRecord, { slots }: AwakeningEffect): number | null {
  return slots.find(slot => !isAwakened(member, slot)) ?? null;
}

/**
 * A gap in an earlier slot blocks the pill only if the effect brings a text for it; otherwise the
 * check goes on to the pill's own slots and then to the candidates.
 */
export function getAwakeningBlockReason(member: DiscipleRecord, effect: AwakeningEffect): string | null {
  const hasEarlierGap = TALENT_SLOT_NUMBERS.some(slot => slot < effect.slots[0] && !isAwakened(member, slot));
  if (hasEarlierGap && effect.earlierSlotsReason) return effect.earlierSlotsReason;
  if (findAwakeningSlot(member, effect) === null) return effect.slotsFullReason;
  return listAwakeningCandidates(member).length === 0 ? '当前没有符合灵根与互斥规则的可觉醒天赋' : null;
}

export function rollTalentAwakening(member: DiscipleRecord, effect: AwakeningEffect): TalentAwakening | null {
  const slot = findAwakeningSlot(member, effect);
  const candidates = listAwakeningCandidates(member);
  if (slot === null || candidates.length === 0) return null;

  // Several skills may tie for the highest value, and a talent serving any one of them matches.
  const highest = Math.max(...DISCIPLE_SKILL_LIST.map(skill => member.skills[skill]));
  const isMatching = (talent: TalentDefinition) => {
    const skill = getServedSkill(talent);
    return skill !== null && member.skills[skill] === highest;
  };
  // The roll chooses between the matching and the other candidates. If the chosen group is empty,
  // the pick falls back to all candidates, so 0.3 is the real chance only while both groups have
  // members.
  const wantsMatching = Time.random() < MATCHING_TALENT_CHANCE;
  const preferred = candidates.filter(talent => isMatching(talent) === wantsMatching);
  const talent = pickOne(Time.random, preferred.length > 0 ? preferred : candidates)!;
  // The index in `gradeTenths` is the rank in `GRADES`. With [0, 7, 3] the pool holds seven copies
  // of the second grade and three of the third, so an even pick gives 70% and 30%.
  const grades = effect.gradeTenths.flatMap((tenths, rank) => Array<Grade>(tenths).fill(GRADES[rank]));
  return { slot, talent, grade: pickOne(Time.random, grades)! };
}

/**
 * Replaces whatever the slot held and keeps the list sorted by slot. The permanent effect comes
 * before the refresh, which has to see the bone root as the talent leaves it.
 */
export function applyTalentAwakening(member: DiscipleRecord, { slot, talent, grade }: TalentAwakening): void {
  const others = member.talents.filter(entry => entry.slot !== slot);
  member.talents = [...others, { slot, talentId: talent.id, grade }].sort((a, b) => a.slot - b.slot);
  applyPermanentTalentEffect(member, slot, talent, grade);
  if (raisesBoneRoot(talent)) member.talentBonuses[slot].extraLifespan = refreshBoneRootDerivedValues(member);
}

/** The talent of the pill's source grade in the given slot, or in any slot when none is given. */
export function findPromotableTalent(
  member: DiscipleRecord,
  { fromGrade }: PromotionEffect,
  slot?: number,
): TalentSlot | null {
  // Without a slot the entry's slot is compared with itself and passes. Requiring a definition
  // here is what lets `promoteTalent` rely on finding one.
  const isPromotable = (entry: TalentSlot) =>
    entry.slot === (slot ?? entry.slot) && entry.grade === fromGrade && getTalentDefinition(entry.talentId);
  return member.talents.find(isPromotable) ?? null;
}

export function getPromotionBlockReason(
  member: DiscipleRecord,
  effect: PromotionEffect,
  slot?: number,
): string | null {
  // The comparison is by reference, so the member has to be the very object that the repository
  // holds, not a copy with the same id.
  if (DiscipleRepository.getById(member.id) !== member) return '成员启蒙入宗后可使用升品丹';
  if (TalentReshapeRepository.getPendingSlot(member.id) !== null) return '请先处理待选择的天赋洗练结果';
  if (findPromotableTalent(member, effect, slot)) return null;
  return `该丹药仅能将${GRADE_NAMES[effect.fromGrade]}天赋提升为${GRADE_NAMES[effect.toGrade]}`;
}

/**
 * The entry must be the one in `member.talents`, as `findPromotableTalent` returns it, since its
 * grade is changed in place. Years are added to those already booked for the slot, and the
 * constant random source takes chance out of the lifespan gain.
 */
export function promoteTalent(member: DiscipleRecord, entry: TalentSlot, effect: PromotionEffect): void {
  const talent = getTalentDefinition(entry.talentId)!;
  promotePermanentTalentEffect(member, entry.slot, talent, effect.fromGrade, effect.toGrade);
  entry.grade = effect.toGrade;
  if (raisesBoneRoot(talent)) {
    member.talentBonuses[entry.slot].extraLifespan += refreshBoneRootDerivedValues(member, () => 0);
  }
}
