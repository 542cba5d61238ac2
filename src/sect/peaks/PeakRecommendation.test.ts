/*
 * Checks the peak scores against real catalog techniques: the weighted sum with its reasons, the
 * realm limit on owned techniques, and roots that cannot practise a peak's techniques or are
 * unknown.
 */
import { expect, it } from 'vitest';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import { createTestMember } from '../../testing';
import { evaluatePeakRecommendation, evaluatePeakRecommendationScore } from './PeakRecommendation';

const findFireAlchemy = (grade: string) =>
  GONGFA_CATALOG.find(each => each.grade === grade && each.focus === 'alchemy' && each.attribute === 'fire')!;

it('weighs skill, root, library and current technique, and says why', () => {
  const gongfa = findFireAlchemy('common');
  // The skill of 150 is capped at 100. The same technique is both owned and current, so it brings
  // the library value of 50 and the bonus of 5.
  const member = createTestMember({ realm: 1, skills: { dandao: 150 }, currentGongfaId: gongfa.id });
  const result = evaluatePeakRecommendation(member, [gongfa]);
  // 0.45 × 100 + 0.35 × 79.1 + 0.1 × 78 + 0.1 × 50 + 5
  expect(result).toMatchObject({ recommendedPeak: 'dan', recommendedScore: 90, isCloseChoice: false });
  expect(result.candidates[0].reasons).toEqual([
    '火灵根可修火系丹峰传承',
    '丹道100，灵根专业适性79',
    '藏经阁已有匹配功法',
    '当前主修与本峰方向一致',
  ]);
});

it('counts only techniques that reach the realm of the member', () => {
  const member = createTestMember({ realm: 30 });
  const scores = ['refined', 'spirit'].map(
    grade => evaluatePeakRecommendationScore(member, [findFireAlchemy(grade)], 'dan')?.inheritanceScore,
  );
  // At realm 30 the refined technique no longer reaches far enough and counts as nothing, while
  // the spirit one gives its full 70.
  expect(scores).toEqual([0, 70]);
});

it('never recommends a peak whose techniques the root cannot practise', () => {
  const member = createTestMember({ spiritRootId: 'ice', skills: { dandao: 100 } });
  const { candidates, recommendedPeak } = evaluatePeakRecommendation(member, []);
  // The candidate stays in the list with a score of 0 despite a skill of 100; only the
  // recommendation passes over it.
  expect(candidates[0]).toMatchObject({
    eligible: false,
    score: 0,
    reasons: ['冰灵根不存在可修的丹峰传承路线'],
  });
  expect(recommendedPeak).toBe('wu');
  member.spiritRootId = 'unknown';
  expect(evaluatePeakRecommendation(member, [])).toMatchObject({ recommendedPeak: null, candidates: [] });
});
