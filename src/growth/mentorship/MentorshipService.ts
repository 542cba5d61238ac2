import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { compareNames } from '../../base/collation';
import { isOneOf } from '../../base/fields';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  drawMentorshipTeaching,
  getMentorshipOwnSkill,
  MENTORSHIP_SKILLS,
  type MentorshipSkill,
} from '../../members/cultivation/MentorshipTeachingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import { isLiving } from '../../members/membership';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { getMentorshipBonusPercent } from '../../production/proficiency/ProductionProficiencyRules';

function findLiving(memberId: string): DiscipleRecord | null {
  const member = DiscipleRepository.getById(memberId);
  return member && isLiving(member) ? member : null;
}

/** The chosen skill if the mentor leads in it; without a choice, the first one in which the mentor leads. */
function findTeachableSkill(
  disciple: DiscipleRecord,
  mentor: DiscipleRecord,
  chosen?: MentorshipSkill,
): MentorshipSkill | undefined {
  return (chosen ? [chosen] : MENTORSHIP_SKILLS).find(
    skill => getMentorshipOwnSkill(mentor, skill) > getMentorshipOwnSkill(disciple, skill),
  );
}

/** Follows the mentor's own line of mentors, which must not lead back to the disciple. */
function getLineageBlockReason(disciple: DiscipleRecord, mentor: DiscipleRecord): string | null {
  const visited = new Set<DiscipleRecord>();
  let current: DiscipleRecord | null = mentor;
  while (current) {
    if (current === disciple) return '不能拜自己的徒弟或后辈为师';
    const isDamaged = visited.has(current) || (current.mentor?.rosterIndex ?? 0) < 0;
    if (isDamaged) return '该人物的师承资料异常，暂不能拜师';
    visited.add(current);
    current = MentorshipService.getMentor(current);
  }
  return null;
}

/** A member takes at most one mentor in a lifetime, and a mentor at most one disciple. */
export class MentorshipService {
  /** The member's best teachable skill. */
  static getPreferredSkill(member: DiscipleRecord): MentorshipSkill {
    const rate = (skill: MentorshipSkill) => getEffectiveDiscipleSkill(member, skill);
    return MENTORSHIP_SKILLS.reduce((best, skill) => (rate(skill) > rate(best) ? skill : best));
  }

  /** Finds a fallen mentor too, but not one who has left the sect. */
  static getMentor(member: DiscipleRecord): DiscipleRecord | null {
    return DiscipleRepository.getByRosterIndex(member.mentor?.rosterIndex);
  }

  /** Includes the fallen. */
  static listDisciples(memberId: string): DiscipleRecord[] {
    const rosterIndex = DiscipleRepository.getRosterIndex(memberId);
    return DiscipleRepository.listAll().filter(({ mentor }) => mentor?.rosterIndex === rosterIndex);
  }

  /** How much faster the member gains production proficiency in a craft while both are alive: 0 to 50. */
  static getSkillBonusPercent(member: DiscipleRecord, skill: DiscipleSkill): number {
    if (skill === 'wudao' || !isOneOf(skill, MENTORSHIP_SKILLS) || !isLiving(member)) return 0;
    const mentor = MentorshipService.getMentor(member);
    if (!mentor || !isLiving(mentor)) return 0;
    return getMentorshipBonusPercent(mentor.skills[skill], member.skills[skill]);
  }

  static getStartBlockReason(memberId: string): string | null {
    if (!getCurrentSave()) return '当前存档尚未就绪';
    const member = findLiving(memberId);
    if (!member) return '只有已入册的在世宗门成员可以拜师';
    return member.mentor ? '师承伴随一生，不能解除或更换师父' : null;
  }

  static getPairBlockReason(discipleId: string, mentorId: string, skill?: MentorshipSkill): string | null {
    const startReason = MentorshipService.getStartBlockReason(discipleId);
    if (startReason) return startReason;
    const disciple = findLiving(discipleId)!;
    const mentor = findLiving(mentorId);
    if (!mentor) return '师父必须是已入册的在世宗门成员';
    if (mentor === disciple) return '不能拜自己为师';
    if (mentor.hasAcceptedDisciple) return '该师父已收徒，每位师父终身只能收一名弟子';
    if (!findTeachableSkill(disciple, mentor, skill)) {
      return skill
        ? '师父在所选方向的自身技艺必须高于弟子（含已获师授，不含功法）'
        : '师父至少有一项可指导的自身技艺高于弟子';
    }
    return getLineageBlockReason(disciple, mentor);
  }

  /** The possible mentors, the best in the skill first. */
  static listCandidates(discipleId: string, skill: MentorshipSkill = 'dandao'): DiscipleRecord[] {
    return DiscipleRepository.listLiving()
      .filter(({ id }) => MentorshipService.getPairBlockReason(discipleId, id, skill) === null)
      .map(member => ({ member, value: getEffectiveDiscipleSkill(member, skill) }))
      .sort((a, b) => b.value - a.value || compareNames(a.member.name, b.member.name))
      .map(({ member }) => member);
  }

  /** Pairs the two for life and draws the teaching, which is never drawn again. */
  static establish(discipleId: string, mentorId: string, skill?: MentorshipSkill): ActionResult {
    const reason = MentorshipService.getPairBlockReason(discipleId, mentorId, skill);
    if (reason) return refuse(reason);
    const disciple = findLiving(discipleId)!;
    const mentor = findLiving(mentorId)!;
    disciple.mentor = {
      rosterIndex: DiscipleRepository.getStableIndexOf(mentor)!,
      name: mentor.name,
      startedAtMonth: GameTimeService.totalMonths,
      teaching: drawMentorshipTeaching(disciple, mentor, findTeachableSkill(disciple, mentor, skill)!),
    };
    mentor.hasAcceptedDisciple = true;
    DiscipleRepository.notifyRuntimeChanged(mentor);
    DiscipleRepository.notifyRuntimeChanged(disciple);
    return succeed();
  }
}
