import { Time } from '../../../engine/Time';
import type { GameSave } from '../GameSave';
import type { StartSetupRecord } from '../StartSetupData';
import { GAME_SAVE_SCHEMA_VERSION, PLAYER_INITIAL_ROSTER_VERSION } from '../saveVersions';
import { SECTIONS } from '../sectionTable';

type SectionStates = { [Section in (typeof SECTIONS)[number] as Section['key']]: Section['state'] };

/** A new game: the same founding choices and seed always give the same record, apart from its two dates. */
export function createInitialGameSave(setup: StartSetupRecord, slotId: string): GameSave {
  const now = Time.wallNow();
  const header = {
    schemaVersion: GAME_SAVE_SCHEMA_VERSION,
    initialRosterVersion: PLAYER_INITIAL_ROSTER_VERSION,
    testDataGrantVersion: 0,
    slotId,
    createdAt: now,
    updatedAt: now,
    setup,
  };
  const sections = SECTIONS.map(section => [section.key, section.create({ setup, month: 0 })]);
  // With this type, the compiler reports a field of `GameSave` that no listed section creates.
  return { ...header, ...(Object.fromEntries(sections) as SectionStates) };
}
