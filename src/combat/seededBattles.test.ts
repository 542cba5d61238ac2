/*
 * Fights seeded battles in bulk, on one sect that is loaded once and shared by both tests, to
 * check their results and their repeatability.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { loadBareSect } from '../testing';
import { createTestBattle } from '../testing/combat/createTestBattle';
import { fightCheckedBattle, fightInterruptedBattle } from '../testing/combat/fightTestBattle';

describe('battles of all grades', () => {
  beforeAll(() => {
    loadBareSect(12);
  });

  it('end with finite numbers, downed fighters inactive and every item used once', () => {
    const outcomes = new Set<string>();
    for (let seed = 1; seed <= 300; seed++) {
      outcomes.add(fightCheckedBattle(createTestBattle(seed)).result.outcome);
    }
    // Sorting makes the check independent of which outcome came up first; both must occur among
    // the seeds.
    expect([...outcomes].sort()).toEqual(['defeat', 'victory']);
  });

  it('are the same in one go and in pieces, with loads in the middle of a day', () => {
    for (let seed = 1; seed <= 150; seed++) {
      const whole = fightCheckedBattle(createTestBattle(seed));
      // Each run gets its own battle from the same seed, so the first fight can't affect the
      // second.
      expect(fightInterruptedBattle(createTestBattle(seed), seed), `seed ${seed}`).toEqual(whole);
    }
  });
});
