import { isNumber, isNumberFrom } from '../../../base/fields';
import { toWholeNumber } from '../../../base/rounding';
import { rehydrateForceRosterGroupReferences } from '../../../world/rosters/ForceGroupLinks';
import { ensureForceRostersInSave } from '../../../world/rosters/ForceRosterRepository';
import type { GameSave } from '../GameSave';
import { SaveLoadError } from '../SaveLoadError';
import { GAME_SAVE_SCHEMA_VERSION } from '../saveVersions';
import { fillMissingSections, migrateInstances, repairSections } from './fillMissingSections';
import { listOf, type MigrationRun, type Stored } from './MigrationRun';
import { migrateMembers } from './migrateMembers';
import { migrateOpening } from './migrateOpening';
import { migrateSect } from './migrateSect';
import { migrateWorld } from './migrateWorld';
import { repairShapes } from './repairShapes';

/** More than a year of play without a break. The services would never finish catching up with a later date. */
const MAX_MONTH = 100_000_000;

export interface MigrationResult {
  /** The same object that was passed in. */
  save: GameSave;
  /** Something changed that should reach storage. */
  shouldPersistMigration: boolean;
}

/**
 * Rejects a record from a newer version of the game, whose unknown data this version would overwrite. That can happen
 * with an old cached page or an archive from another device.
 */
function assertKnownSchema(save: { schemaVersion?: unknown }): void {
  if (toWholeNumber(save.schemaVersion) > GAME_SAVE_SCHEMA_VERSION) {
    throw new SaveLoadError('存档资料恢复失败，原文件已保留。');
  }
}

/**
 * Migrates an older or damaged record to the current schema, in place. An exception leaves it partly changed: the
 * caller discards it and the stored files are untouched.
 */
export function migrateSave(save: Stored, slotId: string, buildRoster = true): MigrationResult {
  assertKnownSchema(save);
  const version = toWholeNumber(save.schemaVersion);
  const run: MigrationRun = {
    save,
    slotId,
    version,
    month: readMonth(save.time),
    changed: version < GAME_SAVE_SCHEMA_VERSION,
  };
  save.slotId ||= slotId;

  migrateOpening(run);
  migrateSect(run);
  migrateWorld(run);
  migrateMembers(run);
  migrateInstances(run);
  fillMissingSections(run);
  repairSections(run);
  repairShapes(run);
  catchUpWithEventLog(save);
  if (buildRoster) rebuildForceRosters(run);

  save.schemaVersion = GAME_SAVE_SCHEMA_VERSION;
  return { save, shouldPersistMigration: run.changed };
}

/** The clock must not be earlier than the newest logged event. */
function catchUpWithEventLog(save: Stored): void {
  const months = [...listOf(save.records.recent), ...listOf(save.records.major)].map(readMonth);
  const newest = months.reduce((latest, month) => Math.max(latest, month), 0);
  const { totalMonths } = save.time;
  if (!isNumberFrom(newest, totalMonths) || totalMonths > MAX_MONTH) save.time.totalMonths = newest;
}

function readMonth(dated: Stored): number {
  const month = dated?.totalMonths;
  return isNumber(month) && month <= MAX_MONTH ? toWholeNumber(month) : 0;
}

function rebuildForceRosters(run: MigrationRun): void {
  const { save } = run;
  const versionBefore = save.world.forceRosterVersion ?? 1;
  ensureForceRostersInSave(save);
  if (save.world.forceRosterVersion > versionBefore) run.changed = true;
  if (rehydrateForceRosterGroupReferences(save)) run.changed = true;
}
