import { readIds } from '../base/fields';
import type { MapPoint } from '../base/MapPoint';
import type { GameSave } from '../core/save/GameSave';
import { SaveSection } from '../core/save/SaveSection';
import type { ForceEvolutionRecord } from '../diplomacy/evolution/ForceEvolutionRecord';
import type {
  ChallengeRelationPowerRecord,
  ForceDiplomacyState,
  ForceRelationRecord,
  PlayerVassalageRecord,
} from '../diplomacy/ForceRelationRecord';
import type {
  ChallengeExpansionState,
  ForceFallNotice,
  NpcWarRecord,
  PlayerThreatNotice,
} from '../diplomacy/NpcWarRecord';
import type { AuctionEvent } from '../events/auction/AuctionEvent';
import {
  createInitialWorldBeastTideState,
  type WorldBeastTideState,
} from '../events/beast_tides/WorldBeastTideState';
import type { CaveIncident } from '../events/caves/CaveIncident';
import type { WorldSecretRealmState } from '../events/secret_realms/SecretRealm';
import type { SpotMarketState } from '../events/trade/SpotMarketState';
import type { ForceDefenseDeployment } from '../expansion/conquest/ForceDefenseDeployment';
import type { ForceRuntimeState, PendingForceSettlement } from '../expansion/conquest/ForceRuntimeState';
import type { FixedFormationRecord } from '../expansion/formations/FixedFormationRecord';
import type { HeadquartersRelocation } from '../expansion/territory/HeadquartersRelocation';
import type { TerritoryBuildingRecord } from '../expansion/territory/TerritoryBuildingRecord';
import type { TerritoryRareMaterialState } from '../sect/economy/TerritoryRareMaterialState';
import type { TaskObjectiveRecord } from '../tasks/TaskObjectiveRecord';
import { PLAYER_OWNER, type WorldCell } from './cells/WorldCell';
import type { WorldLocalController } from './controllers/WorldLocalController';
import type { WorldNpcGroup } from './groups/WorldNpcGroup';
import type { ForceRosterMember } from './rosters/ForceRosterMember';

/** The world's resources lie in the same places in every game. */
export const WORLD_RESOURCE_SEED = 1;
export const WORLD_RESOURCE_GENERATION_VERSION = 3;

/**
 * The world of one game. A new record holds the required fields; each optional one is added by the service that owns
 * it. A map is keyed by the `id` of its values unless its name or comment says otherwise.
 */
export interface WorldState {
  // The player's land
  revealedCellIds: string[];
  scoutedCellIds: string[];
  playerTerritoryCellIds: string[];
  /** Cells explored while no cell data was loaded; their neighbours are still to be scouted. */
  pendingExplorationScoutOriginIds: string[];
  playerStartCellId?: string;
  playerStartMapPoint?: MapPoint | null;
  playerHeadquartersCellId?: string;
  playerHeadquartersMapPoint?: MapPoint | null;
  headquartersRelocation?: HeadquartersRelocation;
  /** The aura of the headquarters cell, from 0 to 100. */
  sectAura?: number;
  territoryPopulation?: number;
  territoryBuildings: Record<string, TerritoryBuildingRecord>;
  territoryBuildingSequence: number;
  fixedFormations: Record<string, FixedFormationRecord>;
  fixedFormationSequence: number;
  fixedFormationActivationSequence: number;

  // Resources
  resourceSeed: number;
  resourceGenerationVersion: number;
  /** Cached counts by item id, valid for the version and the territory signature below. */
  territoryMonthlyResourceIncome?: Record<string, number>;
  territoryMonthlyResourceIncomeVersion?: number;
  territoryMonthlyResourceSignature?: string;
  /** Months whose herbs and ores are unpaid because the cached income was out of date. */
  territoryIncomeOwedMonths?: number;
  territoryRareMaterials?: TerritoryRareMaterialState;
  territoryTributeBoostUntilMonth?: number;

  // Non-player characters
  /** By cell id. */
  localControllers: Record<string, WorldLocalController>;
  wildNpcGroups?: Record<string, WorldNpcGroup>;
  taskObjectives?: Record<string, TaskObjectiveRecord>;
  /** By force id. */
  forceRosters?: Record<string, ForceRosterMember[]>;
  forceRosterVersion?: number;
  forceEvolutionById?: Record<string, ForceEvolutionRecord>;
  injuredForceMemberIdsByForce: Record<string, string[]>;

  // Diplomacy
  /** In the order in which the player learned of them. */
  knownForceIds?: string[];
  forceDiplomacyById: Record<string, ForceDiplomacyState>;
  /** The key is both party ids in code-unit order, joined by "|". */
  forceRelationsByPair: Record<string, ForceRelationRecord>;
  lastAnnualForceRelationYear: number;
  challengeRelationRulesVersion?: number;
  challengeRelationPowerByPartyId?: Record<string, ChallengeRelationPowerRecord>;
  playerVassalage?: PlayerVassalageRecord | null;
  /** A force without an entry is independent. */
  forceRuntimeById: Record<string, ForceRuntimeState>;
  pendingForceSettlement?: PendingForceSettlement;
  /** Headquarters that were captured while a settlement was pending, the oldest first. */
  queuedForceSettlements?: PendingForceSettlement[];

  // Wars
  forceDefenseDeployments: Record<string, ForceDefenseDeployment>;
  npcWars: Record<string, NpcWarRecord>;
  npcWarSequence: number;
  lastNpcWarEvaluationMonth?: number;
  npcWarRecoveryUntilMonthByForceId: Record<string, number>;
  /** The key is both party ids in sorted order, joined by "::". */
  npcWarTruceUntilMonthByPair: Record<string, number>;
  npcWarIntegrationUntilMonthByForceId: Record<string, number>;
  /** The number of captured cells, keyed by "attacker->defender". */
  npcWarCapturedCellsByDirectedPair: Record<string, number>;
  npcTerritoryOwnerByCellId: Record<string, string>;
  nextUnrevealedForceMergeMonth: number;
  challengeExpansion?: ChallengeExpansionState;
  forceFallNotices: Record<string, ForceFallNotice>;
  playerThreatNotices: Record<string, PlayerThreatNotice>;

  // Events
  beastTide: WorldBeastTideState;
  caveIncidents?: Record<string, CaveIncident>;
  openingCaveAppearanceMonth?: number;
  nextNaturalCaveAppearanceMonth?: number;
  caveScheduleRuleVersion?: number;
  secretRealms?: WorldSecretRealmState;
  auctionEvents?: Record<string, AuctionEvent>;
  nextAuctionAtMonth?: number;
  auctionScheduleRuleVersion?: number;
  merchantSpotTradeByForceId?: Record<string, SpotMarketState>;
}

export function createInitialWorld(): WorldState {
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
    beastTide: createInitialWorldBeastTideState(),
    npcWarSequence: 1,
    nextUnrevealedForceMergeMonth: 360,
    resourceSeed: WORLD_RESOURCE_SEED,
    resourceGenerationVersion: WORLD_RESOURCE_GENERATION_VERSION,
  };
}

function trimmedText(value: unknown): string | null {
  return (typeof value === 'string' && value.trim()) || null;
}

/** Falls back to the start cell when the headquarters never moved. */
export function getPlayerHeadquartersCellId(world: Partial<WorldState> | null | undefined): string | null {
  return trimmedText(world?.playerHeadquartersCellId) ?? trimmedText(world?.playerStartCellId);
}

/** The cells of the sect's land, the headquarters included. */
export function listTerritoryCellIds(world: WorldState): string[] {
  return readIds([...world.playerTerritoryCellIds, getPlayerHeadquartersCellId(world)]);
}

/** The sect's land includes its headquarters, whatever the cell data says about the owner. */
export function isPlayerTerritory(world: WorldState, cell: Pick<WorldCell, 'id' | 'owner'>): boolean {
  return (
    cell.owner === PLAYER_OWNER ||
    world.playerTerritoryCellIds.includes(cell.id) ||
    cell.id === getPlayerHeadquartersCellId(world)
  );
}

export function getPlayerHeadquartersMapPoint(
  world: Partial<WorldState> | null | undefined,
): MapPoint | null {
  const point = world?.playerHeadquartersMapPoint ?? world?.playerStartMapPoint;
  return point && Number.isFinite(point.x) && Number.isFinite(point.y) ? { x: point.x, y: point.y } : null;
}

/** Vassalage exists only in challenge mode and ends when the overlord loses its independence. */
export function getPlayerVassalage(save: GameSave | null | undefined): PlayerVassalageRecord | null {
  const vassalage = save?.world?.playerVassalage;
  if (save?.setup?.mode !== 'challenge' || !vassalage) return null;
  const { overlordForceId, startedAtMonth } = vassalage;
  if (typeof overlordForceId !== 'string' || !overlordForceId || !Number.isFinite(startedAtMonth))
    return null;
  return save.world.forceRuntimeById?.[overlordForceId] ? null : vassalage;
}

export const worldSection: SaveSection<'world', WorldState> = new SaveSection({
  key: 'world',
  create: createInitialWorld,
});
