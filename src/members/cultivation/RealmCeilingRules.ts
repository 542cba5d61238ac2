import { clamp } from '../../base/rounding';
import type { DiscipleRecord } from '../DiscipleRecord';
import {
  FIRST_MAJOR_REALM,
  getMajorRealmTier,
  MAX_REALM_INDEX,
  STAGES_PER_MAJOR_REALM,
} from '../DiscipleTypes';
import { clampDiscipleAttributes } from '../stats/DiscipleAttributeRules';
import { TRIBULATION_PERFECTION_REALM } from './CultivationMath';
import { getSpiritRootById, type SpiritRootGrade } from './SpiritRootTable';

export interface RealmCeilingBreakdown {
  readonly rootBase: number;
  readonly rootHardCap: number;
  readonly boneRootAdjustment: number;
  readonly total: number;
}

interface GradeCeiling {
  readonly hardCap: number;
  readonly base: number;
  /** Each of these score thresholds raises the base by one. */
  readonly bonusScores: readonly number[];
}

const GRADE_CEILINGS: Readonly<Record<SpiritRootGrade, GradeCeiling>> = {
  mixed: { hardCap: 9, base: 5, bonusScores: [] },
  pseudo: { hardCap: 14, base: 10, bonusScores: [40] },
  true: { hardCap: 24, base: 20, bonusScores: [55] },
  earth: { hardCap: 39, base: 35, bonusScores: [62] },
  heaven: { hardCap: 49, base: 45, bonusScores: [] },
  variant: { hardCap: 49, base: 45, bonusScores: [76, 80] },
};
const UNKNOWN_ROOT = { grade: 'mixed', score: 30 } as const;

export function computeRealmCeilingBreakdown(
  spiritRootId: string,
  boneRoot: number,
  scoreBonus = 0,
): RealmCeilingBreakdown {
  const root = getSpiritRootById(spiritRootId) ?? UNKNOWN_ROOT;
  const score = root.score + Math.max(0, scoreBonus);
  const { hardCap, base, bonusScores } = GRADE_CEILINGS[root.grade];
  const rootBase = base + bonusScores.filter(minimum => score >= minimum).length;

  const bone = Number.isFinite(boneRoot) ? Math.max(0, boneRoot) : 50;
  const boneRootAdjustment = Math.min(5, Math.floor(bone / 10) - 5);
  const total = clamp(rootBase + boneRootAdjustment, 1, hardCap);
  return Object.freeze({ rootBase, rootHardCap: hardCap, boneRootAdjustment, total });
}

/** The highest realm that a person's spirit root and bone root allow. */
export function computeRealmCeiling(spiritRootId: string, boneRoot: number, scoreBonus = 0): number {
  return computeRealmCeilingBreakdown(spiritRootId, boneRoot, scoreBonus).total;
}

/** A member who has passed a tribulation may finish the major realm that it led to, regardless of aptitude. */
function getReachedCeiling(realm: number): number {
  if (realm <= TRIBULATION_PERFECTION_REALM) return realm;
  return Math.min(MAX_REALM_INDEX, FIRST_MAJOR_REALM - 1 + STAGES_PER_MAJOR_REALM * getMajorRealmTier(realm));
}

/** Call after every change of realm, spirit root, bone root or root bonus. */
export function refreshDiscipleRealmCeiling(member: DiscipleRecord): number {
  clampDiscipleAttributes(member);
  const natural = computeRealmCeiling(member.spiritRootId, member.boneRoot, member.spiritRootScoreBonus || 0);
  member.realmCeiling = Math.max(getReachedCeiling(member.realm), natural);
  return member.realmCeiling;
}
