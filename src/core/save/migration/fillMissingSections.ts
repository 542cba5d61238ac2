/*
 * Completes a record with the sections it lacks and then mends single fields in them. The three
 * exported functions depend on their order: instances come first, then whole sections, and last
 * the field repairs, which read sections such as shanmen and tasks without checking that they
 * exist. Repairs made with setChanged ask for a write, while the plain defaults leave that to the
 * rest of the run.
 */
import { isNumberFrom } from '../../../base/fields';
import { createInitialArrayPlateInstanceState } from '../../../catalogs/instances/ArrayPlateInstanceSection';
import { createInitialEquipmentInstanceState } from '../../../catalogs/instances/EquipmentInstanceSection';
import { GONGFA_PRIORITIES } from '../../../members/settings/MemberSettingsSection';
import { migrateSavedAttributeCaps } from '../../../members/stats/DiscipleAttributeRules';
import { createInitialEconomy } from '../../../sect/economy/EconomySection';
import { SECTIONS } from '../sectionTable';
import { isMap, type MigrationRun, type Stored, setChanged } from './MigrationRun';
import { migrateBattles } from './migrateBattles';
import { migratePlayerWeaponInstances } from './migratePlayerWeaponInstances';

export function migrateInstances(run: MigrationRun): void {
  const { save } = run;
  save.equipmentInstances ??= createInitialEquipmentInstanceState();
  // Has to come before the weapons are migrated, which adds to this map.
  if (!isMap(save.equipmentInstances.instances)) setChanged(run, save.equipmentInstances, 'instances', {});
  if (migratePlayerWeaponInstances(save)) run.changed = true;
  if (!save.arrayPlateInstances) {
    setChanged(run, save, 'arrayPlateInstances', createInitialArrayPlateInstanceState());
  }
  if (!isMap(save.arrayPlateInstances.instances)) setChanged(run, save.arrayPlateInstances, 'instances', {});
}

/** Adds the sections that a record lacks; their timers count from the record's month. */
export function fillMissingSections(run: MigrationRun): void {
  const { save } = run;
  // Only a new game gets the founding bonus.
  save.economy ??= createInitialEconomy();
  // A record without founding choices passes null, so a section must be able to start without
  // them.
  const context = { setup: save.setup ?? null, month: run.month };
  for (const section of SECTIONS) {
    // Null, 0 and an empty text count as missing too; an empty object counts as present.
    if (!save[section.key]) setChanged(run, save, section.key, section.create(context));
  }
}

/** Repairs the fields that services read straight from the record. */
export function repairSections(run: MigrationRun): void {
  const { save } = run;
  if (!isNumberFrom(0, save.shanmen.manualRefreshesRemaining)) {
    setChanged(run, save.shanmen, 'manualRefreshesRemaining', 30);
  }
  save.tasks.board ??= [];
  save.tasks.active ??= [];
  migrateBattles(run);
  repairDaoPartners(run, save.daoPartners);
  // The marker makes this a single conversion. It is set after the work, and later loads skip
  // both.
  if (save.attributeCapVersion !== 1) {
    migrateSavedAttributeCaps(save);
    setChanged(run, save, 'attributeCapVersion', 1);
  }
  if (!GONGFA_PRIORITIES.includes(save.memberSettings.gongfaPriority)) {
    setChanged(run, save.memberSettings, 'gongfaPriority', 'suitability');
  }
}

function repairDaoPartners(run: MigrationRun, partners: Stored): void {
  for (const field of ['promotions', 'failedPromotionPairKeys']) {
    // A value of the wrong type loses its content: nothing is salvaged from an object in place of
    // the list.
    if (!Array.isArray(partners[field])) setChanged(run, partners, field, []);
  }
  if (typeof partners.naturalMatchingEnabled !== 'boolean') {
    setChanged(run, partners, 'naturalMatchingEnabled', false);
  }
}
