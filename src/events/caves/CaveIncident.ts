/*
 * Defines the stored record of a cave incident and reads it back from a save. The record carries a
 * cave from its appearance through the parties' journeys, the player's exploration and a possible
 * contest to its end. On loading, a record that lacks the essentials is rejected whole, while
 * unsound secondary fields are dropped one by one. The module also adds the cave fields to the
 * world state and supplies a reader for each of them.
 */
import { isNumber, isText, readRecord, readText } from '../../base/fields';
import { type Grade, isGrade } from '../../base/Grade';
import { dropUnsoundFields, each, listOf, numbers, oneOf, optional, shape, texts } from '../../base/shapes';
import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { ifSound, type WorldFields } from '../../world/WorldFields';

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

/**
 * Kept as a runtime list because both the status type and the check of stored records are derived
 * from it.
 */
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
  /**
   * Once this is set the contest stays open but no longer holds the clock.
   */
  decisionNoticeDismissed?: boolean;
  opponentGroupId?: string;
  /**
   * The change in the player's favor with the opponent's force that choosing to fight brought
   * about.
   */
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
  /**
   * An ignored cave goes from `protected` through `npc_resolving` to `resolved`; one that the
   * player enters goes through `player_exploring` instead.
   */
  status: (typeof CAVE_STATUSES)[number];
  rewardScriptureId: string;
  rewardScriptureName: string;
  rewardGrade: Grade;
  rewardDiscoveryResolved: boolean;
  /**
   * Separate from the settlement flag below, because a team that gives way in the contest loses
   * the main reward but is still paid for its exploration.
   */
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

/**
 * Declaration merging puts these fields on the shared WorldState type. They are optional, so code
 * that reads them has to cope with a world that has none yet.
 */
declare module '../../world/WorldState' {
  interface WorldState {
    caveIncidents?: Record<string, CaveIncident>;
    openingCaveAppearanceMonth?: number;
    nextNaturalCaveAppearanceMonth?: number;
    caveScheduleRuleVersion?: number;
  }
}

/**
 * The status is only checked to be text, not to be one of the listed values. The two return months
 * may be absent, but if present they must be numbers.
 */
const isUsableExpedition = shape<CaveNpcExpedition>(
  texts('forceId', 'status'),
  each(listOf(isText), 'memberIds'),
  numbers('power', 'startedAtMonth', 'arrivalAtMonth'),
  optional(numbers('returnStartedAtMonth', 'returnArrivalAtMonth')),
);

const isUsableEncounter = shape<CaveEncounter>(
  texts('opponentForceId', 'state'),
  optional(numbers('decisionStartedDaySerial', 'relationDelta')),
);

/** Whether a stored record has what the rules need to bring the cave to its end. */
export const isUsableCave = shape<CaveIncident>(
  texts('id', 'cellId', 'name'),
  numbers('appearedAtMonth', 'opensAtMonth'),
  each(isGrade, 'grade'),
  each(oneOf(...CAVE_STATUSES), 'status'),
  each(listOf(isUsableExpedition), 'npcExpeditions'),
);

function readCave(stored: unknown): CaveIncident | null {
  if (!isUsableCave(stored)) return null;
  // The catalogue's name fills in for a missing or unsound stored name; a scripture that the
  // catalogue doesn't know leaves the name empty.
  const rewardName = getScriptureDefinition(stored.rewardScriptureId)?.name ?? '';
  // An unsound encounter is dropped as a whole, and the cave goes on as if no contest had begun.
  return dropUnsoundFields(
    { ...stored, rewardScriptureName: readText(stored.rewardScriptureName, rewardName) },
    each(isUsableEncounter, 'encounter'),
    numbers('explorationStartedDaySerial', 'explorationDays', 'npcResolutionAtMonth'),
    numbers('sectLevelAtAppearance', 'resolvedAtMonth', 'disappearsAtMonth'),
    texts('summary', 'rewardScriptureId'),
  );
}

/**
 * `satisfies` checks the keys and readers against WorldFields but keeps their exact types for the
 * code that imports them.
 */
export const caveFields = {
  caveIncidents: { read: stored => readRecord(stored, readCave) },
  openingCaveAppearanceMonth: { read: ifSound(isNumber) },
  nextNaturalCaveAppearanceMonth: { read: ifSound(isNumber) },
  caveScheduleRuleVersion: { read: ifSound(isNumber) },
} satisfies Partial<WorldFields>;
