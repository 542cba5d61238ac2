import { callGuarded } from '../../base/guard';
import { once } from '../../base/once';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { WorldNpcEvolutionService } from '../../diplomacy/evolution/WorldNpcEvolutionService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { AffairService } from '../../events/affairs/AffairService';
import { WorldAuctionService } from '../../events/auction/WorldAuctionService';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import { KunlunTournamentService } from '../../events/tournament/KunlunTournamentService';
import { DiplomaticAffairService } from '../../events/trade/DiplomaticAffairService';
import { WanderingCultivatorArrivalService } from '../../events/visitors/WanderingCultivatorArrivalService';
import { WanderingMerchantService } from '../../events/visitors/WanderingMerchantService';
import { PlayerBranchSectService } from '../../expansion/autonomy/PlayerBranchSectService';
import { ForceSettlementDecision } from '../../expansion/conquest/ForceSettlementDecision';
import { TerritoryTributeService } from '../../expansion/conquest/TerritoryTributeService';
import { VassalTributeService } from '../../expansion/conquest/VassalTributeService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { BranchRelocationService } from '../../expansion/territory/BranchRelocationService';
import { PlayerHeadquartersService } from '../../expansion/territory/PlayerHeadquartersService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import { MemberAutoBreakthroughService } from '../../growth/automation/MemberAutoBreakthroughService';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { CultivationRationService } from '../../growth/stipend/CultivationRationService';
import { MemberAutoCombatLoadoutService } from '../../members/loadout/automatic/MemberAutoCombatLoadoutService';
import { MemberAutoCombatPillService } from '../../members/loadout/automatic/MemberAutoCombatPillService';
import { MemberAutoTalismanService } from '../../members/loadout/automatic/MemberAutoTalismanService';
import { DiscipleIdentityAssignmentService } from '../../members/offices/DiscipleIdentityAssignmentService';
import { GongfaAssignment } from '../../members/techniques/GongfaAssignment';
import { restoreAllWorkerStatuses } from '../../production/facilities';
import { FACILITY_SERVICES } from '../../production/facilityServices';
import { MountainGuardArrayNexusService } from '../../production/guard_array/MountainGuardArrayNexusService';
import { PeakAutoCraftService } from '../../production/PeakAutoCraftService';
import { TalismanSacrificeProductionService } from '../../production/sacrifice/TalismanSacrificeProductionService';
import { EconomyLedgerService } from '../../sect/economy/EconomyLedgerService';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { PeakElderComprehensionService } from '../../sect/peaks/PeakElderComprehensionService';
import { PeakStewardService } from '../../sect/peaks/PeakStewardService';
import { SectStewardService } from '../../sect/SectStewardService';
import { TaskAutoDispatchService } from '../../tasks/TaskAutoDispatchService';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { TaskRefreshService } from '../../tasks/TaskRefreshService';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { readSeat, sectFounded } from '../../worldmap/services/PlayerSeat';
import { OpeningMainQuestService } from './OpeningMainQuestService';
import { RecordRuntimeService } from './RecordRuntimeService';

/** `name` is the class name. `ensureStarted` is idempotent. */
interface Service {
  readonly name: string;
  ensureStarted(): void;
}

interface WorldService {
  readonly name: string;
  /** Called again whenever the world cells are replaced. */
  ensureStarted(cells: WorldMapCellData): void;
}

/**
 * The services of a running game, in the order in which they start. Many first catch up with what is due in a loaded
 * game, so the order can matter. That of a month's work is in `core/time/monthOrder.ts`.
 */
const SERVICES: readonly Service[] = [
  PlayerHeadquartersService,
  SectStewardService,
  TalismanSacrificeProductionService,
  TerritoryTributeService,
  VassalTributeService,
  BranchRelocationService,
  WorldTerritoryBuildingService,
  ResourceProductionService,
  MountainGuardArrayNexusService,
  WorldFixedFormationService,
  CultivationRationService,
  EconomyLedgerService,
  WanderingMerchantService,
  WorldNpcEvolutionService,
  CultivationService,
  ShanmenRepository,
  RecordRuntimeService,
  DaoPartnerService,
  SectOffspringService,
  DiscipleTrainingService,
  MemberAutoBreakthroughService,
  MemberAutoTalismanService,
  MemberAutoCombatPillService,
  MemberAutoCombatLoadoutService,
  TaskRefreshService,
  TaskDispatchService,
  DiplomaticAffairService,
  WanderingCultivatorArrivalService,
  AffairService,
  WorldRealtimeCombatService,
  ...FACILITY_SERVICES,
  TrainingGroundRepository,
  DianjiangPlatformRepository,
  PeakElderComprehensionService,
  GongfaAssignment,
  RuntimeSaveSync,
  PeakAutoCraftService,
  PeakStewardService,
  DiscipleIdentityAssignmentService,
  KunlunTournamentService,
  OpeningMainQuestService,
  TaskAutoDispatchService,
];

/** Services that need the sect's seat on the land. They start after the others, once the land has loaded. */
const WORLD_SERVICES: readonly WorldService[] = [
  // Runs without the land too, but then no envoy can set out.
  DiplomaticAffairService,
  ForceSettlementDecision,
  WorldCaveIncidentService,
  WorldSecretRealmService,
  WorldAuctionService,
  WorldBeastTideService,
  WorldNpcWarfareService,
  PlayerBranchSectService,
];

export function startWorldServices(cells: WorldMapCellData): void {
  for (const service of WORLD_SERVICES)
    callGuarded(service.name, () => service.ensureStarted(cells), undefined);
}

/** A new sect has no seat yet when its land has loaded. */
const followLand = once(() => {
  WorldMapCellData.onSharedReady(cells => {
    if (readSeat(cells)) startWorldServices(cells);
  });
  sectFounded.add(startWorldServices);
});

/** Starts the services that aren't running yet and binds them to the loaded game. Called by every scene's hub. */
export function startHudServices(): void {
  // First, or the services that catch up at their start would take working and seated members for idle ones.
  callGuarded('Facility', restoreAllWorkerStatuses, undefined);
  callGuarded('TrainingGroundRepository', TrainingGroundRepository.ensureInitialized, undefined);
  // The workshops announce the batches that they finish while they catch up.
  callGuarded('OpeningMainQuestService', OpeningMainQuestService.subscribe, undefined);
  for (const service of SERVICES) callGuarded(service.name, () => service.ensureStarted(), undefined);
  followLand();
}
