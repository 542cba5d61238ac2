/*
 * Plays the expulsion and the work control through the real member panel: the tests tap labels,
 * then read the toasts, the shown texts and the services. The first test covers expulsion and its
 * refusal, the other two the stop button, with success and with a failing service.
 */
import { expect, it, vi } from 'vitest';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { addCultivator, findShown, openPanel, readScreen, readToasts, startGame, tap } from '../../testing';
import { MemberWorkService } from '../services/MemberWorkService';

async function openOnTrainee() {
  await startGame();
  const member = addCultivator({ starred: true, realm: 30, status: 'training' });
  await openPanel('chengyuan');
  return member;
}

it('expels a member after a confirmation, but never the sect master', async () => {
  await startGame();
  const member = addCultivator({ starred: true, realm: 30 });
  await openPanel('chengyuan');
  expect(await tap('逐出宗门')).toContain('永久离宗');
  await tap('确认逐出');
  expect(readToasts()).toEqual([`${member.name}已被逐出宗门`]);
  expect(DiscipleRepository.getById(member.id)).toBeNull();
  await tap('高层');
  await tap(DiscipleRepository.getSectMaster()!.name);
  expect(readScreen('Section_宗门处置')).toEqual(['宗门处置', '宗主不可逐出，请先在主殿完成传位']);
});

it('asks before it stops a member, and resumes at once', async () => {
  const member = await openOnTrainee();
  await tap('停止工作');
  // The first tap has merely opened the question, so autonomy must still be on.
  expect(MemberWorkService.isAutonomyPaused(member)).toBe(false);
  await tap('确认停止');
  expect(member.status).toBe('cultivating');
  await tap('恢复自主');
  expect(MemberWorkService.isAutonomyPaused(member)).toBe(false);
  expect(findShown('MemberWorkButton')).toBeNull();
});

it('reports a failed stop and lets the player try again', async () => {
  await openOnTrainee();
  // Keeps the error that stopWork logs on purpose out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(MemberWorkService, 'stopWork').mockRejectedValue(new Error('broken'));
  await tap('停止工作');
  await tap('确认停止');
  expect(readToasts()).toEqual(['自主工作已暂停，停止当前行动未完成，请在对应工作界面重试']);
  // The question opens again only if the failed run has ended, because openMemberWorkControl
  // ignores taps while workStop is running.
  expect(await tap('停止工作')).toContain('停止成员工作');
});
