import { callGuarded } from '../../base/guard';
import { once } from '../../base/once';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { WorldNpcEvolutionService } from '../../diplomacy/WorldNpcEvolutionService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { AffairService } from '../../events/affairs/AffairService';
import { WorldAuctionService } from '../../events/auction/WorldAuctionService';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import { KunlunTournamentService } from '../../events/tournament/KunlunTournamentService';
import { WanderingMerchantService } from '../../events/visitors/WanderingMerchantService';
import { PlayerBranchSectService } from '../../expansion/PlayerBranchSectService';
import { PlayerHeadquartersService } from '../../expansion/PlayerHeadquartersService';
import { TerritoryTributeService } from '../../expansion/TerritoryTributeService';
import { VassalTributeService } from '../../expansion/VassalTributeService';
import { WorldFixedFormationService } from '../../expansion/WorldFixedFormationService';
import { CultivationRationService } from '../../growth/CultivationRationService';
import { CultivationService } from '../../growth/CultivationService';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { MemberAutoBreakthroughService } from '../../growth/MemberAutoBreakthroughService';
import { MemberAutoCombatLoadoutService } from '../../members/loadout/automatic/MemberAutoCombatLoadoutService';
import { MemberAutoCombatPillService } from '../../members/loadout/automatic/MemberAutoCombatPillService';
import { MemberAutoTalismanService } from '../../members/loadout/automatic/MemberAutoTalismanService';
import { DiscipleIdentityAssignmentService } from '../../members/offices/DiscipleIdentityAssignmentService';
import { GongfaAssignment } from '../../members/techniques/GongfaAssignment';
import { AlchemyProductionService } from '../../production/alchemy/AlchemyProductionService';
import { FormationProductionService } from '../../production/formations/FormationProductionService';
import { MountainGuardArrayNexusService } from '../../production/formations/MountainGuardArrayNexusService';
import { HerbGardenProductionService } from '../../production/herbs/HerbGardenProductionService';
import { PeakAutoCraftService } from '../../production/PeakAutoCraftService';
import { RefiningProductionService } from '../../production/refining/RefiningProductionService';
import { TalismanProductionService } from '../../production/talismans/TalismanProductionService';
import { TalismanSacrificeProductionService } from '../../production/talismans/TalismanSacrificeProductionService';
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
import { DianjiangPlatformRepository } from '../../training/DianjiangPlatformRepository';
import { TrainingGroundRepository } from '../../training/TrainingGroundRepository';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { OpeningMainQuestService } from './OpeningMainQuestService';
import { RecordRuntimeService } from './RecordRuntimeService';

/** `name` is the class's own. Every start may be called again and again: only the first one registers anything. */
interface Service {
  readonly name: string;
  ensureStarted(): void;
}

interface WorldService {
  readonly name: string;
  /** Called again with every new land: the service then works on that one and keeps its place in the month. */
  ensureStarted(cells: WorldMapCellData): void;
}

/**
 * Everything that lives through the months. A service registers its month work when it is first started, so this
 * order is the order in which every month of the game is settled: the same save must not meet another one.
 */
const SERVICES: readonly Service[] = [
  PlayerHeadquartersService,
  SectStewardService,
  TalismanSacrificeProductionService,
  TerritoryTributeService,
  VassalTributeService,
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
  AffairService,
  WorldRealtimeCombatService,
  AlchemyProductionService,
  RefiningProductionService,
  HerbGardenProductionService,
  TalismanProductionService,
  FormationProductionService,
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

/** What needs the land: it follows the others, as soon as the land is there. */
const WORLD_SERVICES: readonly WorldService[] = [
  WorldCaveIncidentService,
  WorldSecretRealmService,
  WorldAuctionService,
  WorldBeastTideService,
  WorldNpcWarfareService,
  PlayerBranchSectService,
];

function startWorldServices(cells: WorldMapCellData): void {
  for (const service of WORLD_SERVICES)
    callGuarded(service.name, () => service.ensureStarted(cells), undefined);
}

const followLand = once(() => WorldMapCellData.onSharedReady(startWorldServices));

/** Starts what doesn't run yet and binds everything to the loaded game. The hub of every scene calls it. */
export function startHudServices(): void {
  for (const service of SERVICES) callGuarded(service.name, () => service.ensureStarted(), undefined);
  followLand();
}
