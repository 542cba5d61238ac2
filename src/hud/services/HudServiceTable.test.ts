/*
 * Checks, by spying on static methods before any scene is entered, that scene changes start the
 * services completely and without repeats.
 */
import { expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { MONTH_WORK } from '../../core/time/monthOrder';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import {
  createTestSave,
  currentSave,
  enterScene,
  enterWorld,
  reloadGame,
  startEngine,
  startGame,
} from '../../testing';

it('starts every service that the order of a month lists, each once', async () => {
  const registered = vi.spyOn(GameTimeService, 'onMonthPassed');
  startEngine();
  GameSaveService.replaceCurrentSave(createTestSave());
  await enterWorld();
  await enterScene();
  // The map merges repeated registrations of the same listener, while two listeners under one name
  // stay two entries and fail the comparison.
  const namesByListener = new Map(registered.mock.calls);
  const names = [...namesByListener.values()].filter(options => typeof options === 'string');
  expect(names.sort()).toEqual([...MONTH_WORK].sort());
});

it('starts the services of the land once in a game, as soon as a new sect has its seat', async () => {
  const seats: unknown[] = [];
  // Taken before the spy replaces it, so that the mock can call the real method without calling
  // itself.
  const { ensureStarted } = WorldSecretRealmService;
  vi.spyOn(WorldSecretRealmService, 'ensureStarted').mockImplementation(cells => {
    seats.push(currentSave().world.playerHeadquartersCellId);
    ensureStarted(cells);
  });
  await startGame({ opening: true });
  await enterWorld(0);
  const seat = currentSave().world.playerHeadquartersCellId;
  expect(seats).toEqual([seat]);
  await enterScene();
  await enterWorld(0);
  expect(seats).toEqual([seat]);
  await reloadGame();
  // Moving between scenes has added no entry; the reloaded game adds one, with the same seat.
  expect(seats).toEqual([seat, seat]);
});
