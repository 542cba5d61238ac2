/*
 * Provides complete founding choices with a fixed seed, so a game can be created without the
 * opening screens.
 */
import type { StartSetupRecord } from '../core/save/StartSetupData';

/** Founding choices for tests and tools. */
export function createTestSetup(choices: Partial<StartSetupRecord> = {}): StartSetupRecord {
  // The given choices come last and replace the defaults.
  return {
    rulerName: '沈无尘',
    rulerGender: 'male',
    sectName: '玄云宗',
    rulerIdentity: 'wandering_cultivator',
    rulerMotive: 'fortune',
    spiritualRoot: 'fire',
    talent: 'alchemy',
    foundingToken: 'ancient_site',
    origin: 'ancient_site',
    pursuit: 'alchemy',
    seed: 1,
    initialTags: [],
    mode: 'relaxed',
    ...choices,
  };
}
