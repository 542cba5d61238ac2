import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { type Item, palette, tag } from '../../../ui';
import { hasHomeDuty } from '../../dispatch/hasHomeDuty';

export const HOME_DUTY_LABEL = '宜留守';

/** Marks the row of such a member. Screens leave it out for those whom the game itself proposes. */
export function homeDutyMark(member: DiscipleRecord): Item {
  return hasHomeDuty(member) && (slot => tag(slot, HOME_DUTY_LABEL, palette.cinnabar));
}
