/*
 * Holds the table of cultivation speed pills and answers, from a member's stored fields and a
 * given month, whether a pill is working and what it adds.
 */
import type { Grade } from '../../base/Grade';
import type { DiscipleRecord } from '../../members/DiscipleRecord';

export interface CultivationPillDefinition {
  readonly productId: string;
  readonly grade: Grade;
  /** Percentage points of cultivation speed. */
  readonly speedBonus: number;
  readonly durationMonths: number;
}

/** From the weakest to the strongest. */
export const CULTIVATION_SPEED_PILLS: readonly CultivationPillDefinition[] = Object.freeze([
  { productId: 'pill_juqi', grade: 'common', speedBonus: 10, durationMonths: 12 },
  { productId: 'pill_yangqi', grade: 'refined', speedBonus: 20, durationMonths: 24 },
  { productId: 'pill_ningyuan', grade: 'spirit', speedBonus: 30, durationMonths: 36 },
  { productId: 'pill_disuipeiyuan', grade: 'treasure', speedBonus: 40, durationMonths: 48 },
]);

export function getCultivationPillDefinition(productId: string | null): CultivationPillDefinition | null {
  return CULTIVATION_SPEED_PILLS.find(pill => pill.productId === productId) ?? null;
}

/**
 * The end month is exclusive: a pill of 12 months taken in month 7 is stored with 19, works in
 * month 18 and no longer in 19. A product id that is not in the table counts as inactive.
 */
export function isCultivationPillActive(member: DiscipleRecord, month: number): boolean {
  return (
    (member.cultivationPillUntilMonth ?? 0) > month &&
    getCultivationPillDefinition(member.cultivationPillProductId) !== null
  );
}

/**
 * Reads the bonus stored on the member when the pill was taken, not the one in the table.
 */
export function getActivePillSpeedBonus(member: DiscipleRecord, month: number): number {
  return isCultivationPillActive(member, month) ? member.cultivationPillSpeedBonus : 0;
}
