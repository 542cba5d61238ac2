/*
 * Checks on freshly started games which reports move the opening guide and which peak master
 * speaks its lines.
 */
import { expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import { startGame } from '../../testing';
import { OpeningGuideService as Guide } from './OpeningGuideService';

it('moves only on the report that it is waiting for', async () => {
  const save = await startGame({ opening: true });
  const master = Guide.getGuidePeakMaster()!;
  expect(Guide.finishDialogue('sect_intro')).toBe(false);
  expect(Guide.notifyMembersNavigationAccepted()).toBe(false);
  expect(Guide.notifyMemberSelected(master.id)).toBe(false);
  expect(Guide.getStep()).toBe('world_intro');

  // Sets the step directly instead of playing up to it, since the guide reads its step from the
  // save.
  save.openingGuide.step = 'choose_peak_master';
  // This step has no successor in the guide's table of dialogues, so finishing it is refused even
  // though it is the current one.
  expect(Guide.finishDialogue('choose_peak_master')).toBe(false);
  expect(Guide.notifySectNavigationAccepted()).toBe(false);
  expect(Guide.notifyMemberSelected(DiscipleRepository.getSectMaster()!.id)).toBe(false);
  expect(Guide.notifyMemberSelected(master.id)).toBe(true);
  expect(Guide.notifyMemberSelected(master.id)).toBe(false);
  expect(save.openingGuide).toEqual({ version: 1, step: 'member_intro' });

  // Without a save the guide counts as complete, so the report for `world_intro` no longer matches
  // either.
  GameSaveService.replaceCurrentSave(null);
  expect(Guide.getStep()).toBe('complete');
  expect(Guide.finishDialogue('world_intro')).toBe(false);
});

// The last row differs: the master of 丹峰 speaks there too, but with other words than for
// `alchemy`.
it.each([
  ['path_formation', '阵峰', '阵峰交给我，听雨阁'],
  ['alchemy', '丹峰', '丹峰交给我，听雨阁'],
  ['crafting', '器峰', '器峰交给我，听雨阁'],
  ['demon_slaying', '武峰', '武峰交给我，听雨阁'],
  ['path_talisman', '符峰', '符峰交给我，听雨阁'],
  ['recruitment', '丹峰', '白手兴宗，山门就由五峰'],
])('lets the right peak master speak for %s', async (pursuit, peakName, words) => {
  await startGame({ opening: true, pursuit, sectName: '听雨阁' });
  const line = Guide.getDialogue('world_intro')[3];
  expect(line.speakerName).toBe(`${Guide.getGuidePeakMaster()!.name} · ${peakName}峰主`);
  expect(line.text).toContain(words);
});

it('falls back to any peak master, who names the earlier of two equal skills', async () => {
  await startGame({ opening: true, pursuit: 'crafting' });
  const master = Guide.getGuidePeakMaster()!;
  // With each lookup by peak coming back empty, the guide takes the first of the listed peak
  // masters. `master` was fetched before the mock, and the case relies on both being the same
  // member.
  vi.spyOn(DiscipleRepository, 'getPeakMaster').mockReturnValue(null);
  Object.assign(master.skills, { wudao: 400, dandao: 400 });
  expect(Guide.getDialogue('member_intro')[0].text).toContain(
    `${getRealmName(master.realm)}，最拿手的是武道`,
  );
});
