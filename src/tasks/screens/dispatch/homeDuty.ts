import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { DiscipleIdentity } from '../../../members/DiscipleTypes';
import { type Item, palette, tag } from '../../../ui';

const HOME_OFFICES: readonly DiscipleIdentity[] = ['sect_master', 'peak_master', 'elder'];

/** Marks the row of a member whose office is better not left empty for months. */
export function homeDutyMark({ identity }: DiscipleRecord): Item {
  return HOME_OFFICES.includes(identity) && (slot => tag(slot, '宜留守', palette.cinnabar));
}
