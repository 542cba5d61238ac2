import type { Grade } from '../base/Grade';
import type { IndividualCombatRuntimeState } from '../combat/IndividualCombatRuntimeState';
import type { TaskCombatResult } from '../combat/task/TaskCombatResult';
import type { SpotTradeDirection } from '../events/trade/SpotMarketState';
import type { TradeLine, TradeProductKind } from '../events/trade/TradeAgreement';
import { isKind } from './kinds/isKind';

export type TaskSourceType =
  | 'sect'
  | 'family'
  | 'dynasty'
  | 'merchant'
  | 'escort_agency'
  | 'unowned_settlement'
  | 'player_territory_settlement'
  | 'world_exploration'
  | 'world_conquest'
  | 'world_garrison'
  | 'world_fixed_formation'
  | 'world_diplomacy'
  | 'world_local_negotiation'
  | 'world_cave'
  | 'world_secret_realm'
  | 'beast_tide';

export type TaskStatus = 'travelling' | 'working' | 'fighting' | 'returning' | 'claimable';

export type TaskObjectiveKind = 'escort' | 'search' | 'guard';

export type DiplomacyAction = 'visit' | 'gift' | 'trade' | 'spot_trade';

export type DiplomacyGiftTier = 'small' | 'medium' | 'large';

export type LocalNegotiationApproach = 'pacify' | 'purchase' | 'intimidate';

/** Decided when the commission is posted and paid when it is settled. */
export interface TaskRewards {
  /** Halved, like `rewardPrestige`, when a scripture is part of the reward. */
  rewardLingShi?: number;
  rewardPrestige?: number;
  /** Paid instead, like `fullRewardPrestige`, when the scripture cannot be given. */
  fullRewardLingShi?: number;
  fullRewardPrestige?: number;
  recipeRewardScriptureId?: string;
  recipeRewardName?: string;
  itemRewardProductId?: string;
  itemRewardName?: string;
  itemRewardKind?: 'pill' | 'equipment' | 'talisman';
  itemRewardGrade?: Exclude<Grade, 'dao' | 'immortal'>;
  itemRewardQuantity?: 1;
}

export interface DiplomacyGiftLine {
  itemId: string;
  itemName: string;
  quantity: number;
  unitValue: number;
}

/** The terms of an envoy, spot trade or negotiation, fixed at dispatch. A roll below its chance succeeds. */
interface TaskEnvoyTerms {
  diplomacyAction?: DiplomacyAction;
  diplomacyForceId?: string;
  diplomacyGiftTier?: DiplomacyGiftTier;
  diplomacyVisitGain?: number;
  /** Takes precedence over `diplomacyVisitGain`. */
  diplomacyPlannedRelationGain?: number;
  diplomacyTradeProductKind?: TradeProductKind;
  diplomacyTradeItemId?: string;
  diplomacyTradeItemName?: string;
  diplomacyTradeQuantityMin?: number;
  diplomacyTradeQuantityMax?: number;
  diplomacyTradeIntervalMonths?: number;
  diplomacyTradeUnitPrice?: number;
  diplomacyTradeSuccessChance?: number;
  diplomacyTradeSuccessRoll?: number;
  diplomacyGiftLingShi?: number;
  /** Set, like `diplomacyGiftItems`, only by older saves, where a gift could be goods. */
  diplomacyGiftValue?: number;
  diplomacyGiftItems?: DiplomacyGiftLine[];
  merchantSpotTradeDirection?: SpotTradeDirection;
  merchantSpotTradeLines?: TradeLine[];
  merchantSpotTradeTotal?: number;
  merchantSpotTradeRestockYear?: number;
  localNegotiationApproach?: LocalNegotiationApproach;
  localNegotiationControllerId?: string;
  localNegotiationOfferLingShi?: number;
  localNegotiationSuccessChance?: number;
  localNegotiationSuccessRoll?: number;
}

/** The fields that a commission keeps when it moves from the board to the active list. */
interface TaskEntryBase extends TaskRewards, TaskEnvoyTerms {
  id: string;
  /** The id of the commission's definition. */
  prototypeId: string;
  sourceType: TaskSourceType;
  /** A force id, a settlement's cell id, "player" or "world". */
  publisherSourceId?: string;
  /** Marks a retired test commission in older saves. */
  testScenarioId?: string;
  locationId: string;
  locationName: string;
  /** Depending on the commission: an NPC group, objective record, product, force, cell or world event. */
  targetId: string;
  targetName: string;
  /** Set only for an escort. */
  destinationId?: string;
  destinationName?: string;
  objectiveKind?: TaskObjectiveKind;
  /** When set, the battle is fought day by day instead of being decided by one roll. */
  combatMode?: 'realtime_individual';
  memberCountMaxOverride?: number;
  explorationScoreSnapshot?: number;
  explorationTalismanProductId?: string;
  explorationTalismanProductName?: string;
  explorationTalismanSlotIndex?: number;
}

export interface BoardTaskEntry extends TaskEntryBase {
  publisherSourceId: string;
  publisherName: string;
  publisherMemberId?: string;
  recommendedPower?: number;
  workMonthsOverride?: number;
  appearsAtMonth: number;
  expiresAtMonth: number;
  requiredProductId?: string;
  requiredProductName?: string;
  requiredQuantity?: number;
}

/** The fight that interrupts an escort, search or guard commission. */
export interface TaskRoutineEncounter {
  startedAtMonth: number;
  /** Months since `startMonth` when the fight began; after a victory the work resumes from there. */
  resumeElapsedMonths: number;
  /** Where the team stands on its leg, from 0 to 1. */
  mapProgress: number;
  enemyPower: number;
  result?: TaskCombatResult;
}

export interface ActiveTaskEntry extends TaskEntryBase {
  title: string;
  /** The leader comes first. */
  discipleIds: string[];
  /** The same team by stable roster index, which survives a roster rebuild. */
  discipleRosterIndices?: number[];
  /** Members who have left the team. They stay in the lists above, which a running battle's rows follow. */
  departedRosterIndices?: number[];
  /** Set when the commission ends because nobody is left on it. */
  teamLostAtMonth?: number;
  teamFormationTemplateId?: string;
  status: TaskStatus;
  startMonth: number;
  startMonthProgress?: number;
  outboundMonths: number;
  workMonths: number;
  returnMonths: number;
  durationMonths: number;
  /** Where a redirected team or a branch's team set out. */
  travelOriginMapX?: number;
  travelOriginMapY?: number;
  /** Where the team returns to. */
  headquartersOriginMapX?: number;
  headquartersOriginMapY?: number;
  returnStartedAtMonth?: number;
  /** Set when the result is written to the event log, so that it is written once. */
  resultRecordedAtMonth?: number;

  combatEnemyPower?: number;
  combatResult?: TaskCombatResult;
  individualCombatRuntime?: IndividualCombatRuntimeState;
  /** A garrison that now defends its cell against a beast tide. */
  beastTideDefense?: true;
  routineEncounterAtWorkMonth?: number;
  routineEncounterEnemyPower?: number;
  routineEncounter?: TaskRoutineEncounter;

  recalledAtMonth?: number;
  recallStartedAtMonthProgress?: number;
  recallOriginMapX?: number;
  recallOriginMapY?: number;
  recallReturnMonths?: number;
  recalledFromStatus?: Exclude<TaskStatus, 'returning' | 'claimable'>;

  diplomacyAppliedRelationGain?: number;
  diplomacyResolvedAtMonth?: number;
  diplomacyGiftDeliveredAtMonth?: number;
  diplomacySucceeded?: boolean;
  merchantSpotTradeDeliveredAtMonth?: number;
  localNegotiationOfferDeliveredAtMonth?: number;

  explorationTalismanConsumedAtMonth?: number;
  worldExplorationCompletedAtMonth?: number;
  caveIncidentId?: string;
  secretRealmId?: string;
  secretRealmOpeningIndex?: number;

  fixedFormationTemplateId?: string;
  fixedFormationPlateInstanceId?: string;
  fixedFormationDeployerRosterIndex?: number;
  fixedFormationTargetSlotIndex?: number;
  fixedFormationCompletedAtMonth?: number;
  fixedFormationFailedReason?: string;

  branchSectBuildingId?: string;
  branchReturnCellId?: string;
  branchReturnName?: string;
  branchDefenseWarId?: string;
  /** The deployment preset whose autonomy sent the team; never set by a manual dispatch. */
  headquartersPresetId?: string;
}

export type TaskEntry = BoardTaskEntry | ActiveTaskEntry;

/** What belongs to one fight, and to the way there and back. Saves keep these among the entry's other fields. */
const FIGHT_FIELDS = [
  'destinationId',
  'destinationName',
  'combatMode',
  'combatEnemyPower',
  'combatResult',
  'individualCombatRuntime',
  'beastTideDefense',
  'routineEncounter',
  'returnStartedAtMonth',
  'resultRecordedAtMonth',
] as const satisfies readonly (keyof ActiveTaskEntry)[];

/** For a team that takes up other work, or another fight, where it stands. */
export function clearFight(task: ActiveTaskEntry): void {
  for (const field of FIGHT_FIELDS) delete task[field];
}

/** Whether only the way home was left. The board's commissions have to be reported at home to count. */
function hasReachedGoal(task: ActiveTaskEntry): boolean {
  const hasWonField = isKind(task, 'conquest', 'beast_tide') && task.combatResult?.outcome === 'victory';
  const doneAtMonth = task.worldExplorationCompletedAtMonth ?? task.fixedFormationCompletedAtMonth;
  return task.diplomacySucceeded === true || hasWonField || doneAtMonth !== undefined;
}

/** Whether the commission's fight or encounter was lost, or nobody was left to finish it. */
export function hasTaskFailed(task: ActiveTaskEntry): boolean {
  const results = [task.combatResult, task.routineEncounter?.result];
  const isUnfinished = task.teamLostAtMonth !== undefined && !hasReachedGoal(task);
  return isUnfinished || results.some(result => result && result.outcome !== 'victory');
}

export function isTaskRecalled(task: ActiveTaskEntry): boolean {
  return task.recalledAtMonth !== undefined;
}

/** The team is on its way to its site or still there. */
export function isTeamCommitted(task: ActiveTaskEntry): boolean {
  return !isTaskRecalled(task) && task.status !== 'returning' && task.status !== 'claimable';
}

export function isInCombat({ status, combatEnemyPower }: ActiveTaskEntry): boolean {
  return status === 'fighting' || (status === 'working' && combatEnemyPower !== undefined);
}

/** With its fraction. */
export function getDepartureMonth({ startMonth, startMonthProgress = 0 }: ActiveTaskEntry): number {
  return startMonth + startMonthProgress;
}

/** When the team reaches its site, with the fraction of the month. */
export function getSiteArrivalMonth(task: ActiveTaskEntry): number {
  return getDepartureMonth(task) + task.outboundMonths;
}

/** Whether the commission's day-by-day battle is still to be decided. */
export function awaitsRealtimeResult(task: ActiveTaskEntry): boolean {
  return task.combatMode === 'realtime_individual' && !task.combatResult && !isTaskRecalled(task);
}

export function isRoutedEscort(task: TaskEntry): boolean {
  return task.objectiveKind === 'escort' && task.destinationId !== undefined;
}

/** The place that texts name for a commission: the end of an escort's route, otherwise its site. */
export function getTaskPlaceName(task: TaskEntry): string {
  return task.destinationName ?? task.locationName;
}
