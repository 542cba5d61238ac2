/** The schema of the records written now; older ones are migrated up to it, newer ones are refused. */
export const GAME_SAVE_SCHEMA_VERSION = 92;
export const PLAYER_INITIAL_ROSTER_VERSION = 2;
