/*
 * Collects the values that decide a batch's proficiency gain into one snapshot. The caller
 * supplies the plan's skill levels and duration; the technique, mentorship and initial skill are
 * read from the member at the time of the call.
 */
import {
  createGongfaProficiencySnapshot,
  isGongfaProficiencySkill,
} from '../../catalogs/gongfa/GongfaProficiencyRules';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getInitialSkill } from '../../members/generation/InitialSkillLearningRules';
import { getEffectiveDiscipleSkillWithoutTeaching } from '../../members/stats/DiscipleEffectiveStats';
import type { ProductionProficiencySnapshot } from '../ProductionSlot';
import type { ProductionSkill } from './ProductionProficiencyRules';

/**
 * The part of a snapshot that depends on the recipe and the planned work.
 */
export type PlannedBatch = Pick<
  ProductionProficiencySnapshot,
  'effectiveSkill' | 'requiredSkill' | 'workMonths'
>;

/** What a batch would teach the member if it started now. */
export function createProficiencySnapshot(
  member: DiscipleRecord,
  skill: ProductionSkill,
  { effectiveSkill, requiredSkill, workMonths }: PlannedBatch,
): ProductionProficiencySnapshot {
  // For skills that need no technique the spread adds no `gongfaLearning` key, and
  // `getLearningRate` takes a missing key as no obstacle.
  return {
    ...(isGongfaProficiencySkill(skill) && {
      gongfaLearning: createGongfaProficiencySnapshot(member, skill),
    }),
    effectiveSkill,
    learningSkill: getEffectiveDiscipleSkillWithoutTeaching(member, skill),
    requiredSkill,
    workMonths,
    mentorshipBonusPercent: MentorshipService.getSkillBonusPercent(member, skill),
    initialSkill: getInitialSkill(member, skill),
  };
}
