/*
 * Checks how many peaks a sect may still open, which refusal each request meets, and how a damaged
 * list of open peaks is repaired on reading.
 */
import { expect, it } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import type { PeakId } from '../../members/peaks';
import { loadNewSave } from '../../testing';
import { PeakUnlockService } from './PeakUnlockService';

function loadSect(pursuit: string, level: number, unlockedPeaks?: PeakId[]) {
  return loadNewSave({
    pursuit,
    sectLevel: level,
    edit: save => {
      if (unlockedPeaks) save.sect.unlockedPeaks = unlockedPeaks;
    },
  });
}

// At level 12 an alchemy sect has 1 founding and 4 earned peaks, 5 in all, of which 1 is open, so
// 4 remain. A recruitment sect starts with every peak open and has none left to add.
it.each([
  ['alchemy', 1, 0],
  ['alchemy', 2, 1],
  ['alchemy', 8, 4],
  ['alchemy', 12, 4],
  ['unknown', 8, 4],
  ['recruitment', 12, 0],
])('a sect founded for %s at level %i may open %i more peaks', (pursuit, level, count) => {
  loadSect(pursuit, level);
  expect(PeakUnlockService.getRemainingExpansionCount()).toBe(count);
});

it('says why a peak does not open, and stores the one that does', () => {
  GameSaveService.replaceCurrentSave(null);
  expect(PeakUnlockService.tryUnlockPeak('wu')).toEqual({ ok: false, reason: '当前没有可用存档' });
  const save = loadSect('alchemy', 2);
  const reasons = (['main', 'moon', 'dan'] as PeakId[]).map(peak => PeakUnlockService.tryUnlockPeak(peak));
  expect(reasons).toMatchObject([
    { reason: '主峰自开宗起便已设立' },
    { reason: '该山峰不在宗门规划之中' },
    { reason: '该峰已经开通' },
  ]);
  // Level 2 allows a single further peak, so this uses it up and the next request is refused.
  expect(PeakUnlockService.tryUnlockPeak('wu')).toEqual({
    ok: true,
    value: { peak: 'wu', remainingExpansionCount: 0 },
  });
  expect(PeakUnlockService.tryUnlockPeak('fu')).toEqual({ ok: false, reason: '当前没有可用的开峰名额' });
  expect(save.sect.unlockedPeaks).toEqual(['main', 'dan', 'wu']);
});

it('repairs the list of a damaged save', () => {
  // The founding peak `dan` is absent, `wu` is there twice and `moon` is no known peak.
  loadSect('alchemy', 2, ['wu', 'moon' as PeakId, 'wu']);
  expect((['main', 'dan', 'wu', 'qi', 'moon'] as PeakId[]).filter(PeakUnlockService.isUnlocked)).toEqual([
    'main',
    'dan',
    'wu',
  ]);
});
