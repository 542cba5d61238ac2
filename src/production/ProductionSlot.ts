import { GRADES, type Grade } from '../base/Grade';
import type { GongfaProficiencySnapshot } from '../catalogs/gongfa/GongfaProficiencyRules';

const PRODUCTION_SLOT_COUNT = 15;

/** The highest level of a facility and of each of its slots: one for each grade. */
export const MAX_FACILITY_LEVEL = 6;

/** 1 for `common` to 6 for `immortal`. */
export function getGradeRank(grade: Grade): number {
  return GRADES.indexOf(grade) + 1;
}

/** What a batch will teach its maker, locked when the batch starts. */
export interface ProductionProficiencySnapshot {
  /** Absent in the herb garden, whose skill needs no gongfa. */
  gongfaLearning?: GongfaProficiencySnapshot;
  effectiveSkill: number;
  /** The effective skill without a mentor's teaching. */
  learningSkill?: number;
  requiredSkill: number;
  workMonths: number;
  mentorshipBonusPercent: number;
  initialSkill: number | null;
}

/** A furnace, desk or herb field. Each group of months is set only during the matching status. */
export interface ProductionSlot<
  WorkStatus extends string = 'crafting' | 'growing',
  Snapshot = ProductionProficiencySnapshot,
> {
  id: string;
  built: boolean;
  /** The slot may be built on. */
  unlocked: boolean;
  level: number;
  status: 'idle' | 'building' | 'upgrading' | WorkStatus;
  /** Why continuous work could not start its next batch. */
  continuousWaitReason?: string;
  discipleRosterIndex: number | null;
  constructionStartedAtMonth: number | null;
  constructionCompletesAtMonth: number | null;
  upgradeTargetLevel: number | null;
  upgradeStartedAtMonth: number | null;
  upgradeCompletesAtMonth: number | null;
  startedAtMonth: number | null;
  completesAtMonth: number | null;
  proficiencySnapshot?: Snapshot;
  /** The player started the running batch by hand. */
  startedByPlayer?: boolean;
}

/** A slot that works from a recipe. */
export interface CraftingSlot<Snapshot = ProductionProficiencySnapshot>
  extends ProductionSlot<'crafting', Snapshot> {
  grade: Grade;
  continuousCrafting: boolean;
  recipeId: string | null;
}

export interface DoubleYieldLock {
  doubleYieldChancePercent: number | null;
  doubleYieldRoll: number | null;
}

/** The outcome of a batch that can fail, rolled when it starts. `Factors` are the terms of the chance. */
export interface SuccessLock<Factors> extends DoubleYieldLock {
  successChancePercent: number | null;
  successFactors: Factors | null;
  successRoll: number | null;
}

/** The running upgrade of a facility that keeps its own timer. */
export interface RoomUpgrade {
  roomUpgradeTargetLevel: number | null;
  roomUpgradeStartedAtMonth: number | null;
  roomUpgradeCompletesAtMonth: number | null;
}

export const NO_SLOT_ACTIVITY = {
  discipleRosterIndex: null,
  constructionStartedAtMonth: null,
  constructionCompletesAtMonth: null,
  upgradeTargetLevel: null,
  upgradeStartedAtMonth: null,
  upgradeCompletesAtMonth: null,
  startedAtMonth: null,
  completesAtMonth: null,
} as const;

export const NO_SUCCESS_LOCK = {
  successChancePercent: null,
  successFactors: null,
  successRoll: null,
  doubleYieldChancePercent: null,
  doubleYieldRoll: null,
} as const;

export const NO_ROOM_UPGRADE = {
  roomUpgradeTargetLevel: null,
  roomUpgradeStartedAtMonth: null,
  roomUpgradeCompletesAtMonth: null,
} as const;

/** Slots are numbered from 1. */
export function createSlots<Slot>(create: (slotNumber: number) => Slot): Slot[] {
  return Array.from({ length: PRODUCTION_SLOT_COUNT }, (_, index) => create(index + 1));
}

/** A new workshop's slots, of which only the first is built. `lock` holds the workshop's own empty outcome fields. */
export function createCraftingSlots<Lock extends object>(
  idPrefix: string,
  unlockedCount: number,
  lock: Lock,
): (CraftingSlot<never> & Lock)[] {
  return createSlots(slotNumber => ({
    id: `${idPrefix}${slotNumber}`,
    built: slotNumber === 1,
    unlocked: slotNumber <= unlockedCount,
    grade: 'common',
    level: 1,
    status: 'idle',
    continuousCrafting: false,
    recipeId: null,
    ...NO_SLOT_ACTIVITY,
    ...lock,
  }));
}
