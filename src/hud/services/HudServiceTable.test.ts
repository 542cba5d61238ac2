import { expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { MONTH_WORK } from '../../core/time/monthOrder';
import { createTestSave, enterScene, enterWorld, startEngine } from '../../testing';

it('starts every service that the order of a month lists, each once', async () => {
  const registered = vi.spyOn(GameTimeService, 'onMonthPassed');
  startEngine();
  GameSaveService.replaceCurrentSave(createTestSave());
  await enterWorld();
  await enterScene();
  const namesByListener = new Map(registered.mock.calls);
  const names = [...namesByListener.values()].filter(options => typeof options === 'string');
  expect(names.sort()).toEqual([...MONTH_WORK].sort());
});
