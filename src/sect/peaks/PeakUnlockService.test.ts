import { expect, it } from 'vitest';
import { createInitialGameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import type { PeakId } from '../../core/save/GameSaveTypes';
import { createTestSetup } from '../../testing/createTestSetup';
import { PeakUnlockService } from './PeakUnlockService';

function play(pursuit: string, level: number, unlockedPeaks?: PeakId[]) {
  const save = createInitialGameSave(createTestSetup({ pursuit }), 'slot_1');
  save.sect.level = level;
  if (unlockedPeaks) save.sect.unlockedPeaks = unlockedPeaks;
  GameSaveService.replaceCurrentSave(save);
  return save;
}

it.each([
  ['alchemy', 1, 0],
  ['alchemy', 2, 1],
  ['alchemy', 8, 4],
  ['alchemy', 12, 4],
  ['unknown', 8, 4],
  ['recruitment', 12, 0],
])('a sect founded for %s may open at level %i so many more peaks: %i', (pursuit, level, count) => {
  play(pursuit, level);
  expect(PeakUnlockService.getRemainingExpansionCount()).toBe(count);
});

it('says why a peak does not open, and stores the one that does', () => {
  GameSaveService.replaceCurrentSave(null);
  expect(PeakUnlockService.tryUnlockPeak('wu')).toEqual({ ok: false, reason: '当前没有可用存档' });
  const save = play('alchemy', 2);
  const reasons = (['main', 'moon', 'dan'] as PeakId[]).map(peak => PeakUnlockService.tryUnlockPeak(peak));
  expect(reasons).toMatchObject([
    { reason: '主峰自开宗起便已设立' },
    { reason: '该山峰不在宗门规划之中' },
    { reason: '该峰已经开通' },
  ]);
  expect(PeakUnlockService.tryUnlockPeak('wu')).toEqual({ ok: true, peak: 'wu', remainingExpansionCount: 0 });
  expect(PeakUnlockService.tryUnlockPeak('fu')).toEqual({ ok: false, reason: '当前没有可用的开峰名额' });
  expect(save.sect.unlockedPeaks).toEqual(['main', 'dan', 'wu']);
});

it('mends the list of a damaged save', () => {
  play('alchemy', 2, ['wu', 'moon' as PeakId, 'wu']);
  expect(PeakUnlockService.listUnlockedPeaks()).toEqual(['main', 'dan', 'wu']);
});
