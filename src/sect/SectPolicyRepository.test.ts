/*
 * Takes one game through a first change of policy and the wait for the next, with a reload in
 * between to show that the cooldown survives in the save.
 */
import { expect, it } from 'vitest';
import { passMonths, reloadGame, startGame } from '../testing';
import { SectPolicyRepository as Policy } from './SectPolicyRepository';

it('changes the policy at once the first time, then every twelve months', async () => {
  await startGame();
  // A new game is benevolent, and its 10 percent turn 0.5 into 0.55.
  expect(Policy.applyLoyaltyRecoveryRate(0.5)).toBeCloseTo(0.55);
  expect(Policy.applyLoyaltyRecoveryRate(-1)).toBe(0);
  expect(Policy.setPolicy('benevolent')).toEqual({ ok: false, reason: '当前门风已是宽仁厚德' });
  expect(Policy.setPolicy('strict').ok).toBe(true);
  expect(Policy.setPolicy('carefree')).toEqual({ ok: false, reason: '门风尚需12个月方可改换' });
  await passMonths(11);
  await reloadGame();
  expect(Policy.getCultivationSpeedBonusPercent()).toBe(5);
  expect(Policy.setPolicy('carefree')).toEqual({ ok: false, reason: '门风尚需1个月方可改换' });
  await passMonths(1);
  expect(Policy.setPolicy('carefree').ok).toBe(true);
});
