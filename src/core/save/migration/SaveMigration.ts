import { isNumberFrom } from '../../../base/fields';
import { toWholeNumber } from '../../../base/rounding';
import {
  ensureForceRostersInSave,
  rehydrateForceRosterGroupReferences,
} from '../../../world/rosters/ForceRosterRepository';
import { WORLD_RESOURCE_GENERATION_VERSION, WORLD_RESOURCE_SEED } from '../../../world/WorldSection';
import type { GameSave } from '../GameSave';
import { SaveLoadError } from '../SaveLoadError';
import { GAME_SAVE_SCHEMA_VERSION } from '../saveVersions';
import { fillMissingSections, migrateInstances, repairSections } from './fillMissingSections';
import { listOf, type MigrationRun, type Stored } from './MigrationRun';
import { migrateHeadquarters } from './migrateHeadquarters';
import { migrateMembers } from './migrateMembers';
import { migrateOpening } from './migrateOpening';
import { migrateSect } from './migrateSect';
import { migrateWorldEvents } from './migrateWorldEvents';
import { migrateWorldState } from './migrateWorldState';

export { migratePlayerWeaponInstances } from './migratePlayerWeaponInstances';

export interface MigrationResult {
  /** The very record that was given. */
  save: GameSave;
  /** Something changed that should reach storage. */
  shouldPersistMigration: boolean;
}

/**
 * Refuses a record of a newer version of the game: this one would replace what it doesn't know and store the result.
 * It happens with an old page in the browser's cache or an archive made on another device.
 */
export function assertKnownSchema(save: { schemaVersion?: unknown }): void {
  if (toWholeNumber(save.schemaVersion) > GAME_SAVE_SCHEMA_VERSION) {
    throw new SaveLoadError('存档资料恢复失败，原文件已保留。');
  }
}

/**
 * Brings a record of any earlier version, and one with damaged values, to the present shape, in place. An exception
 * leaves it half changed: the caller drops it and the stored files stay as they are.
 */
export function migrateSave(save: Stored, slotId: string, buildRoster = true): MigrationResult {
  assertKnownSchema(save);
  const version = toWholeNumber(save.schemaVersion);
  const run: MigrationRun = {
    save,
    slotId,
    version,
    month: toWholeNumber(save.time?.totalMonths),
    changed: version < GAME_SAVE_SCHEMA_VERSION,
  };
  save.slotId ||= slotId;

  migrateOpening(run);
  save.world ??= {
    revealedCellIds: [],
    scoutedCellIds: [],
    resourceSeed: WORLD_RESOURCE_SEED,
    resourceGenerationVersion: WORLD_RESOURCE_GENERATION_VERSION,
  };
  migrateSect(run);
  migrateHeadquarters(run);
  migrateWorldState(run);
  migrateWorldEvents(run);
  migrateMembers(run);
  migrateInstances(run);
  fillMissingSections(run);
  repairSections(run);
  catchUpWithEventLog(save);
  if (buildRoster) rebuildForceRosters(run);

  save.schemaVersion = GAME_SAVE_SCHEMA_VERSION;
  return { save, shouldPersistMigration: run.changed };
}

/** The clock can't be behind what has already happened. */
function catchUpWithEventLog(save: Stored): void {
  const months = [...listOf(save.records.recent), ...listOf(save.records.major)].map(entry =>
    toWholeNumber(entry?.totalMonths),
  );
  const newest = months.reduce((latest, month) => Math.max(latest, month), 0);
  const { totalMonths } = save.time;
  if (!isNumberFrom(newest, totalMonths)) save.time.totalMonths = newest;
}

function rebuildForceRosters(run: MigrationRun): void {
  const { save } = run;
  const versionBefore = save.world.forceRosterVersion ?? 1;
  ensureForceRostersInSave(save);
  if (save.world.forceRosterVersion > versionBefore) run.changed = true;
  if (rehydrateForceRosterGroupReferences(save)) run.changed = true;
}
