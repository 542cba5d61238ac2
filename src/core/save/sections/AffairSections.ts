/*
 * Defines the states of five save sections about recruits, tasks, diplomacy, visitors and affairs,
 * with a factory for the starting state of each. The factories return new arrays and records on
 * each call, so games don't share them. Those with a first due date count it from the month passed
 * in.
 */
import { toWholeNumber } from '../../../base/rounding';

/** Sections of what comes to the sect from outside. Owners put their own types in place of `unknown`. */

export interface ShanmenAutoRecruitSettings {
  enabled: boolean;
  keepEnabledWithoutFilters: boolean;
  spiritRootGrades: string[];
  attributeMinimums: Record<string, number>;
  skillMinimums: Record<string, number>;
}

export interface ShanmenState {
  batchYear: number;
  seedCounter: number;
  manualRefreshesRemaining: number;
  candidates: unknown[];
  recruits: unknown[];
  autoRecruit: ShanmenAutoRecruitSettings;
  stewardId: string | null;
}

export interface SectTaskState {
  board: unknown[];
  active: unknown[];
  detachedRetreats: unknown[];
  /**
   * Starts empty, so looking up a key that was not counted yet gives `undefined` at run time, not
   * 0.
   */
  completedCount: Record<string, number>;
  scripturePityProgress: number;
  autoDispatch: boolean;
  autoDispatchIncludesDianjiangMembers: boolean;
  lastRefreshYear: number;
  sequence: number;
  objectiveGenerationVersion: number;
}

export interface DiplomaticAffairState {
  requests: unknown[];
  tradeAgreements: unknown[];
  expeditions: unknown[];
  nextRequestAtMonth: number;
  /**
   * Has no entry for a force until one is stored; a reader must handle that case apart from month
   * 0.
   */
  lastRequestMonthByForce: Record<string, number>;
  sequence: number;
}

export interface WanderingCultivatorState {
  pending: unknown;
  nextCheckAtMonth: number;
  sequence: number;
}

export interface SectAffairState {
  entries: unknown[];
  sequence: number;
}

/**
 * Also supplies the `autoRecruit` part of `createInitialShanmenState`, so a changed default here
 * reaches new games too.
 */
export function createInitialShanmenAutoRecruitSettings(): ShanmenAutoRecruitSettings {
  return {
    enabled: false,
    keepEnabledWithoutFilters: false,
    spiritRootGrades: [],
    attributeMinimums: {},
    skillMinimums: {},
  };
}

export function createInitialShanmenState(): ShanmenState {
  return {
    batchYear: -1,
    seedCounter: 1,
    manualRefreshesRemaining: 30,
    candidates: [],
    recruits: [],
    autoRecruit: createInitialShanmenAutoRecruitSettings(),
    stewardId: null,
  };
}

export function createInitialSectTaskState(): SectTaskState {
  return {
    board: [],
    active: [],
    detachedRetreats: [],
    completedCount: {},
    scripturePityProgress: 0,
    autoDispatch: false,
    autoDispatchIncludesDianjiangMembers: false,
    lastRefreshYear: -1,
    sequence: 1,
    objectiveGenerationVersion: 26,
  };
}

/**
 * The first request is due 12 months after the given month: 12 for a new game at month 0, 42 for
 * month 30.
 */
export function createInitialDiplomaticAffairState(currentMonth = 0): DiplomaticAffairState {
  return {
    requests: [],
    tradeAgreements: [],
    expeditions: [],
    nextRequestAtMonth: toWholeNumber(currentMonth) + 12,
    lastRequestMonthByForce: {},
    sequence: 1,
  };
}

export function createInitialWanderingCultivatorState(currentMonth = 0): WanderingCultivatorState {
  // The month is made a whole number before 12 is added, so the due month is whole as well.
  return { pending: null, nextCheckAtMonth: toWholeNumber(currentMonth) + 12, sequence: 1 };
}

export function createInitialSectAffairState(): SectAffairState {
  return { entries: [], sequence: 1 };
}
