// Not built yet: proficiency gained by production; until then only the mentor's share in it.
import { clamp } from '../../base/rounding';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../members/stats/DiscipleAttributeRules';

const MAX_MENTORSHIP_BONUS_PERCENT = 50;

/** How much faster an apprentice gains proficiency, in any craft: half of the mentor's lead. */
export function getAlchemyMentorshipBonusPercent(mentorSkill: number, memberSkill: number): number {
  if (!Number.isFinite(mentorSkill) || !Number.isFinite(memberSkill)) return 0;
  const lead = clamp(mentorSkill, 0, DISCIPLE_ATTRIBUTE_CAP) - clamp(memberSkill, 0, DISCIPLE_ATTRIBUTE_CAP);
  return clamp(lead / 2, 0, MAX_MENTORSHIP_BONUS_PERCENT);
}
