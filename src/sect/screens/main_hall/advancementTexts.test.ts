/*
 * Checks the number format and the benefit list that the advancement card and its popup show. The
 * peak test needs a started game, because the benefit list reads the unlocked peaks from the save.
 */
import { expect, it } from 'vitest';
import { currentSave, startGame } from '../../../testing';
import { SECT_ADVANCEMENT_REQUIREMENTS } from '../../SectAdvancementTable';
import { formatProgress, getSectAdvancementBenefits } from './advancementTexts';

// Digits are cut and not rounded: 299,999 stays 29.9万 instead of becoming 30万, and NaN reads as 0.
it.each([
  [Number.NaN, '0'],
  [9999.7, '9999'],
  [12_345, '1.23万'],
  [100_000, '10万'],
  [299_999, '29.9万'],
  [1_150_000, '1.15百万'],
  [62_500_000, '62.5百万'],
  [250_000_000, '2.5亿'],
  [123.9e8, '123亿'],
])('writes %d as %s', (value, expected) => {
  expect(formatProgress(value)).toBe(expected);
});

it('never writes a value just short of a requirement like the requirement', () => {
  for (const { requiredPrestige, requiredCombatPower } of SECT_ADVANCEMENT_REQUIREMENTS) {
    for (const required of [requiredPrestige, requiredCombatPower]) {
      expect(formatProgress(required - 1)).not.toBe(formatProgress(required));
    }
  }
});

it('promises a peak only at the levels that grant one, and only while one is closed', async () => {
  await startGame();
  // The peak benefit is added last, so the last preview shows whether it was promised.
  const lastPreview = (to: number) => getSectAdvancementBenefits(to - 1, to).at(-1)?.preview;
  const { unlockedPeaks } = currentSave().sect;
  expect(unlockedPeaks).toHaveLength(2);
  expect([lastPreview(8), lastPreview(7)]).toEqual([
    '获得1个可自由选择的开峰名额',
    '专业建筑等级上限 4 → 6级',
  ]);
  // Opens the remaining peaks, after which level 8 ends with the line before it.
  currentSave().sect.unlockedPeaks.push('dan', 'wu', 'qi', 'fu', 'zhen');
  expect(lastPreview(8)).toBe('山门候选人高品灵根概率提升');
});
