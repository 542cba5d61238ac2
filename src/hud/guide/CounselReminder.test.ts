/*
 * Lets months pass in a started game and counts the counsel toasts, which are due 24 months after
 * the player was last informed.
 */
import { expect, it, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { enterScene, openPanel, passMonths, play, readToasts, startGame } from '../../testing';
import { startQuest } from '../../testing/opening/quest';

const countCounsels = () => readToasts().filter(text => text.startsWith('主殿建言：')).length;

it('names the first counsel to a player who stays away from the main hall for two years', async () => {
  await startGame();
  const hub = await enterScene();
  await passMonths(23);
  expect(countCounsels()).toBe(0);
  // Months 24 and 25 pass by days, so the counsel is due but held back until the unit is a month
  // again.
  const unit = vi.spyOn(GameTimeService, 'timeUnit', 'get').mockReturnValue('day');
  await passMonths(2);
  expect(countCounsels()).toBe(0);
  unit.mockReturnValue('month');
  await passMonths(1);
  expect(countCounsels()).toBe(1);

  await passMonths(12);
  await openPanel('mainHall');
  hub.panels.hidePanelPreview();
  await play();
  await passMonths(23);
  // 35 months after the toast but only 23 after the visit to the main hall, which restarted the
  // count.
  expect(countCounsels()).toBe(1);

  // One that is due waits while the player is busy, but not for what he has just read.
  unit.mockReturnValue('day');
  await passMonths(1);
  await openPanel('mainHall');
  hub.panels.hidePanelPreview();
  unit.mockReturnValue('month');
  // Time must flow, or the reminder would be silent merely for being busy.
  GameTimeService.setSpeed(1);
  await play(1);
  expect(countCounsels()).toBe(1);
});

it('is silent during the main quest, and while nothing can be done', async () => {
  await startQuest();
  await enterScene();
  // Each month of the quest restarts the count, so it never reaches 24.
  await passMonths(26);
  expect(countCounsels()).toBe(0);

  await startGame();
  await enterScene();
  vi.spyOn(SectAdvancementService, 'getTotalCombatPower').mockReturnValue(5000);
  await passMonths(26);
  expect(countCounsels()).toBe(0);
});
