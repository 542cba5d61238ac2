// Rolling an outcome into a slot's stored fields, and reading it back.
import { Time } from '../../engine/Time';
import type { DoubleYieldLock, SuccessLock } from '../ProductionSlot';
import { calculateSuccess, isRollSuccessful, NO_FACTORS } from './craftingRules';
import type { Job, OutcomeFactors, Outlook } from './FacilityDescription';

/** The names under which a facility stores the five factors. */
type FactorNames<Name> = readonly [skill: Name, divineSense: Name, fortune: Name, slot: Name, room: Name];

/** Uniform in [0, 100). */
export function rollPercent(): number {
  return 100 * Time.random();
}

export function toStoredFactors<Name extends string>(
  factors: OutcomeFactors,
  names: FactorNames<Name>,
): Record<Name, number> {
  const values = [factors.skill, factors.divineSense, factors.fortune, factors.slot, factors.room];
  return Object.fromEntries(names.map((name, index) => [name, values[index]])) as Record<Name, number>;
}

export function fromStoredFactors<Name extends string>(
  stored: Record<Name, number>,
  names: FactorNames<Name>,
): OutcomeFactors {
  const [skill, divineSense, fortune, slot, room] = names.map(name => stored[name]);
  return { skill, divineSense, fortune, slot, room };
}

export function lockDoubleYield(chancePercent: number): DoubleYieldLock {
  return {
    doubleYieldChancePercent: chancePercent,
    doubleYieldRoll: chancePercent > 0 ? rollPercent() : null,
  };
}

export function getLockedMultiplier(lock: DoubleYieldLock): number {
  return isRollSuccessful(lock.doubleYieldRoll, lock.doubleYieldChancePercent) ? 2 : 1;
}

export function lockSuccess<Name extends string>(
  job: Job,
  names: FactorNames<Name>,
  doubleYieldChancePercent: number,
): SuccessLock<Record<Name, number>> {
  const { total, factors } = calculateSuccess(job);
  return {
    successChancePercent: total,
    successFactors: toStoredFactors(factors, names),
    successRoll: rollPercent(),
    ...lockDoubleYield(doubleYieldChancePercent),
  };
}

export function readSuccessOutlook<Name extends string>(
  { successChancePercent: total, successFactors }: SuccessLock<Record<Name, number>>,
  names: FactorNames<Name>,
): Outlook | null {
  if (total === null) return null;
  return { total, factors: successFactors ? fromStoredFactors(successFactors, names) : NO_FACTORS };
}

/** 0 for a failed batch, 2 for a double yield, otherwise 1. */
export function getLockedOutput(lock: SuccessLock<unknown>): number {
  return isRollSuccessful(lock.successRoll, lock.successChancePercent) ? getLockedMultiplier(lock) : 0;
}
