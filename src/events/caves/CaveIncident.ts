import type { Grade } from '../../base/Grade';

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
  status: 'protected' | 'player_exploring' | 'npc_resolving' | 'resolved';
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
