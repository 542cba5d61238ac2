/*
 * Reads the filters of automatic recruitment from stored data, tests candidates against them and
 * puts candidates in order. normalizeAutoRecruitSettings turns whatever was stored into settings
 * limited to the known stats and skills, with minimums from 0 to 100. matchesAutoRecruitSettings
 * then needs no checks of its own on those values. The ranking ignores the filters and depends
 * only on the candidates.
 */
import { compareIds } from '../../base/collation';
import { isNumber, readFields, readFlag, readList, readOneOf } from '../../base/fields';
import { clamp } from '../../base/rounding';
import { getSpiritRootById, type SpiritRootGrade } from '../../members/cultivation/SpiritRootTable';
import { computeAptitudeScore } from '../../members/DiscipleLabels';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  CULTIVATION_CORE_KEYS,
  DISCIPLE_SKILL_LIST,
  type DiscipleCoreStat,
  type DiscipleSkill,
} from '../../members/DiscipleTypes';

/**
 * Stored grades are checked against this list, so a new grade has to be added here before a filter
 * can keep it.
 */
export const SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES: readonly SpiritRootGrade[] = Object.freeze([
  'mixed',
  'pseudo',
  'true',
  'earth',
  'heaven',
  'variant',
]);

export const SHANMEN_AUTO_RECRUIT_BASE_ATTRIBUTES = CULTIVATION_CORE_KEYS;

const HIGHEST_MINIMUM = 100;

/** An absent key has no minimum. */
export type Minimums<Key extends string> = Partial<Record<Key, number>>;

export interface ShanmenAutoRecruitSettings {
  enabled: boolean;
  /** Set when the player turned the switch on by hand, so that removing the last filter leaves it on. */
  keepEnabledWithoutFilters: boolean;
  /** An empty list accepts every grade. */
  spiritRootGrades: SpiritRootGrade[];
  attributeMinimums: Minimums<DiscipleCoreStat>;
  skillMinimums: Minimums<DiscipleSkill>;
}

/**
 * Reading an empty record gives new settings the same defaults as a stored record whose fields are
 * missing.
 */
export function createInitialShanmenAutoRecruitSettings(): ShanmenAutoRecruitSettings {
  return normalizeAutoRecruitSettings({});
}

/**
 * Rounds down before limiting: 72.9 becomes 72, 130 becomes 100 and -5 becomes 0.
 */
export function clampMinimum(value: number): number {
  return clamp(Math.floor(value), 0, HIGHEST_MINIMUM);
}

/**
 * Walks the known keys, not the stored ones, so unknown keys are dropped. A value that isn't a
 * number leaves its key absent.
 */
function readMinimums<Key extends string>(stored: unknown, keys: readonly Key[]): Minimums<Key> {
  const fields = readFields(stored);
  const minimums: Minimums<Key> = {};
  for (const key of keys) {
    const value = fields[key];
    if (isNumber(value)) minimums[key] = clampMinimum(value);
  }
  return minimums;
}

/** Always returns a new record with new lists and maps. */
export function normalizeAutoRecruitSettings(stored: unknown): ShanmenAutoRecruitSettings {
  const fields = readFields<ShanmenAutoRecruitSettings>(stored);
  const grades = readList(fields.spiritRootGrades, grade =>
    readOneOf(grade, SHANMEN_AUTO_RECRUIT_SPIRIT_ROOT_GRADES, null),
  );
  // The set removes repeated grades, which countAutoRecruitFilters would otherwise count twice.
  return {
    enabled: readFlag(fields.enabled),
    keepEnabledWithoutFilters: readFlag(fields.keepEnabledWithoutFilters),
    spiritRootGrades: [...new Set(grades)],
    attributeMinimums: readMinimums(fields.attributeMinimums, SHANMEN_AUTO_RECRUIT_BASE_ATTRIBUTES),
    skillMinimums: readMinimums(fields.skillMinimums, DISCIPLE_SKILL_LIST),
  };
}

/**
 * Counts each accepted grade and each minimum: two grades, one attribute and one skill make 4. A
 * minimum of 0 counts too, since its key is present.
 */
export function countAutoRecruitFilters(settings: ShanmenAutoRecruitSettings): number {
  const { spiritRootGrades, attributeMinimums, skillMinimums } = settings;
  return spiritRootGrades.length + Object.keys(attributeMinimums).length + Object.keys(skillMinimums).length;
}

/** Tests the filters only, whether or not automatic recruitment is on. */
export function matchesAutoRecruitSettings(
  candidate: DiscipleRecord,
  { spiritRootGrades, attributeMinimums, skillMinimums }: ShanmenAutoRecruitSettings,
): boolean {
  // Undefined for an unknown root, which then passes only when the grade list is empty.
  const grade = getSpiritRootById(candidate.spiritRootId)?.grade;
  // All three groups must pass, and a value equal to its minimum is enough.
  return (
    (spiritRootGrades.length === 0 || spiritRootGrades.some(accepted => accepted === grade)) &&
    SHANMEN_AUTO_RECRUIT_BASE_ATTRIBUTES.every(key => candidate[key] >= (attributeMinimums[key] ?? 0)) &&
    DISCIPLE_SKILL_LIST.every(skill => candidate.skills[skill] >= (skillMinimums[skill] ?? 0))
  );
}

/**
 * An unknown root scores 0, so that the sums and comparisons below still get a number.
 */
function getRootScore({ spiritRootId }: DiscipleRecord): number {
  return getSpiritRootById(spiritRootId)?.score ?? 0;
}

export function getCandidateAptitude(candidate: DiscipleRecord): number {
  const { boneRoot, insight, fortune } = candidate;
  return computeAptitudeScore(getRootScore(candidate), boneRoot, insight, fortune);
}

/** The order of automatic recruitment, best first. */
export function compareCandidates(a: DiscipleRecord, b: DiscipleRecord): number {
  // A difference of 0 falls through to the next test. Aptitudes of 80 and 75 give -5, which puts
  // the 80 first; equal aptitudes go by root score, and then by id, so that ties don't depend on
  // the order of the input.
  return (
    getCandidateAptitude(b) - getCandidateAptitude(a) ||
    getRootScore(b) - getRootScore(a) ||
    compareIds(a.id, b.id)
  );
}
