import type { Grade } from '../../base/Grade';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import type { ProfessionalPeakId } from '../../members/peaks';
import type { WorldTravelTimeline } from '../../world/terrain/WorldTravelRules';

export type KunlunTheme = ProfessionalPeakId;

export interface KunlunJourney {
  arrivalAtMonth: number;
  fromX: number;
  fromY: number;
  toX: number;
  toY: number;
  timeline: WorldTravelTimeline;
}

export interface KunlunMemberSnapshot {
  /** The part of the member's id that survives a reload; see `findRepresentative`. */
  id: string;
  name: string;
  /** The member's skill or combat power in the edition's theme. */
  score: number;
  portrait: string | null;
  /** A display text, like `realm`. */
  identity: string;
  realm: string;
  age: number;
}

export interface KunlunTeam {
  /** A force id or "player". */
  id: string;
  name: string;
  members: KunlunMemberSnapshot[];
  qualifyingScore: number;
}

/** One contest between the two members in the same seat. */
export interface KunlunRound {
  slot: number;
  leftSuccess: boolean;
  rightSuccess: boolean;
  leftQuality: string;
  rightQuality: string;
  leftValue: number;
  rightValue: number;
  winner: 'left' | 'right';
  /** The commentary. */
  lines: string[];
}

export interface KunlunMatch {
  id: string;
  /** The teams left in the bracket: 8, 4 or 2. */
  stage: number;
  leftId: string;
  /** Null for a walkover. */
  rightId: string | null;
  winnerId: string;
  leftWins: number;
  rightWins: number;
  rounds: KunlunRound[];
}

/** How much of the player's matches has been shown. */
export interface KunlunPlaybackCursor {
  match: number;
  round: number;
  line: number;
  finished: boolean;
}

export interface KunlunCompetition {
  teams: KunlunTeam[];
  qualifyingOrder: string[];
  matches: KunlunMatch[];
  playerMatchIds: string[];
  /** 1, 2, 4 or 8 within the bracket, the qualifying rank outside it, and 0 when the sect was absent. */
  placement: number;
  championId: string;
  cursor: KunlunPlaybackCursor;
}

export interface KunlunMemberReward {
  /** The id of the member's snapshot. */
  memberId: string;
  name: string;
  rolledGain: number;
  actualGain: number;
  before: number;
  after: number;
  /** Why less than `rolledGain` was given. */
  reason?: string;
  granted?: boolean;
}

export interface KunlunRewardGrant {
  kind: 'item' | 'equipment' | 'array_plate' | 'scripture';
  id: string;
  name: string;
  grade: Grade;
  count: number;
  grantedCount?: number;
  granted?: boolean;
}

export interface KunlunRewardRecord {
  version: number;
  divisionLevel: number;
  skill: DiscipleSkill;
  members: KunlunMemberReward[];
  grants: KunlunRewardGrant[];
  settledAtMonth?: number;
}

/** The current tournament, stored as `sect.kunlunTournament`. */
export interface KunlunEdition {
  edition: number;
  heldAtMonth: number;
  previousKind?: KunlunTheme;
  /** Null until announced. */
  kind: KunlunTheme | null;
  announced: boolean;
  opened: boolean;
  /** The registered representatives, in seat order. */
  rosterIndices: number[];
  noticeRead: boolean;
  cancelledReason?: string;
  organizerForceId?: string;
  envoyMemberId?: string;
  envoyName?: string;
  invitationDeliveredAtMonth?: number;
  invitationNoticeAcknowledged?: boolean;
  /** Absent when no opening notice is due. */
  openingNoticeAcknowledged?: boolean;
  arrivalNoticeAcknowledged?: boolean;
  registeredAtMonth?: number;
  departedAtMonth?: number;
  journey?: KunlunJourney;
  arrivedAtMonth?: number;
  representatives?: KunlunMemberSnapshot[];
  /** The sect's level at the opening. */
  divisionLevel?: number;
  competition?: KunlunCompetition;
  rewards?: KunlunRewardRecord;
  returnStartedAtMonth?: number;
  returnJourney?: KunlunJourney;
  /** When the representatives were home again, or when the last of them fell. */
  returnedAtMonth?: number;
  /** No representative has survived the trip. */
  isPartyLost?: boolean;
  resultsViewedAtMonth?: number;
}
