/*
 * Brings the members, their scriptures and the warehouse up to the current form. Missing
 * containers are filled first, because the later steps walk through them. Test data is replaced at
 * the end, so that its fresh content overwrites what the steps before have converted.
 */
import { toWholeNumber } from '../../../base/rounding';
import { normalizeScriptureSaveState } from '../../../catalogs/scriptures/ScriptureSection';
import { createStarterScriptures, createStarterWarehouse } from '../../../sect/StarterContent';
import { createInitialGameSave } from '../newGame/createInitialGameSave';
import { listOf, listWorldMemberRecords, type MigrationRun, type Stored, setChanged } from './MigrationRun';

export function migrateMembers(run: MigrationRun): void {
  const { save } = run;
  save.time ??= { totalMonths: 0, speed: 0, monthProgress: 0 };
  save.warehouse ??= createStarterWarehouse(save.setup?.origin);
  save.disciples ??= {};

  // The marker lets this happen once; a mode that is set afterwards survives later loads.
  if (save.sect.discipleIdentityAutoMigrationVersion !== 1) {
    for (const entry of Object.values<Stored>(save.disciples)) entry.identityAssignmentMode = 'auto';
    setChanged(run, save.sect, 'discipleIdentityAutoMigrationVersion', 1);
  }
  if (run.version < 70) keepOneActiveShentong(save);

  save.scriptures = save.scriptures
    ? normalizeScriptureSaveState(save.scriptures)
    : createStarterScriptures(save.setup?.pursuit, false, [], save.setup?.seed ?? 0);
  if (toWholeNumber(save.testDataGrantVersion) > 0) replaceTestData(run);
}

/** Older records allowed several active shentong per member. */
function keepOneActiveShentong(save: Stored): void {
  const people = [...Object.values<Stored>(save.disciples), ...listWorldMemberRecords(save.world)];
  for (const person of people) {
    // Only undefined takes from the old list: [null, 'a', 'b'] gives 'a', and a list without any
    // text gives null. A stored null means nothing is active and stays.
    if (person.equippedActiveShentongId === undefined) {
      const first = listOf(person.equippedActiveShentongIds).find(id => typeof id === 'string');
      person.equippedActiveShentongId = first ?? null;
    }
    delete person.equippedActiveShentongIds;
  }
}

/** Resets a record that was filled with test data to what its founding choices give. */
function replaceTestData(run: MigrationRun): void {
  const { save } = run;
  // Needs the record's founding choices, which are read here but not replaced.
  const fresh = createInitialGameSave(save.setup, run.slotId);
  save.warehouse = fresh.warehouse;
  save.equipmentInstances = fresh.equipmentInstances;
  save.scriptures = fresh.scriptures;
  save.world.revealedCellIds = [];
  save.world.scoutedCellIds = [];
  save.world.knownForceIds = [];
  setChanged(run, save, 'testDataGrantVersion', 0);
}
