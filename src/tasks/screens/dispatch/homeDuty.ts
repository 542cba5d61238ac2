import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { DiscipleIdentity } from '../../../members/DiscipleTypes';
import { PeakUnlockService } from '../../../sect/peaks/PeakUnlockService';
import { type Item, palette, tag } from '../../../ui';

const HOME_OFFICES: readonly DiscipleIdentity[] = ['sect_master', 'peak_master', 'elder'];

export const HOME_DUTY_LABEL = '宜留守';

/** Whether the member holds an office that is better not left empty for months. A closed peak needs nobody. */
export function hasHomeDuty({ identity, peak }: DiscipleRecord): boolean {
  return HOME_OFFICES.includes(identity) && PeakUnlockService.isUnlocked(peak);
}

/** Marks the row of such a member. Screens leave it out for those whom the game itself proposes. */
export function homeDutyMark(member: DiscipleRecord): Item {
  return hasHomeDuty(member) && (slot => tag(slot, HOME_DUTY_LABEL, palette.cinnabar));
}
