/*
 * Checks against a running game that a captured force blocks further settlements and that its
 * pending state survives a reload.
 */
import { expect, test } from 'vitest';
import { reloadGame, startGame } from '../testing';
import { ForceSettlementService as Settlement } from './ForceSettlementService';

const [FIRST, SECOND] = ['kunlun_shengdi', 'taixu_xianmen'];

test('only one captured force awaits a decision, also after a reload', async () => {
  await startGame({ month: 30 });
  const begin = (forceId: string) => Settlement.beginSettlement(forceId, `seat of ${forceId}`, 'task');
  // In turn: an id without a definition, a first capture, the same force when it is no longer
  // independent, and an independent force that finds another decision pending.
  expect(['nobody', FIRST, FIRST, SECOND].map(begin)).toEqual([false, true, false, false]);
  await reloadGame();
  expect(Settlement.getPendingSettlement()).toEqual({
    forceId: FIRST,
    headquartersCellId: `seat of ${FIRST}`,
    conquestTaskId: 'task',
    capturedAtMonth: 30,
  });
  const { isIndependent, isPending, isVassal, isDefeated } = Settlement;
  expect([isIndependent, isPending, isVassal, isDefeated].map(is => is(FIRST))).toEqual([
    false,
    true,
    false,
    false,
  ]);
  expect(isIndependent(SECOND)).toBe(true);
});
