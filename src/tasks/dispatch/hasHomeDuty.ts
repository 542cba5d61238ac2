import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { DiscipleIdentity } from '../../members/DiscipleTypes';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';

const HOME_OFFICES: readonly DiscipleIdentity[] = ['sect_master', 'peak_master', 'elder'];

/** Whether the member holds an office that is better not left empty for months. A closed peak needs nobody. */
export function hasHomeDuty({ identity, peak }: DiscipleRecord): boolean {
  return HOME_OFFICES.includes(identity) && PeakUnlockService.isUnlocked(peak);
}
