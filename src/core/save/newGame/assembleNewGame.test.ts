/*
 * Checks that the growth which `assembleNewGame` records in advance changes nothing in play. One
 * copy of a new game keeps its growth, the other loses it, and both run through the same month
 * settlement before their rosters are compared as JSON text.
 */
import { expect, it } from 'vitest';
import { WorldNpcEvolutionService } from '../../../diplomacy/evolution/WorldNpcEvolutionService';
import { createTestSetup, runUntilDone, startEngine } from '../../../testing';
import { GameTimeService } from '../../time/GameTimeService';
import type { GameSave } from '../GameSave';
import { GameSaveService } from '../GameSaveService';
import { assembleNewGame } from './assembleNewGame';

it("records the growth of the other forces' people with the values that they would get in the first month", async () => {
  startEngine();
  const save = await runUntilDone(assembleNewGame(createTestSetup(), 'slot_1', undefined));
  const withoutGrowth = structuredClone(save);
  for (const member of Object.values(withoutGrowth.world.forceRosters!).flat()) {
    // Without this check, the test would also pass if the assembly recorded no growth at all.
    expect(member.growth).toBeDefined();
    delete member.growth;
  }
  const begin = (game: GameSave) => {
    GameSaveService.replaceCurrentSave(game);
    WorldNpcEvolutionService.ensureStarted();
    GameTimeService.finishMonthSettlementImmediately();
    return JSON.stringify(game.world.forceRosters);
  };
  expect(begin(save) === begin(withoutGrowth)).toBe(true);
});
