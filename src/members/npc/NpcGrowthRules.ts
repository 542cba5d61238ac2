import { ListenerSet } from '../../base/ListenerSet';
import { npcRoll } from '../../base/random';
import { clamp } from '../../base/rounding';
import type { DiscipleRecord } from '../DiscipleRecord';
import { CULTIVATION_CORE_KEYS, type DiscipleCoreStat } from '../DiscipleTypes';
import { capCultivationAttribute } from '../stats/DiscipleAttributeRules';
import type { AptitudeTier } from './AptitudeTier';
import type { NpcSpecialty } from './NpcSpecialty';

export const NPC_GROWTH_VERSION = 2;

/** The growth parameters of an NPC. Its values are computed from these and the month instead of being simulated. */
export interface NpcGrowthState {
  version: number;
  birthMonth: number;
  /** Years of age at which growth begins. */
  startAge: number;
  specialty: NpcSpecialty;
  /** The specialty skill at 0, 200 and 2000 years of growth. */
  initialSkill: number;
  centurySkill: number;
  ceilingSkill: number;
  /** An offset added to the curve; may be negative. */
  skillExtra: number;
  /** Years by which the skill is ahead. */
  skillGrowthYearsOffset?: number;
  coreBase: Record<DiscipleCoreStat, number>;
  /** What each core stat gains between 100 and 1000 years of growth. */
  coreLateGain: Record<DiscipleCoreStat, number>;
  coreExtra: Partial<Record<DiscipleCoreStat, number>>;
  realmCeilingFloor: number;
  /** Cultivation grows linearly from this month and percentage. */
  cultivationMonth: number;
  cultivationPercent: number;
  /** Percent per month. */
  cultivationRate: number;
  nextAttemptMonth: number;
  retryAfterMonth: number;
  attempts: number;
  initializedAtMonth: number;
}

type SkillRange = readonly [lowest: number, highest: number];

interface NpcSkillGrowth {
  readonly initial: SkillRange;
  readonly century: SkillRange;
  readonly ceiling: SkillRange;
}

export const NPC_GROWTH_TABLE: Readonly<Record<AptitudeTier, NpcSkillGrowth>> = Object.freeze({
  T1: { initial: [70, 90], century: [100, 145], ceiling: [120, 160] },
  T2: { initial: [90, 110], century: [130, 190], ceiling: [160, 200] },
  T3: { initial: [110, 130], century: [170, 230], ceiling: [200, 240] },
  T4: { initial: [130, 150], century: [210, 290], ceiling: [240, 300] },
  T5: { initial: [150, 170], century: [260, 380], ceiling: [300, 400] },
  T6: { initial: [170, 190], century: [340, 470], ceiling: [400, 500] },
});

const CENTURY_YEARS = 200;
const MAX_GROWTH_YEARS = 2000;
export const CORE_EARLY_YEARS = 100;
export const CORE_EARLY_GAIN_PER_YEAR = 0.5;
export const CORE_GROWTH_YEARS = 1000;

export function npcGrowthYears(state: NpcGrowthState, month: number): number {
  return clamp((month - state.birthMonth) / 12 - state.startAge, 0, MAX_GROWTH_YEARS);
}

/** Grows quickly for the first 200 years and slowly afterwards. */
export function npcSkillAtYears(state: NpcGrowthState, years: number): number {
  const { initialSkill, centurySkill, ceilingSkill, skillGrowthYearsOffset = 0 } = state;
  const grown = clamp(years + skillGrowthYearsOffset, 0, MAX_GROWTH_YEARS);
  if (grown <= CENTURY_YEARS) return initialSkill + ((centurySkill - initialSkill) * grown) / CENTURY_YEARS;
  const lateShare = (grown - CENTURY_YEARS) / (MAX_GROWTH_YEARS - CENTURY_YEARS);
  return centurySkill + (ceilingSkill - centurySkill) * lateShare;
}

export function npcCoreGain(state: NpcGrowthState, key: DiscipleCoreStat, years: number): number {
  const grown = clamp(years, 0, CORE_GROWTH_YEARS);
  const lateShare = Math.max(0, grown - CORE_EARLY_YEARS) / (CORE_GROWTH_YEARS - CORE_EARLY_YEARS);
  return CORE_EARLY_GAIN_PER_YEAR * Math.min(CORE_EARLY_YEARS, grown) + lateShare * state.coreLateGain[key];
}

/** Each trait is rolled with its own salt. */
const SKILL_SALT = 101;
const INITIAL_SKILL_SALT = 102;
const START_AGE_SALT = 103;
const CORE_SALT = 110;

/** With `calibrate`, growth continues from the record's current values. */
export function createNpcGrowth(
  record: DiscipleRecord,
  tier: AptitudeTier,
  specialty: NpcSpecialty,
  seed: number,
  month: number,
  calibrate = false,
): NpcGrowthState {
  const ranges = NPC_GROWTH_TABLE[tier];
  const at = ([lowest, highest]: SkillRange, share: number) =>
    Math.round(lowest + (highest - lowest) * share);
  const talent = npcRoll(seed, SKILL_SALT);
  const initialSkill = at(ranges.initial, npcRoll(seed, INITIAL_SKILL_SALT));
  const ceilingSkill = at(ranges.ceiling, talent);
  const { bornAtMonth } = record;
  const mapCore = (compute: (key: DiscipleCoreStat, index: number) => number) =>
    Object.fromEntries(CULTIVATION_CORE_KEYS.map((key, index) => [key, compute(key, index)])) as Record<
      DiscipleCoreStat,
      number
    >;
  const state: NpcGrowthState = {
    version: NPC_GROWTH_VERSION,
    birthMonth:
      bornAtMonth !== null && Number.isFinite(bornAtMonth)
        ? bornAtMonth
        : month - 12 * Math.max(0, record.age),
    startAge: 8 + Math.floor(8 * npcRoll(seed, START_AGE_SALT)),
    specialty,
    initialSkill,
    centurySkill: clamp(at(ranges.century, talent), initialSkill + 1, ceilingSkill - 1),
    ceilingSkill,
    skillExtra: 0,
    skillGrowthYearsOffset: 0,
    coreBase: mapCore(key => capCultivationAttribute(record[key])),
    coreLateGain: mapCore((_, index) => 50 + Math.floor(51 * npcRoll(seed, CORE_SALT + index))),
    coreExtra: {},
    realmCeilingFloor: record.realmCeiling,
    cultivationMonth: month,
    cultivationPercent: clamp(record.cultivation || 0, 0, 100),
    cultivationRate: 0,
    nextAttemptMonth: 0,
    retryAfterMonth: 0,
    attempts: 0,
    initializedAtMonth: month,
  };
  if (calibrate) {
    const years = Math.floor(npcGrowthYears(state, month));
    state.coreExtra = mapCore(key => -npcCoreGain(state, key, years));
    state.skillExtra = record.skills[specialty] - npcSkillAtYears(state, years);
  }
  return state;
}

let rosterChanged: ((forceId: string) => void) | null = null;
const lifeEndedListeners = new ListenerSet<string>('NpcGrowthRules');

/** Sets the single callback; a second call replaces it. */
export function configureNpcRosterChanged(callback: (forceId: string) => void): void {
  rosterChanged = callback;
}

export function notifyNpcRosterChanged(forceId: string): void {
  rosterChanged?.(forceId);
}

/** Listeners get the id of a member of another force that died of old age. */
export function onNpcLifeEnded(listener: (memberId: string) => void): () => void {
  return lifeEndedListeners.add(listener);
}

export function notifyNpcLifeEnded(memberId: string): void {
  lifeEndedListeners.notify(memberId);
}
