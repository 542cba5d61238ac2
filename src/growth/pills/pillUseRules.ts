import type { Grade } from '../../base/Grade';

/** The refusals that several kinds of pill share. */
export const FALLEN_REASON = '成员已陨落，无法服用丹药';
export const OUT_OF_STOCK_REASON = '丹药库存不足';
export const LOCKED_REASON = '该丹药已锁定，仅可手动使用';

/** The two highest grades are reserved for manual use. */
export function canAutomaticallyUsePillGrade(grade: Grade): boolean {
  return grade !== 'dao' && grade !== 'immortal';
}
