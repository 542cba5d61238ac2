/*
 * Checks the mentorship rules against a real save that is loaded afresh in month 7 before each
 * test. Members are added with chosen skill values, paired through the service, and then read back
 * from their records or from the refusal texts. The skills a test leaves out keep their starting
 * values, and several expected results depend on these.
 */
import { beforeEach, expect, it } from 'vitest';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { addCultivator, loadNewSave, reloadSave } from '../../testing';
import { MentorshipService } from './MentorshipService';

function addSkilled(skills: Partial<DiscipleRecord['skills']> = {}): DiscipleRecord {
  const member = addCultivator();
  Object.assign(member.skills, skills);
  return member;
}

beforeEach(() => {
  loadNewSave({ month: 7 });
});

it('pairs in the first skill in which the mentor leads, for life', () => {
  const [disciple, mentor, other] = [addSkilled(), addSkilled({ lianqi: 90, fulu: 200 }), addSkilled()];
  expect(MentorshipService.establish(disciple.id, mentor.id).ok).toBe(true);
  // The mentor's fulu is higher, but lianqi is taken: without a choice the order of the skill list
  // decides, not the size of the lead.
  expect(disciple.mentor).toMatchObject({
    name: mentor.name,
    startedAtMonth: 7,
    teaching: { skill: 'lianqi' },
  });
  expect(MentorshipService.getPreferredSkill(addSkilled({ fulu: 400, waiwu: 500 }))).toBe('fulu');

  DiscipleRepository.markFallen(disciple.id);
  reloadSave();
  expect(MentorshipService.listDisciples(mentor.id).map(({ id }) => id)).toEqual([disciple.id]);
  expect(MentorshipService.getPairBlockReason(other.id, mentor.id)).toContain('该师父已收徒');
});

it('speeds up crafts by half the lead while the mentor lives', () => {
  const [disciple, mentor] = [addSkilled(), addSkilled({ wudao: 90, dandao: 90, fulu: 300, yaodao: 10 })];
  MentorshipService.establish(disciple.id, mentor.id, 'wudao');
  const skills = ['wudao', 'dandao', 'fulu', 'yaodao'] as const;
  // The 20 in dandao is half of a lead of 40. The far larger lead in fulu stops at 50, wudao is
  // excluded although it is the skill taught, and in yaodao the mentor is behind.
  expect(skills.map(skill => MentorshipService.getSkillBonusPercent(disciple, skill))).toEqual([
    0, 20, 50, 0,
  ]);
  DiscipleRepository.markFallen(mentor.id);
  expect(MentorshipService.getSkillBonusPercent(disciple, 'dandao')).toBe(0);
  expect(MentorshipService.getStartBlockReason(disciple.id)).toBe('师承伴随一生，不能解除或更换师父');
});

it('refuses oneself, a weaker mentor, a junior of the same line and a damaged line', () => {
  const [elder, middle, junior] = [
    addSkilled({ dandao: 90 }),
    addSkilled({ dandao: 70 }),
    addSkilled({ fulu: 99 }),
  ];
  // The method can be detached because it calls its siblings through the class name, not through
  // `this`.
  const reason = MentorshipService.getPairBlockReason;
  expect(reason(elder.id, elder.id)).toBe('不能拜自己为师');
  expect(reason(elder.id, middle.id)).toBe('师父至少有一项可指导的自身技艺高于弟子');
  expect(reason(elder.id, junior.id, 'dandao')).toContain('所选方向');
  // The line now runs from junior to middle to elder, so following junior's mentors leads back to
  // elder.
  MentorshipService.establish(middle.id, elder.id);
  MentorshipService.establish(junior.id, middle.id);
  expect(reason(elder.id, junior.id)).toBe('不能拜自己的徒弟或后辈为师');
  // The walk meets the negative index at middle, before it could reach elder.
  middle.mentor!.rosterIndex = -1;
  expect(reason(elder.id, junior.id)).toContain('师承资料异常');
});

it('lists the mentors who lead in the skill, the best first', () => {
  // The fourth member equals the disciple's 200 and must be missing from the result, since a
  // mentor has to be strictly better.
  const [disciple, good, best] = [200, 210, 300, 200].map(zhenfa => addSkilled({ zhenfa }));
  expect(MentorshipService.listCandidates(disciple.id, 'zhenfa')).toEqual([best, good]);
});
