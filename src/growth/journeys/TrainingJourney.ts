import type { MapPoint } from '../../base/MapPoint';
import type { IndividualCombatRuntimeState } from '../../combat/IndividualCombatRuntimeState';
import type { CultivationAttribute } from '../../members/stats/DiscipleAttributeRules';
import type { TripId } from '../../members/tripTable';
import type { WorldTravelTimeline } from '../../world/terrain/WorldTravelRules';

export type TrainingDirection = 'cultivation' | CultivationAttribute;

/** The kind of place in which an event can happen. */
export type TrainingHabitat =
  'force' | 'mountain' | 'forest' | 'water' | 'aura' | 'settlement' | 'land' | 'herb' | 'ore';

export type TrainingGains = Partial<Record<CultivationAttribute, number>>;

export type TrainingReturnReason =
  | 'scheduled'
  | 'summoned'
  | 'injured'
  | 'combat_victory'
  | 'combat_retreat'
  | 'low_health'
  | 'long_battle'
  | 'escaped_conflict'
  | 'destination_changed'
  | 'route_missing'
  | 'no_destination'
  | 'interrupted'
  | 'battle_unclear'
  | 'unknown';

export interface TrainingLogEntry {
  month: number;
  title: string;
  text: string;
  cellId: string;
  personId?: string;
  forceId?: string;
  /** The change of favour with `forceId`. */
  delta?: number;
}

/** The lesson or gathering in progress. */
export interface TrainingPendingEvent {
  id: string;
  cellId: string;
  personId?: string;
  forceId?: string;
  /** Fixes the outcome, so that a reload cannot roll it again. */
  seed: number;
}

export interface TrainingCombatState {
  groupId: string;
  elapsedDays: number;
  /** Set, like the next two fields, only when the opponent is a member of a force. */
  forceId?: string;
  memberId?: string;
  previousLocation?: string;
  runtime?: IndividualCombatRuntimeState;
}

/** One member's running journey through the world. */
export interface TrainingJourney {
  id: TripId;
  memberId: string;
  rosterIndex?: number;
  direction: TrainingDirection;
  startedAtMonth: number;
  plannedEndMonth: number;
  phase: 'studying' | 'travelling' | 'returning' | 'fighting';
  /** The start of the current leg; equal to `destination` while the member stays in one place. */
  origin: MapPoint;
  destination: MapPoint;
  /** Where the member stays or last stayed. */
  cellId: string;
  targetCellId: string;
  departureMonth: number;
  arrivalMonth: number;
  travelTimeline?: WorldTravelTimeline;
  nextActionMonth: number;
  nextEventMonth: number;
  /** The latest month in which to leave for home. */
  returnStartMonth?: number;
  /** The last 12 cells reached. */
  visited: string[];
  /** Counts this journey's seeded draws. */
  sequence: number;
  /** The sum of `normalGains` and `rareGains`. */
  gains: TrainingGains;
  normalGains: TrainingGains;
  rareGains: TrainingGains;
  /** Set when an older save had no `normalGains` and they were copied from `gains`. */
  normalGainsInferred?: boolean;
  /** The ordinary growth promised for a full journey. Missing in older saves. */
  normalGrowthTarget?: number;
  /** The counts gathered, by item id. */
  items: Record<string, number>;
  /** The share of `items` that has already reached the warehouse. */
  transferredItems?: Record<string, number>;
  logs: TrainingLogEntry[];
  /** The newest log title, for the map marker. */
  mapNotice?: { sequence: number; title: string; month: number };
  currentActivity: string;
  pendingEvent?: TrainingPendingEvent;
  combat?: TrainingCombatState;
  /** The journey cannot go on and waits for a recovery or a recall. */
  suspended?: boolean;
  recoveryPending?: boolean;
  recoveryAttempts?: number;
  retryAfterMonth?: number;
  recalledAtMonth?: number;
  returnReason?: TrainingReturnReason;
  /** The branch sect to which a returning member walks; missing when that is the headquarters. */
  returnBranchName?: string;
  /** Set on an unresolved journey whose member was sent home, so that no later load resumes it. */
  abandoned?: boolean;
}

export interface TrainingJourneyReport
  extends Pick<
    TrainingJourney,
    | 'memberId'
    | 'direction'
    | 'startedAtMonth'
    | 'rosterIndex'
    | 'plannedEndMonth'
    | 'recalledAtMonth'
    | 'returnReason'
    | 'gains'
    | 'normalGains'
    | 'rareGains'
    | 'items'
    | 'logs'
  > {
  endedAtMonth: number;
  /** The text shown to the player. */
  outcome: string;
}

/** The month of something that is never due. */
export const NEVER = Number.MAX_SAFE_INTEGER;

/** After this many automatic recoveries a suspended journey waits for a recall. */
export const MAX_RECOVERY_ATTEMPTS = 3;

export function isValidPoint(point: MapPoint | null | undefined): point is MapPoint {
  return Number.isFinite(point?.x) && Number.isFinite(point?.y);
}

export function hasValidLeg({ origin, destination }: TrainingJourney): boolean {
  return isValidPoint(origin) && isValidPoint(destination);
}

export function isMoving({ phase }: TrainingJourney): boolean {
  return phase === 'travelling' || phase === 'returning';
}
