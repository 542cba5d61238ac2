import {
  type ArrayPlateInstanceState,
  createInitialArrayPlateInstanceState,
} from '../../catalogs/instances/ArrayPlateInstanceTypes';
import {
  createInitialEquipmentInstanceState,
  type EquipmentInstanceState,
} from '../../catalogs/instances/EquipmentInstanceTypes';
import type { WeaponQipuDefinition } from '../../catalogs/recipes/WeaponQipuCatalog';
import { Time } from '../../engine/Time';
import { createInitialUnlockedPeaks } from '../../sect/peaks/PeakUnlockRules';
import { DEFAULT_SECT_POLICY_ID } from '../../sect/SectPolicyTable';
import type { GameTimeSaveState } from '../time/GameTimeService';
import * as sections from './GameSaveTypes';
import type { StartSetupRecord } from './StartSetupData';
import { collectStartingGrants, createStarterScriptures, createWarehouseOf } from './sections/StarterContent';

export * from './GameSaveTypes';
export { createStarterScriptures, createStarterWarehouse } from './sections/StarterContent';

/** The whole state of one game: a few fields about the record itself and one section per concern. */
export interface GameSave {
  schemaVersion: number;
  initialRosterVersion: number;
  testDataGrantVersion: number;
  slotId: string;
  /** Wall-clock milliseconds, like `updatedAt`. */
  createdAt: number;
  updatedAt: number;
  /** Counts the writes; absent until the first one. */
  persistenceRevision?: number;
  /** Of the text that was written last. */
  persistenceChecksum?: string;

  setup: StartSetupRecord;
  openingGuide: sections.OpeningGuideState;
  openingMainQuest: sections.OpeningMainQuestState;
  sect: sections.SectState;
  world: sections.WorldState;
  time: GameTimeSaveState;
  warehouse: sections.WarehouseState;
  equipmentInstances: EquipmentInstanceState;
  arrayPlateInstances: ArrayPlateInstanceState;
  scriptures: sections.ScriptureState;
  economy: sections.EconomyState;
  economyLedger: Record<string, unknown>;
  ration: sections.RationState;
  buildings: sections.BuildingsState;
  alchemyRoom: sections.AlchemyRoomState;
  refiningRoom: sections.RefiningRoomState;
  talismanHall: sections.TalismanHallState;
  formationHall: sections.FormationHallState;
  talismanSacrificePlatform: sections.TalismanSacrificePlatformState;
  mountainGuardArrayNexus: sections.MountainGuardArrayNexusState;
  herbGarden: sections.HerbGardenState;
  trainingGround: sections.TrainingGroundState;
  dianjiangPlatform: sections.DianjiangPlatformState;
  shanmen: sections.ShanmenState;
  tasks: sections.SectTaskState;
  diplomaticAffairs: sections.DiplomaticAffairState;
  wanderingCultivators: sections.WanderingCultivatorState;
  affairs: sections.SectAffairState;
  daoPartners: sections.DaoPartnerState;
  offspring: sections.OffspringState;
  records: sections.RecordLogState;
  memberSettings: sections.MemberSettingsState;
  /** What play changed about a member, under the decimal text of the stable roster index. */
  disciples: Record<string, unknown>;

  // Added by their services when they first need them.
  notificationSettings?: Record<string, unknown>;
  training?: Record<string, unknown>;
  talentReshaping?: Record<string, unknown>;
  wanderingMerchant?: Record<string, unknown>;
  attributeCapVersion?: number;
}

function createStartingWeapons(weapons: readonly WeaponQipuDefinition[]): EquipmentInstanceState {
  const state = createInitialEquipmentInstanceState();
  for (const weapon of weapons) {
    const instanceId = `weapon_instance_${state.nextSerial++}`;
    state.instances[instanceId] = {
      instanceId,
      templateId: weapon.productId,
      grade: weapon.grade,
      quality: 'middle',
      affixIds: [],
      crafterRosterIndex: null,
      craftedMonth: 0,
      equippedByRosterIndex: null,
      isNew: false,
    };
  }
  return state;
}

function createInitialSect(pursuit: string): sections.SectState {
  return {
    level: 1,
    unlockedPeaks: createInitialUnlockedPeaks(pursuit),
    policyId: DEFAULT_SECT_POLICY_ID,
    policyChangedAtMonth: null,
    sectMasterChangedAtMonth: null,
    sectMasterRosterIndex: 0,
    peakMasterRosterIndexByPeak: {},
    peakStewardAuto: sections.createInitialPeakStewardState(),
    nextDiscipleIdentityReviewAtMonth: sections.DISCIPLE_IDENTITY_REVIEW_INTERVAL_MONTHS,
    discipleIdentityAutoMigrationVersion: 1,
    peakAutoCraft: sections.createInitialPeakAutoCraftState(),
    peakAutoCraftPriority: sections.createInitialPeakAutoCraftPriorityState(),
    stewardPosts: sections.createInitialSectStewardState(),
  };
}

function createInitialWorld(): sections.WorldState {
  return {
    revealedCellIds: [],
    scoutedCellIds: [],
    playerTerritoryCellIds: [],
    fixedFormations: {},
    fixedFormationSequence: 1,
    fixedFormationActivationSequence: 1,
    territoryBuildings: {},
    territoryBuildingSequence: 1,
    pendingExplorationScoutOriginIds: [],
    localControllers: {},
    forceDiplomacyById: {},
    forceRelationsByPair: {},
    lastAnnualForceRelationYear: 0,
    forceDefenseDeployments: {},
    forceRuntimeById: {},
    injuredForceMemberIdsByForce: {},
    npcWars: {},
    npcWarRecoveryUntilMonthByForceId: {},
    npcWarTruceUntilMonthByPair: {},
    npcWarIntegrationUntilMonthByForceId: {},
    npcWarCapturedCellsByDirectedPair: {},
    npcTerritoryOwnerByCellId: {},
    forceFallNotices: {},
    playerThreatNotices: {},
    beastTide: sections.createInitialWorldBeastTideState(),
    npcWarSequence: 1,
    nextUnrevealedForceMergeMonth: 360,
    resourceSeed: sections.WORLD_RESOURCE_SEED,
    resourceGenerationVersion: sections.WORLD_RESOURCE_GENERATION_VERSION,
  };
}

/** A new game: the same founding choices and seed always give the same record, its two dates apart. */
export function createInitialGameSave(setup: StartSetupRecord, slotId: string): GameSave {
  const now = Time.wallNow();
  const grants = collectStartingGrants(setup);
  return {
    schemaVersion: sections.GAME_SAVE_SCHEMA_VERSION,
    initialRosterVersion: sections.PLAYER_INITIAL_ROSTER_VERSION,
    testDataGrantVersion: 0,
    slotId,
    createdAt: now,
    updatedAt: now,
    setup,
    openingGuide: sections.createInitialOpeningGuideState(),
    openingMainQuest: sections.createInitialOpeningMainQuestState(),
    sect: createInitialSect(setup.pursuit),
    world: createInitialWorld(),
    time: { totalMonths: 0, speed: 0, monthProgress: 0 },
    warehouse: createWarehouseOf(grants.items),
    equipmentInstances: createStartingWeapons(grants.weapons),
    arrayPlateInstances: createInitialArrayPlateInstanceState(),
    scriptures: createStarterScriptures(setup.pursuit, true, grants.scriptureIds, setup.seed),
    economy: sections.createInitialEconomy(grants.bonusLingShi),
    economyLedger: {},
    ration: sections.createInitialRationState(),
    buildings: sections.createInitialBuildings(),
    alchemyRoom: sections.createInitialAlchemyRoomState(),
    refiningRoom: sections.createInitialRefiningRoomState(),
    talismanHall: sections.createInitialTalismanHallState(),
    formationHall: sections.createInitialFormationHallState(),
    talismanSacrificePlatform: sections.createInitialTalismanSacrificePlatformState(),
    mountainGuardArrayNexus: sections.createInitialMountainGuardArrayNexusState(),
    herbGarden: sections.createInitialHerbGardenState(),
    trainingGround: sections.createInitialTrainingGroundState(),
    dianjiangPlatform: sections.createInitialDianjiangPlatformState(),
    shanmen: sections.createInitialShanmenState(),
    tasks: sections.createInitialSectTaskState(),
    diplomaticAffairs: sections.createInitialDiplomaticAffairState(0),
    wanderingCultivators: sections.createInitialWanderingCultivatorState(0),
    affairs: sections.createInitialSectAffairState(),
    daoPartners: sections.createInitialDaoPartnerState(0),
    offspring: sections.createInitialOffspringState(),
    records: sections.createInitialRecordLogState(setup),
    memberSettings: sections.createInitialMemberSettings(),
    disciples: {},
  };
}
