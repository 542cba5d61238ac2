/*
 * Formats the mentor, the dao partner and the expected benefits of a mentorship as short texts.
 * Relations outlive the people in them, so the name stored with a relation stands in when a record
 * can no longer be found. formatDaoPartnerValue puts a running promotion before the latest
 * relationship and passes either through withRemark.
 */
import { roundTo } from '../../base/rounding';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import {
  getMentorshipTeachingHighChance,
  type MentorshipSkill,
} from '../../members/cultivation/MentorshipTeachingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isFallen } from '../../members/membership';
import { getMentorshipBonusPercent } from '../../production/proficiency/ProductionProficiencyRules';

export function formatMentorValue(member: DiscipleRecord): string {
  if (!member.mentor) return '尚未拜师';
  const mentor = MentorshipService.getMentor(member);
  if (!mentor) return `${member.mentor.name}（离宗或失联）`;
  return isFallen(mentor) ? `${mentor.name}（已故）` : mentor.name;
}

/** Appends the remark in brackets, with the invitation to tap if the partner can be shown. */
function withRemark(value: string, remark: string | null, partner: DiscipleRecord | null): string {
  // filter drops a null remark and a missing partner: 子嗣已满 with a partner gives （子嗣已满，点击查看）, and
  // neither gives no brackets.
  const remarks = [remark, partner && '点击查看'].filter(Boolean);
  return remarks.length > 0 ? `${value}（${remarks.join('，')}）` : value;
}

function getBondRemark(member: DiscipleRecord, partner: DiscipleRecord | null): string | null {
  // Death comes first and hides the remark on children. Without a record of the woman, as when a
  // man's partner has left, there is no limit to look up and the result is null.
  if (isFallen(member) || (partner && isFallen(partner))) return '缘尽';
  const woman = member.gender === 'female' ? member : partner;
  return woman && SectOffspringService.hasReachedPregnancyLimit(woman.id) ? '子嗣已满' : null;
}

export function formatDaoPartnerValue(member: DiscipleRecord): string {
  const promotion = DaoPartnerService.getPendingPromotion(member.id);
  const relation = promotion ?? DaoPartnerService.getLatestRelationship(member.id);
  if (!relation) return '无';
  const { partner, partnerName } = relation;
  const name = partner?.name ?? partnerName;
  return promotion
    ? withRemark(`与${name}促成中`, `剩余${promotion.remainingMonths}月`, partner)
    : withRemark(name, getBondRemark(member, partner), partner);
}

export function formatProficiencyBonus(percent: number): string {
  return `+${roundTo(percent, 1)}%`;
}

/** What a member could expect from this mentor: the chance of a high teaching draw, and the proficiency bonus. */
export function formatProspects(disciple: DiscipleRecord, mentor: DiscipleRecord, skill: MentorshipSkill) {
  // The chance comes as a fraction, so 0.125 reads 12.5%. The bonus compares the stored skills,
  // not the effective ones the panel lists.
  return {
    highChance: `${roundTo(100 * getMentorshipTeachingHighChance(disciple, mentor, skill), 1)}%`,
    bonus: formatProficiencyBonus(getMentorshipBonusPercent(mentor.skills[skill], disciple.skills[skill])),
  };
}
