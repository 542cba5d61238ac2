import { createInitialArrayPlateInstanceState } from '../../../catalogs/instances/ArrayPlateInstanceTypes';
import { createInitialEquipmentInstanceState } from '../../../catalogs/instances/EquipmentInstanceTypes';
import { migrateSavedAttributeCaps } from '../../../members/stats/DiscipleAttributeRules';
import * as creators from '../GameSaveTypes';
import { isMap, isNumberFrom, type MigrationRun, type Stored, setChanged } from './MigrationRun';
import { migrateBattles } from './migrateBattles';
import { migratePlayerWeaponInstances } from './migratePlayerWeaponInstances';

const GONGFA_PRIORITIES: readonly unknown[] = ['grade', 'off', 'suitability'];

export function migrateInstances(run: MigrationRun): void {
  const { save } = run;
  save.equipmentInstances ??= createInitialEquipmentInstanceState();
  if (!isMap(save.equipmentInstances.instances)) setChanged(run, save.equipmentInstances, 'instances', {});
  if (migratePlayerWeaponInstances(save)) run.changed = true;
  if (!save.arrayPlateInstances) {
    setChanged(run, save, 'arrayPlateInstances', createInitialArrayPlateInstanceState());
  }
  if (!isMap(save.arrayPlateInstances.instances)) setChanged(run, save.arrayPlateInstances, 'instances', {});
}

/** Gives a record every section that it was written without. */
export function fillMissingSections(run: MigrationRun): void {
  const { save } = run;
  const fill = (section: string, create: () => unknown) => {
    save[section] ??= create();
  };
  /** Also asks for a write: what the section starts with counts from this month on. */
  const add = (section: string, create: () => unknown) => {
    if (!save[section]) setChanged(run, save, section, create());
  };
  const month = save.time.totalMonths;

  fill('economy', () => creators.createInitialEconomy());
  fill('buildings', creators.createInitialBuildings);
  fill('alchemyRoom', creators.createInitialAlchemyRoomState);
  fill('refiningRoom', creators.createInitialRefiningRoomState);
  fill('talismanHall', creators.createInitialTalismanHallState);
  add('formationHall', creators.createInitialFormationHallState);
  fill('talismanSacrificePlatform', creators.createInitialTalismanSacrificePlatformState);
  add('mountainGuardArrayNexus', creators.createInitialMountainGuardArrayNexusState);
  fill('herbGarden', creators.createInitialHerbGardenState);
  add('trainingGround', creators.createInitialTrainingGroundState);
  add('dianjiangPlatform', creators.createInitialDianjiangPlatformState);
  fill('shanmen', creators.createInitialShanmenState);
  if (!isNumberFrom(0, save.shanmen.manualRefreshesRemaining)) {
    setChanged(run, save.shanmen, 'manualRefreshesRemaining', 30);
  }
  fill('tasks', creators.createInitialSectTaskState);
  save.tasks.board ??= [];
  save.tasks.active ??= [];
  migrateBattles(run);

  add('affairs', creators.createInitialSectAffairState);
  add('diplomaticAffairs', () => creators.createInitialDiplomaticAffairState(month));
  add('wanderingCultivators', () => creators.createInitialWanderingCultivatorState(month));
  add('daoPartners', () => creators.createInitialDaoPartnerState(month));
  repairDaoPartners(run, save.daoPartners);
  add('offspring', creators.createInitialOffspringState);
  if (save.attributeCapVersion !== 1) {
    migrateSavedAttributeCaps(save);
    setChanged(run, save, 'attributeCapVersion', 1);
  }

  fill('records', () => creators.createInitialRecordLogState(save.setup));
  fill('ration', creators.createInitialRationState);
  fill('memberSettings', creators.createInitialMemberSettings);
  if (!GONGFA_PRIORITIES.includes(save.memberSettings.gongfaPriority)) {
    setChanged(run, save.memberSettings, 'gongfaPriority', 'suitability');
  }
  fill('economyLedger', () => ({}));
}

function repairDaoPartners(run: MigrationRun, partners: Stored): void {
  for (const field of ['promotions', 'failedPromotionPairKeys']) {
    if (!Array.isArray(partners[field])) setChanged(run, partners, field, []);
  }
  if (typeof partners.naturalMatchingEnabled !== 'boolean') {
    setChanged(run, partners, 'naturalMatchingEnabled', false);
  }
}
