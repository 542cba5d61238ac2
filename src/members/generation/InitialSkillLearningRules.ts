import { isNumberFrom } from '../../base/fields';
import { clamp } from '../../base/rounding';
import type { DiscipleRecord, InitialCoreStat } from '../DiscipleRecord';
import { DISCIPLE_SKILL_LIST, DISCIPLE_SKILL_NAMES, type DiscipleSkill } from '../DiscipleTypes';
import { DISCIPLE_ATTRIBUTE_CAP } from '../stats/DiscipleAttributeRules';

const INITIAL_CORE_STATS = ['boneRoot', 'insight', 'divineSense', 'daoHeart', 'fortune'] as const;

/** Call once a new person's attributes are final. */
export function captureInitialCoreStats(
  member: Pick<DiscipleRecord, InitialCoreStat>,
): Record<InitialCoreStat, number> {
  const { boneRoot, insight, divineSense, daoHeart, fortune } = member;
  return { boneRoot, insight, divineSense, daoHeart, fortune };
}

/** A stored value as an attribute, or null when it is invalid. */
function toAttribute(value: unknown): number | null {
  return isNumberFrom(0, value) ? Math.min(DISCIPLE_ATTRIBUTE_CAP, value) : null;
}

function restore<K extends string>(
  keys: readonly K[],
  saved: unknown,
  fallback: unknown,
): Partial<Record<K, number>> {
  const restored: Partial<Record<K, number>> = {};
  for (const key of keys) {
    const value =
      toAttribute((saved as Record<string, unknown> | null | undefined)?.[key]) ??
      toAttribute((fallback as Record<string, unknown> | null | undefined)?.[key]);
    if (value !== null) restored[key] = value;
  }
  return restored;
}

/** The stored initial skills, with gaps filled from the fallback. Skills missing from both are omitted. */
export function restoreInitialSkills(
  saved: unknown,
  fallback?: unknown,
): Partial<Record<DiscipleSkill, number>> {
  return restore(DISCIPLE_SKILL_LIST, saved, fallback);
}

export function restoreInitialCoreStats(
  saved: unknown,
  fallback?: unknown,
): Partial<Record<InitialCoreStat, number>> {
  return restore(INITIAL_CORE_STATS, saved, fallback);
}

type Learner = Pick<DiscipleRecord, 'initialSkills'>;

export function getInitialSkill(member: Learner, skill: DiscipleSkill): number | null {
  return toAttribute(member.initialSkills?.[skill]);
}

/** The learning speed for a craft, given the person's initial skill in it. */
export function getInitialSkillLearningMultiplier(initialSkill: number | null | undefined): number {
  const skill = toAttribute(initialSkill);
  return skill === null ? 1 : clamp(skill / 80, 0.25, 2);
}

export interface InitialSkillLearningInfo {
  readonly tag: string;
  readonly details: string;
}

/** A worker's learning rate as facility screens show it. A running batch keeps the rate that it started with. */
export function getInitialSkillLearningInfo(
  member: Learner,
  skill: DiscipleSkill,
  snapshot?: { readonly initialSkill?: number | null } | null,
  isRunning = false,
): InitialSkillLearningInfo {
  const current = getInitialSkill(member, skill);
  const currentMultiplier = getInitialSkillLearningMultiplier(current);
  const shown = isRunning ? getInitialSkillLearningMultiplier(snapshot?.initialSkill) : currentMultiplier;
  const isOldBatch = isRunning && snapshot?.initialSkill === undefined;
  const lines = [
    current === null
      ? '初始技艺资料缺失：兼容按 ×1 计算。'
      : `初始${DISCIPLE_SKILL_NAMES[skill]} ${current}，学习倍率 ×${currentMultiplier}。`,
    '倍率＝初始技艺÷80，最低×0.25，最高×2。',
    isOldBatch
      ? `旧批次保留原收益；下次开工按 ×${currentMultiplier}。`
      : `本轮熟练度按 ×${shown} 计算，开工时锁定。`,
    '初始值在出生或生成时固定。',
    '丹药、装备、功法、历练和成长不改变倍率。',
    '最终熟练度＝原工作收益×初始倍率×(1＋师授)。',
    '只影响学习收益，不改变工期或配方成长限制。',
  ];
  return { tag: `${isOldBatch ? '旧制' : '初始'} ×${shown}`, details: lines.join('\n') };
}
