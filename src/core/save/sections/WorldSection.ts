import type { WorldLocalController } from '../../../world/controllers/WorldLocalController';
import type { WorldNpcGroup } from '../../../world/groups/WorldNpcGroup';
import type { ForceRosterMember } from '../../../world/rosters/ForceRosterMember';
import type { GameSave } from '../GameSave';

export interface MapPoint {
  x: number;
  y: number;
}

export interface PlayerVassalage {
  overlordForceId: string;
  startedAtMonth: number;
  /** What the last tribute left over, in tenths of a spirit stone. */
  tributeRemainderTenths?: number;
  totalTributePaid?: number;
}

export interface WorldBeastTideState {
  activeEvent: unknown;
  scheduleRuleVersion: number;
  nextSmallEventAtMonth: number;
  nextLargeEventAtMonth: number;
  waitingForTerritory: boolean;
  sequence: number;
}

/**
 * The world of one game. A new record holds the required fields; optional ones appear with the service that owns them.
 * Owners put their own types in place of `unknown` and add their optional fields here.
 */
export interface WorldState {
  revealedCellIds: string[];
  scoutedCellIds: string[];
  playerTerritoryCellIds: string[];
  fixedFormations: Record<string, unknown>;
  fixedFormationSequence: number;
  fixedFormationActivationSequence: number;
  territoryBuildings: Record<string, unknown>;
  territoryBuildingSequence: number;
  pendingExplorationScoutOriginIds: string[];
  /** By cell id. */
  localControllers: Record<string, WorldLocalController>;
  forceDiplomacyById: Record<string, unknown>;
  forceRelationsByPair: Record<string, unknown>;
  lastAnnualForceRelationYear: number;
  forceDefenseDeployments: Record<string, unknown>;
  forceRuntimeById: Record<string, unknown>;
  injuredForceMemberIdsByForce: Record<string, string[]>;
  npcWars: Record<string, unknown>;
  npcWarRecoveryUntilMonthByForceId: Record<string, number>;
  npcWarTruceUntilMonthByPair: Record<string, number>;
  npcWarIntegrationUntilMonthByForceId: Record<string, number>;
  npcWarCapturedCellsByDirectedPair: Record<string, unknown>;
  npcTerritoryOwnerByCellId: Record<string, string>;
  forceFallNotices: Record<string, unknown>;
  playerThreatNotices: Record<string, unknown>;
  beastTide: WorldBeastTideState;
  npcWarSequence: number;
  nextUnrevealedForceMergeMonth: number;
  resourceSeed: number;
  resourceGenerationVersion: number;

  /** The people of the other forces, by force id. */
  forceRosters?: Record<string, ForceRosterMember[]>;
  forceRosterVersion?: number;
  /** Parties of enemies that stand on the map, by their own ids. */
  wildNpcGroups?: Record<string, WorldNpcGroup>;
  /** In the order in which the player learned of them. */
  knownForceIds?: string[];

  playerStartCellId?: string;
  playerStartMapPoint?: MapPoint | null;
  playerHeadquartersCellId?: string;
  playerHeadquartersMapPoint?: MapPoint | null;
  playerVassalage?: PlayerVassalage | null;
  /** Of the cell of the sect's seat, 0 to 100. */
  sectAura?: number;
  /** The people of all its cells together. */
  territoryPopulation?: number;
  [laterField: string]: unknown;
}

export function createInitialWorldBeastTideState(): WorldBeastTideState {
  return {
    activeEvent: null,
    scheduleRuleVersion: 3,
    nextSmallEventAtMonth: 0,
    nextLargeEventAtMonth: 0,
    waitingForTerritory: false,
    sequence: 1,
  };
}

function trimmedText(value: unknown): string | null {
  return (typeof value === 'string' && value.trim()) || null;
}

/** The cell of the sect's seat: where it moved to, else where it was founded. */
export function getPlayerHeadquartersCellId(world: Partial<WorldState> | null | undefined): string | null {
  return trimmedText(world?.playerHeadquartersCellId) ?? trimmedText(world?.playerStartCellId);
}

export function getPlayerHeadquartersMapPoint(
  world: Partial<WorldState> | null | undefined,
): MapPoint | null {
  const point = world?.playerHeadquartersMapPoint ?? world?.playerStartMapPoint;
  return point && Number.isFinite(point.x) && Number.isFinite(point.y) ? { x: point.x, y: point.y } : null;
}

/** The bond to an overlord, which only the challenge mode knows and which ends when the overlord falls or changes hands. */
export function getPlayerVassalage(save: GameSave | null | undefined): PlayerVassalage | null {
  const vassalage = save?.world?.playerVassalage;
  if (save?.setup?.mode !== 'challenge' || !vassalage) return null;
  const { overlordForceId, startedAtMonth } = vassalage;
  if (typeof overlordForceId !== 'string' || !overlordForceId || !Number.isFinite(startedAtMonth))
    return null;
  return save.world.forceRuntimeById?.[overlordForceId] ? null : vassalage;
}
