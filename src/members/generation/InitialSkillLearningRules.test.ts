/*
 * Checks the learning multiplier drawn from an initial skill, the restoring of stored values and
 * the text shown for a worker. Details are compared by wording and line position, so rewording or
 * reordering them breaks these tests.
 */
import { describe, expect, it } from 'vitest';
import {
  getInitialSkillLearningInfo,
  getInitialSkillLearningMultiplier,
  restoreInitialCoreStats,
  restoreInitialSkills,
} from './InitialSkillLearningRules';

describe('learning by the skills of birth', () => {
  it('runs from a quarter to double speed', () => {
    // 65 gives 65 / 80 = 0.8125 and 400 stops at 2. Null and -1 are invalid and give 1, not the
    // minimum that 0 gets.
    const values = [0, 20, 65, 80, 100, 160, 400, null, -1];
    expect(values.map(getInitialSkillLearningMultiplier)).toEqual([0.25, 0.25, 0.8125, 1, 1.25, 2, 2, 1, 1]);
  });

  it('restores valid values, then those of the fallback', () => {
    // 600 is valid but capped, so its fallback of 70 goes unused; -3 is rejected and takes it.
    const saved = { wudao: 600, dandao: -3, fulu: Number.NaN, extra: 1 };
    expect(restoreInitialSkills(saved, { wudao: 70, dandao: 70 })).toEqual({ wudao: 500, dandao: 70 });
    expect(restoreInitialSkills(null)).toEqual({});
    expect(restoreInitialCoreStats({ insight: 50, prestige: 80 })).toEqual({ insight: 50 });
  });

  it('reports the rate, which is locked for a running batch', () => {
    const member = { initialSkills: { lianqi: 120 } };
    const idle = getInitialSkillLearningInfo(member, 'lianqi');
    expect(idle.tag).toBe('初始 ×1.5');
    expect(idle.details.split('\n')).toHaveLength(7);
    expect(idle.details).toContain('初始炼器 120，学习倍率 ×1.5。');

    const running = getInitialSkillLearningInfo(member, 'lianqi', { initialSkill: 40 }, true);
    expect([running.tag, running.details.split('\n')[2]]).toEqual([
      '初始 ×0.5',
      '本轮熟练度按 ×0.5 计算，开工时锁定。',
    ]);
    // A snapshot without the field, unlike one with 40, marks an old batch.
    const old = getInitialSkillLearningInfo(member, 'lianqi', {}, true);
    expect([old.tag, old.details.split('\n')[2]]).toEqual(['旧制 ×1', '旧批次保留原收益；下次开工按 ×1.5。']);
    const missing = getInitialSkillLearningInfo(member, 'fulu');
    expect([missing.tag, missing.details.split('\n')[0]]).toEqual([
      '初始 ×1',
      '初始技艺资料缺失：兼容按 ×1 计算。',
    ]);
  });
});
