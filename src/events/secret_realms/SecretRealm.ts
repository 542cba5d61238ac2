import type { IndividualCombatRuntimeState } from '../../combat/IndividualCombatRuntimeState';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { DiscipleCoreStat } from '../../members/DiscipleTypes';
import type { FinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import type { WorldTravelTimeline } from '../../world/terrain/WorldTravelRules';

export type SecretRealmAttribute = Exclude<DiscipleCoreStat, 'prestige'>;

export interface SecretRealmTrainingReward {
  memberId: string;
  memberName: string;
  before: number;
  /** The planned gain until `applied`, then the actual one. */
  gain: number;
  after: number;
  applied?: boolean;
}

export interface SecretRealmParty {
  id: string;
  /** A force id or "player". */
  forceId: string;
  name: string;
  /** Set only for the player's party. */
  taskId?: string;
  memberIds: string[];
  /** Set only for the player's party, parallel to `memberIds`: a founder's id changes with every load. */
  memberRosterIndices?: number[];
  originX: number;
  originY: number;
  departedAt: number;
  arrivesAt: number;
  /** The length of the way home. */
  travelMonths: number;
  state: 'travelling' | 'waiting' | 'choosing' | 'training' | 'returning' | 'returned';
  /** Dropped once the party is home. */
  timeline?: WorldTravelTimeline;
  rank?: number;
  wins?: number;
  matches?: number;
  /** How many of its members may enter. */
  slots?: number;
  eligibleIds?: string[];
  entrantIds?: string[];
  trainingEndsAt?: number;
  rewards?: SecretRealmTrainingReward[];
  returnStartedAt?: number;
  summary?: string;
  /** Set when the sect's party has died out. */
  isLost?: boolean;
}

export interface SecretRealmTournamentTeam {
  partyIndex: number;
  partyId: string;
  /** Copies, so that the matches leave the real members unharmed. */
  members: DiscipleRecord[];
  /** Parallel to `members`. */
  stats: FinalCombatStats[];
  eligibleIds: string[];
  wins: number;
  /** The share of members left standing, summed over the matches. */
  survivors: number;
  /** The share of health left, summed over the matches. */
  health: number;
}

/** The progress of the ranking matches, saved so that they resume after a reload. */
export interface SecretRealmTournamentCheckpoint {
  phase: 'prepare' | 'fight' | 'rank' | 'commit';
  /** The next step of the ranking sets the opening's `entryAt`. */
  entryAtPending?: boolean;
  partyCursor: number;
  /** In party order until the matches are over, then in order of rank. */
  teams: SecretRealmTournamentTeam[];
  /** The index in `teams` of one side of the current match; `right` is the other. */
  left: number;
  right: number;
  battle?: {
    leftMembers: DiscipleRecord[];
    rightMembers: DiscipleRecord[];
    runtime?: IndividualCombatRuntimeState;
  };
  completedMatches: number;
  commitCursor: number;
  totalSlots: number;
}

/** The optional fields are added as the opening advances. */
export interface SecretRealmOpening {
  /** Starts at 1. */
  index: number;
  opensAt: number;
  notified: boolean;
  /** The ranking has been committed. */
  evaluated: boolean;
  parties: SecretRealmParty[];
  playerSectLevel?: number;
  realmCeiling?: number;
  /** Sects one level above the player's may attend. */
  higherTierAllowed?: boolean;
  participantsReady?: boolean;
  playerInRange?: boolean;
  tournament?: SecretRealmTournamentCheckpoint;
  evaluationError?: string;
  /** When the entrants of all parties go in: the time of the ranking. */
  entryAt?: number;
  rankedPartyIds?: string[];
  totalSlots?: number;
  rankingVersion?: number;
  closed?: boolean;
  noticeAcknowledged?: boolean;
  decisionAcknowledged?: boolean;
  resultAcknowledged?: boolean;
}

export interface SecretRealm {
  id: `secret-realm-${number}`;
  name: string;
  cellId: string;
  x: number;
  y: number;
  /** What training inside raises. */
  attribute: SecretRealmAttribute;
  /** The highest cultivation realm admitted to the first opening. */
  realmCeiling: number;
  sectLevelAtAppearance: number;
  appearedAt: number;
  expiresAt: number;
  openings: SecretRealmOpening[];
}

/** One opening together with its realm. */
export interface SecretRealmRound {
  readonly realm: SecretRealm;
  readonly opening: SecretRealmOpening;
}

export interface SecretRealmNotice extends SecretRealmRound {
  readonly kind: 'opening' | 'decision' | 'result';
}

/** Here and in the records above, a field that ends in "At" is a month with its fraction. */
export interface WorldSecretRealmState {
  version: number;
  /** The state of a xorshift generator; never 0. */
  randomState: number;
  sequence: number;
  nextAppearanceAt: number;
  realms: SecretRealm[];
}
