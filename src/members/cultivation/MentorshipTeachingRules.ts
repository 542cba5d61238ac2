import { isNumberFrom, isOneOf, readFields } from '../../base/fields';
import { clamp } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import type { DiscipleRecord, MentorshipTeaching } from '../DiscipleRecord';
import type { DiscipleSkill } from '../DiscipleTypes';
import { capCultivationAttribute, DISCIPLE_ATTRIBUTE_CAP } from '../stats/DiscipleAttributeRules';

/** What a master can teach. */
export const MENTORSHIP_SKILLS = Object.freeze([
  'wudao',
  'dandao',
  'lianqi',
  'zhenfa',
  'fulu',
  'yaodao',
] as const satisfies readonly DiscipleSkill[]);
export type MentorshipSkill = (typeof MENTORSHIP_SKILLS)[number];

/** The time needed to learn the full drawn gain. */
export const MENTORSHIP_TEACHING_MONTHS = 1200;
export const MENTORSHIP_TEACHING_RULE_TEXT =
  '所选技艺百年成长1～50点，拜师时只抽一次。无需干活；师授独立相加，不受功法放大。';

const MAX_GAIN = 50;
/** The lowest gain of a high draw; low draws stay below it. */
const HIGH_GAIN = 30;

type Apprentice = Pick<DiscipleRecord, 'mentor' | 'status' | 'fallenAtMonth'>;

/** The points that an apprentice has learnt so far; death ends the lessons. */
export function getMentorshipTeachingGain(
  member: Apprentice,
  skill: DiscipleSkill,
  month = GameTimeService.totalMonths,
): number {
  const { mentor } = member;
  if (mentor?.teaching?.skill !== skill) return 0;
  const end =
    member.status === 'fallen' ? Math.min(month, member.fallenAtMonth ?? mentor.startedAtMonth) : month;
  const elapsed = clamp(end - mentor.startedAtMonth, 0, MENTORSHIP_TEACHING_MONTHS);
  return Math.floor((mentor.teaching.totalGain * elapsed) / MENTORSHIP_TEACHING_MONTHS);
}

/** A person's skill without technique and talent bonuses, used to compare master and apprentice. */
export function getMentorshipOwnSkill(
  member: Apprentice & Pick<DiscipleRecord, 'skills'>,
  skill: DiscipleSkill,
): number {
  return capCultivationAttribute(member.skills[skill] + getMentorshipTeachingGain(member, skill));
}

function getLearningAptitude({ initialCoreStats }: DiscipleRecord, skill: DiscipleSkill): number {
  const { boneRoot, insight, divineSense, daoHeart, fortune } = initialCoreStats ?? {};
  const body = capCultivationAttribute(skill === 'wudao' ? boneRoot : divineSense);
  const mind = capCultivationAttribute(insight);
  return (3 * mind + 3 * body + capCultivationAttribute(daoHeart) + capCultivationAttribute(fortune)) / 8;
}

/** From 0.05 to 0.95. It grows with the master's lead in the skill and with the aptitude of both. */
export function getMentorshipTeachingHighChance(
  apprentice: DiscipleRecord,
  mentor: DiscipleRecord,
  skill: DiscipleSkill,
): number {
  const gap = Math.max(0, getMentorshipOwnSkill(mentor, skill) - getMentorshipOwnSkill(apprentice, skill));
  const aptitude = getLearningAptitude(apprentice, skill);
  const mentorInsight = capCultivationAttribute(mentor.insight);
  return (
    0.05 +
    (gap / DISCIPLE_ATTRIBUTE_CAP) *
      0.9 *
      (0.5 + (0.5 * aptitude) / DISCIPLE_ATTRIBUTE_CAP) *
      (0.8 + (0.2 * mentorInsight) / DISCIPLE_ATTRIBUTE_CAP)
  );
}

/** Maps a fraction from 0 to 1 to a value in the range. */
function pickWithin(lowest: number, highest: number, share: number): number {
  return Math.min(highest, lowest + Math.floor(share * (highest - lowest + 1)));
}

/** Drawn once, when the mentorship begins, and then stored. */
export function drawMentorshipTeaching(
  apprentice: DiscipleRecord,
  mentor: DiscipleRecord,
  skill: MentorshipSkill,
): MentorshipTeaching {
  const highChance = getMentorshipTeachingHighChance(apprentice, mentor, skill);
  const roll = Time.random();
  const totalGain =
    roll < highChance
      ? pickWithin(HIGH_GAIN, MAX_GAIN, roll / highChance)
      : pickWithin(1, HIGH_GAIN - 1, (roll - highChance) / (1 - highChance));
  return { skill, totalGain };
}

/** Validates a stored teaching; undefined when it is invalid. */
export function restoreMentorshipTeaching(value: unknown): MentorshipTeaching | undefined {
  const { skill, totalGain } = readFields<MentorshipTeaching>(value);
  const isSound =
    isOneOf(skill, MENTORSHIP_SKILLS) &&
    isNumberFrom(1, totalGain) &&
    Number.isInteger(totalGain) &&
    totalGain <= MAX_GAIN;
  return isSound ? { skill, totalGain } : undefined;
}
