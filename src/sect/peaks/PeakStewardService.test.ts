/*
 * Follows the steward through one game: switched off, switched on with several kinds of disciples
 * waiting, run by the passing of a month, and left without a peak master.
 */
import { expect, it } from 'vitest';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import { addRecruit, passMonths, startGame } from '../../testing';
import { SectStewardService } from '../SectStewardService';
import { PeakStewardService } from './PeakStewardService';

/**
 * Counts up so that each recruit is made from a different seed.
 */
let seed = 100;

function addExpert(skill: DiscipleSkill, spiritRootId = 'fire') {
  const member = addRecruit({ seed: seed++, spiritRootId });
  member.skills[skill] = 400;
  return member;
}

it('sends only free disciples who suit the peak, best first, and only while it is on and has a master', async () => {
  const save = await startGame({ pursuit: 'alchemy' });
  const master = DiscipleRepository.getPeakMaster('dan')!;
  const [herbalist, alchemist, pinned, steward] = (['yaodao', 'dandao', 'dandao', 'dandao'] as const).map(
    skill => addExpert(skill),
  );
  // Each of these has a reason to stay, such as a manual assignment, an office or a root unfit for
  // the peak.
  const staying = [pinned, steward, addExpert('waiwu'), addExpert('wudao'), addExpert('dandao', 'ice')];
  pinned.peakAssignmentMode = 'manual';
  SectStewardService.appoint('shanmen', steward.id);
  expect(PeakStewardService.processAllEnabledPeaks()).toEqual([]);

  // `wu` is switched on too, but an alchemy start opens only `dan`, so it takes in nobody.
  Object.assign(save.sect.peakStewardAuto, { dan: true, wu: true });
  const sent = PeakStewardService.processAllEnabledPeaks(7).map(({ memberId }) => memberId);
  // The herbalist was recruited first but is expected second, since the score decides the order.
  expect(sent.filter(id => id === herbalist.id || id === alchemist.id)).toEqual([alchemist.id, herbalist.id]);
  expect(staying.map(({ peak }) => peak)).toEqual(Array(5).fill('main'));
  expect(save.records.recent).toContainEqual(
    expect.objectContaining({ totalMonths: 7, args: [alchemist.name, '丹峰', 'steward', master.name] }),
  );

  // No run is started here by hand: leaving office is enough for the steward to be sent.
  SectStewardService.dismiss('shanmen');
  expect(steward).toMatchObject({ peak: 'dan', peakAssignmentMode: 'auto' });
  const newcomer = addExpert('dandao');
  await passMonths(1);
  expect(newcomer.peak).toBe('dan');

  DiscipleRepository.removePeakMaster(master.id);
  const late = addExpert('dandao');
  // Switching on runs the assignment at once, yet without a master nobody is moved.
  PeakStewardService.setEnabled('dan', true);
  expect(late.peak).toBe('main');
});
