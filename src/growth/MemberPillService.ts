// Not built yet: member pills; until then only which grades services may take from the stores.
import type { Grade } from '../base/Grade';

/** The two highest grades are kept for the player's own hand. */
export function canAutomaticallyUsePillGrade(grade: Grade): boolean {
  return grade !== 'dao' && grade !== 'immortal';
}
