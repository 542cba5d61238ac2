/*
 * Walks one save through gains, losses, a death and a war, checking after each stage what the
 * chronicle invariant reports. The stages build on each other, because every check becomes the
 * starting point of the next.
 */
import { expect, test } from 'vitest';
import { RecordRepository } from '../../src/core/log/RecordRepository';
import { logLandGain } from '../../src/expansion/conquest/logLandGain';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { currentSave, startGame } from '../../src/testing';
import { CHRONICLE_INVARIANTS } from './chronicle';

test('what happens without a record among the major events is reported once', async () => {
  await startGame();
  const listProblems = () =>
    CHRONICLE_INVARIANTS.flatMap(({ check }) => [...check(currentSave())].map(({ problem }) => problem));
  const { records, world } = currentSave();
  world.playerTerritoryCellIds = ['seat'];
  // The first check has nothing to compare with. It has to come after the seat is set, since gains
  // from an empty territory are not reported.
  expect(listProblems()).toEqual([]);
  world.playerTerritoryCellIds.push('somewhere');
  DiscipleRepository.markFallen(DiscipleRepository.getSectMaster()!.id);
  expect(listProblems()).toEqual(['the sect has won land without a word']);
  world.playerTerritoryCellIds.push('hill', 'valley');
  logLandGain('hill', '山贼', 'conquest');
  logLandGain('valley', '狼群', 'conquest');
  expect(listProblems()).toEqual([]);
  // Losses are matched by number: two cells against two records, which leaves the war to be
  // reported.
  world.playerTerritoryCellIds.splice(1, 2);
  RecordRepository.addMajor('force', 'territory_lost', ['valley', '青木门']);
  RecordRepository.addMajor('force', 'territory_lost', ['somewhere', '青木门']);
  world.forceDiplomacyById.bobo_ju = 'war';
  expect(listProblems()).toEqual(['a war has begun without a word']);
  expect(listProblems()).toEqual([]);
  // Shows that the death above was passed over because it had a record.
  expect(records.major.some(({ code }) => code === 'disciple_fallen')).toBe(true);
});
