import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import type { ChooserHeader } from '../offices/memberChooser';
import type { OfficeHall } from './HallSection';

export function describeRealm(member: DiscipleRecord): string {
  return `境界 ${getRealmName(member.realm)}`;
}

/** A header whose back button leads to the list of seats. */
export function officeHeader(hall: OfficeHall, title: string): ChooserHeader {
  return { title, backLabel: '返回', onBack: () => hall.show({ view: 'seats' }) };
}
