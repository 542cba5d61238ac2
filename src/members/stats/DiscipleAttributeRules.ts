/*
 * Keeps the attributes of members between 0 and one common cap, both on live records and in save
 * data. The same capping function serves both paths, but they treat missing values differently:
 * the live path turns a missing core stat into 0, while the save path touches only values that are
 * already numbers. Both change the objects they are given in place.
 */
import { isNumber, isObject } from '../../base/fields';
import { clamp } from '../../base/rounding';
import type { DiscipleRecord } from '../DiscipleRecord';
import {
  CULTIVATION_CORE_KEYS,
  DISCIPLE_SKILL_LIST,
  DISCIPLE_SKILL_NAMES,
  type DiscipleCoreStat,
  type DiscipleSkill,
} from '../DiscipleTypes';

export const DISCIPLE_ATTRIBUTE_CAP = 500;

export type CultivationAttribute = DiscipleCoreStat | DiscipleSkill;

export const CULTIVATION_ATTRIBUTE_NAMES: Readonly<Record<CultivationAttribute, string>> = Object.freeze({
  boneRoot: '根骨',
  insight: '天资',
  fortune: '气运',
  daoHeart: '道心',
  divineSense: '神识',
  prestige: '威望',
  ...DISCIPLE_SKILL_NAMES,
});
export const CULTIVATION_ATTRIBUTE_KEYS: readonly CultivationAttribute[] = Object.freeze([
  ...CULTIVATION_CORE_KEYS,
  ...DISCIPLE_SKILL_LIST,
]);

/**
 * 620 becomes 500 and -5 becomes 0; a value that isn't a number also becomes 0.
 */
export function capCultivationAttribute(value: unknown): number {
  if (!isNumber(value)) return 0;
  return clamp(value, 0, DISCIPLE_ATTRIBUTE_CAP);
}

export function clampDiscipleAttributes(
  member: Pick<DiscipleRecord, DiscipleCoreStat> & { skills: Partial<DiscipleRecord['skills']> },
): void {
  for (const key of CULTIVATION_CORE_KEYS) member[key] = capCultivationAttribute(member[key]);
  // Goes by the skills present, so a partial set isn't filled up with zeros.
  for (const skill of Object.keys(member.skills) as DiscipleSkill[]) {
    member.skills[skill] = capCultivationAttribute(member.skills[skill]);
  }
}

function capNumbers(holder: Record<string, unknown>, keys: readonly string[]): void {
  for (const key of keys) {
    if (typeof holder[key] === 'number') holder[key] = capCultivationAttribute(holder[key]);
  }
}

/**
 * Caps the attributes of every person in any section of a save. Person records are recognised by their bone root and
 * skills.
 */
export function migrateSavedAttributeCaps(save: unknown): void {
  // Each object is handled once, so shared or circular references cannot keep the loop running.
  const seen = new Set<object>();
  // An explicit stack instead of recursion, so deep nesting cannot exhaust the call stack.
  const waiting: unknown[] = [save];
  while (waiting.length > 0) {
    const value = waiting.pop();
    if (!isObject(value) || seen.has(value)) continue;
    seen.add(value);
    const holder = value as Record<string, unknown>;
    // These corrections to the stats of a growing person are differences, and negative for those who defected.
    if (isObject(holder.coreExtra)) seen.add(holder.coreExtra);
    if (typeof holder.boneRoot === 'number') capNumbers(holder, CULTIVATION_CORE_KEYS);
    if (isObject(holder.skills)) {
      capNumbers(holder.skills as Record<string, unknown>, CULTIVATION_ATTRIBUTE_KEYS);
    }
    // Children are queued only after coreExtra has been marked as seen. It is then dropped when
    // popped, which keeps a correction of -20 from being raised to 0.
    for (const child of Object.values(holder)) waiting.push(child);
  }
}
