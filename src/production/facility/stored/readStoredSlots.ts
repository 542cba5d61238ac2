// The repair of stored slots that all five facility sections share.
import {
  isNumber,
  isNumberFrom,
  readFields,
  readFlag,
  readObject,
  readText,
  readWhole,
  type Unchecked,
} from '../../../base/fields';
import { clamp } from '../../../base/rounding';
import { normalizeGongfaProficiencySnapshot } from '../../../catalogs/gongfa/GongfaProficiencyRules';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../../members/stats/DiscipleAttributeRules';
import {
  MAX_FACILITY_LEVEL,
  NO_ROOM_UPGRADE,
  type ProductionProficiencySnapshot,
  type ProductionSlot,
  type RoomUpgrade,
  type SuccessLock,
} from '../../ProductionSlot';
import { normalizeMentorshipBonusPercent } from '../../proficiency/ProductionProficiencyRules';

type AnySlot = ProductionSlot<string, unknown>;

interface SlotReader<Slot extends AnySlot> {
  readonly workStatus: Slot['status'];
  /** The snapshot's fields for the effective and the required skill, where they have other names. */
  readonly snapshotSkillFields?: readonly string[];
  /** Whether the stored months describe a batch. By default any two numbers do. */
  readonly isBatchValid?: (startedAtMonth: unknown, completesAtMonth: unknown) => boolean;
  /** The facility's own fields. The outcome of a batch is kept only while `isWorking`. */
  readonly readOwnFields: (
    stored: Unchecked<Slot>,
    isWorking: boolean,
  ) => Omit<Slot, keyof AnySlot> & { level: number };
}

export function isValidTimeRange(start: unknown, end: unknown): boolean {
  return isNumber(start) && isNumber(end) && Math.floor(end) > Math.floor(start);
}

export function readLevel(value: unknown): number {
  return Math.min(MAX_FACILITY_LEVEL, readWhole(value, 1, 1));
}

export function readPercent(value: unknown): number | null {
  return isNumber(value) ? clamp(value, 0, 100) : null;
}

/** A record of the named numbers; null unless all of them are there. */
export function readNumbers<Key extends string>(
  value: unknown,
  keys: readonly Key[],
): Record<Key, number> | null {
  const entries = keys.map(key => [key, readFields(value)[key]] as const);
  return entries.every(([, entry]) => isNumber(entry))
    ? (Object.fromEntries(entries) as Record<Key, number>)
    : null;
}

export function readSuccessLock<Factor extends string>(
  stored: Unchecked<SuccessLock<unknown>>,
  factors: readonly Factor[],
): SuccessLock<Record<Factor, number>> {
  return {
    successChancePercent: readPercent(stored.successChancePercent),
    successFactors: readNumbers(stored.successFactors, factors),
    successRoll: readPercent(stored.successRoll),
    doubleYieldChancePercent: readPercent(stored.doubleYieldChancePercent),
    doubleYieldRoll: readPercent(stored.doubleYieldRoll),
  };
}

/** A batch whose snapshot is dropped still completes, but teaches nothing. */
function readSnapshot(slot: Unchecked<AnySlot>, skillFields: readonly string[]): object | undefined {
  const stored = readFields(slot.proficiencySnapshot);
  const workMonths = Number(slot.completesAtMonth) - Number(slot.startedAtMonth);
  const isValid =
    workMonths > 0 &&
    stored.workMonths === workMonths &&
    skillFields.every(field => isNumberFrom(0, stored[field]));
  if (!isValid) return undefined;
  return readObject<
    Pick<ProductionProficiencySnapshot, 'gongfaLearning' | 'learningSkill' | 'mentorshipBonusPercent'>
  >(stored, {
    gongfaLearning: normalizeGongfaProficiencySnapshot,
    learningSkill: value => (isNumberFrom(0, value) ? Math.min(DISCIPLE_ATTRIBUTE_CAP, value) : undefined),
    mentorshipBonusPercent: normalizeMentorshipBonusPercent,
  });
}

/** Work whose months are damaged could never end, so it is dropped. */
function readSlot<Slot extends AnySlot>(value: unknown, initial: Slot, reader: SlotReader<Slot>): Slot {
  const {
    workStatus,
    snapshotSkillFields = ['effectiveSkill', 'requiredSkill'],
    isBatchValid = (start, end) => isNumber(start) && isNumber(end),
  } = reader;
  const stored = readFields<AnySlot>(value);
  const built = readFlag(stored.built, initial.built);
  const unlocked = built || readFlag(stored.unlocked, initial.unlocked);
  const isWorking =
    built && stored.status === workStatus && isBatchValid(stored.startedAtMonth, stored.completesAtMonth);
  const own = reader.readOwnFields(readFields<Slot>(value), isWorking);
  const isBuilding =
    !built &&
    unlocked &&
    stored.status === 'building' &&
    isValidTimeRange(stored.constructionStartedAtMonth, stored.constructionCompletesAtMonth);
  const isUpgrading =
    built &&
    stored.status === 'upgrading' &&
    own.level < MAX_FACILITY_LEVEL &&
    readWhole(stored.upgradeTargetLevel, null) === own.level + 1 &&
    isValidTimeRange(stored.upgradeStartedAtMonth, stored.upgradeCompletesAtMonth);
  const keepIf = (isKept: boolean, number: unknown) => (isKept ? Math.floor(number as number) : null);
  const shared: Omit<AnySlot, 'level'> = {
    id: initial.id,
    built,
    unlocked,
    status: isWorking || isBuilding || isUpgrading ? (stored.status as string) : 'idle',
    continuousWaitReason: readText(stored.continuousWaitReason, undefined),
    discipleRosterIndex: readWhole(stored.discipleRosterIndex, null),
    constructionStartedAtMonth: keepIf(isBuilding, stored.constructionStartedAtMonth),
    constructionCompletesAtMonth: keepIf(isBuilding, stored.constructionCompletesAtMonth),
    upgradeTargetLevel: keepIf(isUpgrading, stored.upgradeTargetLevel),
    upgradeStartedAtMonth: keepIf(isUpgrading, stored.upgradeStartedAtMonth),
    upgradeCompletesAtMonth: keepIf(isUpgrading, stored.upgradeCompletesAtMonth),
    startedAtMonth: keepIf(isWorking, stored.startedAtMonth),
    completesAtMonth: keepIf(isWorking, stored.completesAtMonth),
    proficiencySnapshot: isWorking ? readSnapshot(stored, snapshotSkillFields) : undefined,
    startedByPlayer: (isWorking && readFlag(stored.startedByPlayer)) || undefined,
  };
  // The stored keys keep their order, so that a load leaves a sound record unchanged.
  const fields = Object.entries({ ...initial, ...stored, ...shared, ...own });
  return Object.fromEntries(fields.filter(([, field]) => field !== undefined)) as unknown as Slot;
}

/** Repairs the stored slots by position. */
export function readStoredSlots<Slot extends AnySlot>(
  stored: unknown,
  initial: readonly Slot[],
  reader: SlotReader<Slot>,
): Slot[] {
  return initial.map((slot, index) => readSlot(Array.isArray(stored) ? stored[index] : null, slot, reader));
}

/** The stored selection if that slot is built, otherwise the first built slot. */
export function readSelectedSlotId(stored: unknown, slots: readonly AnySlot[]): string {
  const built = slots.filter(slot => slot.built);
  return (built.find(({ id }) => id === stored) ?? built[0] ?? slots[0]).id;
}

export function readRoomUpgrade(stored: Unchecked<RoomUpgrade>): RoomUpgrade {
  const { roomUpgradeStartedAtMonth: start, roomUpgradeCompletesAtMonth: end } = stored;
  const target = readWhole(stored.roomUpgradeTargetLevel, null, 2);
  if (target === null || target > MAX_FACILITY_LEVEL || !isValidTimeRange(start, end)) return NO_ROOM_UPGRADE;
  return {
    roomUpgradeTargetLevel: target,
    roomUpgradeStartedAtMonth: Math.floor(start as number),
    roomUpgradeCompletesAtMonth: Math.floor(end as number),
  };
}
