/** Schema of the records written now; older ones are migrated up to it, newer ones are left alone. */
export const GAME_SAVE_SCHEMA_VERSION = 92;
export const MAX_SAVE_SLOT_COUNT = 6;
export const SAVE_SLOT_ID_PREFIX = 'slot_';
export const PLAYER_INITIAL_ROSTER_VERSION = 2;
/** The world's resources lie in the same places in every game. */
export const WORLD_RESOURCE_SEED = 1;
export const WORLD_RESOURCE_GENERATION_VERSION = 3;
export const DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS = 120;

export * from './sections/AffairSections';
export * from './sections/EconomySections';
export * from './sections/FacilitySections';
export * from './sections/MemberSections';
export * from './sections/OpeningSections';
export * from './sections/RecordSection';
export * from './sections/SectSection';
export * from './sections/WorldSection';
