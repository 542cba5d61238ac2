/*
 * Pins down how skill, spirit root and talents add up to a recommended specialty, and how its lead
 * decides the wording of the hint. The expected scores rest on the real root and talent tables, so
 * changing those can change the numbers here. The last test covers the skills given to the guided
 * recruit.
 */
import { describe, expect, it } from 'vitest';
import type { DiscipleRecord } from '../DiscipleRecord';
import {
  applyOpeningGuidedSpecialty,
  evaluateDiscipleSpecialty,
  formatDiscipleSpecialtyHint,
} from './DiscipleSpecialtyRecommendation';

const NO_SKILLS = { wudao: 0, dandao: 0, lianqi: 0, zhenfa: 0, fulu: 0, yaodao: 0, waiwu: 0 };

function candidate(skills: Partial<DiscipleRecord['skills']>, talents: DiscipleRecord['talents'] = []) {
  // With no skills, this root scores 19 points for 炼丹 and 11 for 武道.
  return { spiritRootId: 'five_element_mixed', skills: { ...NO_SKILLS, ...skills }, talents };
}

describe('specialty recommendation', () => {
  it('weighs skill, root and talents', () => {
    const talents = [1, 2].map(slot => ({ slot, talentId: 'danxin_miaoshou', grade: 'immortal' as const }));
    // 0.5 × 60 for skill, 0.3 × about 62 for the root and 0.2 × 100 for the two talents make about
    // 68.6, which rounds to 69.
    const { primary } = evaluateDiscipleSpecialty(candidate({ dandao: 60 }, talents));
    expect(primary).toEqual({
      specialty: 'dandao',
      score: 69,
      skillScore: 60,
      rootScore: 62,
      talentScore: 100,
    });
  });

  it('calls a lead of less than 6 a close choice', () => {
    const hintOf = (wudao: number) =>
      formatDiscipleSpecialtyHint(evaluateDiscipleSpecialty(candidate({ wudao })));
    // Against the 19 points of 炼丹, a skill of 28 gives 14 + 11 = 25, a lead of 6 and a clear
    // choice. A skill of 26 gives 24 and a lead of 5.
    expect([hintOf(28), hintOf(26), hintOf(0)]).toEqual(['擅长 · 武道', '兼擅 · 武／丹', '兼擅 · 丹／阵']);
  });

  it('keeps the order of skills between equals, and has no hint without a root', () => {
    const { candidates } = evaluateDiscipleSpecialty(candidate({}));
    const equals = candidates.filter(({ score }) => score === 18).map(({ specialty }) => specialty);
    expect(equals).toEqual(['zhenfa', 'yaodao']);
    const rootless = { ...candidate({ wudao: 90 }), spiritRootId: 'none' };
    expect(formatDiscipleSpecialtyHint(evaluateDiscipleSpecialty(rootless))).toBe('倾向 · 均衡');
  });

  it('makes the guided recruit a master of one art', () => {
    const member = { skills: { ...NO_SKILLS, wudao: 45, zhenfa: 12, fulu: 7 } };
    applyOpeningGuidedSpecialty(member, 'zhenfa');
    // The chosen skill is raised to 100, 45 is cut to 20, and 7 stays because it is already below
    // the cap.
    expect(member.skills).toEqual({ ...NO_SKILLS, wudao: 20, zhenfa: 100, fulu: 7 });
  });
});
