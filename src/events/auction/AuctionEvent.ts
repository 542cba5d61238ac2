import type { Grade } from '../../base/Grade';
import type { TripId } from '../../members/tripTable';
import type { TradeProductKind } from '../trade/TradeAgreement';

/** The sect's id as a bidder; every other bidder has its force's id. */
export const SECT_BIDDER = 'player';

export const AUCTION_STATUSES = [
  'invitation_travelling',
  'announced',
  'travelling',
  'bidding',
  'returning',
  'npc_returning',
  'resolved',
] as const;

export interface AuctionTrip {
  startedAtMonth: number;
  arrivalAtMonth: number;
  travelMonths: number;
  returnStartedAtMonth?: number;
  returnArrivalAtMonth?: number;
}

/** The host's envoy, who brings the invitation to the sect. */
export interface AuctionInvitationExpedition extends AuctionTrip {
  envoyMemberId: string;
  envoyName: string;
  playerHeadquartersMapX?: number;
  playerHeadquartersMapY?: number;
  status: 'travelling' | 'waiting' | 'returning' | 'returned';
}

export interface AuctionParticipant extends AuctionTrip {
  forceId: string;
  envoyMemberId: string;
  budgetTotal: number;
  budgetRemaining: number;
  status: 'travelling' | 'waiting' | 'bidding' | 'returning' | 'returned';
  maxBidByLotId: Record<string, number>;
}

export interface AuctionPlayerExpedition extends AuctionTrip {
  memberId: string;
  taskId: TripId;
  returnTravelMonths: number;
  headquartersMapX?: number;
  headquartersMapY?: number;
  totalSpent: number;
  wonLotIds: string[];
  /** The representative has fallen. What has been won by then is still delivered. */
  isLost?: boolean;
}

export interface AuctionLot {
  id: string;
  kind: TradeProductKind | 'scripture';
  itemId: string;
  itemName: string;
  grade: Grade;
  startPrice: number;
  minimumIncrement: number;
  buyoutPrice: number;
  status: 'pending' | 'active' | 'sold' | 'passed';
  /** Equals `startPrice` until the first bid. */
  currentBid: number;
  /** A force id or `SECT_BIDDER`. */
  currentBidderId?: string;
  winnerId?: string;
  soldPrice?: number;
  rewardGranted?: boolean;
}

export interface AuctionBidLog {
  lotId: string;
  bidderId: string;
  /** 0 for a pass. */
  amount: number;
  text: string;
}

/** All months of an auction may have fractions. */
export interface AuctionEvent {
  id: string;
  hostForceId: string;
  hostCellId: string;
  hostName: string;
  venueName: string;
  appearedAtMonth: number;
  opensAtMonth: number;
  sectLevelAtAppearance: number;
  maxGrade: Grade;
  status: (typeof AUCTION_STATUSES)[number];
  ruleVersion: number;
  hostSelectionRuleVersion: number;
  appearanceNoticeAcknowledged: boolean;
  invitationExpedition: AuctionInvitationExpedition;
  participants: AuctionParticipant[];
  lots: AuctionLot[];
  /** Equals the length of `lots` once all are done. */
  activeLotIndex: number;
  bidLogs: AuctionBidLog[];
  playerExpedition?: AuctionPlayerExpedition;
  resolvedAtMonth?: number;
  summary?: string;
}

/** Null once all lots are done. */
export function getCurrentLot(event: AuctionEvent): AuctionLot | null {
  return event.lots[event.activeLotIndex] ?? null;
}

/** The position of the lot under the hammer, counted from 1. */
export function getLotNumber({ lots, activeLotIndex }: AuctionEvent): number {
  return Math.min(lots.length, activeLotIndex + 1);
}

export function hasWonLots({ playerExpedition }: AuctionEvent): boolean {
  return playerExpedition !== undefined && playerExpedition.wonLotIds.length > 0;
}

/** Whether the auction is still ahead and the sect has sent nobody. */
export function isInvitationOpen({ status, playerExpedition }: AuctionEvent): boolean {
  return !playerExpedition && (status === 'invitation_travelling' || status === 'announced');
}
