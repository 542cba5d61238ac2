/*
 * Checks what an apprentice gains from a master over time, how the total gain is drawn, and which
 * stored teachings survive loading. The draw depends on a chance computed from both people and on
 * one random roll, which the tests replace to reach exact boundaries. The gain learnt so far is
 * derived from months and never stored.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../DiscipleRecord';
import { generateDisciple } from '../generation/DiscipleGenerator';
import {
  drawMentorshipTeaching,
  getMentorshipOwnSkill,
  getMentorshipTeachingGain,
  getMentorshipTeachingHighChance,
  restoreMentorshipTeaching,
} from './MentorshipTeachingRules';

/**
 * Starts as a function that does nothing, because the hook also runs after tests that leave the
 * random source alone.
 */
let restoreRandom = () => {};
afterEach(() => restoreRandom());

function createApprentice(totalGain: number): DiscipleRecord {
  const teaching = { skill: 'wudao' as const, totalGain };
  return {
    ...generateDisciple({ seed: 1 }),
    mentor: { rosterIndex: 0, name: '沈无尘', startedAtMonth: 100, teaching },
  };
}

describe('mentorship teaching', () => {
  it('is learnt evenly over a hundred years and ends with death', () => {
    const apprentice = createApprentice(50);
    const gainAt = (month: number) => getMentorshipTeachingGain(apprentice, 'wudao', month);
    // Month 50 lies before the start at 100 and is clamped to 0. Month 700 is halfway: 50 × 600 /
    // 1200 = 25.
    expect([50, 100, 700, 1300, 9999].map(gainAt)).toEqual([0, 0, 25, 50, 50]);
    expect(getMentorshipTeachingGain(apprentice, 'dandao', 1300)).toBe(0);

    apprentice.status = 'fallen';
    apprentice.fallenAtMonth = 400;
    // Death at month 400 leaves 300 months of lessons: 50 × 300 / 1200 = 12.5, rounded down.
    // Without a known month of death, the lessons count as ended when they began.
    expect(gainAt(9999)).toBe(12);
    apprentice.fallenAtMonth = null;
    expect(gainAt(9999)).toBe(0);
  });

  it('draws high more often from a better master', () => {
    const apprentice = generateDisciple({ seed: 1 });
    const mentor = generateDisciple({ seed: 2 });
    mentor.skills.wudao = apprentice.skills.wudao;
    // Equal skill leaves no gap, so only the base chance remains, whatever the aptitudes are.
    expect(getMentorshipTeachingHighChance(apprentice, mentor, 'wudao')).toBe(0.05);

    apprentice.skills.wudao = 0;
    apprentice.initialCoreStats = {
      boneRoot: 500,
      insight: 500,
      divineSense: 0,
      daoHeart: 500,
      fortune: 500,
    };
    // The gap, the aptitude and the master's insight are now all at the cap, so the chance is 0.05
    // + 0.9. The missing divine sense does not matter, since wudao uses bone root instead.
    mentor.skills.wudao = 500;
    mentor.insight = 500;
    expect(getMentorshipTeachingHighChance(apprentice, mentor, 'wudao')).toBeCloseTo(0.95, 12);
    mentor.skills.dandao = 500;
    apprentice.skills.dandao = 0;
    // Without divine sense, craft aptitude is halved: (1500 + 0 + 1000) / 8 = 312.5.
    expect(getMentorshipTeachingHighChance(apprentice, mentor, 'dandao')).toBeCloseTo(
      0.05 + 0.9 * 0.8125,
      12,
    );
  });

  // A roll below the chance is rescaled over 30 to 50, the rest over 1 to 29. The roll of exactly
  // 0.05 already belongs to the low range.
  it.each([
    [0, 30],
    [0.0499999, 50],
    [0.05, 1],
    [0.9999999, 29],
  ])('turns a roll of %s at a chance of 0.05 into %s points', (roll, totalGain) => {
    restoreRandom = Time.replace({ random: () => roll });
    const person = generateDisciple({ seed: 1 });
    // The same person on both sides makes the gap 0, which fixes the chance at 0.05.
    expect(drawMentorshipTeaching(person, person, 'fulu')).toEqual({ skill: 'fulu', totalGain });
  });

  it('counts towards what a person can do by itself, up to the cap', () => {
    const apprentice = createApprentice(50);
    // A start this early means that the full 50 points are learnt at any current month from 0 on;
    // 480 + 50 is then capped.
    apprentice.mentor!.startedAtMonth = -1200;
    apprentice.skills.wudao = 480;
    expect(getMentorshipOwnSkill(apprentice, 'wudao')).toBe(500);
  });

  it('drops stored teachings that cannot be', () => {
    expect(restoreMentorshipTeaching({ skill: 'yaodao', totalGain: 50, x: 1 })).toEqual({
      skill: 'yaodao',
      totalGain: 50,
    });
    const damaged = [
      null,
      'wudao',
      { skill: 'waiwu', totalGain: 5 },
      ...[0, 51, 2.5, '5'].map(totalGain => ({ skill: 'wudao', totalGain })),
    ];
    expect(damaged.map(restoreMentorshipTeaching)).toEqual(damaged.map(() => undefined));
  });
});
