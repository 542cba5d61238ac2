/*
 * Plays whole scenes to check when the main hall's dot shows and how often the toast appears. The
 * reminder compares only during an update, so each change is followed by play() before anything is
 * read.
 */
import { expect, it, vi } from 'vitest';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { SectMemberManagementService } from '../../members/SectMemberManagementService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { addRecruit, enterScene, findNode, play, readToasts, reloadGame, startGame } from '../../testing';

const news = () => readToasts().filter(text => text.includes('升级'));
const isMarked = () => findNode('AdvancementReminder')!.active;

it('tells once that the sect can rise, and marks the main hall while it is true', async () => {
  await startGame();
  await enterScene();
  // Fixes the combat power, so that in the first steps only the added 100 decides whether the sect
  // can rise.
  const power = vi.spyOn(SectAdvancementService, 'getTotalCombatPower').mockReturnValue(5000);
  await play();
  expect([isMarked(), news()]).toEqual([false, []]);

  EconomyRepository.addShengWang(100);
  await play();
  expect([isMarked(), news()]).toEqual([true, ['宗门可晋升二阶，请到主殿升级']]);

  // The dot must return after a reload, while the list still holds just one message.
  await reloadGame();
  await enterScene();
  await play();
  expect([isMarked(), news().length]).toEqual([true, 1]);

  power.mockReturnValue(4999);
  // Changing the mocked power raises no event; this small gain does, and so causes the new
  // comparison.
  EconomyRepository.addShengWang(1);
  await play();
  expect(isMarked()).toBe(false);

  power.mockReturnValue(5000);
  EconomyRepository.addShengWang(1);
  await play();
  expect([isMarked(), news().length]).toEqual([true, 1]);
  SectAdvancementService.tryAdvance();
  await play();
  expect(isMarked()).toBe(false);
});

it('marks the main hall also while the sect has no master', async () => {
  await startGame();
  // Recruited beforehand, so that somebody can take the seat later.
  const heir = addRecruit({ seed: 7 });
  await enterScene();
  expect(isMarked()).toBe(false);
  DiscipleRepository.markFallen(DiscipleRepository.getSectMaster()!.id);
  await play();
  expect(isMarked()).toBe(true);
  SectMemberManagementService.transferSectMaster(heir.id);
  await play();
  expect(isMarked()).toBe(false);
});
