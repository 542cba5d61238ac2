import { expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { createTestSave, enterScene, enterWorld, startEngine } from '../../testing';

const SIMULATION_ORDER = `TalismanSacrificeProductionService TerritoryTributeService VassalTributeService
  ResourceProductionService MountainGuardArrayNexusService CultivationRationService EconomyLedgerService
  WorldNpcEvolution CultivationService ShanmenRepository DaoPartnerService SectOffspringService
  DiscipleTrainingService MemberAutoBreakthroughService TaskRefreshService TaskDispatchService AffairService
  DiplomaticAffairService WanderingCultivatorArrivalService AlchemyProductionService RefiningProductionService
  HerbGardenProductionService TalismanProductionService FormationProductionService TrainingGroundRepository
  DianjiangPlatformRepository PeakElderComprehensionService PeakAutoCraftService PeakStewardService
  TaskAutoDispatchService`;

const WORLD_ORDER = `PlayerHeadquartersService WorldTerritoryBuildingService WorldFixedFormationService
  WanderingMerchantService KunlunTournamentCalendar DiscipleIdentityAssignmentService WorldCaveIncidentService
  WorldSecretRealmService WorldAuctionService WorldBeastTideService ForceRelationAnnualChanges
  WorldNpcWarfareService PlayerBranchSectService`;

// A service, a part of the hub or a map layer that starts a service early changes the order without touching the
// table. The affairs list does so with the tournament.
it('registers all month work once, in the order that stored games rely on', async () => {
  const registered = vi.spyOn(GameTimeService, 'onMonthPassed');
  startEngine();
  GameSaveService.replaceCurrentSave(createTestSave());
  await enterWorld();
  await enterScene();
  // A listener that is registered again keeps its place.
  const listeners = [
    ...new Map(registered.mock.calls.map(([work, options]) => [work, options])).values(),
  ].map(options => (typeof options === 'string' ? { label: options } : { ...options }));
  const listLabels = (wanted: string) =>
    listeners.filter(({ phase = 'simulation' }) => phase === wanted).map(({ label }) => label);

  expect(listLabels('simulation')).toEqual(SIMULATION_ORDER.split(/\s+/));
  expect(listLabels('world')).toEqual(WORLD_ORDER.split(/\s+/));
});
