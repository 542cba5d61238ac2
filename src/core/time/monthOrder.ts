/**
 * Everything that the game does when months have passed: phase after phase and, within a phase, in the order of its
 * list, whichever service was started first. Stored games rely on this order: a change alters how they play out.
 * The open screens follow last, in the phase `ui`. They aren't listed.
 */
const MONTH_ORDER = {
  simulation: [
    'TalismanSacrificeProductionService',
    'TerritoryTributeService',
    'VassalTributeService',
    'ResourceProductionService',
    'MountainGuardArrayNexusService',
    'CultivationRationService',
    'EconomyLedgerService',
    'WorldNpcEvolution',
    'CultivationService',
    'ShanmenRepository',
    'DaoPartnerService',
    'SectOffspringService',
    'DiscipleTrainingService',
    'MemberAutoBreakthroughService',
    'MemberAutoCombatLoadoutService',
    'TaskRefreshService',
    'TaskDispatchService',
    'AffairService',
    'DiplomaticAffairService',
    'WanderingCultivatorArrivalService',
    'AlchemyProductionService',
    'RefiningProductionService',
    'HerbGardenProductionService',
    'TalismanProductionService',
    'FormationProductionService',
    'TrainingGroundRepository',
    'DianjiangPlatformRepository',
    'PeakElderComprehensionService',
    'PeakAutoCraftService',
    'PeakStewardService',
    'TaskAutoDispatchService',
  ],
  world: [
    'PlayerHeadquartersService',
    'BranchRelocationService',
    'WorldTerritoryBuildingService',
    'WorldFixedFormationService',
    'WanderingMerchantService',
    'KunlunTournamentCalendar',
    'DiscipleIdentityAssignmentService',
    'WorldCaveIncidentService',
    'WorldSecretRealmService',
    'WorldAuctionService',
    'WorldBeastTideService',
    'ForceRelationAnnualChanges',
    'WorldNpcWarfareService',
    'PlayerBranchSectService',
  ],
  /** For work that needs the final state of the month; there is none so far. */
  commit: [],
} as const;

type GamePhase = keyof typeof MONTH_ORDER;
export type MonthPhase = GamePhase | 'ui';
/** The name of a piece of game work, which is also its label in logs. */
export type MonthWork = (typeof MONTH_ORDER)[GamePhase][number];

const GAME_PHASES = Object.keys(MONTH_ORDER) as GamePhase[];
export const MONTH_PHASES: readonly MonthPhase[] = [...GAME_PHASES, 'ui'];
export const MONTH_WORK: readonly string[] = Object.values(MONTH_ORDER).flat();

/** Throws for a name that isn't listed, because such work would have no place in the month. */
export function getPhaseOfWork(name: string): MonthPhase {
  const phase = GAME_PHASES.find(key => (MONTH_ORDER[key] as readonly string[]).includes(name));
  if (!phase) throw new Error(`"${name}" isn't listed in monthOrder.ts.`);
  return phase;
}
