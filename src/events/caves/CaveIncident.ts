import { isNumber, isOneOf, readFields } from '../../base/fields';
import { type Grade, isGrade } from '../../base/Grade';

export const WORLD_CAVE_EXPEDITION_MEMBER_LIMIT = 5;
export const PROTECTION_MONTHS = 12;
export const EXPLORATION_DAYS = 30;
export const FADING_MONTHS = 3;
export const CAVE_NAME_SUFFIX = '古修洞府';

/** The rule versions of a new record. `upgrades.ts` brings older records up to them. */
export const CAVE_RULE_VERSIONS = {
  caveGradeRuleVersion: 1,
  movementRuleVersion: 9,
  appearanceRuleVersion: 2,
  rewardRuleVersion: 1,
} as const;

const CAVE_STATUSES = ['protected', 'player_exploring', 'npc_resolving', 'resolved'] as const;

export type CaveChangeKind = 'appearance' | 'phase' | 'resolved' | 'progress' | 'decision';

export type CaveDecision = 'fight' | 'avoid';

export interface CaveNpcExpedition {
  forceId: string;
  memberIds: string[];
  power: number;
  startedAtMonth: number;
  arrivalAtMonth: number;
  status: 'travelling' | 'waiting' | 'exploring' | 'returning' | 'returned';
  returnStartedAtMonth?: number;
  returnArrivalAtMonth?: number;
}

/** The contest with the strongest NPC party for the cave's main reward. */
export interface CaveEncounter {
  opponentForceId: string;
  state: 'pending' | 'opponent_yielded' | 'avoided' | 'fighting' | 'won' | 'lost';
  decisionStartedDaySerial?: number;
  decisionNoticeDismissed?: boolean;
  opponentGroupId?: string;
  relationDelta?: number;
  relationChangedAtMonth?: number;
}

/** Months may have fractions. Each optional field is absent until the step that sets it. */
export interface CaveIncident {
  id: string;
  source: 'opening_guarantee' | 'natural';
  cellId: string;
  name: string;
  grade: Grade;
  sectLevelAtAppearance: number;
  caveGradeRuleVersion: number;
  movementRuleVersion: number;
  appearanceRuleVersion: number;
  rewardRuleVersion: number;
  appearanceNoticeAcknowledged: boolean;
  appearedAtMonth: number;
  opensAtMonth: number;
  status: (typeof CAVE_STATUSES)[number];
  rewardScriptureId: string;
  rewardScriptureName: string;
  rewardGrade: Grade;
  rewardDiscoveryResolved: boolean;
  rewardGranted: boolean;
  explorationSettlementGranted: boolean;
  npcExpeditions: CaveNpcExpedition[];
  playerTaskId?: string;
  explorationStartedDaySerial?: number;
  explorationDays?: number;
  npcResolutionAtMonth?: number;
  resolvedAtMonth?: number;
  disappearsAtMonth?: number;
  winnerForceId?: string;
  summary?: string;
  encounter?: CaveEncounter;
  explorationLingShiReward?: number;
  /** The sect's place by power among the parties in the cave, from 1. */
  explorationStrengthRank?: number;
  explorationParticipantCount?: number;
  explorationStrengthMultiplier?: number;
  explorationScore?: number;
  explorationBonusChancePercent?: number;
  explorationBonusScriptureId?: string;
  explorationBonusScriptureName?: string;
  explorationBonusScriptureGrade?: Grade;
  explorationTalismanUsedName?: string;
}

function isUsableExpedition(value: unknown): boolean {
  const { forceId, memberIds, power, startedAtMonth, arrivalAtMonth } = readFields<CaveNpcExpedition>(value);
  return (
    typeof forceId === 'string' &&
    Array.isArray(memberIds) &&
    [power, startedAtMonth, arrivalAtMonth].every(isNumber)
  );
}

/** Whether a stored record has what the rules need to bring the cave to its end. */
export function isUsableCave(value: unknown): boolean {
  const cave = readFields<CaveIncident>(value);
  return (
    [cave.id, cave.cellId, cave.name].every(field => typeof field === 'string') &&
    [cave.appearedAtMonth, cave.opensAtMonth].every(isNumber) &&
    isGrade(cave.grade) &&
    isOneOf(cave.status, CAVE_STATUSES) &&
    Array.isArray(cave.npcExpeditions) &&
    cave.npcExpeditions.every(isUsableExpedition)
  );
}
